/*
 * Carries out shipping actions at SHEIN and keeps a record of each, so that an unclear answer can
 * be settled later. An attempt is stored by `prepare`, sent by `execute` and, while its outcome is
 * open, followed up by `check`. Each send of an attempt uses its own id as the request id, which
 * is what makes a repeat recognisable as the same request. Replies that SHEIN accepted pass
 * through `accept`, which saves the outcome before it reads the order again.
 */
import { randomUUID } from "node:crypto";
import type { AttemptResult, AttemptStatus, ExecutionReply, FulfillmentAction, OfficialLabelFile, RecipientRecord } from "../../../contracts/core/order-fulfillment";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { SheinOperation } from "../../../desktop/gateway/shein-operations";
import { beijingText } from "../../shared/beijing-time";
import { ApiError, found, refuse } from "../api-error";
import type { Core } from "../core";
import { findStore, storeCommand } from "../stores/credentials";
import { closeWrite, discardWrite, sendWrite } from "../stores/store-writes";
import { ABNORMAL, readCapability, requireOpen } from "./fulfillment-capability";
import { findOrder, isAbnormal, type StoredOrder } from "./order-store";
import { refreshOrders } from "./sync-orders";

/** One write towards SHEIN, prepared for the seller's word. Its id is the request's id there. */
export interface FulfillmentAttempt {
  id: string;
  credential_id: string;
  order_no: string;
  action: FulfillmentAction;
  payload: Record<string, unknown>;
  status: AttemptStatus;
  /**
   * While this is empty, the seller is shown the result's message instead.
   */
  error: string;
  result?: AttemptResult;
  /**
   * Set once SHEIN has taken a placement; from then on `check` asks about that placement and
   * doesn't send the write again.
   */
  placeRequestId?: string;
  created_at: string;
}

const OPERATIONS: Record<FulfillmentAction, SheinOperation> = {
  prepare: "prepare_order_shipment", label: "print_order_label", tracking: "upload_order_tracking", place: "place_order_shipment", switch: "switch_order_self_shipping",
};

export const DONE: Record<FulfillmentAction, string> = {
  prepare: "已接单", label: "已获取官方面单", tracking: "物流单号已上传", place: "已申请平台物流", switch: "已切换为商家自发货",
};

/**
 * These block a second attempt at the same action, and `check` acts on them alone. "prepared"
 * isn't among them, so an abandoned preview doesn't stand in the way of a new one.
 */
const OPEN: AttemptStatus[] = ["processing", "pending", "unknown"];
/**
 * Order statuses that prove an action took effect. Placing and switching are absent because
 * `hasHappened` judges them by label packages and route.
 */
const STATUS_AFTER: Partial<Record<FulfillmentAction, string[]>> = { prepare: ["2", "7", "4", "5"], tracking: ["7", "4", "5"], label: ["7", "4", "5"] };

export const attemptsOf = (core: Core) => core.store.collection<FulfillmentAttempt>("fulfillment-attempts");

