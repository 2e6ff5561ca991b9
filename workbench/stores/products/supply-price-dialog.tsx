/*
 * Lets the user change a product's prices row by row or by one bulk rule, and sends the rows that
 * changed. Typed texts live in one map keyed by priceRowKey, and the reasons in another keyed by
 * SKC; the table and the bulk bar both write to the first. Saving runs the checks in order,
 * collects the differences from the current prices and sends them in one request. The bulk bar
 * fills the map but sends nothing itself, and saving is held back while a bulk value is typed but
 * not applied.
 */
import { Alert, App, Button, Select, Tag, type TableColumnsType } from "antd";
import { useState } from "react";
import { readNumber } from "../../../contracts/checks/number-text";
import type { StorePriceRow, StoreProductDetail, StoreProductSummary } from "../../../contracts/core/store-products";
import { updatePrices } from "../../core-api/store-products";
import { errorMessageOr } from "../../shared/requests/error-message";
import { DecimalField } from "../../shared/fields/typed-fields";
import { numberProblem } from "../../shared/fields/number-limits";
import { DataTable } from "../../shared/page/data-table";
import { LockedModal } from "../../shared/page/locked-modal";
import { NamedCode } from "./named-code";
import {
  collectPriceChanges,
  currentPrice,
  fieldPrice,
  isEdited,
  MAX_PRICE_CHANGES,
  priceFault,
  priceProblem,
  priceRowKey,
  roundPrice,
  skcRowSpans,
  writtenPrice,
  type PriceReasons,
  type TypedPrices,
} from "./price-rules";
import { ProductHeading } from "./product-heading";

interface Props {
  storeId: string;
  product: StoreProductSummary;
  detail: StoreProductDetail;
  /**
   * Either the list of reasons or "failed". In the failed case the table still works, but its
   * reason choices are empty.
   */
  reasons: PriceReasons;
  onClose: () => void;
  /**
   * Runs once the request has settled, whether it succeeded or failed.
   */
  onSent: () => void;
}

const BULK = {
  fixed: { label: "固定价格", placeholder: "请输入固定价格", invalid: "请输入有效的固定价格" },
  discount: { label: "折扣比例", placeholder: "请输入折扣比例", invalid: "请输入有效的折扣比例" },
};
type BulkMode = keyof typeof BULK;

export function SupplyPriceDialog({ storeId, product, detail, reasons, onClose, onSent }: Props) {
  const { message } = App.useApp();
  const rows = detail.price_rows;
  // Holds texts, not numbers, and just for rows that were typed in or filled in bulk. A missing
  // key means the row is untouched.
  const [prices, setPrices] = useState<TypedPrices>({});
  // One reason per SKC, shared by the supply prices of all its sizes. Undefined means not chosen
  // or cleared.
  const [chosenReasons, setChosenReasons] = useState<Record<string, string | undefined>>({});
  /** A bulk price was typed and has not reached the rows. */
  const [isBulkOpen, setIsBulkOpen] = useState(false);
  const [saving, setSaving] = useState(false);

  // Each check stops at its first problem with a warning, and the order counts: the typed texts
  // must be valid before they are compared and collected, and the limit and reason checks work on
  // the collected changes, not on all rows.
  const save = async () => {
    if (isBulkOpen) return void message.warning("批量修改还没有应用，请先点击“应用”，或清空后再保存");
    const fault = priceFault(rows, prices);
    if (fault) return void message.warning(fault);
    const items = collectPriceChanges(rows, prices, chosenReasons);
    if (!items.length) return void message.warning("价格未发生变化");
    if (items.length > MAX_PRICE_CHANGES) return void message.warning(`单次最多修改 ${MAX_PRICE_CHANGES} 条 SKU 价格`);
    // Selling prices need no reason. When no reasons could be loaded, a changed supply price
    // therefore can't be saved, while changed selling prices still can.
    if (items.some((item) => item.price_kind === "cost" && !item.change_reason_code)) return void message.warning("请选择供货价调价原因");
    setSaving(true);
    try {
      // The finally call tells the parent on failure as well, and the rejection still reaches the
      // catch below.
      const { pending_count } = await updatePrices(storeId, product.spu_name, { items, confirm_live_edit: true }).finally(onSent);
      message.success(`已提交 ${items.length} 条价格修改${pending_count ? `，其中 ${pending_count} 条等待 SHEIN 审核` : ""}`);
      onClose();
    } catch (error) {
      message.error(errorMessageOr(error, "SHEIN 商品价格修改失败"));
      // Unlocks the dialog for another try with the typed prices still in place. After success it
      // stays locked, because it is being closed.
      setSaving(false);
    }
  };

  return (
    <LockedModal
      open
      width={1080}
      title="修改供货价（非买家售价）"
      okText="保存"
      cancelText="取消"
      busy={saving}
      hasChanges={() => isBulkOpen || rows.some((row) => isEdited(row, prices[priceRowKey(row)]))}
      okButtonProps={{ disabled: !rows.length }}
      onOk={() => void save()}
      onCancel={onClose}
    >
      <div className="shein-product-price-editor">
        <ProductHeading product={product} detail={detail} />
        <BulkPrices rows={rows} disabled={saving} onOpen={setIsBulkOpen} onApply={setPrices} />
        {reasons === "failed" && <Alert type="warning" showIcon title="SHEIN 调价原因加载失败，请稍后刷新重试；价格数据仍可查看。" />}
        <DataTable<StorePriceRow>
          className="shein-product-price-table"
          bordered
          size="small"
          tableLayout="fixed"
          rowKey={priceRowKey}
          columns={columnsOf({
            rows,
            disabled: saving,
            prices,
            // Builds on the latest map, so several edits in one render pass don't overwrite each
            // other.
            onPrice: (key, price) => setPrices((known) => ({ ...known, [key]: price })),
            reasons: reasons === "failed" ? [] : reasons,
            chosenReasons,
            onReason: (skc, reason) => setChosenReasons((known) => ({ ...known, [skc]: reason })),
          })}
          dataSource={rows}
          pagination={false}
          scroll={{ x: 960, y: "min(500px, calc(100vh - 420px))" }}
        />
      </div>
    </LockedModal>
  );
}

