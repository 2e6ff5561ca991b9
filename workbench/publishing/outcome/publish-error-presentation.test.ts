/*
 * Pins down how a failed publication is put into words, and when a retry is blocked. The cases
 * follow an order of precedence: an unknown outcome speaks before everything else, then a conflict
 * of supplier codes, then a category code at the start of the error, then the failed step. Small
 * builders make publications with just the fields under test, and the same drafts are passed to
 * several functions to show that their answers agree.
 */
import { describe, expect, it } from "vitest";
import type { PipelineReport, PipelineTask } from "../../../contracts/core/publication";
import type { Publication } from "./publication-state";
import {
  compactIssueTooltip,
  getPublishFailureSummary,
  getSupplierCodeConflict,
  hasUnsupportedVariant,
  presentCategoryPipeline,
  shouldBlockSupplierCodeRetry,
  shouldShowBlockingErrors,
} from "./publish-error-presentation";

/**
 * Fails both the publication and its pipeline task, as the step's name is read from the task. The
 * next builder has no task, which stands for a failure before any run.
 */
const failedTask = (task: Partial<PipelineTask>): Publication => ({ status: "失败", form: { pipeline_task: { status: "失败", ...task } } });
const failed = (error_message: string): Publication => ({ status: "失败", error_message });

describe("a conflict of supplier codes", () => {
  // Spacing, letter case and a line break inside the error must not hide a conflict. In the
  // planning conflicts, a code that is merely occupied leaves the retry open, while one submitted
  // or being submitted blocks it. The last row mentions the SKU without a duplicate, so it is no
  // conflict.
  it.each([
    ["货号规划冲突：A1 已被占用", "货号需要核对", false],
    ["货号规划冲突 : A1 已提交", "货号需要核对", true],
    ["正在提交 货号规划冲突：", "货号需要核对", true],
    ["卖家 sku 重复", "货号冲突，需要先核对", true],
    ["卖家SKU：A123\n与 SKC：B456 重复", "货号冲突，需要先核对", true],
    ["卖家 SKU 缺失", undefined, false],
  ])("%j reads %s, retry blocked: %s", (error, message, blocked) => {
    expect(getSupplierCodeConflict(failed(error))?.message).toBe(message);
    expect(shouldBlockSupplierCodeRetry(failed(error))).toBe(blocked);
  });

  it("names a missing reason, and is silent while the publication runs or once it is through", () => {
    // Nothing follows the colon, so the description has to supply a reason of its own.
    const conflict = failed("货号规划冲突：");
    expect(getSupplierCodeConflict(conflict)?.description).toMatch(/^当前货号的使用情况需要核实。请先核对/);
    // Two states still in progress and two that are through, each laid over the same conflict. The
    // old error text is still there and must be ignored.
    for (const state of [{ status: "排队中" }, { status: "发布中" }, { remote_spu_name: "s1" }, { submitted_at: "2026-01-01" }]) {
      expect(getPublishFailureSummary({ ...conflict, ...state })).toBeUndefined();
      expect(shouldBlockSupplierCodeRetry({ ...conflict, ...state })).toBe(false);
    }
    // The task's status counts too, even though the publication itself still says 失败.
    expect(getSupplierCodeConflict({ ...conflict, form: { pipeline_task: { status: "排队中" } } })).toBeUndefined();
  });
});

describe("the headline of a failure", () => {
  // The rows with current_step "submit" would be named after that step if the category code or the
  // conflict did not take precedence. In the last row the code stands inside the sentence, so it
  // is treated as ordinary text.
  it.each<[string, Publication, string, string]>([
    ["the failed step, with the saved error", { ...failedTask({ current_step: "upload_images" }), error_message: "图片过大" }, "上传图片失败", "图片过大"],
    ["a step that is not known", failedTask({ current_step: "later", error_message: "超时" }), "发布任务失败", "超时"],
    ["a failure before any run", failed("资料包缺失"), "发布任务失败", "资料包缺失"],
    ["the category before the step", failedTask({ current_step: "submit", error_message: "[STORE_TREE_UNSYNCED] 类目未同步" }), "发布类目预检未通过", "[STORE_TREE_UNSYNCED] 类目未同步"],
    ["the conflict before the step", failedTask({ current_step: "submit", error_message: "卖家SKU重复" }), "货号冲突，需要先核对", ""],
    ["a code that does not begin the error", failed("见 [STORE_TREE_UNSYNCED]"), "发布任务失败", "见 [STORE_TREE_UNSYNCED]"],
  ])("tells %s", (_case, draft, message, description) => {
    const summary = getPublishFailureSummary(draft);
    expect(summary?.message).toBe(message);
    expect(summary?.description).toContain(description);
  });

  it("lists the first six blocking issues", () => {
    // Items 0 and 1 are warnings and drop out, leaving eight errors. The first six are f2 to f7;
    // f2 has no message and is listed by its field alone, while f8 and f9 are cut off.
    const issues = Array.from({ length: 10 }, (_, index) => ({ level: index < 2 ? "warning" : "error", field: `f${index}`, message: index === 2 ? "" : "必填" }));
    const draft = { status: "待补齐", validation: { error_count: 8, issues } };
    expect(getPublishFailureSummary(draft)).toEqual({ message: "发布前字段需要补齐", description: "f2；f3：必填；f4：必填；f5：必填；f6：必填；f7：必填" });
    // A count without a list still gives a headline, with a pointer to the validation result.
    expect(getPublishFailureSummary({ ...draft, validation: { error_count: 1 } })?.description).toBe("请查看商品的字段校验结果");
  });
});

