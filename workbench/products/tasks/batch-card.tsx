/*
 * Shows one image batch as a card with its facts, two progress bars, the steps open to it and,
 * once expanded, its images by product and style. The card keeps no state of its own: expansion,
 * the busy flag and the archive filter come from `tasks`, and the buttons call back into it. Which
 * steps are offered follows from the batch's counts.
 */
import { Button, Progress } from "antd";
import type { ImageRunSummary, RedesignItem } from "../../../contracts/core/redesign";
import { stateLabel } from "../../ai/redesign/state-labels";
import { formatDateTime } from "../../shared/date-time";
import { StatusTag } from "../../workflow/status-tag";
import { batchStatusText } from "./batch-status";
import type { ImageTasksState } from "./use-image-tasks";

/**
 * A status without an entry here is drawn in the default colour.
 */
const COLORS: Readonly<Record<string, string>> = { active: "blue", queued: "default", review: "gold", attention: "red", reviewed: "green" };

function factsOf(batch: ImageRunSummary): string {
  // An empty mode or size yields an empty string and so adds nothing. Model "m" with "tokenplan"
  // and size "2K" reads "m · Token Plan 2K".
  const access = batch.access_mode && ` · ${batch.access_mode === "tokenplan" ? "Token Plan" : "免费模式"}`;
  const size = batch.image_size && ` ${batch.image_size}`;
  return [
    formatDateTime(batch.created_at),
    batch.provider === "grsai" ? "Grsai" : "Agnes",
    `${batch.model || "任务原模型"}${access}${size}`,
    `${batch.scope_count ?? "—"} 个款色`,
  ].join(" · ");
}

interface Props {
  batch: ImageRunSummary;
  tasks: ImageTasksState;
  onReview: () => void;
}

export function BatchCard({ batch, tasks, onReview }: Props) {
  const { id, queued, active, attention, total } = batch;
  const { busy } = tasks;
  // Continuing and archiving are offered only when nothing runs or waits. With three queued and
  // one active, only the pause button appears; with none queued and one active, none of the three
  // does.
  const idle = active === 0 && queued === 0;
  // Absent while the batch is collapsed, so it decides both the toggle's label and whether the
  // images are drawn.
  const detail = tasks.expanded[id];
  return (
    <article className="batch-card">
      <header>
        <div>
          <h3 title={batch.titles[0]}>{`${batch.titles[0] || "图片任务"}${batch.pack_count > 1 ? ` 等 ${batch.pack_count} 个素材包` : ""}`}</h3>
          <p className="muted-text">{factsOf(batch)}</p>
        </div>
        <StatusTag color={COLORS[batch.status] ?? "default"} text={batchStatusText(batch.status)} />
      </header>
      <div className="batch-progress">
        <Measure caption="生成结果" done={batch.generated} total={total} />
        <Measure caption="图片选择" done={batch.chosen} total={total} />
      </div>
      <div className="batch-actions">
        <Button type="primary" onClick={onReview}>查看图片 / 批量验收</Button>
        <Button onClick={() => tasks.toggle(id)}>{detail ? "收起" : "按商品展开"}</Button>
        {queued > 0 && <Button key="pause" disabled={busy} onClick={() => tasks.steer(id, "pause")}>暂停后续</Button>}
        {idle && attention > 0 && (
          <Button key="continue" disabled={busy} onClick={() => tasks.steer(id, "continue")}>继续未完成图片</Button>
        )}
        {idle && !tasks.filter.archived && (
          <Button key="archive" disabled={busy} onClick={() => tasks.steer(id, "archive")}>归档</Button>
        )}
      </div>
      {detail && <BatchImages items={detail.items} />}
    </article>
  );
}

/**
 * 3 of 12 fills 25 percent. A total of 0 is divided as 1, so 0 of 0 gives an empty bar instead of
 * NaN.
 */
function Measure({ caption, done, total }: { caption: string; done: number; total: number }) {
  return (
    <div>
      <span>{`${caption} ${done ?? "—"} / ${total ?? "—"}`}</span>
      <Progress aria-label={caption} size="small" showInfo={false} percent={(done / (total || 1)) * 100} />
    </div>
  );
}

/**
 * The order matters: a current choice hides any doubt or error, doubt hides the error, and the
 * state is named only when none of these applies.
 */
function imageStateText(item: RedesignItem): string {
  if (item.choice_current) return "已选择";
  if (item.uncertain) return "结果待确认";
  // Named as in the filter above, where the review itself says more.
  return item.error || (item.state === "review" ? "待验收" : stateLabel(item.state));
}

/** As the batch was when it was expanded. */
function BatchImages({ items }: { items: readonly RedesignItem[] }) {
  // Groups by the heading shown, which also serves as the React key. The map keeps the order in
  // which the headings first occur.
  const groups = new Map<string, RedesignItem[]>();
  for (const item of items) {
    const name = `${item.product_title} · ${item.scope_label}`;
    groups.set(name, [...(groups.get(name) ?? []), item]);
  }
  return (
    <div className="batch-images">
      {[...groups].map(([name, images]) => (
        <details key={name} open>
          <summary>{`${name} · ${images.length} 张`}</summary>
          <ul>
            {images.map((item) => <li key={item.id}>{`${item.title} — ${imageStateText(item)}`}</li>)}
          </ul>
        </details>
      ))}
    </div>
  );
}
