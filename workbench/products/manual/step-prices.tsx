/*
 * Lays out the batch box and price table, and adds the measurement table only when the category
 * has measurement attributes. An empty currency leaves the bracketed part out of the heading text.
 */
import { measurement } from "./attribute-rules";
import { BatchBox } from "./batch-box";
import { SectionTitle } from "./controls";
import { MeasurementTable } from "./measurement-table";
import { PriceTable } from "./price-table";
import { useEditor } from "./use-draft-editor";

export function StepPrices() {
  const { currency, attributes } = useEditor();
  const rules = attributes.filter(measurement);
  return (
    <>
      <SectionTitle
        title="发布价格与库存"
        text={`直接填写最终发布价格${currency && `（${currency}）`}。成本单独记录，用于后续核价参考。`}
      />
      <BatchBox />
      <PriceTable />
      {rules.length > 0 && <MeasurementTable rules={rules} />}
    </>
  );
}
