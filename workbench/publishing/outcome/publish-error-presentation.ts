// What the screens say about a publication that needs attention, and whether it may be sent again.
import type { PipelineReport, PipelineStep, ValidationIssue } from "../../../contracts/core/publication";
import {
  failureText,
  isFinished,
  isInFlight,
  isOutcomeFrozen,
  pipelineTaskOf,
  publicationOutcomeOf,
  type Publication,
} from "./publication-state";
import { publishStepLabel } from "./publish-step-labels";

export interface FailureSummary {
  message: string;
  description: string;
}

export interface SupplierCodeConflict extends FailureSummary {
  rawError: string;
}

type MaybePublication = Publication | null | undefined;

/**
 * Each code is matched as a bracketed prefix of the failure text, as in "[STORE_LEAF_AMBIGUOUS]
 * …". A code that stands further on in the text does not count, and a code missing from this list
 * leaves the draft to the more general headlines.
 */
export const categoryPrecheckCodes = [
  "SOURCE_MAPPING_MISSING",
  "SOURCE_EVIDENCE_MISSING",
  "STORE_LEAF_UNAVAILABLE",
  "STORE_LEAF_AMBIGUOUS",
  "STORE_TREE_UNSYNCED",
  "CHILD_CATEGORY_CONFLICT",
  "CHILD_CATEGORY_EXCLUDED",
  "SEALED_CATEGORY_CONFLICT",
  "INTIMATE_CATEGORY_CONFLICT",
  "CATEGORY_IDENTITY_CONFLICT",
  "CATEGORY_IDENTITY_EXCLUDED",
] as const;

/**
 * Group 1 takes everything after the half-width or full-width colon, line breaks included. Without
 * the g flag, exec and test keep no position between calls, so the constant can be shared.
 */
const PLANNING_CONFLICT = /货号规划冲突\s*[:：]([\s\S]*)/;
const CONFIRMED_BY_SHEIN = /已提交|平台确认占用|提交结果待核实|正在提交/;
/**
 * The second form needs a seller SKU, then an SKC, then the word for a duplicate, in that order
 * but with any text or line breaks between them.
 */
const SELLER_SKU_DUPLICATE = /卖家\s*sku\s*重复|卖家\s*sku\s*[:：][\s\S]*与\s*skc\s*[:：][\s\S]*重复/i;

const LISTED_ISSUES = 6;

/**
 * Classifies by state first and by wording second. The frozen check has to precede the finished
 * and in-flight check, so that an unknown result is reported whatever those two say.
 */
export function getSupplierCodeConflict(publication: MaybePublication): SupplierCodeConflict | undefined {
  if (!publication) return undefined;
  if (isOutcomeFrozen(publication)) {
    return {
      message: "提交结果待核对",
      description: publicationOutcomeOf(publication).message ?? "",
      rawError: publication.error_message || pipelineTaskOf(publication).error_message || "",
    };
  }
  if (isFinished(publication) || isInFlight(publication)) return undefined;
  const rawError = failureText(publication);
  const planning = PLANNING_CONFLICT.exec(rawError);
  if (planning) {
    // "货号规划冲突：A1 已使用" gives the reason "A1 已使用"; when nothing but blanks follows the colon, the
    // fallback sentence takes its place.
    const reason = planning[1]?.trim() || "当前货号的使用情况需要核实";
    return {
      message: "货号需要核对",
      description: `${reason}。请先核对当前表单和原发布记录，确认结果后再处理；请勿直接重复提交或换号新建商品。`,
      rawError,
    };
  }
  // Reached only when the planning pattern failed, so a text that fits both is presented as a
  // planning conflict.
  if (SELLER_SKU_DUPLICATE.test(rawError)) {
    return {
      message: "货号冲突，需要先核对",
      description:
        "卖家 SKU 已被已有商品占用，换发布方式不会释放货号；先核对对应 SKC 和原发布记录。确认远端结果前，请勿重复提交或换号新建商品。",
      rawError,
    };
  }
  return undefined;
}

/** A planning conflict that SHEIN has not confirmed may be sent again once the form is corrected. */
export function shouldBlockSupplierCodeRetry(publication: MaybePublication): boolean {
  // Blocks before the wording is looked at: the stored error of a frozen publication could read
  // like a plain planning conflict, which the last line would let through.
  if (isOutcomeFrozen(publication)) return true;
  const conflict = getSupplierCodeConflict(publication);
  if (!conflict) return false;
  // A seller SKU duplicate is blocked because it lacks the planning wording. "货号规划冲突：重复" gives
  // false and may be sent again, while "货号规划冲突：已提交" matches the second pattern and stays blocked.
  return !PLANNING_CONFLICT.test(conflict.rawError) || CONFIRMED_BY_SHEIN.test(conflict.rawError);
}

