/*
 * Renders one SKC with its tick, state, follow-up buttons and pictures. The card holds no state:
 * what is ticked or armed is read from the row, and each change is passed to the session together
 * with that row. A button whose action is armed changes its label to ask for confirmation.
 */
import { safeHttpsLink } from "../../../contracts/checks/web-address";
import { FallbackImage } from "../../shared/fallback-image";
import { RowButton } from "../../shared/table/row-button";
import { TableTag, type TagColor } from "../../shared/table/table-tag";
import { imageCaption, isCorrection, tickedKeys, type CleanupRow } from "./cleanup-rows";
import type { CleanupSession } from "./cleanup-session";

/**
 * A state that is not listed here gets purple.
 */
const TONES: Readonly<Record<string, TagColor>> = {
  completed: "green", failed: "red", unknown: "red", skipped: "orange", stale: "orange",
};

/** One colour of a product with all its pictures. */
export function CleanupRowCard({ row, session }: { row: CleanupRow; session: CleanupSession }) {
  // Locks each control of the card during a run.
  const { busy } = session.state;
  // One checkbox serves two selections: it shows correctionSelected for a correction and use for
  // other rows. A blocked row stays locked either way; an unblocked one needs to be a correction,
  // editable or retryable.
  const correction = isCorrection(row);
  // Worked out once per render and looked up for each picture below.
  const ticked = tickedKeys(row);
  return (
    <article className="heat-cleanup-row">
      <header>
        <input
          type="checkbox"
          className="row-tick"
          aria-label={`${correction ? "修正后重试" : "处理"} ${row.label}`}
          checked={correction ? row.correctionSelected : row.use}
          disabled={busy || row.blocked || !(correction || row.editable || row.retryable)}
          onChange={(event) => session.toggleRow(row, event.target.checked)}
        />
        <strong>{row.label}</strong>
        <span className="muted-text">{row.skc_name}</span>
        <TableTag color={TONES[row.state] ?? "purple"}>{row.status_label}</TableTag>
        {row.can_replan && (
          <RowButton disabled={busy} onClick={() => void session.replan(row)}>
            {row.armed === "replan" ? "确认重新选择" : "重新选择热图"}
          </RowButton>
        )}
        {row.can_retry_after_correction && (
          <RowButton disabled={busy} onClick={() => void session.retryRow(row)}>
            {row.armed === "retry" ? "确认已修正商品资料" : "资料已修正，重新尝试"}
          </RowButton>
        )}
      </header>
      {(row.correctionError || row.reason) && <p>{row.correctionError || row.reason}</p>}
      <div className="heat-cleanup-images">
        {row.images.map((image, index) => {
          // Matched by key and not by position. The tick can be changed on editable rows only; on
          // others it merely shows the choice, and the caption follows it too.
          const isTicked = ticked.includes(image.key);
          return (
            <label key={image.key} className={isTicked ? "is-ticked" : undefined}>
              <input
                type="checkbox"
                className="row-tick"
                aria-label={`${row.label} 图片 ${index + 1}`}
                checked={isTicked}
                disabled={busy || !row.editable}
                onChange={() => session.toggleImage(row, image.key)}
              />
              <span className="heat-cleanup-picture">
                <FallbackImage src={safeHttpsLink(image.image_url)} fallback="图片无法显示" />
              </span>
              <span>{imageCaption(image, isTicked)}</span>
            </label>
          );
        })}
      </div>
    </article>
  );
}
