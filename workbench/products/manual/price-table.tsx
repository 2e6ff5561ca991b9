/*
 * Draws the table in which price, stock, cost and package sizes are entered for each SKU, and in
 * which SKUs are ticked. The table reads the editor's context and passes plain props to memoized
 * rows, so that an edit redraws the rows whose content changed. Rows write through `updateSku`;
 * stock takes a way of its own, since the draft holds it as a number and the other amounts as
 * text.
 */
import { memo, useState } from "react";
import type { ManualSku } from "../../../contracts/core/manual-products";
import { readNumber } from "../../../contracts/checks/number-text";
import { DecimalField } from "../../shared/fields/typed-fields";
import { Picker } from "./controls";
import { AMOUNT, COST, currencies, filled, skcName, skuName, STOCK } from "./draft-records";
import { useEditor, type DraftEditor } from "./use-draft-editor";

const CURRENCY_OPTIONS = currencies.map((value) => ({ value, label: value }));
/**
 * Drawn in this order at the end of a row, so it has to match the captions 重量, 长, 宽, 高 in the
 * table head.
 */
const PACKAGE_FIELDS = ["weight", "length", "width", "height"] as const;

export function PriceTable() {
  // The box in the head is ticked when the number of chosen SKUs equals `skuCount`; the test for
  // more than zero keeps it empty in a table without rows.
  const { data, currency, updateSku, chosenSkus, chooseSku, skuCount, view, show } = useEditor();
  // The ids of the SKUs of all styles, for ticking everything at once.
  const all = data.skcs.flatMap(({ skus }) => skus.map(({ id }) => id));
  return (
    <div className="mp-table-frame">
      <table className="mp-table">
        <thead>
          <tr>
            <th>
              <input
                type="checkbox"
                className="row-tick"
                aria-label="选择全部规格"
                checked={skuCount > 0 && chosenSkus.size === skuCount}
                onChange={({ target }) => show({ chosenSkuIds: target.checked ? all : [] })}
              />
            </th>
            <th>颜色 / 规格</th>
            <th>{`发布价格 ${currency}`}</th>
            {["库存", "成本参考价", "成本币种", "重量 g", "长 cm", "宽 cm", "高 cm"].map((caption) => (
              <th key={caption}>{caption}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {data.skcs.flatMap((skc, index) =>
            skc.skus.map((sku) => (
              <PriceRow
                key={sku.id}
                skcId={skc.id}
                style={skcName(skc, index)}
                sku={sku}
                isChosen={chosenSkus.has(sku.id)}
                showMissing={view.showMissing}
                updateSku={updateSku}
                chooseSku={chooseSku}
              />
            )),
          )}
        </tbody>
      </table>
    </div>
  );
}

interface PriceRowProps extends Pick<DraftEditor, "updateSku" | "chooseSku"> {
  skcId: string;
  /**
   * The caption from `skcName`, not the raw name, so it may depend on the style's position.
   */
  style: string;
  sku: ManualSku;
  /**
   * A plain boolean and not the whole set, so that a tick redraws only the rows whose own state
   * changes.
   */
  isChosen: boolean;
  showMissing: boolean;
}

/** Every edit copies the whole draft; hundreds of rows must not be drawn anew for one of them. */
const PriceRow = memo(function PriceRow({ skcId, style, sku, isChosen, showMissing, updateSku, chooseSku }: PriceRowProps) {
  const name = skuName(sku);
  const label = `${style} ${name}`;
  // Builds the cell for any amount kept as text. Cost has its own limits and is never marked as
  // missing, because it is optional.
  const amountCell = (field: "price" | "cost" | (typeof PACKAGE_FIELDS)[number]) => (
    <td key={field}>
      <DecimalField
        aria-label={`${label} ${field}`}
        limits={field === "cost" ? COST : AMOUNT}
        status={showMissing && field !== "cost" && !filled(sku[field]) ? "error" : ""}
        value={sku[field]}
        onChange={(text) => updateSku(skcId, sku.id, (changed) => void (changed[field] = text))}
      />
    </td>
  );
  return (
    <tr data-field={sku.id}>
      <td>
        <input
          type="checkbox"
          className="row-tick"
          aria-label={`选择 ${label}`}
          checked={isChosen}
          onChange={({ target }) => chooseSku(sku.id, target.checked)}
        />
      </td>
      <th scope="row">
        <b title={style}>{style}</b>
        <small title={name}>{name}</small>
      </th>
      {amountCell("price")}
      <td>
        <StockField
          label={`${label} stock`}
          showMissing={showMissing}
          value={sku.stock}
          onChange={(stock) => updateSku(skcId, sku.id, (changed) => void (changed.stock = stock))}
        />
      </td>
      {amountCell("cost")}
      <td>
        <Picker
          aria-label={`${label} 成本币种`}
          options={CURRENCY_OPTIONS}
          value={sku.cost_currency}
          onChange={(currency) => updateSku(skcId, sku.id, (changed) => void (changed.cost_currency = currency))}
        />
      </td>
      {PACKAGE_FIELDS.map(amountCell)}
    </tr>
  );
}, isSameRow);

/**
 * Compares the SKU by content, since a copied draft brings new objects even for untouched rows.
 * `skcId`, `updateSku` and `chooseSku` are not compared: a row may go on calling functions from an
 * earlier render, so these must not rely on draft data captured back then. A new prop that affects
 * the drawing has to be added here, or rows will show its old value.
 */
function isSameRow({ sku: before, ...previous }: PriceRowProps, { sku: after, ...next }: PriceRowProps): boolean {
  return (
    previous.style === next.style &&
    previous.isChosen === next.isChosen &&
    previous.showMissing === next.showMissing &&
    JSON.stringify(before) === JSON.stringify(after)
  );
}

interface StockFieldProps {
  label: string;
  showMissing: boolean;
  /**
   * Null stands for no stock; 0 is a real stock.
   */
  value: number | null;
  onChange: (stock: number | null) => void;
}

/** A draft keeps its stock as a number; what can't be read as one stays in the field only, to be mended there. */
function StockField({ label, showMissing, value, onChange }: StockFieldProps) {
  // The text that could not be read. Typing "1x" gives the draft null and keeps "1x" here, so the
  // field doesn't go blank; a following "12" empties this and the number is shown again.
  const [unread, setUnread] = useState("");
  return (
    <DecimalField
      aria-label={label}
      limits={STOCK}
      status={showMissing && value === null ? "error" : ""}
      value={value === null ? unread : String(value)}
      onChange={(text) => {
        // `??` replaces only a missing result, so a stock of 0 stays 0.
        const stock = readNumber(text) ?? null;
        setUnread(stock === null ? text : "");
        onChange(stock);
      }}
    />
  );
}
