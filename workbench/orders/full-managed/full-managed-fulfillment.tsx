/*
 * Lays out the delivery work for one store and leaves all state and requests to useDelivery. The
 * same delivery object goes to every child, so an edit in the form, a preview, an outcome and the
 * history all act on one draft. Sections appear as that draft fills: options bring the form, a
 * preview brings its confirmation, and a locked draft hides the preview.
 */
import { Button } from "antd";
import { DeliveryHistory } from "./delivery-history";
import { DeliveryOptionsForm } from "./delivery-options-form";
import { DeliveryOutcome } from "./delivery-outcome";
import { DeliveryPreview } from "./delivery-preview";
import { PageMessages } from "../shared/page-messages";
import { Field } from "../shared/labelled-field";
import { useCloseGuard } from "../../shared/page/use-close-guard";
import { CodeField } from "../../shared/fields/typed-fields";
import { useDelivery } from "./use-delivery";

/** Ships a purchase order batch by batch. Belongs to one store: the caller gives every store a panel of its own. */
export function FullManagedFulfillmentPanel({ credentialId }: { credentialId: string }) {
  const delivery = useDelivery(credentialId);
  const { draft, error, busy, locked } = delivery;
  // The arrow calls startDraft without arguments. Whatever the guard or the click passes on can
  // therefore not be taken for the receipt of a previous batch.
  const startAnother = useCloseGuard({ busy, hasChanges: () => delivery.hasInput }, () => delivery.startDraft(), "处理另一张");
  // Only startDraft with a succeeded receipt sets this id. The order number field is then
  // disabled, because the further batch must stay with the same order.
  const isFurtherBatch = draft.previousAttemptId !== "";
  return (
    <div>
      <section className="delivery-section">
        <h3>采购分批发货</h3>
        <p>普通备货可按SKU填写本批数量；急采按全部剩余量发货。预览并确认后才提交。</p>
        <p className="order-hint">当前支持单张采购单、商家自行委托快递和无需装箱明细的直送。分批少发可能影响平台绩效，请核对采购要求。</p>
        {isFurtherBatch && <p className="order-warning">正在准备下一批。服务器将重新核对上一批成功记录与平台逐SKU已发数量。</p>}
        <div className="delivery-search">
          <Field caption="采购单号">
            <CodeField
              aria-label="待发采购单号"
              value={draft.orderNo}
              disabled={busy || locked || isFurtherBatch}
              onChange={delivery.editOrderNo}
            />
          </Field>
          <Button type="primary" disabled={busy || locked || !credentialId || !draft.orderNo} onClick={() => void delivery.readOptions()}>
            读取发货资料
          </Button>
          <Button disabled={busy} onClick={startAnother}>
            处理另一张采购单
          </Button>
        </div>
      </section>
      <PageMessages error={error} onCloseError={delivery.closeError} />
      {draft.options && <DeliveryOptionsForm delivery={delivery} options={draft.options} />}
      {draft.preview && !locked && <DeliveryPreview delivery={delivery} preview={draft.preview} />}
      <DeliveryOutcome delivery={delivery} />
      <DeliveryHistory delivery={delivery} />
    </div>
  );
}
