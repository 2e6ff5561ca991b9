/*
 * Lists the SKUs of the one style it is given and lets their names and attributes be edited, and
 * SKUs be added or removed. It holds no state: every change goes through the editor's updateSkc or
 * updateSku, addressed by id, with a callback that alters the object handed to it.
 */
import { Button } from "antd";
import type { ManualSkc } from "../../../contracts/core/manual-products";
import { Attribute } from "./attribute-control";
import { skuAttr } from "./attribute-rules";
import { Field } from "./controls";
import { blankSku } from "./draft-records";
import { useEditor } from "./use-draft-editor";

export function SkuList({ skc }: { skc: ManualSkc }) {
  const { attributes, updateSkc, updateSku } = useEditor();
  // The same rules serve each SKU of the style. A control receives the SKU's whole attribute array
  // and its answer replaces that array, so rows of other attributes must come back with it.
  const rules = attributes.filter(skuAttr);
  return (
    <section>
      <header className="mp-subtitle">
        <h4>当前款式规格</h4>
        <Button onClick={() => updateSkc(skc.id, ({ skus }) => void skus.push(blankSku()))}>＋ 添加规格</Button>
      </header>
      {skc.skus.map((sku) => (
        <article key={sku.id} className="mp-sku">
          <Field label="规格名称">
            {(id) => (
              <input
                id={id}
                className="mp-input"
                placeholder="S / 标准款"
                value={sku.name}
                onChange={({ target }) => updateSku(skc.id, sku.id, (changed) => void (changed.name = target.value))}
              />
            )}
          </Field>
          {rules.map((rule) => (
            <Attribute
              key={rule.attribute_id}
              rule={rule}
              rows={sku.attributes}
              onChange={(rows) => updateSku(skc.id, sku.id, (changed) => void (changed.attributes = rows))}
            />
          ))}
          <Button danger onClick={() => updateSkc(skc.id, (changed) => void (changed.skus = changed.skus.filter(({ id }) => id !== sku.id)))}>
            移除
          </Button>
        </article>
      ))}
    </section>
  );
}
