/*
 * Looks up what became of a delivery attempt by its id and offers the steps that its outcome
 * allows. The id can be typed in or come from the delivery state, and the query button opens only
 * once it has the full form of an attempt id. The receipt and the label link are shown when the
 * draft holds them.
 */
import { Button } from "antd";
import type { FullManagedDeliveryReceipt } from "../../../contracts/core/full-managed";
import { CodeField } from "../../shared/fields/typed-fields";
import { ATTEMPT_STATES, isAttemptId } from "./delivery-receipt";
import { Field } from "../shared/labelled-field";
import type { Delivery } from "./use-delivery";

/** What became of an attempt, also after a lost connection or a restart. */
export function DeliveryOutcome({ delivery }: { delivery: Delivery }) {
  const { draft, attemptId, busy } = delivery;
  return (
    <section className="delivery-section" aria-label="发货结果核对">
      <h3>发货结果核对</h3>
      <p className="order-hint">关闭页面后，可凭核对编号或采购单批次历史恢复。连接中断时先查结果，不会自动再次创建。</p>
      <div className="delivery-search">
        <Field caption="核对编号">
          <CodeField aria-label="发货核对编号" value={attemptId} disabled={busy} onChange={delivery.editAttemptId} />
        </Field>
        <Button disabled={busy || !isAttemptId(attemptId)} onClick={() => void delivery.queryAttempt()}>
          查询发货结果
        </Button>
      </div>
      {draft.receipt && <Receipt delivery={delivery} receipt={draft.receipt} />}
      {draft.labelUrl && (
        <a className="order-link" href={draft.labelUrl} target="_blank" rel="noreferrer">
          打开面单PDF（可打印）
        </a>
      )}
    </section>
  );
}

/**
 * The label is offered only after a success. The next batch needs canContinue to be exactly true,
 * so a receipt that leaves it out offers none.
 */
function Receipt({ delivery, receipt }: { delivery: Delivery; receipt: FullManagedDeliveryReceipt }) {
  const { busy } = delivery;
  // When nextAttemptId is set, a later batch already exists for lookup, and its id is passed to
  // queryAttempt directly. A missing batch number is shown as the first batch.
  const { status, message, orderNo, batchNumber, deliveryCode, canContinue, nextAttemptId } = receipt;
  return (
    <div className={`delivery-receipt is-${status}`} role="status">
      <strong>{ATTEMPT_STATES[status]}</strong>
      {message && <p>{message}</p>}
      <p>
        采购单：{orderNo} · 第 {batchNumber ?? 1} 批
      </p>
      {deliveryCode && <p>发货单号：{deliveryCode}</p>}
      <div className="delivery-actions">
        {status === "succeeded" && (
          <Button disabled={busy} onClick={() => void delivery.askLabel()}>
            获取面单PDF
          </Button>
        )}
        {canContinue === true && (
          <Button disabled={busy} onClick={() => delivery.startDraft(receipt)}>
            准备下一批
          </Button>
        )}
        {nextAttemptId && (
          <Button disabled={busy} onClick={() => void delivery.queryAttempt(nextAttemptId)}>
            核对后续批次
          </Button>
        )}
      </div>
    </div>
  );
}
