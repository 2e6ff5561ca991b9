/*
 * Shows the procurement page: a store selector, four tabs, and below them either a query with its
 * result or the delivery panel. Store, tab, query form and last answer come from useProcurement
 * and are passed down, while the delivery panels keep state of their own. A submitted form or a
 * paging button calls load, and the answer it leaves in shown is what the table draws. Delivery
 * panels stay mounted behind the other tabs, so switching away does not lose a draft.
 */
import { Button, Select } from "antd";
import { useState } from "react";
import type { ProcurementKind } from "../../../contracts/core/full-managed";
import { DayField } from "../../shared/fields/date-fields";
import { PageHeader } from "../../shared/page/page-header";
import { EmptyState } from "../../shared/page/state-view";
import { CodeField } from "../../shared/fields/typed-fields";
import { FullManagedFulfillmentPanel } from "./full-managed-fulfillment";
import { Field } from "../shared/labelled-field";
import { stamp } from "../shared/order-format";
import { MOST_NUMBERS, numbersProblem, PAGE_SIZE, periodProblem } from "./procurement-query";
import { ProcurementTable } from "./procurement-results";
import { type ProcurementTab, useProcurement } from "./use-procurement";
import "./full-managed.css";

/**
 * The record type demands a caption for each tab. The order of the keys is also the order of the
 * buttons, since the page maps over Object.keys.
 */
const TABS: Record<ProcurementTab, string> = {
  purchase_orders: "采购备货单",
  deliveries: "发货单查询",
  stock: "入仓与JIT库存",
  delivery: "创建与核对发货",
};

const NUMBER_CAPTIONS: Record<ProcurementKind, string> = {
  purchase_orders: "采购单号（可选，多单用逗号分隔）",
  deliveries: "发货单号",
  stock: `平台SKU（最多${MOST_NUMBERS.stock}个）`,
};

type Procurement = ReturnType<typeof useProcurement>;

/** Purchase orders, deliveries and stock of full-managed stores. */
export function FullManagedProcurementPage() {
  const procurement = useProcurement();
  // storeId is what the selector shows; eligibleId is what queries and delivery panels depend on.
  // reset takes store and tab together, so a change of one has to pass the current value of the
  // other.
  const { stores, storesLoading, storeId, eligibleId, tab, reset } = procurement;
  return (
    <div className="order-page">
      <PageHeader
        title="全托管采购与库存"
        description="查看采购备货、发货单与 SHEIN 仓库存。时间按平台返回的北京时间展示。"
        actions={<span className="order-ready-stores">采购与发货</span>}
      />
      <section className="table-page-card">
        <div className="procurement-store">
          <Field caption="全托管店铺">
            <Select
              aria-label="全托管店铺"
              value={storeId}
              loading={storesLoading}
              options={[
                { value: "", label: storesLoading ? "正在读取店铺…" : "请选择店铺" },
                ...stores.map(({ credential_id, store_name, supplier_id, eligible, reason }) => ({
                  value: credential_id,
                  label: [store_name, supplier_id, ...(eligible ? [] : [reason])].filter(Boolean).join(" · "),
                  disabled: !eligible,
                })),
              ]}
              onChange={(id) => reset(id, tab)}
            />
          </Field>
          <p className="order-hint">查询需要对应全托管 API 权限</p>
        </div>
        {!storesLoading && stores.length === 0 && <p className="order-warning">暂无全托管店铺。请先在店铺管理中完成全托管授权。</p>}
        <div className="underlined-tabs order-states" role="group" aria-label="采购业务类型">
          {(Object.keys(TABS) as ProcurementTab[]).map((key) => (
            <button key={key} type="button" aria-pressed={key === tab} onClick={() => reset(storeId, key)}>
              {TABS[key]}
            </button>
          ))}
        </div>
        {tab !== "delivery" && <ProcurementQueries procurement={procurement} kind={tab} />}
        <DeliveryPanels shownId={tab === "delivery" ? eligibleId : undefined} />
      </section>
    </div>
  );
}

/** A panel for each store that the seller has opened it for: what he has entered waits there while he looks something up. */
function DeliveryPanels({ shownId }: { shownId: string | undefined }) {
  // Ids are only ever added, so a panel once opened stays mounted until this component itself goes
  // away.
  const [opened, setOpened] = useState<string[]>([]);
  // Setting state during rendering makes React render this component again at once, and the
  // includes check is what ends that loop. With ["s1"] opened and "s2" shown, the list becomes
  // ["s1", "s2"] and the next pass adds nothing. On the other tabs shownId is undefined and
  // nothing is added.
  if (shownId !== undefined && !opened.includes(shownId)) setOpened([...opened, shownId]);
  // The key ties each panel's state to its store. Panels are hidden, not removed, because
  // unmounting one would discard its draft; without a shownId all of them are hidden.
  return opened.map((id) => (
    <div key={id} hidden={id !== shownId}>
      <FullManagedFulfillmentPanel credentialId={id} />
    </div>
  ));
}

