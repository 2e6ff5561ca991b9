import { randomUUID } from "node:crypto";
import type { OfficialLabelFile, RecipientRecord } from "../../../contracts/core/order-fulfillment";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { SheinOperation } from "../../../desktop/gateway/shein-operations";
import { beijingText } from "../../shared/beijing-time";
import { found, refuse } from "../api-error";
import type { Core } from "../core";
import { GatewayError, writeFailure } from "../gateway";
import { findStore, storeCommand } from "../stores/credentials";
import { readCapability } from "./fulfillment-capability";
import { findOrder, type StoredOrder } from "./order-store";
import { refreshOrders } from "./sync-orders";

export type FulfillmentAction = "prepare" | "label" | "tracking" | "place" | "switch";
type AttemptStatus = "prepared" | "processing" | "pending" | "unknown" | "succeeded" | "partial" | "failed";

interface WriteResult {
  message?: string;
  refresh_notice?: string;
  failed_items?: { goodsId: string; errorMsg: string }[];
}

/** One write towards SHEIN, prepared for the seller's word. Its id is the request's id there. */
export interface FulfillmentAttempt {
  id: string;
  credential_id: string;
  order_no: string;
  action: FulfillmentAction;
  payload: Record<string, unknown>;
  status: AttemptStatus;
  error: string;
  result?: WriteResult;
  placeRequestId?: string;
  created_at: string;
}

export interface AttemptAnswer {
  status: AttemptStatus;
  message: string;
  result?: WriteResult;
  recipients?: RecipientRecord[];
  labels?: OfficialLabelFile[];
}

const OPERATIONS: Record<FulfillmentAction, SheinOperation> = {
  prepare: "prepare_order_shipment", label: "print_order_label", tracking: "upload_order_tracking", place: "place_order_shipment", switch: "switch_order_self_shipping",
};

export const DONE: Record<FulfillmentAction, string> = {
  prepare: "已接单", label: "已获取官方面单", tracking: "物流单号已上传", place: "已申请平台物流", switch: "已切换为商家自发货",
};

const OPEN: AttemptStatus[] = ["processing", "pending", "unknown"];
const STATUS_AFTER: Partial<Record<FulfillmentAction, string[]>> = { prepare: ["2", "7", "4", "5"], tracking: ["7", "4", "5"], label: ["7", "4", "5"] };

export const attemptsOf = (core: Core) => core.store.collection<FulfillmentAttempt>("fulfillment-attempts");

export function createAttempts(core: Core) {
  const attempts = attemptsOf(core);
  const save = (attempt: FulfillmentAttempt, change: Partial<FulfillmentAttempt>) => attempts.put({ ...attempt, ...change });
  const refresh = (store: StoreCredential, order_no: string) => refreshOrders(core, store, [{ order_no, updated_at: beijingText(Date.parse(core.now())) }]);

  function prepare(order: StoredOrder, action: FulfillmentAction, payload: Record<string, unknown>): FulfillmentAttempt {
    const { credential_id, order_no } = order;
    const isOpen = attempts.all().some((entry) =>
      entry.credential_id === credential_id && entry.order_no === order_no && entry.action === action && OPEN.includes(entry.status));
    if (isOpen) refuse(409, "原操作结果待核对，请先查询处理结果");
    return attempts.put({ id: randomUUID(), credential_id, order_no, action, payload, status: "prepared", error: "", created_at: core.now() });
  }

  /** Sends the attempt once. Whoever asks again learns how it stands. */
  async function execute(id: string): Promise<AttemptAnswer> {
    const attempt = found(attempts.get(id), "操作已失效，请重新预览");
    if (attempt.status !== "prepared") return answerOf(attempt);
    const store = findStore(core, attempt.credential_id);
    const sent = save(attempt, { status: "processing" });
    let reply: Record<string, unknown>;
    try {
      reply = await storeCommand(core, store, OPERATIONS[attempt.action], attempt.payload, attempt.id);
    } catch (error) {
      if (!(error instanceof GatewayError)) throw error;
      const failure = writeFailure(error);
      // What never left may be sent again as it is.
      if (failure === "not_sent") {
        save(attempt, { status: "prepared" });
        throw error;
      }
      return answerOf(save(sent, failure === "unknown" ? { status: "unknown", error: "平台未返回处理结果，请查询核对" } : { status: "failed", error: error.detail }));
    }
    const done = save(sent, outcomeOf(sent, reply));
    await refresh(store, attempt.order_no);
    return {
      ...answerOf(done),
      ...(attempt.action === "prepare" && Object.keys(reply).length && { recipients: [reply as RecipientRecord] }),
      ...(attempt.action === "label" && { labels: reply.labels as OfficialLabelFile[] }),
    };
  }

  function outcomeOf({ action, payload }: FulfillmentAttempt, reply: Record<string, unknown>): Partial<FulfillmentAttempt> {
    if (action === "place") return { status: "pending", placeRequestId: String(reply.placeRequestId), result: { message: "物流商确认中，请稍后查询处理结果" } };
    const failed_items = (reply.failed_items as WriteResult["failed_items"]) ?? [];
    if (!failed_items.length) return { status: "succeeded", result: { message: DONE[action] } };
    const isWhole = failed_items.length === (payload.infoList as unknown[]).length;
    return { status: isWhole ? "failed" : "partial", error: isWhole ? "物流单号未被平台接受" : "", result: { message: "部分商品未被平台接受", failed_items } };
  }

  /** Reads what became of an attempt; nothing is sent again. */
  async function check(id: string): Promise<AttemptAnswer> {
    const attempt = found(attempts.get(id), "操作记录不存在");
    if (!OPEN.includes(attempt.status)) return answerOf(attempt);
    const store = findStore(core, attempt.credential_id);
    const isDone = await hasHappened(store, attempt);
    if (!isDone) return answerOf(attempt);
    await refresh(store, attempt.order_no);
    return answerOf(save(attempt, { status: "succeeded", error: "", result: { message: DONE[attempt.action] } }));
  }

  async function hasHappened(store: StoreCredential, { action, placeRequestId, order_no }: FulfillmentAttempt): Promise<boolean> {
    if (action === "place" && placeRequestId) {
      return (await storeCommand<{ state: string }>(core, store, "query_order_shipment", { placeRequestId })).state === "succeeded";
    }
    if (action === "place" || action === "switch") {
      const capability = await readCapability(core, store, order_no);
      return action === "switch" ? capability.route === "self_shipping" : capability.label_packages.length > 0;
    }
    await refresh(store, order_no);
    return STATUS_AFTER[action]?.includes(findOrder(core, { credential_id: store.id, order_no }).status_code) ?? false;
  }

  return { prepare, execute, check };
}

function answerOf({ status, error, result, action }: FulfillmentAttempt): AttemptAnswer {
  const message = error || result?.message || (status === "succeeded" ? DONE[action] : "结果待核对，请稍后查询处理结果");
  return { status, message, ...(result && { result }) };
}
