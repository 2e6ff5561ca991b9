/*
 * Carries a stored draft through the publishing steps, one scheduled run per step, with the stored
 * draft as the only state passed between runs. `queueDraft` stores the draft as running at the
 * first step and plans it; the scheduler then calls `advance`, which rereads the draft, runs the
 * step named in its `pipeline_task` and hands the outcome to `follow` or `fail`. `follow` stores
 * the next step and plans again, or closes the run through `end`, which also tells the product
 * library. `createPipeline` has to run before planned drafts move, because it registers `advance`
 * with the scheduler.
 */
import { randomUUID } from "node:crypto";
import { isDraftRunning } from "../../../contracts/core/draft-status";
import { publishStepLabels, type DraftForm, type PipelineReport, type PipelineStep, type PipelineTask, type PublishStepKey } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { ApiError, refuse } from "../api-error";
import type { Core } from "../core";
import { GatewayError, writeFailure } from "../gateway";
import { findPack } from "../packs/slots";
import { rememberPublishedCodes } from "./published-codes";
import { storeCommand, usableStore } from "../stores/credentials";
import { abandonWrite, isSent } from "../stores/store-writes";
import { describeForm } from "./build-form";
import { checkDraft } from "./build-payload";
import { completeForm } from "./complete-form";
import { announcePublication, type Attempt, draftsOf, normalRecordId, publicDraft, reportPublication, type StoredDraft, withdrawPublication } from "./publication-store";
import { failureReason } from "./record-failure";
import { originOf } from "./source-publication";
import { codesOf, markImageFailed, matchCategory, uploadNextImage } from "./steps";
import { type SubmissionResult, submitPublication } from "./submission";
import { asEdited, whatGoesOut } from "./what-goes-out";
import type { Workload } from "./workload";

/**
 * The key order of `publishStepLabels` is the running order: `follow` takes the next key and
 * `describeStep` compares positions, so moving a label moves the step.
 */
const STEP_KEYS = Object.keys(publishStepLabels) as PublishStepKey[];

/**
 * Also the interval at which a draft waiting for room asks again.
 */
const STEP_MS = 500;
const IMAGE_MS = 100;
/**
 * Used when a call that was not sent names no wait of its own.
 */
const RETRY_MS = 3000;

/** What a step leaves in the draft. `waitMs` means: the same step again, after that time. */
interface StepResult {
  /**
   * Laid over the stored draft by `follow`. A step reports failure by throwing, not through this
   * result.
   */
  changes?: Partial<StoredDraft>;
  waitMs?: number;
}

export interface Pipeline {
  cancel(draft: StoredDraft): void;
  report(draft: StoredDraft): PipelineReport;
  busy(): boolean;
}

const attemptOf = (draft: StoredDraft): Attempt => ({
  recordId: normalRecordId(draft.id), productId: draft.product_id, storeId: draft.store_credential_id, mode: "normal",
});

/** SHEIN has the product, however that became known: the library shows it, and its orders lead back to it. */
export function reportSuccess(core: Core, draft: StoredDraft): void {
  rememberPublishedCodes(core, codesOf(draft.form), draft.product_id, normalRecordId(draft.id));
  reportPublication(core, attemptOf(draft), { step: "", failure: "" });
}

const planDraft = (core: Core, id: string, delay: number) => core.scheduler.plan("publish-draft", id, delay);

export function queueDraft(core: Core, draft: StoredDraft): StoredDraft {
  if (isDraftRunning(draft)) refuse(409, "商品正在发布，请勿重复提交");
  // An unclear outcome may mean that the product is already there, so a new start could publish it
  // twice.
  if (draft.form._publication_outcome?.can_retry === false) refuse(409, "上次提交的结果还没有核对，不能再次提交");
  if (draft.remote_spu_name) refuse(409, "商品已发布成功，不能重复发布");
  const store = usableStore(core, draft.store_credential_id);
  const { form, submission } = whatGoesOut(core, draft, store);
  // Every start goes back to the first step, whatever step an earlier run ended at.
  const pipeline_task: PipelineTask = { status: "待处理", current_step: "select_context", error_message: "", submit: true };
  // The new `submission` replaces the stored one even when it is undefined, so the submit step
  // reuses an earlier one only if `whatGoesOut` handed it back.
  const queued = draftsOf(core).put({
    ...draft, ...describeForm(form, store), submission, status: "处理中", error_message: "", updated_at: core.now(), form: { ...form, pipeline_task },
  });
  announcePublication(core, attemptOf(draft));
  planDraft(core, draft.id, STEP_MS);
  return queued;
}