/**
 * An error does not remove the last answer: both are shown, with a note that the data below was
 * not refreshed. Paging counts from the page on display. With 45 orders and 20 to a page, page 2
 * allows another because 40 < 45, and page 3 does not because 60 >= 45. Exactly 40 orders end at
 * page 2.
 */
function ProcurementQueries({ procurement, kind }: { procurement: Procurement; kind: ProcurementKind }) {
  const { shown, error, busy, load } = procurement;
  return (
    <>
      <QueryForm procurement={procurement} kind={kind} />
      {error && (
        <p className="order-problem" role="alert">
          {error}
          {shown && " · 下方保留上次读取结果，尚未刷新。"}
        </p>
      )}
      {shown ? (
        <>
          <p className="order-hint">
            数据来源：{shown.result.source} · 读取时间：{stamp(shown.result.queried_at)}
            {kind === "purchase_orders" && ` · 查询范围：${rangeText(shown.payload)}`}
          </p>
          {/* A new answer closes the opened row. */}
          <ProcurementTable key={shown.result.queried_at} result={shown.result} busy={busy} />
          {shown.result.kind === "purchase_orders" && (
            <footer className="procurement-pages">
              <span>
                共 {shown.result.data.count} 单 · 第 {shown.page} 页
              </span>
              <Button disabled={busy || shown.page === 1} onClick={() => void load(shown.page - 1)}>
                上一页
              </Button>
              <Button disabled={busy || shown.page * PAGE_SIZE >= shown.result.data.count} onClick={() => void load(shown.page + 1)}>
                下一页
              </Button>
            </footer>
          )}
        </>
      ) : (
        <EmptyState text="选择全托管店铺后查询。尚未读取平台数据。" />
      )}
      <details className="procurement-note">
        <summary>发货与库存操作范围</summary>
        <p>SHEIN仓实物库存不提供直接修改；全托管JIT库存修改的接口适用性待平台核实。目前仅查询库存。</p>
      </details>
    </>
  );
}

/**
 * Describes the payload kept with the shown result and not the form, which may have been edited
 * since. buildPayload puts in either order numbers or a period, so "A,B" is printed as it stands,
 * and otherwise the text runs from "2026-05-01 00:00:00" to "2026-05-08 23:59:59".
 */
const rangeText = ({ orderNos, combineTimeStart, combineTimeEnd }: Record<string, unknown>) =>
  String(orderNos ?? `${String(combineTimeStart)} 至 ${String(combineTimeEnd)}`);

/**
 * Fields vary with the kind, but all write into one form through editForm. The limits given to the
 * fields are the same functions that buildPayload uses, so the hint beside a field and the refusal
 * on submitting agree. Only the delivery number field is not separated, as that query takes a
 * single number.
 */
function QueryForm({ procurement, kind }: { procurement: Procurement; kind: ProcurementKind }) {
  const { form, editForm, busy, eligibleId, load } = procurement;
  // Numbers take the place of the period in a purchase order query, so the day fields are disabled
  // and the period is not checked while there are some. Spaces alone do not count.
  const hasNumbers = form.text.trim() !== "";
  return (
    <form
      className="procurement-form"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page, losing all
        // entered state.
        event.preventDefault();
        // Submitting passes no page, unlike the paging buttons, which name the one they want.
        void load();
      }}
    >
      <Field caption={NUMBER_CAPTIONS[kind]} className="is-wide">
        <CodeField
          separated={kind !== "deliveries"}
          aria-label={NUMBER_CAPTIONS[kind]}
          placeholder={kind === "stock" ? "填写 SHEIN 生成的 SKU 编码" : "输入单号"}
          limits={(text) => numbersProblem(text, MOST_NUMBERS[kind])}
          value={form.text}
          disabled={busy}
          onChange={(text) => editForm({ text })}
        />
      </Field>
      {kind === "purchase_orders" && (
        <>
          <Field caption="采购类型">
            <Select
              aria-label="采购类型"
              value={form.purchaseType}
              options={[
                { value: "", label: "全部" },
                { value: "2", label: "普通备货" },
                { value: "1", label: "急采" },
              ]}
              onChange={(purchaseType) => editForm({ purchaseType })}
            />
          </Field>
          <Field caption="下发日期开始">
            <DayField aria-label="下发日期开始" value={form.start} disabled={busy || hasNumbers} onChange={(start) => editForm({ start })} />
          </Field>
          <Field caption="下发日期结束">
            <DayField
              aria-label="下发日期结束"
              limits={(end) => (hasNumbers ? undefined : periodProblem({ ...form, end }))}
              value={form.end}
              disabled={busy || hasNumbers}
              onChange={(end) => editForm({ end })}
            />
          </Field>
        </>
      )}
      {kind === "stock" && (
        <Field caption="库存类型">
          <Select
            aria-label="库存类型"
            value={form.stockType}
            options={[
              { value: "PI", label: "SHEIN仓实物库存" },
              { value: "JI", label: "商家JIT库存" },
            ]}
            onChange={(stockType) => editForm({ stockType })}
          />
        </Field>
      )}
      <Button type="primary" htmlType="submit" disabled={busy || !eligibleId}>
        {busy ? "正在查询…" : "查询"}
      </Button>
    </form>
  );
}
