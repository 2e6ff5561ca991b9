/*
 * Draws the filter form above an order list without owning the filters: each change goes out
 * through onEdit as a whole new OrderFilters, and only submitting or resetting calls onApply. The
 * component's own state is just whether the second row of fields is open. Fixed option lists and
 * those built from the stores feed one shared select builder.
 */
import { Button, Input, Select } from "antd";
import { useState, type ReactNode } from "react";
import { MARKETS_TO_FILTER } from "../../../contracts/core/markets";
import type { OrderFilters } from "../../../contracts/core/orders";
import type { StoreCredential } from "../../../contracts/core/stores";
import { DayField } from "../../shared/fields/date-fields";
import { Field } from "../shared/labelled-field";
import { emptyFilters, orderStates } from "../shared/order-records";
import "./order-list.css";

const LONGEST_KEYWORD = 200;

/**
 * T ties each value to the filter field it is meant for, so a mistyped status in the lists below
 * fails to compile.
 */
type Options<T extends string = string> = readonly { value: T; label: string }[];

const PURCHASES: Options<OrderFilters["purchase_status"]> = [
  { value: "", label: "全部采购记录" },
  { value: "recorded", label: "已登记采购" },
  { value: "unrecorded", label: "未登记采购" },
];
const NOTES: Options<OrderFilters["note_status"]> = [
  { value: "", label: "全部备注状态" },
  { value: "marked", label: "有备注" },
  { value: "unmarked", label: "无备注" },
];
const AFTER_SALE: Options<OrderFilters["after_sale"]> = [
  { value: "", label: "全部订单" },
  { value: "yes", label: "平台售后" },
  { value: "no", label: "非平台售后" },
];
/**
 * Has no empty entry, unlike the other lists: a time type is always in force, even when no dates
 * narrow the query.
 */
const TIMES: Options<OrderFilters["time_type"]> = [
  { value: "created", label: "创建时间" },
  { value: "paid", label: "支付时间" },
  { value: "deadline", label: "要求发货时间" },
  { value: "updated", label: "更新时间" },
];
/**
 * Keeps only what the select needs; the entries of orderStates also carry codes, which the status
 * tabs use for counting.
 */
const STATES: Options = orderStates.map(({ value, label }) => ({ value, label }));

/**
 * The fixed markets come first, then further ones found on the stores in store order. The set
 * keeps a code that is in both sources from appearing twice, and filter(Boolean) drops blank
 * codes, which would otherwise share the empty value of the entry for all markets.
 */
function marketOptions(stores: readonly StoreCredential[]): Options {
  const codes = new Set([...MARKETS_TO_FILTER, ...stores.map((store) => store.market_code).filter(Boolean)]);
  return [{ value: "", label: "全部站点" }, ...[...codes].map((code) => ({ value: code, label: code }))];
}

/**
 * The market is part of the label so that stores of the same name in two markets can be told
 * apart. The value is the credential's id, as the credential_id filter expects.
 */
function storeOptions(stores: readonly StoreCredential[]): Options {
  const labelOf = ({ store_name, market_code }: StoreCredential) => `${store_name || "未命名店铺"} · ${market_code || "—"}`;
  return [{ value: "", label: "全部店铺" }, ...stores.map((store) => ({ value: store.id, label: labelOf(store) }))];
}

interface Props {
  edited: OrderFilters;
  onEdit: (filters: OrderFilters) => void;
  onApply: (filters: OrderFilters) => void;
  stores: readonly StoreCredential[];
  loading: boolean;
  /** Buttons that concern the listed orders. */
  actions: ReactNode;
}

/**
 * Controlled by its parent: a field shows a new value only once onEdit has led to a new edited.
 */
export function OrderFilterForm({ edited, onEdit, onApply, stores, loading, actions }: Props) {
  const [advanced, setAdvanced] = useState(false);
  const { note_status, after_sale, start_date, end_date } = edited;
  // Marks the toggle button when a hidden field narrows the list, because closing the row keeps
  // its values and submits them. With only start_date filled in and the row closed, the button
  // still says that something is set. time_type is left out, as it has a value in any case.
  const hasAdvanced = Boolean(note_status || after_sale || start_date || end_date);
  // Spreads the filters of the current render, so everything that belongs to one user action
  // should go into a single call.
  const change = (changes: Partial<OrderFilters>) => onEdit({ ...edited, ...changes });

  // Name links the field to its options, so a list for another field is rejected by the compiler.
  // The cast is needed because TypeScript widens a computed key to a plain string index.
  const choice = <Name extends keyof OrderFilters>(caption: string, name: Name, options: Options<OrderFilters[Name]>) => (
    <Field caption={caption}>
      <Select
        aria-label={caption}
        value={edited[name]}
        options={[...options]}
        popupMatchSelectWidth={false}
        onChange={(value) => change({ [name]: value } as Partial<OrderFilters>)}
      />
    </Field>
  );

  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page. Pressing
        // Enter in the keyword field takes this path too.
        event.preventDefault();
        onApply(edited);
      }}
    >
      <div className="order-filter-fields">
        <Field caption="订单 / 商品" className="is-wide">
          <Input
            aria-label="搜索订单或商品"
            placeholder="订单、标题、SKU、商品 ID、采购单或运单号"
            maxLength={LONGEST_KEYWORD}
            value={edited.keyword}
            onChange={(event) => change({ keyword: event.target.value })}
          />
        </Field>
        {choice("站点", "market", marketOptions(stores))}
        {choice("店铺", "credential_id", storeOptions(stores))}
        {choice("采购记录", "purchase_status", PURCHASES)}
        {choice("订单状态", "status", STATES)}
      </div>
      {advanced && (
        <div className="order-filter-fields">
          {choice("备注状态", "note_status", NOTES)}
          {choice("售后分类", "after_sale", AFTER_SALE)}
          {choice("时间类型", "time_type", TIMES)}
          <Field caption="查询开始日期">
            <DayField aria-label="查询开始日期" value={start_date} onChange={(day) => change({ start_date: day })} />
          </Field>
          <Field caption="查询结束日期">
            <DayField aria-label="查询结束日期" value={end_date} onChange={(day) => change({ end_date: day })} />
          </Field>
        </div>
      )}
      <div className="order-filter-actions">
        <Button type="primary" htmlType="submit">
          {loading ? "查询中…" : "查询"}
        </Button>
        <Button onClick={() => onApply(emptyFilters())}>重置筛选</Button>
        <Button aria-expanded={advanced} onClick={() => setAdvanced(!advanced)}>
          {advanced ? "收起筛选" : "更多筛选"}
          {hasAdvanced && " · 已设置"}
        </Button>
        {actions}
        <span className="order-hint">查询本机已同步订单 · 默认支付时间从新到旧 · 时间均为北京时间</span>
      </div>
    </form>
  );
}