interface BulkProps {
  rows: readonly StorePriceRow[];
  disabled: boolean;
  /** Whether something is typed that has not been applied. */
  onOpen: (isOpen: boolean) => void;
  /**
   * Receives a complete map with an entry for every row, which takes the place of everything typed
   * before.
   */
  onApply: (prices: TypedPrices) => void;
}

/** One rule for every row, whatever its kind, site and currency. */
function BulkPrices({ rows, disabled, onOpen, onApply }: BulkProps) {
  const { message } = App.useApp();
  const [mode, setMode] = useState<BulkMode>("fixed");
  const [value, setValue] = useState("");
  // The one way to change the text, so the parent's flag follows it: clearing the field also lifts
  // the block on saving.
  const type = (next: string) => {
    setValue(next);
    onOpen(next !== "");
  };
  // A percentage is capped at 100 and a fixed price is not. Spreading false adds nothing, so fixed
  // mode keeps just the minimum.
  const limits = { min: 0.01, ...(mode === "discount" && { max: 100 }) };

  const apply = () => {
    const amount = readNumber(value);
    // Checked before the general test so that 120 gets its own message; the limits below would
    // refuse it too, but with the vaguer text. Exactly 100 is allowed.
    if (mode === "discount" && amount && amount > 100) return void message.warning("折扣比例不能超过 100%");
    if (!amount || numberProblem(value, limits)) return void message.warning(BULK[mode].invalid);
    // A fixed amount is used as it stands in each row's own currency, without conversion. A
    // discount is the share that remains: 85 on a current price of 19.99 USD gives 16.9915,
    // rounded to 16.99. It starts from the current price, not from a typed one, so applying it
    // twice does not compound.
    const priceOf = (row: StorePriceRow) => roundPrice(mode === "fixed" ? amount : (currentPrice(row) * amount) / 100, row.currency);
    onApply(Object.fromEntries(rows.map((row) => [priceRowKey(row), writtenPrice(priceOf(row), row.currency)])));
    // The text stays in the field but now counts as applied. Typing again sets the flag once more.
    onOpen(false);
    message.success(`已应用到 ${rows.length} 条价格，请确认后保存`);
  };

  return (
    <div className="shein-product-price-bulk">
      <strong>批量修改</strong>
      <Select
        aria-label="批量修改方式"
        disabled={disabled}
        value={mode}
        options={Object.entries(BULK).map(([key, { label }]) => ({ value: key as BulkMode, label }))}
        onChange={(next) => {
          // The text is emptied along with the mode, so a fixed price of 50 can't be taken for
          // 50%.
          setMode(next);
          type("");
        }}
      />
      <DecimalField
        key={mode}
        aria-label={BULK[mode].label}
        disabled={disabled}
        limits={limits}
        placeholder={BULK[mode].placeholder}
        value={value}
        onChange={type}
        onPressEnter={apply}
        suffix={mode === "discount" && "%"}
      />
      <Button type="primary" disabled={disabled} onClick={apply}>
        应用
      </Button>
      {mode === "discount" && <span className="muted-text">按 SHEIN 原始价格计算，例如 85% 表示原价的 85%</span>}
    </div>
  );
}

