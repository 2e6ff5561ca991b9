/*
 * Renders nothing for an empty list; otherwise each failure becomes a collapsed block with the
 * store and its first reason as the headline, and the step, the reasons, the mode and the time
 * inside. The messages go through withoutCode once, so headline, tooltip and list carry the same
 * text.
 */
import type { PublishFailure } from "../../contracts/core/products";
import { formatDateTime } from "../shared/date-time";
import { withoutCode } from "../shared/requests/without-code";
import "./workflow.css";

/** Why publications failed: a headline each, the rest on demand. */
export function FailureList({ failures }: { failures: readonly PublishFailure[] }) {
  if (!failures.length) return null;
  return (
    <div className="wu-failures">
      {failures.map((failure) => (
        <Failure key={failure.record_id} failure={failure} />
      ))}
    </div>
  );
}

/**
 * A mode other than "opportunity", even a missing one, gets the ordinary label.
 */
function Failure({ failure: { store_name: store, messages, step, publish_mode: mode, updated_at: time } }: { failure: PublishFailure }) {
  const reasons = messages.map(withoutCode);
  return (
    <details className="wu-failure">
      <summary title={reasons.join("\n")}>
        <span>
          {store}：{reasons[0]}
        </span>
      </summary>
      {step && <strong>失败环节：{step}</strong>}
      <ul className="wu-notices">
        {reasons.map((reason) => (
          <li key={reason}>{reason}</li>
        ))}
      </ul>
      <small>
        {mode === "opportunity" ? "机会商品发布" : "普通发布"} · {formatDateTime(time)}
      </small>
    </details>
  );
}