export function createAttempts(core: Core) {
  const attempts = attemptsOf(core);
  // Writes the whole record from the attempt handed in, so pass the latest one: an older copy
  // brings its old fields back.
  const save = (attempt: FulfillmentAttempt, change: Partial<FulfillmentAttempt>) => attempts.put({ ...attempt, ...change });
  const refresh = (store: StoreCredential, order_no: string) => refreshOrders(core, store, [{ order_no, updated_at: beijingText(Date.parse(core.now())) }]);

  // Stores the attempt and sends nothing. A new attempt gets a new id, which SHEIN can't match
  // with an earlier request, so one whose outcome is open has to be settled first. Other actions
  // on the same order aren't held up.
  function prepare(order: StoredOrder, action: FulfillmentAction, payload: Record<string, unknown>): FulfillmentAttempt {
    const { credential_id, order_no } = order;
    const isOpen = attempts.all().some((entry) =>
      entry.credential_id === credential_id && entry.order_no === order_no && entry.action === action && OPEN.includes(entry.status));
    if (isOpen) refuse(409, "原操作结果待核对，请先查询处理结果");
    return attempts.put({ id: randomUUID(), credential_id, order_no, action, payload, status: "prepared", error: "", created_at: core.now() });
  }

  // Sending and closing both describe the write through this, so they refer to the same request
  // id.
  const writeOf = (store: StoreCredential, { id, payload, order_no }: FulfillmentAttempt) => ({ request_id: id, store_id: store.supplier_id, payload, subject: `订单 ${order_no}` });
  const send = (store: StoreCredential, attempt: FulfillmentAttempt) =>
    sendWrite(core, writeOf(store, attempt), () => storeCommand<Record<string, unknown>>(core, store, OPERATIONS[attempt.action], attempt.payload, attempt.id));

  /** Sends the attempt once. Whoever asks again learns how it stands; labels come from the record of the first request. */
  async function execute(id: string): Promise<ExecutionReply> {
    const attempt = found(attempts.get(id), "操作已失效，请重新预览");
    const hasLabels = attempt.action === "label" && attempt.status === "succeeded";
    // An attempt that has left "prepared" is only reported, so a second click sends nothing.
    // Printed labels are the exception: the attempt doesn't keep the files, so they are fetched by
    // sending the same request id again.
    if (attempt.status !== "prepared" && !hasLabels) return answerOf(attempt);
    const store = findStore(core, attempt.credential_id);
    // Saved before the first await, so that a second call arriving meanwhile finds "processing"
    // and stops above.
    const sent = save(attempt, { status: "processing" });
    try {
      // The buyer may have cancelled since the preview.
      await requireOpen(core, store, attempt.order_no, attempt.action);
    } catch (error) {
      // Puts back the record as it was read, "prepared" or, for a reprint, "succeeded". Left at
      // "processing", it would block new attempts at this action.
      attempts.put(attempt);
      throw error;
    }
    const outcome = await send(store, sent);
    switch (outcome.state) {
      case "accepted":
        return accept(store, sent, outcome.reply);
      case "unknown":
        // "unknown" counts as open: `prepare` refuses another attempt until `check` has settled
        // this one.
        return answerOf(save(sent, { status: "unknown", error: "平台未返回处理结果，请查询核对" }));
      case "refused":
        // "failed" isn't open, so the seller may prepare the action anew.
        return answerOf(save(sent, { status: "failed", error: outcome.error.detail }));
      default:
        // What never left may be sent again as it is.
        attempts.put(attempt);
        throw outcome.error;
    }
  }

  /** SHEIN's answer stands, whether or not the order can be read again now. */
  async function accept(store: StoreCredential, attempt: FulfillmentAttempt, reply: Record<string, unknown>): Promise<ExecutionReply> {
    const { action, order_no } = attempt;
    const done = save(attempt, { error: "", ...outcomeOf(attempt, reply) });
    // A refresh that fails with an ApiError becomes a notice beside the outcome; `noticeOf` throws
    // anything else on.
    const refresh_notice = await refresh(store, order_no).then(() => "", noticeOf);
    const { message = "", ...answer } = answerOf(done);
    return {
      ...answer,
      message: [message, refresh_notice].filter(Boolean).join("；"),
      ...(refresh_notice && { result: { ...answer.result, refresh_notice } }),
      ...(action === "prepare" && Object.keys(reply).length && { recipients: [reply as RecipientRecord] }),
      ...(action === "label" && { labels: reply.labels as OfficialLabelFile[] }),
    };
  }

  // Failed items are weighed against the goods sent: with three in `infoList`, one failed gives
  // "partial" and three give "failed". Without failed items the action succeeded, and `infoList`
  // isn't read.
  function outcomeOf({ action, payload }: FulfillmentAttempt, reply: Record<string, unknown>): Partial<FulfillmentAttempt> {
    // The reply only confirms that the request was taken, so the attempt stays "pending" until
    // `checkPlacement` learns the carrier's decision.
    if (action === "place") return { status: "pending", placeRequestId: String(reply.placeRequestId), result: { message: "申请已提交，请稍后查询处理结果" } };
    const failed_items = (reply.failed_items as AttemptResult["failed_items"]) ?? [];
    if (!failed_items.length) return { status: "succeeded", result: { message: doneText({ action, payload }) } };
    const isWhole = failed_items.length === (payload.infoList as unknown[]).length;
    return { status: isWhole ? "failed" : "partial", error: isWhole ? "物流单号未被平台接受" : "", result: { message: "部分商品未被平台接受", failed_items } };
  }

  /** Finds out what became of an attempt. */
  async function check(id: string): Promise<ExecutionReply> {
    const attempt = found(attempts.get(id), "操作记录不存在");
    // A settled attempt is answered from its record, without a call to SHEIN.
    if (!OPEN.includes(attempt.status)) return answerOf(attempt);
    const store = findStore(core, attempt.credential_id);
    if (attempt.placeRequestId) return checkPlacement(store, attempt, attempt.placeRequestId);
    if (attempt.action === "label") {
      // SHEIN would still make labels of an order that was cancelled meanwhile.
      await refresh(store, attempt.order_no);
      if (isAbnormal(findOrder(core, attempt))) {
        await discardWrite(core, store.supplier_id, id);
        return answerOf(save(attempt, { status: "failed", error: ABNORMAL }));
      }
    }
    // The same request again: one that has arrived is answered from the record of the first, one that was lost on its way is made now.
    const outcome = await send(store, attempt);
    if (outcome.state === "accepted") return accept(store, attempt, outcome.reply);
    // The record is left as it was, still open, so the seller can check again.
    if (outcome.state === "barred" || outcome.state === "not_sent") throw outcome.error;
    // Reached when the repeat was refused or got no answer. Neither rules out that the first
    // request worked, so the order itself is looked at before the attempt is called failed.
    if (await hasHappened(store, attempt)) {
      await closeWrite(core, writeOf(store, attempt), attempt.order_no);
      return succeed(store, attempt);
    }
    // A refusal without a visible effect settles the attempt as failed; without an answer it keeps
    // its status and can be checked again.
    return answerOf(outcome.state === "refused" ? save(attempt, { status: "failed", error: outcome.error.detail }) : attempt);
  }

  // Only "failed" and "succeeded" settle the attempt. Any other state leaves the record alone and
  // tells the seller to ask later.
  async function checkPlacement(store: StoreCredential, attempt: FulfillmentAttempt, placeRequestId: string): Promise<ExecutionReply> {
    const { state, placeStateFailReasonDesc = "" } =
      await storeCommand<{ state: string; placeStateFailReasonDesc?: string }>(core, store, "query_order_shipment", { placeRequestId });
    if (state === "failed") {
      const message = "物流商未接受申请，可重新申请";
      const result = { placeStateFailReasonDesc };
      // The dialog's notice joins both; its history shows the error alone.
      save(attempt, { status: "failed", error: [message, placeStateFailReasonDesc].filter(Boolean).join("。"), result });
      return { status: "failed", message, result };
    }
    return state === "succeeded" ? succeed(store, attempt) : { status: "pending", message: "请稍后再查询" };
  }

  async function succeed(store: StoreCredential, attempt: FulfillmentAttempt): Promise<ExecutionReply> {
    const done = save(attempt, { status: "succeeded", error: "", result: { message: doneText(attempt) } });
    // Success is already saved, so an ApiError from the refresh is dropped here, and its notice
    // with it.
    await refresh(store, attempt.order_no).catch(noticeOf);
    return answerOf(done);
  }

  /** Whether the order shows the effect, for an answer that SHEIN itself never gave. */
  async function hasHappened(store: StoreCredential, { action, order_no, payload }: FulfillmentAttempt): Promise<boolean> {
    const capability = await readCapability(core, store, order_no);
    if (action === "switch") return capability.route === "self_shipping";
    if (action === "place") return capability.label_packages.length > 0;
    const isOpen = action === "tracking" && capability.self_entry?.enabled;
    // Goods may be uploaded in several parts, so the order's status alone could stem from an
    // earlier part. Each of the goods sent must have left the eligible list: with g1 and g2 sent
    // and g2 still eligible, the answer is false.
    if (isOpen) return (payload.infoList as { goodsId: string }[]).every(({ goodsId }) => !capability.eligible_goods.includes(goodsId));
    await refresh(store, order_no);
    // Covers accepting, labels and tracking once self entry is closed. The refresh comes first
    // because the status is read from the stored order.
    return STATUS_AFTER[action]?.includes(findOrder(core, { credential_id: store.id, order_no }).status_code) ?? false;
  }

  return { prepare, execute, check };
}

/** The record of a tracking upload names its number: another one may follow for the rest of the goods. */
function doneText({ action, payload }: Pick<FulfillmentAttempt, "action" | "payload">): string {
  // Only a tracking payload is read for goods, and its first entry gives the number shown.
  const [goods] = action === "tracking" ? (payload.infoList as { expressCode: string }[]) : [];
  return goods ? `${DONE[action]}：${goods.expressCode}` : DONE[action];
}

/**
 * Lets only an ApiError pass as a notice, so that a programming error still surfaces.
 */
function noticeOf(error: unknown): string {
  if (!(error instanceof ApiError)) throw error;
  return "订单状态暂未更新，请稍后刷新平台信息";
}

/**
 * The error comes before the result's message. With neither, as for an attempt still "processing",
 * the text asks the seller to query later.
 */
function answerOf({ status, error, result, action }: FulfillmentAttempt): ExecutionReply {
  const message = error || result?.message || (status === "succeeded" ? DONE[action] : "请稍后查询处理结果");
  return { status, message, ...(result && { result }) };
}
