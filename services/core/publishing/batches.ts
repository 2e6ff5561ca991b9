/*
 * Publishes many products to many stores in the background, one item for each pair. A scheduled
 * step moves items from queued through running (checked) and queueing (sent on) to dispatched;
 * from then on the state comes from the draft or opportunity task that the item points to. Batches
 * are stored after every change, and because steps wait for remote calls, changes are made to a
 * freshly read batch. A restart interrupts what was not yet dispatched, and resume puts it back in
 * the queue.
 */
import { randomUUID } from "node:crypto";
import { draftDisplayStatus } from "../../../contracts/core/draft-status";
import type {
  BatchItemDisplay, BatchItemState, PublicationBatch, PublicationBatchAccepted, PublicationBatchItem, PublicationBatchOptions, PublicationBatchRequest,
  PublicationBatchSummary, RecordDisplayStatus,
} from "../../../contracts/core/publication";
import { ApiError, found, refuse } from "../api-error";
import type { Core } from "../core";
import { fingerprintOf } from "../fingerprint";
import { createModelSettings } from "../settings/model-settings";
import { createPack } from "../packs/create-pack";
import { fillNewPack } from "../packs/size-template";
import { findPack } from "../packs/slots";
import { newestFirst } from "../paging";
import { recordsOf, type StoredPack } from "../records";
import { usableStore } from "../stores/credentials";
import { openSubjects } from "../stores/store-writes";
import { checkPublishOptions } from "./build-form";
import { createDraft } from "./drafts";
import type { OpportunityPublisher } from "./opportunity";
import { queueDraft } from "./pipeline";
import { draftsOf, isTaskActive, opportunityTasksOf, taskDisplayStatus } from "./publication-store";
import { failureReason } from "./record-failure";
import { obstacleTo } from "./what-goes-out";
import type { Workload } from "./workload";

interface BatchItem {
  id: string;
  product_id: string;
  store_credential_id: string;
  title: string;
  store_name: string;
  state: BatchItemState;
  /** The draft or opportunity task that the item became. */
  record_id?: string;
  error?: string;
  status_reason?: string;
}

/**
 * The request_id recognises a repeated request, and the fingerprint of the options tells whether
 * it still asks for the same thing.
 */
export interface StoredBatch {
  id: string;
  request_id: string;
  fingerprint: string;
  options: PublicationBatchOptions;
  created_at: string;
  items: BatchItem[];
}

const STEP_MS = 1000;
/**
 * These items have taken a place but have no publication from this run yet. They count against the
 * limit and are cut off by a restart.
 */
const ON_THE_WAY: BatchItemState[] = ["running", "queueing"];

const STATE_OF_RECORD: Record<RecordDisplayStatus, BatchItemState> = {
  处理中: "dispatched", 成功: "done", 失败: "failed", 待核对: "review_required", 已取消: "cancelled",
};
const DISPLAY: Record<BatchItemState, [BatchItemDisplay, string]> = {
  queued: ["waiting", "等待中"], running: ["running", "检查中"], queueing: ["running", "排队中"], dispatched: ["running", "发布中"],
  done: ["success", "发布成功"], failed: ["failed", "发布失败"], review_required: ["review", "待核对"], attention: ["review", "待核对"],
  skipped: ["skipped", "已跳过"], cancelled: ["stopped", "已停止"], interrupted: ["review", "中断待确认"],
};

export const batchesOf = (core: Core) => core.store.collection<StoredBatch>("publication-batches");

