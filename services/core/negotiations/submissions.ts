import type { NegotiationAction, NegotiationPrice, NegotiationSummary, NegotiationSyncState, SheinNegotiation } from "../../../contracts/core/price-negotiation";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { GatewayError, writeFailure } from "../gateway";

/** The page waits a minute, and one call may take 25 seconds. */
const LAST_CALL_MS = 30_000;

const NO_ANSWER = "没有收到平台的处理结果";

/** One call of the member service about a store's negotiations. */
export type AskNegotiations = <T>(store: StoreCredential, action: string, data: object) => Promise<T>;

export interface StoreView {
  items: SheinNegotiation[];
  sync: NegotiationSyncState;
}

/** What a seller wants done with a negotiation. */
export interface PlannedOrder {
  discuss_sn: string;
  action: NegotiationAction;
  prices?: NegotiationPrice[];
  reason?: string;
  files?: unknown[];
}

interface Plan {
  plan_id: string;
  discuss_sn: string;
  action: NegotiationAction;
  expires_at: string;
  summary: NegotiationSummary;
}

interface Attempt {
  attempt_id: string;
  state: string;
  message: string;
  official_status?: number;
}

/** Plans, submits and settles the seller's answers to SHEIN. No answer is given twice. */
export function createSubmissions(core: Core, ask: AskNegotiations) {
  /** What each plan was made for. */
  const planned = new Map<string, PlannedOrder>();

  async function plan(store: StoreCredential, order: PlannedOrder): Promise<Plan> {
    const made = await ask<Plan>(store, "prepare", order);
    planned.set(made.plan_id, order);
    return made;
  }

  /** Submits a store's plans one after the other, as far as the time of one request reaches. */
  async function submit(store: StoreCredential, planIds: string[], source_acknowledged: boolean): Promise<Map<string, Attempt>> {
    const start = Date.parse(core.now());
    const isLate = () => Date.parse(core.now()) - start > LAST_CALL_MS;
    const attempts = new Map<string, Attempt>();
    for (const plan_id of planIds) {
      attempts.set(plan_id, isLate()
        ? { attempt_id: "", state: "not_sent", message: "平台响应较慢，其余议价单本次未发送，请重新准备" }
        : await ask<Attempt>(store, "submit", { plan_id, confirmed: true, source_acknowledged }).catch((error: unknown) => withoutAnswer(store, plan_id, error, isLate)));
    }
    return attempts;
  }

  /** A plan whose submission failed: gone, never sent, or lost on the way there or back. */
  async function withoutAnswer(store: StoreCredential, plan_id: string, error: unknown, isLate: () => boolean): Promise<Attempt> {
    if (!(error instanceof GatewayError)) throw error;
    if (error.code === "PLAN_NOT_FOUND") return { attempt_id: "", state: "stale", message: error.detail };
    const isLost = writeFailure(error) === "unknown" || error.code === "OUTCOME_UNKNOWN";
    if (!isLost) return { attempt_id: "", state: "not_sent", message: error.detail };
    const order = planned.get(plan_id);
    const shown = order && !isLate() ? await lookUp(store, order) : undefined;
    // Without an attempt of the platform's, the plan is what the seller can ask about.
    return shown ?? { attempt_id: order ? plan_id : "", state: "unknown", message: NO_ANSWER };
  }

  /** What the order shows of a lost submission. A new plan puts the old one out of force, so that it can't be carried out later. */
  async function lookUp(store: StoreCredential, order: PlannedOrder): Promise<Attempt | undefined> {
    try {
      const isFree = await ask(store, "prepare", order).then(() => true, (error: unknown) => {
        if (error instanceof GatewayError && writeFailure(error) === "refused") return false;
        throw error;
      });
      const { items: [current] } = await ask<StoreView>(store, "view", { discuss_sn: order.discuss_sn });
      if (current?.operation) return current.operation;
      return isFree ? { attempt_id: "", state: "not_sent", message: "提交没有到达平台，请重新准备" } : undefined;
    } catch (error) {
      if (error instanceof GatewayError) return undefined;
      throw error;
    }
  }

  /** Asks what became of an attempt, or of a plan whose submission got no answer. */
  async function reconcile(store: StoreCredential, id: string): Promise<Omit<Attempt, "attempt_id">> {
    const order = planned.get(id);
    if (!order) return ask<Attempt>(store, "reconcile", { attempt_id: id });
    const { attempt_id, state, message } = (await lookUp(store, order)) ?? { attempt_id: "", state: "unknown", message: NO_ANSWER };
    return attempt_id && state === "unknown" ? ask<Attempt>(store, "reconcile", { attempt_id }) : { state, message };
  }

  return { plan, submit, reconcile };
}
