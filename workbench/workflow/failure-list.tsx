import type { PublishFailure } from "../../contracts/core/products";
import { formatDateTime } from "../shared/date-time";
import "./workflow.css";

/** Why publications failed: a headline each, the rest on demand. */
export function FailureList({ failures }: { failures: readonly PublishFailure[] }) {
  if (!failures.length) return null;
  return (
    <div className="wu-failures">
      {failures.map((failure) => (
        <details key={failure.record_id} className="wu-failure">
          <summary title={failure.messages.join("\n")}>
            <span>
              {failure.store_name}：{failure.messages[0]}
            </span>
          </summary>
          {failure.step && <strong>失败环节：{failure.step}</strong>}
          <ul className="wu-notices">
            {failure.messages.map((message) => (
              <li key={message}>{message}</li>
            ))}
          </ul>
          <small>
            {failure.publish_mode === "opportunity" ? "机会商品发布" : "普通发布"} · {formatDateTime(failure.updated_at)}
          </small>
        </details>
      ))}
    </div>
  );
}
