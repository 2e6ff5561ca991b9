import { Button } from "antd";
import { applyBatch, type BATCH_FIELDS } from "./batch-fill";
import { Field, NumberInput } from "./controls";
import { useEditor } from "./use-draft-editor";

const CAPTIONS: Record<(typeof BATCH_FIELDS)[number], string> = {
  price: "发布价格",
  stock: "库存",
  weight: "重量 g",
  length: "长 cm",
  width: "宽 cm",
  height: "高 cm",
};

export function BatchBox() {
  const { edit, view, show, chosenSkus, skuCount } = useEditor();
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
        {(Object.keys(CAPTIONS) as (keyof typeof CAPTIONS)[]).map((field) => (
          <Field key={field} label={CAPTIONS[field]}>
            {(id) => (
              <NumberInput
                id={id}
                step={field === "stock" ? 1 : 0.01}
                value={view.batch[field]}
                onChange={(text) => show({ batch: { ...view.batch, [field]: text } })}
              />
            )}
          </Field>
        ))}
        <Button
          type="primary"
          disabled={!chosenSkus.size}
          onClick={() => edit((draft) => applyBatch(draft, view.batch, chosenSkus, view.onlyBlank))}
        >
          应用到所选规格
        </Button>
      </div>
    </section>
  );
}
