/*
 * Draws a grid with a row for each SKU and a column for each measurement rule, and writes what is
 * typed back into the draft. A cell reads its value through `rowsOf`; an edit goes through
 * `updateSku`, which hands over the SKU to be changed by `writeMeasurement`.
 */
import type { CategoryAttributeRule, ManualSku } from "../../../contracts/core/manual-products";
import { required, rowsOf, titleOf, withRows } from "./attribute-rules";
import { DecimalField } from "../../shared/fields/typed-fields";
import { AMOUNT, skcName, skuName } from "./draft-records";
import { useEditor } from "./use-draft-editor";

/**
 * Changes the given SKU in place, so it belongs inside an `updateSku` callback.
 */
function writeMeasurement(sku: ManualSku, rule: CategoryAttributeRule, value: string): void {
  // An emptied field yields no row instead of one with an empty value. `missingFields` accepts an
  // optional measurement without rows, but tests the value of every row that exists.
  const own = value ? [{ attribute_id: rule.attribute_id, value, name: titleOf(rule), unit: "cm" }] : [];
  sku.measurements = withRows(rule, sku.measurements, own);
}

export function MeasurementTable({ rules }: { rules: readonly CategoryAttributeRule[] }) {
  // With `showMissing` on, a cell turns red when its rule is required and the SKU has no row for
  // it.
  const { data, updateSku, view } = useEditor();
  return (
    <section>
      <header className="mp-subtitle">
        <h4>商品实测尺寸</h4>
        <small>填写商品的真实尺寸。必填项带 *，留空的选填项不会补入默认值。</small>
      </header>
      <div className="mp-table-frame">
        <table className="mp-table">
          <thead>
            <tr>
              <th>颜色 / 规格</th>
              {rules.map((rule) => (
                <th key={rule.attribute_id}>{`${required(rule) ? "* " : ""}${titleOf(rule)}`}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {data.skcs.flatMap((skc, index) =>
              skc.skus.map((sku) => (
                <tr key={sku.id}>
                  <th scope="row">
                    <span title={`${skcName(skc, index)} / ${skuName(sku)}`}>{`${skcName(skc, index)} / ${skuName(sku)}`}</span>
                  </th>
                  {rules.map((rule) => (
                    <td key={rule.attribute_id}>
                      <DecimalField
                        limits={AMOUNT}
                        status={view.showMissing && required(rule) && !rowsOf(rule, sku.measurements).length ? "error" : ""}
                        aria-label={`${skcName(skc, index)} ${skuName(sku)} ${titleOf(rule)}`}
                        value={rowsOf(rule, sku.measurements)[0]?.value}
                        onChange={(text) => updateSku(skc.id, sku.id, (changed) => writeMeasurement(changed, rule, text))}
                      />
                    </td>
                  ))}
                </tr>
              )),
            )}
          </tbody>
        </table>
      </div>
    </section>
  );
}