/** Works through products and stores a few at a time; each pair becomes a publication of its own. */
export function createBatches(core: Core, opportunities: OpportunityPublisher, workload: Workload) {
  const batches = batchesOf(core);
  const records = recordsOf(core.store);
  const plan = (id: string) => core.scheduler.plan("publication-batch", id, STEP_MS);

  // In opportunity mode the id is looked up among the tasks first and then among the drafts;
  // undefined means that neither has it.
  const recordStatus = (batch: StoredBatch, id: string): RecordDisplayStatus | undefined => {
    const task = batch.options.mode === "opportunity" ? opportunityTasksOf(core).get(id) : undefined;
    const draft = task ? undefined : draftsOf(core).get(id);
    return task ? taskDisplayStatus(task) : draft && draftDisplayStatus(draft);
  };

  /** Once an item has become a publication, that one's state is the item's. Without its record nobody knows whether SHEIN has it. */
  function stateOf(batch: StoredBatch, item: BatchItem): BatchItemState {
    if (item.state !== "dispatched" || !item.record_id) return item.state;
    const status = recordStatus(batch, item.record_id);
    // "skipped" is not among the states that resume accepts, so an item whose record is gone is
    // not sent a second time.
    return status ? STATE_OF_RECORD[status] : "skipped";
  }

  function begin(request: Partial<PublicationBatchRequest>): PublicationBatchAccepted {
    // The confirmation and the request id are taken out first, so the fingerprint covers the
    // options alone.
    const { request_id, confirm_live_submit, ...options } = request as PublicationBatchRequest;
    if (confirm_live_submit !== true || !request_id) refuse(422, "请先确认提交到 SHEIN");
    checkPublishOptions(options);
    const fingerprint = fingerprintOf(options);
    // A repeated request gets the existing batch back and creates nothing, so a client that lost
    // the answer can send it again. The same id with other options is refused.
    const known = batches.all().find((batch) => batch.request_id === request_id);
    if (known && known.fingerprint !== fingerprint) refuse(409, "发布请求与已受理的内容不一致，请重新打开发布窗口");
    return accepted(known ?? create(request_id, fingerprint, options));
  }

  function create(request_id: string, fingerprint: string, options: PublicationBatchOptions): StoredBatch {
    // Products and stores are all looked up before anything is stored, so one missing product or
    // unusable store refuses the whole batch.
    const products = options.product_ids.map((id) => found(records.products.get(id), "部分商品不存在或已删除，请刷新后重试"));
    const stores = options.store_credential_ids.map((id) => usableStore(core, id));
    if (!products.length || !stores.length) refuse(422, "请选择商品和店铺");
    const id = `publication-batch-${randomUUID()}`;
    // Two products and three stores give six items, the first product's three before the second's.
    // Titles and store names are copied, so the list stays readable after a product is deleted.
    const items = products.flatMap((product) => stores.map((store): BatchItem => ({
      id: randomUUID(), product_id: product.id, store_credential_id: store.id, title: product.title, store_name: store.store_name, state: "queued",
    })));
    plan(id);
    return batches.put({ id, request_id, fingerprint, options, created_at: core.now(), items });
  }

  async function step(id: string): Promise<void> {
    const batch = batches.get(id);
    if (!batch) return;
    // The limit is read anew in every step, so a changed setting applies to a running batch.
    const atOnce = createModelSettings(core).read().publish_concurrency;
    const open = workload.open();
    // Places are counted over all batches, not just this one. A dispatched item keeps its place
    // while the workload still has its record open.
    let busy = batches.all().flatMap((entry) => entry.items).filter(({ state, record_id = "" }) => ON_THE_WAY.includes(state) || (state === "dispatched" && open.has(record_id))).length;
    // The loop goes by the states read at the start, so an item advances one stage a step: one set
    // to running now is checked in the next step.
    for (const item of batch.items) {
      if (item.state === "queueing") await dispatch(batch, item);
      else if (item.state === "running") update(batch, item, check(batch, item));
      else if (item.state === "queued" && busy < atOnce) {
        // With a limit of 3 and 2 busy, the first queued item starts and raises the count to 3;
        // the others wait for a later step.
        busy += 1;
        update(batch, item, { state: "running" });
      }
    }
    // The batch is read again because dispatching waits for remote calls, and a stop or resume may
    // have changed it. Dispatched items need no further step, so a batch with nothing else left is
    // not planned again.
    const now = batches.get(id);
    if (now?.items.some((item) => item.state === "queued" || ON_THE_WAY.includes(item.state))) plan(id);
  }

  /** Changes an item, unless the seller has stopped it meanwhile. */
  function update({ id }: StoredBatch, { id: itemId, state }: BatchItem, change: Partial<BatchItem>): void {
    const current = batches.get(id);
    // The change applies if the stored state is still the one that the caller saw. If an item was
    // cancelled while an earlier one was being dispatched, the change to "running" is dropped and
    // it stays cancelled.
    if (current) batches.put({ ...current, items: current.items.map((item) => (item.id === itemId && item.state === state ? { ...item, ...change } : item)) });
  }

  function check(batch: StoredBatch, item: BatchItem): Partial<BatchItem> {
    const { product_id, record_id: id = "" } = item;
    // The product is tested first because packOf refuses a missing product, and no handler here
    // would turn that into a skipped item. For a product without a pack, this check already
    // creates one.
    const obstacle = records.products.get(product_id)
      ? obstacleTo(core, { id, product_id, pack_id: packOf(product_id).id, options: batch.options }, item.store_credential_id)
      : "商品已删除";
    return obstacle ? { state: "skipped", status_reason: obstacle } : { state: "queueing" };
  }

  function packOf(productId: string): StoredPack {
    // Of several packs the latest created is published.
    const [latest] = newestFirst(records.packs.all().filter((pack) => pack.product_id === productId), (pack) => pack.created_at);
    if (latest) return latest;
    const pack = createPack(core, found(records.products.get(productId), "商品不存在或已删除"));
    fillNewPack(core, pack);
    // The pack is read again because filling may have changed the stored record after this object
    // was made.
    return findPack(core, pack.id);
  }

  async function dispatch(batch: StoredBatch, item: BatchItem): Promise<void> {
    try {
      const store = usableStore(core, item.store_credential_id);
      // The store is inspected right before the submission. While an earlier outcome there is
      // open, the item is parked as review_required and no publication is created.
      const guard = await core.gateway.call<{ reviewRequired: boolean }>("/v1/stores/shein/write", { action: "inspect", storeId: store.supplier_id });
      if (guard.reviewRequired) {
        // Without known subjects the text is empty, and the brackets in the message are left out
        // with it.
        const subjects = openSubjects(core, store.supplier_id).join("、");
        return update(batch, item, { state: "review_required", status_reason: `店铺有待核对的提交结果${subjects && `（${subjects}）`}，核对后可继续` });
      }
      // The publication and the item's link to it are stored in one transaction. Without that, a
      // publication could exist that the item does not know, and a later attempt would create a
      // second one.
      core.store.transaction(() => update(batch, item, { state: "dispatched", record_id: publish(batch, item), error: "" }));
    } catch (error) {
      // A refusal concerns this item alone and is written to it, so the batch goes on with the
      // next. Other errors are passed on and end the step.
      if (!(error instanceof ApiError)) throw error;
      update(batch, item, { state: "failed", error: error.detail });
    }
  }

  function publish(batch: StoredBatch, item: BatchItem): string {
    // A resumed item still has its earlier record. If that is "处理中" or "成功", its id is returned
    // and nothing is sent again; "失败" and "已取消" go on to a retry, and a deleted record leads to a
    // new publication.
    const status = item.record_id && recordStatus(batch, item.record_id);
    // The seller has taken the record up himself meanwhile.
    if (item.record_id && status && !["失败", "已取消"].includes(status)) return item.record_id;
    const { publish_inventory_rule, publish_inventory, publish_price_multiplier, minimum_source_stock, mode } = batch.options;
    // A rule of "source" sends null instead of a number, even if the options also hold a fixed
    // quantity.
    const wishes = { publish_inventory: publish_inventory_rule === "source" ? null : publish_inventory, publish_price_multiplier, minimum_source_stock };
    const pack = packOf(item.product_id);
    if (mode === "opportunity") {
      // An earlier task is retried and an earlier draft is queued again, so a resumed item keeps
      // its record where one exists.
      const earlier = item.record_id ? opportunityTasksOf(core).get(item.record_id) : undefined;
      return (earlier ? opportunities.retry(earlier) : opportunities.create(pack, item.store_credential_id, wishes)).id;
    }
    const earlier = item.record_id ? draftsOf(core).get(item.record_id) : undefined;
    return queueDraft(core, earlier ?? createDraft(core, pack, item.store_credential_id, wishes)).id;
  }

  function describe(batch: StoredBatch, offset: number, limit: number): PublicationBatch {
    // The states are worked out once for the whole batch, so the counts cover all items although
    // the answer lists one page of them.
    const states = batch.items.map((item) => stateOf(batch, item));
    const displays = states.map((state) => DISPLAY[state][0]);
    const countOf = (...wanted: BatchItemDisplay[]) => displays.filter((display) => wanted.includes(display)).length;
    // "active" is the sum of waiting and running, so these three numbers overlap: 2 waiting and 1
    // running give 3 active.
    const summary: PublicationBatchSummary = {
      active: countOf("waiting", "running"), success: countOf("success"), failed: countOf("failed"), running: countOf("running"),
      waiting: countOf("waiting"), review: countOf("review"), stopped: countOf("stopped"), skipped: countOf("skipped"),
    };
    const counts: PublicationBatch["counts"] = {};
    for (const state of states) counts[state] = (counts[state] ?? 0) + 1;
    const isInterrupted = states.includes("interrupted");
    // An interrupted item decides the batch's state even if others are active. For the page, item
    // 3 after an offset of 20 takes states[23], because the states are indexed over the whole
    // batch.
    return {
      ...entry(batch),
      state: isInterrupted ? "interrupted" : summary.active ? "running" : "done",
      summary,
      counts,
      execution: executionOf(batch),
      items: batch.items.slice(offset, offset + limit).map((item, index) => describeItem(batch, item, states[offset + index] ?? item.state)),
    };
  }

  function executionOf(batch: StoredBatch) {
    const execution = { queued: 0, running: 0, unknown: 0 };
    for (const { record_id = "", state } of batch.items) {
      if (state !== "dispatched") continue;
      const task = opportunityTasksOf(core).get(record_id);
      const status = draftsOf(core).get(record_id)?.form.pipeline_task?.status;
      // The open outcome is tested first, so such a record counts as unknown whatever its task
      // says. Finished records match no branch and are not counted.
      if (recordStatus(batch, record_id) === "待核对") execution.unknown += 1;
      else if (status === "待处理" || task?.status === "待准备") execution.queued += 1;
      else if (status === "运行中" || (task && isTaskActive(task))) execution.running += 1;
    }
    return execution;
  }

  function describeItem(batch: StoredBatch, item: BatchItem, state: BatchItemState): PublicationBatchItem {
    const { id, title, store_name, record_id = "" } = item;
    const [display_status, status_label] = DISPLAY[state];
    const record = batch.options.mode === "opportunity" ? opportunityTasksOf(core).get(record_id) : draftsOf(core).get(record_id);
    // The item's own error comes from a failed dispatch and takes precedence; otherwise the record
    // is asked, but just for a failure or an open outcome.
    const error = item.error || (record && (state === "failed" || state === "review_required") ? failureReason(record) : "");
    // A check that skips an item stores its reason, so a skipped item without one is a dispatched
    // item whose record is gone.
    const status_reason = item.status_reason || error || (state === "skipped" ? "发布记录已删除" : "");
    // Empty reasons and errors are left out of the answer instead of being sent as empty strings.
    return { id, title, store_name, state, display_status, status_label, ...(status_reason && { status_reason }), ...(error && { error }) };
  }

  const entry = ({ id, created_at, options, items }: StoredBatch) => ({ id, created_at, mode: options.mode, total: items.length });
  const accepted = (batch: StoredBatch): PublicationBatchAccepted => ({ accepted: true, ...entry(batch) });
  const find = (id: string) => found(batches.get(id), "发布批次不存在");

  core.scheduler.work("publication-batch", step);
  // What had not yet become a publication waits for the seller's word after a restart.
  core.scheduler.resume(() => {
    for (const batch of batches.all()) {
      // Dispatched items are left alone: their publication has its own record, which goes on
      // telling their state.
      const isCutOff = (item: BatchItem) => item.state === "queued" || ON_THE_WAY.includes(item.state);
      if (batch.items.some(isCutOff)) batches.put({ ...batch, items: batch.items.map((item) => (isCutOff(item) ? { ...item, state: "interrupted" } : item)) });
    }
  });

  return {
    begin,
    describe: (id: string, offset: number, limit: number) => describe(find(id), offset, limit),
    list(offset: number, limit: number) {
      const all = newestFirst(batches.all(), (batch) => batch.created_at);
      // With 25 batches, offset 10 and limit 10, there is more because 25 exceeds 20; at offset 20
      // there is not.
      return { items: all.slice(offset, offset + limit).map(entry), has_more: all.length > offset + limit };
    },
    stop(id: string): void {
      const batch = find(id);
      // Stopping reaches the items still in the queue. Those being checked or sent on continue,
      // and publications already made are not withdrawn.
      batches.put({ ...batch, items: batch.items.map((item) => (item.state === "queued" ? { ...item, state: "cancelled" } : item)) });
    },
    resume(id: string): void {
      const batch = find(id);
      const resumable: BatchItemState[] = ["failed", "interrupted", "cancelled"];
      const items = batch.items.map((item): BatchItem => {
        // The resolved state is used here, so a dispatched item whose publication has failed since
        // can be tried again too.
        const state = stateOf(batch, item);
        // An item that only waits for its store may try again; one whose own outcome is open may not.
        const isReady = resumable.includes(state) || item.state === "review_required";
        // The record_id stays on the item on purpose: publish needs it to find the earlier draft
        // or task. Old reasons are cleared so that they do not show beside the new attempt.
        return isReady ? { ...item, state: "queued", error: "", status_reason: "" } : item;
      });
      batches.put({ ...batch, items });
      // A finished batch has no step planned any more, so the queued items would not move without
      // this.
      plan(id);
    },
    // Dispatched items do not count here, unlike in step, where they hold a place while their
    // record is open.
    busy: () => batches.all().some((batch) => batch.items.some((item) => item.state === "queued" || ON_THE_WAY.includes(item.state))),
  };
}
