/*
 * Offers the actions that settle many images at once and shows how the last one went. The ticks,
 * the counts and the saving belong to the review, which this part reads and calls. The tick method
 * is given the whole new set: every selectable id to select them, an empty list to clear.
 */
import { Alert, Button } from "antd";
import type { RunReview } from "./use-run-review";

/** One decision for many images that have none yet. */
export function ReviewBatch({ review }: { review: RunReview }) {
  // The targets lists can be shorter than ticked, so each button shows and checks its own count.
  // In the dialog's test three images are ticked: three can keep their original, but only two have
  // a candidate to adopt.
  const { busy, selectable, ticked, targets, result } = review;
  return (
    <section className="air-section">
      <div className="air-section-head">
        <h4>批量验收</h4>
        <span className="muted-text">处理当前筛选中勾选的图片，已做出的采用选择会保留。</span>
      </div>
      <div className="air-batch-actions">
        <Button size="small" disabled={busy || !selectable.length} onClick={() => review.tick(selectable.map(({ id }) => id))}>
          全选当前筛选的未处理图片
        </Button>
        <Button size="small" disabled={busy || !ticked.length} onClick={() => review.tick([])}>清空勾选</Button>
        <span className="muted-text">{`已勾选 ${ticked.length} 张`}</span>
        <Button size="small" type="primary" disabled={busy || !targets.candidate.length} onClick={() => review.chooseTicked("candidate")}>
          <span>批量采用新图<span>{`（${targets.candidate.length}）`}</span></span>
        </Button>
        <Button size="small" disabled={busy || !targets.original.length} onClick={() => review.chooseTicked("original")}>
          <span>批量使用原图<span>{`（${targets.original.length}）`}</span></span>
        </Button>
        {busy && <span className="muted-text" role="status">正在保存，请稍候…</span>}
      </div>
      {result && (
        <Alert
          type={result.failed ? "warning" : "success"}
          title={`已处理 ${result.adopted} 张，保留已有选择 ${result.skipped} 张，失败 ${result.failed} 张。`}
          description={result.failures.length > 0 && <ul>{result.failures.map((text) => <li key={text}>{text}</li>)}</ul>}
        />
      )}
    </section>
  );
}