/** Takes drafts to SHEIN step by step. Every step begins from what is stored, so a restart loses nothing. */
export function createPipeline(core: Core, workload: Workload): Pipeline {
  const drafts = draftsOf(core);
  const plan = (id: string, delay: number) => planDraft(core, id, delay);

  const steps: Record<PublishStepKey, (draft: StoredDraft, store: StoreCredential) => Promise<StepResult>> = {
    async select_context(draft) {
      // An own product has its form from the seller, not from a pack.
      if (!draft.form._manual_product) findPack(core, draft.pack_id);
      return {};
    },
    async sync_store(_draft, store) {
      await storeCommand(core, store, "query_store_info", {});
      const { allowed } = await storeCommand<{ allowed: boolean }>(core, store, "check_publish_permission", {});
      return allowed ? {} : refuse(409, "店铺的商品发布额度已用完");
    },
    async sync_catalog(draft, store) {
      // The seller's own choice outweighs the match.
      if (draft.form.category_id) return {};
      const match = await matchCategory(core, store, draft.form);
      const category = { category_id: match.category_id, product_type_id: match.product_type_id };
      return { changes: { ...category, category_match: { ...match }, form: { ...draft.form, ...category, category_name_path: match.category_name_path } } };
    },
    async upload_images(draft, store) {
      const { form, isDone } = await uploadNextImage(core, store, draft.form);
      return { changes: { form }, ...(!isDone && { waitMs: IMAGE_MS }) };
    },
    async auto_fill(draft, store) {
      return { changes: { form: await completeForm(core, store, draft.pack_id, draft.form) } };
    },
    async build_payload(draft, store) {
      // Only the payload is taken from the check here; `validate` runs the check again and keeps
      // its whole result, including the `validation` that `follow` reads.
      return { changes: { payload: checkDraft(core, draft, draft.form, store).payload, ...describeForm(draft.form, store) } };
    },
    async validate(draft, store) {
      return { changes: checkDraft(core, draft, draft.form, store) };
    },
    async submit(draft, store) {
      // A repeated run finds the submission stored by the first one and so keeps its `request_id`;
      // a new id is drawn only when there is none.
      const submission = draft.submission ?? { request_id: randomUUID(), store_id: store.supplier_id, payload: draft.payload ?? {}, ...originOf(core, draft) };
      // On disk before it leaves: whoever finds the draft after a crash sends this one again, not another.
      drafts.put({ ...draft, submission });
      // Reads the store anew at each call. Comparing the `request_id` tells this attempt from a
      // later one of the same draft, which would also count as running.
      const isWanted = () => {
        const current = drafts.get(draft.id);
        return current !== undefined && isDraftRunning(current) && current.submission?.request_id === submission.request_id;
      };
      return settle(draft, await submitPublication(core, submission, isWanted));
    },
  };

  // Turns the answer into a step result. A refusal is thrown, so that `advance` catches it and
  // ends the draft through `fail`; waiting runs the submit step again after the given time.
  function settle(draft: StoredDraft, result: SubmissionResult): StepResult {
    switch (result.state) {
      case "waiting":
        return { waitMs: result.retryAfterMs };
      case "accepted":
        return { changes: acceptedChanges(core, draft.form, result.receipt.spu_name, { ...result.receipt }) };
      case "refused":
        return refuse(409, result.message);
      case "unknown":
        // Returned rather than thrown, so that `can_retry: false` reaches the stored form.
        // `queueDraft`, `follow` and `end` all go by that mark.
        return {
          changes: {
            status: "失败",
            error_message: result.message,
            form: { ...draft.form, _publication_outcome: { state: "unknown", can_retry: false, message: result.message, child_draft_ids: [] } },
          },
        };
    }
  }

  // Stores the final state first and reports afterwards, since the library looks through the
  // stored drafts for running ones and would still count this one as pending.
  function end(draft: StoredDraft, task: Partial<PipelineTask>, changes: Partial<StoredDraft>): void {
    const form = changes.form ?? draft.form;
    // A form whose submission was sent stays as it is; otherwise it goes back through `asEdited`,
    // as it does on cancelling.
    const isOut = draft.submission && isSent(core, draft.submission);
    const ended = drafts.put({
      ...draft, ...changes, updated_at: core.now(),
      form: { ...(isOut ? form : asEdited(form)), pipeline_task: { status: "失败", ...draft.form.pipeline_task, ...task } },
    });
    const step = publishStepLabels[(ended.form.pipeline_task?.current_step ?? "submit") as PublishStepKey];
    // An unclear outcome is reported neither as success nor as failure, so the product keeps
    // showing what `announcePublication` set.
    if (ended.form._publication_outcome?.can_retry === false) return;
    if (ended.remote_spu_name) reportSuccess(core, ended);
    else reportPublication(core, attemptOf(ended), { step, failure: failureReason(ended) });
  }

  /** Runs one step and writes its result and the next state together. */
  async function advance(id: string): Promise<void> {
    const draft = drafts.get(id);
    const step = draft?.form.pipeline_task?.current_step as PublishStepKey | undefined;
    if (!draft || !step || !isDraftRunning(draft)) return;
    // Room is asked for once per run: `follow` stores 运行中, so later steps keep the place. Without
    // room nothing is written and the draft asks again after 500 ms.
    if (draft.form.pipeline_task?.status === "待处理") {
      if (!workload.hasRoom()) return plan(id, STEP_MS);
      // At once, so that no other takes the same place.
      drafts.put({ ...draft, form: { ...draft.form, pipeline_task: { ...draft.form.pipeline_task, status: "运行中" } } });
    }
    let result: StepResult | undefined;
    let failure = "";
    try {
      result = await steps[step](draft, usableStore(core, draft.store_credential_id));
    } catch (error) {
      // The request never went out, so repeating the step is no second write. A `retryAfterMs` of
      // 0 counts as none and gives 3000 ms.
      if (error instanceof GatewayError && writeFailure(error) === "not_sent") result = { waitMs: error.retryAfterMs || RETRY_MS };
      else if (error instanceof ApiError) failure = error.detail;
      else {
        console.error(`发布步骤 ${step} 出错`, error);
        failure = "本地服务出错，请稍后重试";
      }
    }
    // Cancelled or deleted while the step ran, perhaps begun anew since.
    const current = drafts.get(id);
    if (!current || !isDraftRunning(current) || current.form.pipeline_task?.current_step !== step) return;
    // Builds on the reread draft, because the submit step has stored its submission meanwhile and
    // the older copy lacks it. The transaction keeps the draft and the library's records in step.
    core.store.transaction(() => (result ? follow(current, step, result) : fail(current, step, failure)));
  }

  function fail(draft: StoredDraft, step: PublishStepKey, reason: string): void {
    const { form, message } = step === "upload_images" ? markImageFailed(draft.form, reason) : { form: draft.form, message: reason };
    end(draft, { status: "失败", current_step: step, error_message: message }, { status: "失败", error_message: message, form });
  }

  function follow(draft: StoredDraft, step: PublishStepKey, { changes = {}, waitMs }: StepResult): void {
    const changed = { ...draft, ...changes };
    const next = STEP_KEYS[STEP_KEYS.indexOf(step) + 1];
    // Missing details stop the run before anything is submitted. The task is stored as 失败 but the
    // draft as 待补齐, which `describeStep` shows as 需补齐.
    if (waitMs === undefined && step === "validate" && changed.validation && !changed.validation.ready) {
      return end(draft, { status: "失败", current_step: step, error_message: "" }, { ...changes, status: "待补齐" });
    }
    if (waitMs === undefined && !next) {
      const isUnknown = changed.form._publication_outcome?.can_retry === false;
      return end(draft, { status: isUnknown ? "失败" : "完成", current_step: step, error_message: isUnknown ? changed.error_message : "" }, changes);
    }
    // With a wait the step stays the same; without one the task moves to the next key.
    const task: PipelineTask = { ...draft.form.pipeline_task, status: "运行中", current_step: waitMs === undefined ? next ?? step : step };
    drafts.put({ ...changed, updated_at: core.now(), form: { ...changed.form, pipeline_task: task } });
    plan(draft.id, waitMs ?? STEP_MS);
  }

  const { busy } = core.scheduler.work("publish-draft", advance);
  // A step that a stop of the Core cut off has no plan any more.
  core.scheduler.resume(() => {
    // Runs the stored step again from its beginning, so a step must bear being repeated.
    for (const draft of drafts.all()) if (isDraftRunning(draft)) plan(draft.id, 0);
  });

  return {
    // A step may still be running now. Its result is dropped, because `advance` finds the draft no
    // longer running, and `isWanted` turns false for a submission under way.
    cancel(draft) {
      if (!isDraftRunning(draft)) refuse(409, "发布任务已结束");
      if (draft.submission && isSent(core, draft.submission)) refuse(409, "商品已提交给 SHEIN，不能取消");
      if (draft.submission) abandonWrite(core, draft.submission);
      drafts.put({
        ...draft, status: "已取消", updated_at: core.now(), form: { ...asEdited(draft.form), pipeline_task: { ...draft.form.pipeline_task, status: "取消" } },
      });
      // Must follow the write above, or the draft would still count as running and the product
      // would stay at 发布中.
      withdrawPublication(core, draft.product_id);
    },
    report: (draft) => ({
      draft: publicDraft(draft),
      steps: STEP_KEYS.map((key) => describeStep(draft, key)),
      current_step: draft.form.pipeline_task?.current_step ?? "select_context",
    }),
    busy,
  };
}

