/*
 * Pure rules that turn a run, one of its images or a candidate into what a review screen may allow
 * and show. They keep no state of their own, so the answer follows from the object passed in. The
 * run rules build on each other: whether a run can be reviewed or continued depends on whether it
 * is still active. For one image, the shown candidate is settled first, and that candidate is then
 * what the adoption, address and verdict rules judge.
 */
import type { RedesignCandidate, RedesignItem, RedesignRun } from "../../../contracts/core/redesign";
import { candidateFileUrl, itemSourceUrl } from "../../core-api/redesign";
import { isActive, stateLabel } from "./state-labels";

/* The run. The Core's own value wins where it sends one. */

export const chosenCount = (run: RedesignRun) => run.chosen ?? run.items.filter((item) => item.choice_current && item.choice).length;

/**
 * Only null or undefined falls through to the status check, so a false from the Core stands even
 * while the status reads "running".
 */
export const isRunActive = (run: RedesignRun) => run.active ?? isActive(run.status);

/**
 * The length test keeps an empty run out, where zero choices would equal zero items. An idle run
 * of 3 images with 2 chosen gives false, with 3 chosen true.
 */
export const canReview = (run: RedesignRun) =>
  run.can_review ?? (run.items.length > 0 && chosenCount(run) === run.items.length && !isRunActive(run));

/**
 * Both spellings of cancelled are listed because the lookup compares the text exactly.
 */
const RESUMABLE = new Set(["paused", "cancelled", "canceled", "service_error", "service_unavailable", "waiting"]);

export const canContinue = (run: RedesignRun) => run.can_continue ?? (!isRunActive(run) && RESUMABLE.has(run.status));

/** Changes with every image that a confirmation of the whole run would cover. */
export const reviewedState = (run: RedesignRun) => run.items.map(({ id, revision, choice }) => `${id}:${revision}:${choice}`).join("|");

/* One image */

export const isPending = (item: RedesignItem) => !item.stale && !item.choice && !isActive(item.state);

/** The picked candidate, else the newest. */
export const shownCandidate = (item: RedesignItem, pickedId: string | undefined): RedesignCandidate | undefined =>
  item.candidates.find(({ id }) => id === pickedId) ?? item.candidates.at(-1);

/**
 * A missing can_adopt does not block; only an explicit false does. As a type guard it also spares
 * callers a separate check for undefined.
 */
export const isAdoptable = (candidate: RedesignCandidate | undefined): candidate is RedesignCandidate =>
  candidate !== undefined && candidate.can_adopt !== false && ["pass", "review"].includes(candidate.verdict);

export const hasOriginal = (item: RedesignItem) => item.source_available !== false;

/**
 * An empty source_url falls back too, which `??` would not do.
 */
export const sourceUrl = (item: RedesignItem) => item.source_url || itemSourceUrl(item.id);

export const candidateUrl = (candidate: RedesignCandidate | undefined) =>
  candidate ? candidate.url || candidateFileUrl(candidate.id) : "";

export function choiceMark({ stale, choice }: RedesignItem): string {
  // Staleness is tested first, so an outdated image shows that a newer task exists even if a
  // choice was made on it.
  if (stale) return "已有更新任务";
  if (choice === "original") return "已确认原图";
  return choice === "candidate" ? "已采用新图" : "尚未采用";
}

export const imageName = (item: RedesignItem) => `${item.scope_label} · ${item.title}`;

/* Colours */

export const colourKey = (item: RedesignItem) => `${item.pack_id}|${item.scope_key}`;

export const productName = (item: RedesignItem) => item.product_title || item.pack_title || "当前商品";

/** Key and name of each colour, in the order of the run. */
export const coloursOf = (items: readonly RedesignItem[]) =>
  new Map(items.map((item) => [colourKey(item), `${productName(item)} · ${item.scope_label || "当前款色"}`]));

/* A candidate */

const REFUSED = new Set(["fail", "failed", "reject", "rejected"]);

/**
 * The order of the tests decides the text, as the first match returns. The warning flag is worked
 * out from the verdict alone, whichever sentence is picked.
 */
export function verdictLine({ verdict, metadata }: RedesignCandidate): { text: string; isWarning: boolean } {
  const line = (text: string) => ({ text, isWarning: REFUSED.has(verdict) });
  if (verdict === "cancelled") return line("已取消，未执行后续处理");
  // Either mark is enough. This stands before the pass test, so a "pass" without an AI check reads
  // as awaiting a manual look, not as an earlier check result.
  if (metadata?.review_method === "manual" || metadata?.ai_review_performed === false) {
    const broken = verdict === "fail" || verdict === "failed";
    return line(broken ? "本地文件检查未通过，请使用原图或手动重新生成。" : "待人工预览，未执行AI复核");
  }
  if (verdict === "pass" || verdict === "passed") return line("历史候选保留当时的辅助检查结果，请人工核对后采用。");
  return line(stateLabel(verdict));
}

export function issueTexts({ issues }: RedesignCandidate): string[] {
  // Returning a list per issue lets one be dropped with an empty list. Region "A" and reason "B"
  // give "A：B"; without a region only "B" is left, with no stray colon.
  return (issues ?? []).flatMap((issue) => {
    if (typeof issue === "string") return [issue];
    if (issue.code === "AI_REVIEW_SKIPPED") return [];
    return [[issue.region, issue.reason || issue.message || issue.code].filter(Boolean).join("：")];
  });
}
