/*
 * Shows one run with its images in pages and lets the seller cancel it, continue it or confirm it
 * as reviewed. useRunReview holds the run, the ticks, the colour filter and the confirmation, and
 * the parts below receive that one review object and call back into it. The dialog itself
 * remembers only which picture is enlarged and which image is being generated again.
 */
import { Alert, Button, Checkbox, Select } from "antd";
import { useState } from "react";
import type { RedesignItem, RedesignRun } from "../../../contracts/core/redesign";
import { steerRedesignRun } from "../../core-api/redesign";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { timeText } from "./cloud-state";
import { ProviderBadge, ReferenceUnderstandingStatus } from "./connection-status";
import { ImagePager, pageOf } from "./image-pager";
import { ENTRY_TEXTS } from "./instruction-rules";
import { InstructionText } from "./instruction-text";
import { Zoom, type ShownPicture } from "./picture";
import { RegenerateDialog } from "./regenerate-dialog";
import { ReviewBatch } from "./review-batch";
import { ReviewItem } from "./review-item";
import { canContinue, chosenCount, coloursOf, isRunActive } from "./review-rules";
import { stateLabel } from "./state-labels";
import { useRunReview, type RunReview } from "./use-run-review";
import "./redesign.css";

interface Props {
  /** Gives the choice among the pack's runs. */
  packId?: string;
  /**
   * Names one run directly, as the request dialog does once its run has started.
   */
  runId?: string;
  onClose: () => void;
}

/** The candidates of a redesign: adopt them, keep the original, or generate again. */
export function ReviewDialog({ packId, runId, onClose }: Props) {
  const review = useRunReview({ packId, runId });
  const [zoomed, setZoomed] = useState<ShownPicture>();
  // Held here and not in the image's card, so the dialog for generating again stays open if
  // paging, a filter or a refresh takes that card away.
  const [regenerated, setRegenerated] = useState<RedesignItem>();
  // The default for runs lets the check for more than one run go without a guard. While run is
  // missing, a hint takes its place, unless an error is already shown.
  const { run, runs = [], busy } = review;
  return (
    <LockedModal
      open
      width={1160}
      title="AI 候选图片与验收"
      busy={busy}
      onCancel={onClose}
      footer={<ReviewFooter review={review} onClose={onClose} />}
    >
      <div className="air-dialog">
        <ErrorBox message={review.error} onRetry={review.refresh} />
        {runs.length > 1 && (
          <label className="air-inline">
            任务记录
            <Select
              className="air-run-select"
              disabled={busy}
              value={review.shownId ?? null}
              options={runs.map(({ id, created_at, status }) => ({ value: id, label: `${timeText(created_at)} · ${stateLabel(status)}` }))}
              onChange={(id: string) => review.showRun(id)}
            />
          </label>
        )}
        {run ? (
          <RunContent review={review} run={run} onZoom={setZoomed} onRegenerate={setRegenerated} />
        ) : (
          !review.error && (
            <p className="air-empty">
              {review.shownId || review.loading ? "正在读取候选结果…" : "此素材包暂无新流程任务。请先选择图片开始 AI 改图。"}
            </p>
          )
        )}
      </div>
      <Zoom value={zoomed} onClose={() => setZoomed(undefined)} />
      {regenerated && (
        <RegenerateDialog
          item={regenerated}
          onClose={() => setRegenerated(undefined)}
          onStarted={(newRunId) => {
            setRegenerated(undefined);
            // The confirmation was given for the images as they stood. Generating one of them
            // again opens that question anew, so the tick is taken back.
            review.confirm(false);
            // Without a new run id the dialog stays on the run it shows.
            if (newRunId) review.showRun(newRunId);
          }}
        />
      )}
    </LockedModal>
  );
}

interface ContentProps {
  review: RunReview;
  run: RedesignRun;
  onZoom: (picture: ShownPicture) => void;
  onRegenerate: (item: RedesignItem) => void;
}

/**
 * The heading counts over run.items, the whole run, while the pager and the cards use
 * review.items. Picking a colour can therefore shorten the pages without changing the total in the
 * heading.
 */
function RunContent({ review, run, onZoom, onRegenerate }: ContentProps) {
  // Taken from the whole run and not from the filtered items, or the other tabs would vanish as
  // soon as one was picked. Two colours give three tabs, as "all" is put in front; a single colour
  // gives none.
  const colours = coloursOf(run.items);
  return (
    <>
      <div className="air-banner">
        <div>
          <strong>{`${stateLabel(run.status)} · 已选择 ${chosenCount(run)} / ${run.items.length} 张`}</strong>
          <p>{`指令来源：${ENTRY_TEXTS[run.entry] ?? "独立指令"}`}</p>
          <InstructionText record={run} />
        </div>
        <div className="air-banner-side">
          <ProviderBadge models={run.models} />
          <ReferenceUnderstandingStatus models={run.models ?? {}} />
          <span className="muted-text">候选图不会自动采用</span>
        </div>
      </div>
      {run.message && <Alert type="info" showIcon title={run.message} />}
      {run.try_one && <p className="air-hint">本次先试一张。查看效果后可继续其余图片，或取消并调整要求。</p>}
      {colours.size > 1 && (
        <div className="air-colours" role="tablist" aria-label="款色">
          {[["all", "全部款色"] as const, ...colours].map(([key, name]) => (
            <button key={key} type="button" role="tab" aria-selected={review.colour === key} onClick={() => review.showColour(key)}>
              {name}
            </button>
          ))}
        </div>
      )}
      <ReviewBatch review={review} />
      <ImagePager page={review.page} total={review.items.length} onPage={review.setPage} />
      {pageOf(review.items, review.page).map((item) => (
        <ReviewItem key={item.id} item={item} run={run} review={review} onZoom={onZoom} onRegenerate={() => onRegenerate(item)} />
      ))}
    </>
  );
}

/**
 * The steps build on each other: the checkbox can be ticked only while the review is reviewable,
 * and the last button needs that tick. Cancelling is offered for an active run only, continuing
 * only where canContinue allows it. Each button is also disabled while something is being saved.
 */
function ReviewFooter({ review, onClose }: { review: RunReview; onClose: () => void }) {
  const { run, busy } = review;
  // Builds the click handler for one action. The handler does nothing while no run is loaded;
  // otherwise it passes the call to review.act as a function, so that act decides when it runs,
  // and uses the id of the run on show.
  const steer = (action: "cancel" | "continue" | "review", doneText: string) => () =>
    run && review.act(() => steerRedesignRun(run.id, action), doneText);
  return (
    <div className="air-dialog-footer">
      <Checkbox
        className="air-confirm"
        disabled={busy || !review.reviewable}
        checked={review.confirmed}
        onChange={(event) => review.confirm(event.target.checked)}
      >
        我已检查每张图的采用结果，确认可以使用。
      </Checkbox>
      <Button disabled={busy} onClick={review.refresh}>刷新进度</Button>
      {run && isRunActive(run) && (
        <Button key="cancel" disabled={busy} onClick={steer("cancel", "已请求取消后续任务")}>取消后续任务</Button>
      )}
      {run && canContinue(run) && (
        <Button key="continue" disabled={busy} onClick={steer("continue", "已继续尚未完成的图片")}>继续未完成图片</Button>
      )}
      <Button disabled={busy} onClick={onClose}>关闭</Button>
      <Button type="primary" disabled={busy || !review.confirmed} onClick={steer("review", "本次图片已完成验收")}>确认验收</Button>
    </div>
  );
}