/**
 * Takes the outcome mark out of the form, since `end` would otherwise treat the success as unclear
 * and not report it. The stored `remote_spu_name` makes `queueDraft` refuse a second start.
 */
export function acceptedChanges(core: Core, form: DraftForm, remote_spu_name: string, remote_result: Record<string, unknown>): Partial<StoredDraft> {
  const { _publication_outcome: _open, _edited_skcs: _edited, ...settled } = form;
  const pipeline_task: PipelineTask = { ...form.pipeline_task, status: "完成", error_message: "" };
  return { status: "成功", error_message: "", remote_spu_name, submitted_at: core.now(), remote_result, form: { ...settled, pipeline_task } };
}

/**
 * Derives the status from the position: with the task running at `upload_images`, earlier keys
 * show 完成, that one 运行中 and later ones 待执行. Without a task no step is current.
 */
function describeStep(draft: StoredDraft, key: PublishStepKey): PipelineStep {
  const task = draft.form.pipeline_task;
  const at = STEP_KEYS.indexOf((task?.current_step ?? "select_context") as PublishStepKey);
  const position = STEP_KEYS.indexOf(key);
  const isCurrent = position === at && task !== undefined;
  // Issues belong to the `validate` step and disappear once the product has a remote name.
  const issues = key === "validate" && !draft.remote_spu_name ? draft.validation?.issues ?? [] : [];
  let status = position < at ? "完成" : "待执行";
  if (isCurrent) {
    status = { 待处理: "待执行", 排队中: "待执行", 运行中: "运行中", 完成: "完成", 已完成: "完成", 取消: "待执行", 失败: "失败" }[task.status];
    if (draft.status === "待补齐") status = "需补齐";
  }
  const description = isCurrent && task.status === "失败" && task.error_message ? task.error_message : "";
  return { key, title: publishStepLabels[key], status, description, issues };
}
