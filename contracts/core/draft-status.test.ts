/*
 * Checks the word that the records show for a draft, and whether a run counts as still going. Two
 * small builders make the drafts, so each case states just the fields that decide it.
 */
import { expect, it } from "vitest";
import { draftDisplayStatus, isDraftRunning } from "./draft-status";
import type { DraftForm, PublishDraft } from "./publication";

/**
 * `form` is spread last, so the second argument wins over a form in `changes`; the cast covers the
 * fields left out.
 */
const draft = (changes: Partial<PublishDraft>, form: DraftForm = {}) =>
  ({ status: "处理中", error_message: "", ...changes, form }) as PublishDraft;
const task = (status: NonNullable<DraftForm["pipeline_task"]>["status"], submit = true): DraftForm => ({ pipeline_task: { status, submit } });

// Several cases set conflicting fields to fix the precedence: a queued task beats an old error and
// the status 失败, giving 处理中.
it.each<[string, PublishDraft | undefined, string]>([
  ["no draft", undefined, "处理中"],
  ["nothing known", draft({}), "处理中"],
  ["confirmed by hand", draft({ error_message: "未知" }, { _publication_outcome: { state: "manual_confirmed", can_retry: false } }), "成功"],
  ["unknown result", draft({ status: "失败" }, { _publication_outcome: { state: "unknown", can_retry: false } }), "待核对"],
  ["submitted in spite of an error", draft({ submitted_at: "2026-01-01", error_message: "晚到的错误" }), "成功"],
  ["cancelled", draft({ error_message: "旧错误" }, task("取消")), "已取消"],
  ["queued again after an error", draft({ status: "失败", error_message: "旧错误" }, task("排队中")), "处理中"],
  ["ended without a product", draft({}, task("完成")), "失败"],
  ["only prepared", draft({}, task("完成", false)), "处理中"],
  ["fields missing", draft({ validation: { error_count: 2 } }), "失败"],
])("lists a draft: %s", (_case, listed, status) => expect(draftDisplayStatus(listed)).toBe(status));

it("knows a run from the moment it was asked for", () => {
  // `as const` keeps the literal types that `task` requires.
  expect((["待处理", "排队中", "运行中", "完成", "失败"] as const).map((status) => isDraftRunning(draft({}, task(status))))).toEqual([
    true, true, true, false, false,
  ]);
});
