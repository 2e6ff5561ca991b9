/*
 * Carries an opportunity publication from order to outcome in small scheduled steps. The stored
 * task is the only state between steps: its status picks the phase, the phase returns changes, and
 * advance saves them and plans the next step while the task is active. The path runs from waiting
 * through category and pictures, then completion and validation, to submission. Because progress
 * lives in the store, a restart can pick up active tasks where they stood. The submission is
 * stored before it is sent, and later steps reuse it.
 */
import { randomUUID } from "node:crypto";
import type { DraftForm, OpportunityTaskStatus } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { ApiError, refuse } from "../api-error";
import type { Core } from "../core";
import { GatewayError, writeFailure } from "../gateway";
import { rememberPublishedCodes } from "./published-codes";
import { recordsOf, type StoredPack } from "../records";
import { usableStore } from "../stores/credentials";
import { describeForm, marketOf, type PublishOptions } from "./build-form";
import { buildPayload, validateForm } from "./build-payload";
import { completeForm } from "./complete-form";
import {
  announcePublication, type Attempt, isTaskActive, opportunityRecordId, opportunityTasksOf, reportPublication, type StoredOpportunityTask,
} from "./publication-store";
import { originOf } from "./source-publication";
import { codesOf, matchCategory, uploadNextImage } from "./steps";
import { submitPublication } from "./submission";
import { whatGoesOut } from "./what-goes-out";
import type { Workload } from "./workload";

const STEP_MS = 2000;
const IMAGE_MS = 250;
/**
 * Applies when the gateway error names no waiting time of its own, or names zero.
 */
const RETRY_MS = 3000;

/**
 * What a phase hands back: the fields to store and, optionally, the delay before the next step.
 * Without waitMs the next step comes after STEP_MS.
 */
interface Advance {
  changes: Partial<StoredOpportunityTask>;
  waitMs?: number;
}

/** A task before it begins, or begins again. */
type Order = Omit<StoredOpportunityTask, "form" | "status" | "product_title" | "error_message" | "updated_at"> & { form?: DraftForm };

export interface OpportunityPublisher {
  /** Refuses a product that is at the store already or on its way there. */
  create(pack: StoredPack, storeId: string, options: PublishOptions): StoredOpportunityTask;
  retry(task: StoredOpportunityTask): StoredOpportunityTask;
  busy(): boolean;
}

const attemptOf = (task: StoredOpportunityTask): Attempt => ({
  recordId: opportunityRecordId(task.id), productId: task.product_id, storeId: task.store_credential_id, mode: "opportunity",
});