/** A run in progress has required fields missing all the time; they are told only once it has stopped. */
export function shouldShowBlockingErrors(draft: MaybePublication): boolean {
  if (!draft || isOutcomeFrozen(draft) || isFinished(draft)) return false;
  // A missing validation or count is treated as zero, so nothing is shown.
  if (!((draft.validation?.error_count ?? 0) > 0)) return false;
  const task = pipelineTaskOf(draft).status ?? "";
  // The state of the task outranks that of the draft: a draft still marked "失败" stays quiet while
  // its new task is queued or running.
  if (["待处理", "运行中", "排队中"].includes(task)) return false;
  return task === "失败" || ["失败", "待补齐", "已取消"].includes(draft.status ?? "");
}

/** The headline over a draft that needs attention. A frozen outcome has a panel of its own. */
export function getPublishFailureSummary(draft: MaybePublication): FailureSummary | undefined {
  // The most specific cause wins: code conflict, category precheck, failed task, failed draft,
  // then missing fields. Moving a general case up would hide the advice of the ones below it.
  if (!draft || isOutcomeFrozen(draft) || isFinished(draft) || isInFlight(draft)) return undefined;
  const conflict = getSupplierCodeConflict(draft);
  if (conflict) return { message: conflict.message, description: conflict.description };
  const category = getCategoryFailureSummary(draft);
  if (category) return category;

  const task = pipelineTaskOf(draft);
  const error = failureText(draft);
  if (error && task.status === "失败") {
    // An unknown or absent step key has no label, so the headline then reads "发布任务失败".
    return { message: `${publishStepLabel(task.current_step) ?? "发布任务"}失败`, description: error };
  }
  if (error && draft.status === "失败") return { message: "发布任务失败", description: error };
  if (!shouldShowBlockingErrors(draft)) return undefined;
  return {
    message: "发布前字段需要补齐",
    description: describeIssues(issuesOf(draft)) || "请查看商品的字段校验结果",
  };
}

/**
 * Other levels are dropped before the cut, so they never use up one of the six places. Location
 * "颜色" with message "必填" becomes "颜色：必填"; an issue without location and field shows its message
 * alone. An empty result lets the caller use its own sentence.
 */
function describeIssues(issues: readonly ValidationIssue[]): string {
  return issues
    .filter(({ level }) => level === "error")
    .slice(0, LISTED_ISSUES)
    .map(({ location, field, message }) => [location || field, message].filter(Boolean).join("："))
    .filter(Boolean)
    .join("；");
}

export function getCategoryFailureSummary(publication: MaybePublication): FailureSummary | undefined {
  if (!publication || isFinished(publication) || isInFlight(publication)) return undefined;
  const error = failureText(publication);
  return categoryPrecheckCodes.some((code) => error.startsWith(`[${code}]`))
    ? { message: "发布类目预检未通过", description: error }
    : undefined;
}

/** Names the step at which a run really stopped: an unknown result, or the check of the category. */
export function presentCategoryPipeline(report: PipelineReport): PipelineReport {
  const { draft, steps } = report;
  if (!Array.isArray(steps)) return report;
  // When no step has the key, the steps keep their content and no step is added.
  const withStep = (key: string | undefined, change: (step: PipelineStep) => PipelineStep) => ({
    ...report,
    steps: steps.map((step) => (step.key === key ? change(step) : step)),
  });
  if (isOutcomeFrozen(draft)) {
    return withStep("submit", (step) => ({
      ...step,
      title: "提交结果待核对",
      status: "待核对",
      description: "原请求可能已受理。请核对原回执，不要重发；待核价与上架状态另行核对。",
    }));
  }
  if (!getCategoryFailureSummary(draft)) return report;
  // An empty current_step also falls back to that of the task. The step is renamed only if its own
  // status shows a stop, so one that is running or done keeps its title.
  return withStep(report.current_step || pipelineTaskOf(draft).current_step, (step) =>
    ["失败", "需补齐"].includes(step.status)
      ? { ...step, title: "发布类目预检", description: "核对来源类目与当前店铺末级类目；预检未通过时不会继续提交商品。" }
      : step,
  );
}

/**
 * Either source is enough: an error whose field ends in ".variant_support", or a non-empty list on
 * the form itself.
 */
export function hasUnsupportedVariant(draft: MaybePublication): boolean {
  const supportIssues = draft?.form?.variant_support_issues;
  return (
    issuesOf(draft).some(({ level, field }) => level === "error" && field?.endsWith(".variant_support")) ||
    (Array.isArray(supportIssues) && supportIssues.length > 0)
  );
}

/** Stays short however many issues there are: the full reasons stand at the top of the drawer. */
export function compactIssueTooltip(issues: unknown): string {
  return Array.isArray(issues) && issues.length ? `当前有 ${issues.length} 项需要处理，完整原因请查看顶部提示。` : "";
}

function issuesOf(draft: MaybePublication): readonly ValidationIssue[] {
  const issues = draft?.validation?.issues;
  return Array.isArray(issues) ? issues : [];
}
