/*
 * Lists the attempts made for an order, with action, status and message. Attempts whose outcome is
 * still open also get a button that asks for the result through onCheck.
 */
import { Button } from "antd";
import type { FulfillmentAttempt } from "../../../contracts/core/order-fulfillment";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { attemptStatusLabels, fulfillmentActionLabels, isOpenAttempt } from "./attempt-texts";

interface Props {
  history: readonly FulfillmentAttempt[];
  busy: boolean;
  onCheck: (attemptId: string) => void;
}

export function FulfillmentHistory({ history, busy, onCheck }: Props) {
  // Open attempts are handed to bringIntoView as well, so that they are noticed. An unknown action
  // or status appears as its raw code, and an error takes precedence over the result's message.
  return (
    <section className="detail-section">
      <h3>操作记录</h3>
      {history.length === 0 && <p className="order-hint">暂无发货操作记录</p>}
      {history.map(({ id, action, status, error, result }) => (
        <div key={id} ref={isOpenAttempt(status) ? bringIntoView : null} className="fulfillment-attempt">
          <strong>{fulfillmentActionLabels[action] ?? action}</strong>
          <span className={`fulfillment-status is-${status}`}>{attemptStatusLabels[status] ?? status}</span>
          <span className="order-hint">{error || result?.message}</span>
          {isOpenAttempt(status) && (
            <Button size="small" disabled={busy} onClick={() => onCheck(id)}>
              查询处理结果
            </Button>
          )}
        </div>
      ))}
    </section>
  );
}
