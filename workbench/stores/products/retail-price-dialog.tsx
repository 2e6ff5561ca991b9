/*
 * Lets a seller change the buyers' prices of one product, one site at a time. The rows are derived
 * from the detail on each render, while the typed prices are kept apart from them as text by row
 * key, so a reloaded detail changes the current prices without losing what was typed. Saving first
 * looks for a bulk price that was not applied and for edits at other sites; then the visible rows
 * are turned into update items and sent. The outer component decides whether this dialog or the
 * one for supply prices is on screen.
 */
import { App, Button, Spin, type TableColumnsType } from "antd";
import { useState, type ReactNode } from "react";
import { readNumber } from "../../../contracts/checks/number-text";
import type { StorePriceRow, StoreProductDetail, StoreProductSummary } from "../../../contracts/core/store-products";
import { updatePrices } from "../../core-api/store-products";
import { errorMessageOr } from "../../shared/requests/error-message";
import { DecimalField } from "../../shared/fields/typed-fields";
import { numberProblem } from "../../shared/fields/number-limits";
import { confirmWith } from "../../shared/page/confirm-with";
import { DataTable } from "../../shared/page/data-table";
import { LockedModal } from "../../shared/page/locked-modal";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { NamedCode } from "./named-code";
import { currentPrice, fieldPrice, isEdited, MAX_PRICE_CHANGES, priceProblem, priceText, roundPrice, writtenPrice, type TypedPrices } from "./price-rules";
import { ProductHeading } from "./product-heading";
import { defaultSiteGroup, makeSellingUpdate, retailRowKey, sellingRows, siteGroup, siteName, type SellingRow } from "./retail-prices";
import { SourceReferences } from "./source-references";
import "./retail-price-dialog.css";

export { makeSellingUpdate, sellingRows } from "./retail-prices";

interface Props {
  storeId: string;
  product: StoreProductSummary | undefined;
  detail: StoreProductDetail | undefined;
  loading: boolean;
  activeMarket: string;
  onClose: () => void;
  /** Also after a failure: its prices may be live all the same. */
  onSent?: () => void;
  /** Takes this dialog's place when the seller turns to the supply prices. */
  supplyDialog?: ReactNode;
}

/** What every site takes; a price is then rounded for its currency. */
const BULK = { min: 0.01 };

interface Edits {
  /** The site chosen by the seller. */
  group?: string;
  /**
   * Text by retailRowKey, such as "s1|US|USD". The helpers priceFault and collectPriceChanges look
   * prices up by priceRowKey, which is built differently, so they would find nothing in this
   * record.
   */
  prices: TypedPrices;
  bulk: string;
  /** The bulk price was typed and has not reached the rows. */
  isBulkOpen: boolean;
  error: string;
}

const NO_EDITS: Edits = { prices: {}, bulk: "", isBulkOpen: false, error: "" };

export function RetailPriceDialog(props: Props) {
  // Holds the SPU instead of a flag, so turning to the supply prices of one product does not open
  // them for another.
  const [supplyFor, setSupplyFor] = useState<string>();
  const { product, supplyDialog } = props;
  if (!product) return null;
  if (supplyDialog && supplyFor === product.spu_name) return supplyDialog;
  // The key remounts the dialog for another product or market, which drops the typed prices, the
  // chosen site and the error. Without it they would carry over to rows they were not meant for.
  return <BuyerPrices key={`${product.spu_name}/${props.activeMarket}`} {...props} product={product} onShowSupply={() => setSupplyFor(product.spu_name)} />;
}

