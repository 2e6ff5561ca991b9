/*
 * Renders the batch-fill form: a decimal input for each batch field, a checkbox that limits the
 * fill to blank values, and a button for the chosen SKUs. What is typed stays in the editor's
 * `view` through `show`; the draft itself changes only when the button passes `applyBatch` to
 * `edit`.
 */
import { Button } from "antd";
import { applyBatch, type BATCH_FIELDS } from "./batch-fill";
import { Field } from "./controls";
import { DecimalField } from "../../shared/fields/typed-fields";
import { numberProblem, type NumberLimits } from "../../shared/fields/number-limits";
import { AMOUNT, STOCK } from "./draft-records";
import { useEditor } from "./use-draft-editor";

/**
 * Keyed by BATCH_FIELDS, so a field added there fails the type check here until it has a caption
 * and limits. The order of the keys is the order of the inputs.
 */
const FIELDS: Record<(typeof BATCH_FIELDS)[number], [caption: string, limits: NumberLimits]> = {
  price: ["发布价格", AMOUNT],
  stock: ["库存", STOCK],
  weight: ["重量 g", AMOUNT],
  length: ["长 cm", AMOUNT],
  width: ["宽 cm", AMOUNT],
  height: ["高 cm", AMOUNT],
};
const fields = Object.keys(FIELDS) as (keyof typeof FIELDS)[];

export function BatchBox() {
  const { edit, view, show, chosenSkus, skuCount } = useEditor();
  const apply = () => {
    // One refused number stops the whole batch: a good price isn't written while the weight beside
    // it is out of its limits.
    if (fields.some((field) => numberProblem(view.batch[field], FIELDS[field][1]))) return; // The field says it.
    edit((draft) => applyBatch(draft, view.batch, chosenSkus, view.onlyBlank));
  };
  return (
    <section className="mp-batch">
      <header>
        <b>批量填写</b>
        <label>
          <input
            type="checkbox"
            className="row-tick"
            checked={view.onlyBlank}
            onChange={({ target }) => show({ onlyBlank: target.checked })}
          />
          只填写空白项
        </label>
        <span>{`已选 ${chosenSkus.size} / ${skuCount} 个规格`}</span>
      </header>
      <div className="mp-batch-values">
        {fields.map((field) => (
          <Field key={field} label={FIELDS[field][0]}>
            {(id) => (
              <DecimalField
                id={id}
                limits={FIELDS[field][1]}
                value={view.batch[field]}
                onChange={(text) => show({ batch: { ...view.batch, [field]: text } })}
              />
            )}
          </Field>
        ))}
        <Button
          type="primary"
          disabled={!chosenSkus.size}
          onClick={apply}
        >
          应用到所选规格
        </Button>
      </div>
    </section>
  );
}