it("shows missing fields only once a run has stopped without success", () => {
  // Every draft here has five validation errors, so only the state of the run decides whether they
  // are shown.
  const draft = (task: PipelineTask["status"], more: Publication = {}): Publication =>
    ({ status: "失败", validation: { error_count: 5 }, form: { pipeline_task: { status: task } }, ...more });
  expect([draft("运行中"), draft("排队中"), draft("失败"), draft("失败", { remote_spu_name: "s1" })].map(shouldShowBlockingErrors))
    .toEqual([false, false, true, false]);
});

it("lets only the seller's confirmation speak for an unknown outcome", () => {
  // Carries a category error and a validation error as well, to show that the frozen outcome
  // silences both.
  const draft: Publication = {
    ...failed("[STORE_TREE_UNSYNCED] 类目"),
    validation: { error_count: 1 },
    form: { _publication_outcome: { state: "unknown", can_retry: false, message: "等待回执" } },
  };
  expect(getSupplierCodeConflict(draft)).toMatchObject({ message: "提交结果待核对", description: "等待回执" });
  expect([shouldBlockSupplierCodeRetry(draft), shouldShowBlockingErrors(draft), getPublishFailureSummary(draft)]).toEqual([true, false, undefined]);
  // The report stops at "validate", yet it is the submit step that takes the new title, because
  // the submission is what remains unknown.
  expect(presentCategoryPipeline(report(draft, "validate")).steps.map(({ title }) => title)).toEqual(["本地必填校验", "提交结果待核对"]);
});

it("renames the step at which the check of the category failed", () => {
  const failure = report(failed("[STORE_LEAF_AMBIGUOUS] 两个类目"), "validate");
  const shown = presentCategoryPipeline(failure);
  expect(shown.steps.map(({ title, status }) => [title, status])).toEqual([["发布类目预检", "失败"], ["提交 SHEIN", "待执行"]]);
  // The report passed in keeps its old title, so the renaming must work on a copy.
  expect(failure.steps[0]?.title).toBe("本地必填校验");
  const other = report(failed("网络错误"), "validate");
  // toBe compares identity: with nothing to rename, the same object comes back.
  expect(presentCategoryPipeline(other)).toBe(other);
});

it("finds variants that the category does not take, and counts issues briefly", () => {
  // An error on this field counts and a warning does not, whereas an entry in the form's own list
  // is enough without any level.
  const issue = { field: "skc_list[0].variant_support" };
  expect(hasUnsupportedVariant({ validation: { issues: [{ ...issue, level: "error" }] } })).toBe(true);
  expect(hasUnsupportedVariant({ validation: { issues: [{ ...issue, level: "warning" }] } })).toBe(false);
  expect(hasUnsupportedVariant({ form: { variant_support_issues: [{}] } })).toBe(true);
  // Anything but a filled list gives an empty tooltip, including a value that is no list at all.
  expect([compactIssueTooltip(Array.from({ length: 12 }, () => issue)), compactIssueTooltip([]), compactIssueTooltip("x")])
    .toEqual(["当前有 12 项需要处理，完整原因请查看顶部提示。", "", ""]);
});

/**
 * Always the same two steps, the first failed and the second waiting, so that a changed title or
 * status can only come from the function under test.
 */
function report(draft: Publication, current_step: string): PipelineReport {
  const step = { description: "", issues: [] };
  return {
    draft,
    current_step,
    steps: [
      { ...step, key: "validate", title: "本地必填校验", status: "失败" },
      { ...step, key: "submit", title: "提交 SHEIN", status: "待执行" },
    ],
  } as unknown as PipelineReport;
}