/** Publications to an opportunity that SHEIN offers: prepared, checked and then sent as one piece. */
export function createOpportunityPublisher(core: Core, workload: Workload): OpportunityPublisher {
  const tasks = opportunityTasksOf(core);
  const plan = (id: string, delay: number) => core.scheduler.plan("publish-opportunity", id, delay);

  async function prepare(task: StoredOpportunityTask, store: StoreCredential): Promise<Advance> {
    // The match is saved as a step of its own, so a later failure in uploading doesn't ask for the
    // category again. The next run sees category_match and goes straight to the pictures.
    if (!task.category_match) {
      const match = await matchCategory(core, store, task.form);
      const category = { category_id: match.category_id, product_type_id: match.product_type_id };
      return { changes: { category_match: { ...match }, form: { ...task.form, ...category } } };
    }
    // One call handles one picture and the form is stored after each, so an interruption loses at
    // most the picture in progress. While more remain the status stays the same, and the next step
    // follows after 250 ms.
    const { form, isDone } = await uploadNextImage(core, store, task.form);
    if (!isDone) return { changes: { form }, waitMs: IMAGE_MS };
    return { changes: { form, status: "待确认", opportunity: { category_id: form.category_id, image_count: form.skc_list?.length ?? 0 } } };
  }

  async function check(task: StoredOpportunityTask, store: StoreCredential): Promise<Advance> {
    const form = await completeForm(core, store, task.pack_id, task.form);
    // Validation looks at the payload built from the completed form, with codes and filled fields
    // in place. The order matters: checking before completeForm would report gaps that it is about
    // to fill.
    const validation = validateForm(form, buildPayload(form, store));
    const { publish_supplier_code = "" } = describeForm(form, store);
    // All issues are joined into one message, which advance stores as the task's error. The
    // completed form is not saved in that case, because the phase throws before returning its
    // changes.
    if (!validation.ready) refuse(422, validation.issues?.map(({ location, message }) => `${location}：${message}`).join("；") ?? "");
    return { changes: { form, validation, publish_supplier_code, status: "发布中" } };
  }

  async function submit(task: StoredOpportunityTask, store: StoreCredential): Promise<Advance> {
    // A task that already has a submission keeps its request id and payload, so a repeated step
    // asks about the same request instead of making a second one.
    const submission = task.submission ?? { request_id: randomUUID(), store_id: store.supplier_id, payload: buildPayload(task.form, store), ...originOf(core, task) };
    // As for a draft: stored first, then sent, and never replaced by another.
    tasks.put({ ...task, submission });
    const result = await submitPublication(core, submission);
    // No status change, so the task stays in this phase and asks again after the given delay.
    if (result.state === "waiting") return { changes: {}, waitMs: result.retryAfterMs };
    // It is not known whether the product arrived, so the task fails with a flag that makes retry
    // refuse until the outcome is settled.
    if (result.state === "unknown") return { changes: { status: "失败", error_message: result.message, result_requires_manual_confirmation: true } };
    if (result.state === "accepted") {
      return { changes: { status: "成功", error_message: "", remote_spu_name: result.receipt.spu_name, submitted_at: core.now(), remote_result: { ...result.receipt } } };
    }
    // The refusal throws, and advance turns it into a failed task with this message.
    return refuse(409, result.message);
  }

  const PHASES: Partial<Record<OpportunityTaskStatus, (task: StoredOpportunityTask, store: StoreCredential) => Promise<Advance>>> = {
    async 待准备({ id }) {
      // At once, so that no other takes the same place.
      if (workload.hasRoom()) tasks.patch(id, { status: "准备中" });
      // The status was patched directly when there was room. With no room it stays unchanged, and
      // the task is planned again and tries once more after STEP_MS.
      return { changes: {} };
    },
    准备中: prepare,
    待确认: check,
    发布中: submit,
  };

  async function advance(id: string): Promise<void> {
    const task = tasks.get(id);
    const phase = task && PHASES[task.status];
    // A deleted task, or one whose status has no phase, ends here without planning another step.
    if (!phase) return;
    let result: Advance;
    try {
      result = await phase(task, usableStore(core, task.store_credential_id));
    } catch (error) {
      // Nothing reached the platform, so trying again can't publish twice. The task keeps its
      // status and repeats the same phase instead of failing.
      const isWaiting = error instanceof GatewayError && writeFailure(error) === "not_sent";
      if (!(error instanceof ApiError)) console.error("机会商品发布出错", error);
      const message = error instanceof ApiError ? error.detail : "本地服务出错，请稍后重试";
      result = isWaiting ? { changes: {}, waitMs: error.retryAfterMs || RETRY_MS } : { changes: { status: "失败", error_message: message } };
    }
    // The task is read again because the phase may have written to it, as submit does with the
    // submission. Merging into the copy from the start would drop that. If the task was deleted
    // meanwhile, it must not be put back.
    const current = tasks.get(id);
    if (!current) return;
    // The new state and the plan for the next step belong together: an active task saved without a
    // plan would stand still until the next resume.
    core.store.transaction(() => {
      const changed = tasks.put({ ...current, ...result.changes, updated_at: core.now() });
      if (isTaskActive(changed)) return plan(id, result.waitMs ?? STEP_MS);
      // An unknown outcome is neither a success nor a failure, so no codes are remembered and
      // nothing is reported yet.
      if (changed.result_requires_manual_confirmation) return;
      // Codes are remembered only once the platform has given the product a number, so a failed
      // attempt doesn't claim them.
      if (changed.remote_spu_name) rememberPublishedCodes(core, codesOf(changed.form), changed.product_id, opportunityRecordId(id));
      reportPublication(core, attemptOf(changed), { step: "机会商品发布", failure: changed.error_message });
    });
  }

  const { busy } = core.scheduler.work("publish-opportunity", advance);
  // Tasks that were active when the service stopped have their next step planned without delay.
  // Their stored status decides which phase that is.
  core.scheduler.resume(() => {
    for (const task of tasks.all()) if (isTaskActive(task)) plan(task.id, 0);
  });

  /** Begins a new task, or an earlier one again, with what the seller has set by now. */
  function start(task: Order, store: StoreCredential): StoredOpportunityTask {
    const { form, submission } = whatGoesOut(core, task, store);
    const { publish_price_min, publish_price_max, publish_price_currency, publish_inventory_min, publish_inventory_max } = describeForm(form, store);
    // A kept submission also keeps the category, opportunity and validation, since they belong to
    // the payload already fixed. Without one they are set to undefined explicitly, because the
    // spread task would otherwise carry the old match over and prepare would skip matching.
    const started = tasks.put({
      ...task, form, submission, status: "待准备", error_message: "", updated_at: core.now(), product_title: form.title ?? "",
      publish_price_min, publish_price_max, publish_price_currency, publish_inventory_min, publish_inventory_max,
      ...(!submission && { category_match: undefined, opportunity: undefined, validation: undefined }),
    });
    announcePublication(core, attemptOf(started));
    // The status is back at the beginning, so even a task with a kept submission passes through
    // the phases again. The work starts after this delay, and the caller gets the task at once.
    plan(started.id, STEP_MS);
    return started;
  }

  return {
    create(pack, storeId, options) {
      const store = usableStore(core, storeId);
      const market = marketOf(recordsOf(core.store).products.get(pack.product_id), store);
      const order = {
        id: randomUUID(), product_id: pack.product_id, pack_id: pack.id, options,
        store_credential_id: store.id, store_name: store.store_name, created_at: core.now(), business_mode: store.supplier_business_mode ?? "", target_market: market, publish_site: store.market_code,
      };
      return start(order, store);
    },
    retry(task) {
      if (isTaskActive(task)) refuse(409, "任务正在处理，请勿重复提交");
      // Sending again while the earlier result is open could publish the product twice.
      if (task.result_requires_manual_confirmation) refuse(409, "上次提交的结果还没有核对，不能再次提交");
      if (task.remote_spu_name) refuse(409, "商品已发布成功，不能重复发布");
      // The store is looked up again, so a changed or no longer usable store is noticed before the
      // task is reset.
      return start(task, usableStore(core, task.store_credential_id));
    },
    busy,
  };
}