interface ColumnSources {
  rows: readonly StorePriceRow[];
  disabled: boolean;
  prices: TypedPrices;
  onPrice: (key: string, price: string) => void;
  /**
   * The caller turns "failed" into an empty list, so the columns need no separate case for it.
   */
  reasons: Exclude<PriceReasons, "failed">;
  chosenReasons: Record<string, string | undefined>;
  onReason: (skc: string, reason: string | undefined) => void;
}

function columnsOf({ rows, disabled, prices, onPrice, reasons, chosenReasons, onReason }: ColumnSources): TableColumnsType<StorePriceRow> {
  // Spans go by position, so these rows must be the same ones, in the same order, as the table's
  // data.
  const spans = skcRowSpans(rows);
  // Span 0 hides a cell that the one above covers. A row with no span entry falls back to a normal
  // cell.
  const onCell = (_row: StorePriceRow, index?: number) => ({ rowSpan: spans[index ?? 0] ?? 1 });
  const columns: TableColumnsType<StorePriceRow> = [
    { title: "颜色 / SKC", key: "skc", width: 220, onCell, render: (_, row) => <NamedCode name={row.skc_label || row.skc_name} code={`SKC：${row.skc_name ?? "—"}`} /> },
    { title: "尺码 / SKU", key: "sku", render: (_, row) => <NamedCode name={row.sku_label || "-"} code={`SKU：${row.sku_code}`} /> },
    {
      title: "类型 / 站点",
      key: "kind",
      width: 150,
      render: (_, { price_kind, site }) => (
        <div className="table-text-stack">
          <span>{price_kind === "cost" ? <Tag color="gold">供货价</Tag> : <Tag color="blue">售价</Tag>}</span>
          {site && <span className="table-secondary-line">{site}</span>}
        </div>
      ),
    },
    {
      title: "价格",
      key: "price",
      width: 220,
      // The field takes its currency and its limits from the row, since rows of one table may
      // differ in both. What is typed goes into the map even while it breaks the limits; saving
      // checks it again.
      render: (_, row) => (
        <DecimalField
          aria-label={`价格 ${row.sku_code}`}
          prefix={row.currency}
          limits={(price) => priceProblem(row, price)}
          disabled={disabled}
          value={fieldPrice(row, prices[priceRowKey(row)])}
          onChange={(price) => onPrice(priceRowKey(row), price)}
        />
      ),
    },
  ];
  // Without a supply price there is nothing that needs a reason, so the column is left out.
  if (!rows.some((row) => row.price_kind === "cost")) return columns;
  return [
    ...columns,
    {
      title: "调价原因",
      key: "reason",
      width: 240,
      onCell,
      // Uses the same merged cells as the SKC column, so each colour shows one choice, drawn from
      // its first row and stored under skc_name. An SKC without reasons gets a disabled field.
      render: (_, { skc_name }) => {
        const options = reasons.filter((reason) => reason.skc_name === skc_name).map((reason) => ({ value: reason.reason_code, label: reason.reason_desc }));
        return (
          <Select
            className="shein-product-price-reason"
            aria-label={`调价原因 ${skc_name}`}
            allowClear
            disabled={disabled || !options.length}
            placeholder={options.length ? "请选择调价原因" : "暂无可用原因"}
            value={chosenReasons[skc_name] ?? null}
            options={options}
            onChange={(reason) => onReason(skc_name, reason ?? undefined)}
          />
        );
      },
    },
  ];
}
