import { memo } from "react";
import type { ManualSku } from "../../../contracts/core/manual-products";
import { NumberInput, Picker } from "./controls";
import { currencies, skcName, skuName } from "./draft-records";
import { useEditor, type DraftEditor } from "./use-draft-editor";

const CURRENCY_OPTIONS = currencies.map((value) => ({ value, label: value }));
const PRICE_FIELDS = ["price", "stock", "cost"] as const;
const PACKAGE_FIELDS = ["weight", "length", "width", "height"] as const;

export function PriceTable() {
  const { data, currency, updateSku, chosenSkus, chooseSku, skuCount, show } = useEditor();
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
  style: string;
  sku: ManualSku;
  isChosen: boolean;
}

/** Every edit copies the whole draft; hundreds of rows must not be drawn anew for one of them. */
const PriceRow = memo(function PriceRow({ skcId, style, sku, isChosen, updateSku, chooseSku }: PriceRowProps) {
  const name = skuName(sku);
  const label = `${style} ${name}`;
  const numberCell = (field: (typeof PRICE_FIELDS)[number] | (typeof PACKAGE_FIELDS)[number]) => (
    <td key={field}>
      <NumberInput
        aria-label={`${label} ${field}`}
        step={field === "stock" ? 1 : 0.01}
        value={sku[field]}
        onChange={(text) =>
          updateSku(skcId, sku.id, (changed) => {
            if (field === "stock") changed.stock = text === "" ? null : Number(text);
            else changed[field] = text;
          })
        }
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
        <b>{style}</b>
        <small>{name}</small>
      </th>
      {PRICE_FIELDS.map(numberCell)}
      <td>
        <Picker
          aria-label={`${label} 成本币种`}
          options={CURRENCY_OPTIONS}
          value={sku.cost_currency}
          onChange={(currency) => updateSku(skcId, sku.id, (changed) => void (changed.cost_currency = currency))}
        />
      </td>
      {PACKAGE_FIELDS.map(numberCell)}
    </tr>
  );
}, isSameRow);

function isSameRow({ sku: before, ...previous }: PriceRowProps, { sku: after, ...next }: PriceRowProps): boolean {
  return (
    previous.style === next.style && previous.isChosen === next.isChosen && JSON.stringify(before) === JSON.stringify(after)
  );
}