function BuyerPrices({
  storeId, product, detail, loading, activeMarket, onClose, onSent, supplyDialog, onShowSupply,
}: Props & { product: StoreProductSummary; onShowSupply: () => void }) {
  const { message, modal } = App.useApp();
  const { busy, run } = useGuardedOperation();
  const [edits, setEdits] = useState(NO_EDITS);
  // Merges into the latest state instead of the one this render saw, so a change made after an
  // await in submit does not undo what was set in between.
  const edit = (changes: Partial<Edits>) => setEdits((known) => ({ ...known, ...changes }));

  const rows = sellingRows(detail);
  // The empty option of the select sets group to "", and ?? lets that stand. With || the default
  // site would come straight back.
  const shownGroup = edits.group ?? defaultSiteGroup(rows, activeMarket);
  const groups = [...new Set(rows.map(siteGroup))];
  const visibleRows = rows.filter((row) => siteGroup(row) === shownGroup);
  const supplyRows = detail?.price_rows.filter((row) => row.price_kind === "cost") ?? [];

  // Copies the bulk price into the typed prices of the visible rows; nothing is sent until the
  // seller saves.
  const applyBulk = () => {
    const price = readNumber(edits.bulk);
    // The first test covers text that is no number as well as 0; the second applies the limits
    // that the field itself shows.
    if (!price || numberProblem(edits.bulk, BULK)) return edit({ error: "请输入有效售价" });
    // Rounding is done per row because the decimals depend on its currency: 9 is written as "9.00"
    // for USD and as "9" for JPY. The rounded price is never below the smallest unit, so a JPY row
    // gets at least 1.
    const changed = visibleRows.map((row) => [retailRowKey(row), writtenPrice(roundPrice(price, row.currency), row.currency)]);
    // Prices typed for other sites stay, since the new ones are spread over the old. The bulk text
    // stays in its field too, but with isBulkOpen off it no longer holds up a save.
    edit({ prices: { ...edits.prices, ...Object.fromEntries(changed) }, isBulkOpen: false, error: "" });
  };

  const submit = () =>
    run(async (isCurrent) => {
      edit({ error: "" });
      try {
        // Stands inside the try because makeSellingUpdate throws for a bad price or mixed sites;
        // those errors then take the same way to the seller as a refused request.
        const items = makeSellingUpdate(visibleRows, edits.prices);
        // Happens when the typed prices equal the current ones, for example after a save whose
        // answer was lost but whose prices took effect. No request goes out and the dialog stays
        // open.
        if (!items.length) return void message.info("售价未发生变化");
        if (items.length > MAX_PRICE_CHANGES) throw new Error(`单次最多提交 ${MAX_PRICE_CHANGES} 条 SKU 售价`);
        // The finally calls onSent once the request has settled and still passes on its answer or
        // error, so a failure reaches the catch below. The errors thrown above come before the
        // request and don't call onSent.
        const { pending_count } = await updatePrices(storeId, product.spu_name, { items, confirm_live_edit: true }).finally(onSent);
        message.success(`已提交 ${items.length} 条售价修改${pending_count ? "，部分价格等待 SHEIN 审核" : ""}`);
        onClose();
      } catch (error) {
        if (isCurrent()) edit({ error: errorMessageOr(error, "SHEIN 未接受本次售价修改，请核对站点、币种和商品权限。") });
      }
    });

  // Compares values, not text: "20" typed over a current 20.00 is no change. Text that can't be
  // read becomes NaN, which equals nothing, so it counts as a change and can't be dropped
  // unnoticed.
  const isChanged = (row: SellingRow) => isEdited(row, edits.prices[retailRowKey(row)]);
  // Runs the checks that need the seller before anything is sent: an open bulk price stops the
  // save, and edits at other sites ask for a confirmation.
  const save = () => {
    if (edits.isBulkOpen) return edit({ error: "固定售价还没有应用，请先点击“应用到当前站点”，或清空后再保存" });
    // Looks at the rows of all sites, not just the visible ones, because submit sends the visible
    // rows alone and a successful save closes the dialog, losing the rest.
    if (!rows.some((row) => isChanged(row) && siteGroup(row) !== shownGroup)) return void submit();
    confirmWith(modal, {
      title: "其他站点的修改不会保存",
      content: `本次只提交 ${siteName(shownGroup)} 的售价，提交后窗口关闭，其他站点刚才修改的售价需要重新填写。`,
      okText: "只提交当前站点",
      okButtonProps: { danger: true },
      cancelText: "继续编辑",
      onOk: () => void submit(),
    });
  };

  return (
    <LockedModal
      open
      width={1040}
      title="修改买家售价"
      okText="保存售价"
      cancelText="关闭"
      busy={busy}
      hasChanges={() => edits.isBulkOpen || rows.some(isChanged)}
      okButtonProps={{ disabled: loading || !visibleRows.length }}
      onOk={save}
      onCancel={onClose}
    >
      <div className="retail-price-dialog">
        <ProductHeading product={product} detail={detail} />
        <p className="retail-note">这里查询和修改已上架商品的 SHEIN 买家售价。价格与币种按平台返回的站点数据填写。</p>
        {loading && !detail && (
          <div className="retail-loading">
            <Spin size="small" /> 正在读取 SHEIN 商品价格…
          </div>
        )}
        {rows.length > 0 && (
          <>
            <div className="retail-tools">
              <label>
                销售站点
                <select
                  aria-label="售价销售站点"
                  value={shownGroup}
                  disabled={busy}
                  onChange={({ target }) => edit({ group: target.value, bulk: "", isBulkOpen: false, error: "" })}
                >
                  <option value="">请选择站点</option>
                  {groups.map((group) => (
                    <option key={group} value={group}>{siteName(group)}</option>
                  ))}
                </select>
              </label>
              <DecimalField
                aria-label="批量设置售价"
                limits={BULK}
                placeholder="固定售价"
                value={edits.bulk}
                disabled={busy || !shownGroup}
                onChange={(bulk) => edit({ bulk, isBulkOpen: bulk !== "", error: "" })}
                onPressEnter={applyBulk}
              />
              <Button disabled={busy || !visibleRows.length} onClick={applyBulk}>
                应用到当前站点
              </Button>
            </div>
            <DataTable<SellingRow>
              size="small"
              tableLayout="fixed"
              rowKey={retailRowKey}
              columns={priceColumns(edits.prices, busy, (key, price) => edit({ prices: { ...edits.prices, [key]: price }, error: "" }))}
              dataSource={visibleRows}
              pagination={false}
              empty={<p className="retail-choose">请先选择销售站点</p>}
            />
          </>
        )}
        {detail && !rows.length && (
          <p className="retail-unavailable" role="status">
            SHEIN 未返回此商品可编辑的买家售价。
            {supplyRows.length > 0 && "当前返回的是供货价，不能作为买家售价提交。"}
            {" 售价接口的适用范围以店铺模式和平台权限为准；这里不会把 CNY 直接改成 MXN。"}
          </p>
        )}
        {supplyRows.length > 0 && <SupplyPrices rows={supplyRows} />}
        {supplyRows.length > 0 && !rows.length && supplyDialog && (
          <Button size="small" className="retail-to-supply" onClick={onShowSupply}>
            进入供货价修改（非买家售价）
          </Button>
        )}
        {edits.error && <p className="retail-error dialog-problem" role="alert">{edits.error}</p>}
        <SourceReferences key={`${storeId}/${product.spu_name}`} storeId={storeId} spu={product.spu_name} />
      </div>
    </LockedModal>
  );
}

/**
 * Builds the columns from the typed prices of the current render, so the price fields are
 * controlled and their changes go back through onChange under the row's key.
 */
function priceColumns(
  prices: TypedPrices,
  disabled: boolean,
  onChange: (key: string, price: string) => void,
): TableColumnsType<SellingRow> {
  return [
    { title: "款色 / SKC", key: "skc", render: (_, row) => <NamedCode name={row.skc_label || row.skc_name} code={row.skc_name} /> },
    { title: "尺码 / SKU", key: "sku", render: (_, row) => <NamedCode name={row.sku_label || "—"} code={row.sku_code} /> },
    { title: "当前售价", key: "current", width: 160, render: (_, row) => priceText(row.currency, currentPrice(row)) },
    {
      title: "修改后售价",
      key: "next",
      width: 210,
      // The field shows the typed text if there is some, even "", and otherwise the current price.
      // Its limits are a function of the row, so a price left alone, such as a current 0, is not
      // marked as a problem.
      render: (_, row) => (
        <DecimalField
          prefix={row.currency}
          aria-label={`售价 ${row.sku_code}`}
          limits={(price) => priceProblem(row, price)}
          value={fieldPrice(row, prices[retailRowKey(row)])}
          disabled={disabled}
          onChange={(price) => onChange(retailRowKey(row), price)}
        />
      ),
    },
  ];
}

/**
 * A read-only list, folded until opened. It shows the special price where that is above 0, as the
 * table of buyers' prices does.
 */
const SupplyPrices = ({ rows }: { rows: readonly StorePriceRow[] }) => (
  <details className="retail-costs">
    <summary>查看平台供货价（仅供参考，不是买家售价）</summary>
    <ul>
      {rows.map((row) => (
        <li key={`${row.sku_code}|${row.site}|${row.currency}`}>
          {row.skc_label || row.skc_name} · {row.sku_label || row.sku_code}：{priceText(row.currency, currentPrice(row))}
        </li>
      ))}
    </ul>
  </details>
);
