/*
 * Keeps the price negotiations of each store and takes a seller's answer from plan to settled
 * result. `prepare` stores a plan with a fingerprint of the order, `submit` checks that plan and
 * lets `carryOut` decide the result, and `reconcile` settles an attempt whose result was lost.
 * They share one `StoreNegotiations` entry per store, which `of` creates on first use. While any
 * order of a store has an operation in state `unknown`, neither a new plan nor a first submission
 * is possible there. `sync` counts the queue in portions and also opens the next round after a
 * confirmed requote.
 */
import { randomUUID } from "node:crypto";
import type { NegotiationAction, NegotiationPrice, NegotiationState, NegotiationSummary, NegotiationSyncState, SheinNegotiation } from "../../../contracts/core/price-negotiation";
import { canonicalHash } from "../../../contracts/checks/canonical-json";
import { type ServiceContext, timeText } from "../context";
import { refuse } from "../errors";
import type { BoundStore } from "../stores";
import { LOST_ENDING, REFUSED_ENDING, sampleNegotiations } from "./negotiation-samples";

interface Plan {
  plan_id: string;
  discuss_sn: string;
  action: NegotiationAction;
  /** Of the order as it stood when the plan was made. */
  fingerprint: string;
  expiresAt: number;
  summary: NegotiationSummary;
  /**
   * Set by the first `submit` that gets past the refusals, a stale one included. Later calls with
   * the same plan return it and do nothing else.
   */
  result?: Attempt;
}

interface Attempt {
  /**
   * Empty for a stale plan, since nothing was carried out that could be asked about.
   */
  attempt_id: string;
  state: NegotiationState;
  message: string;
}

interface StoreNegotiations {
  orders: SheinNegotiation[];
  plans: Plan[];
  sync: NegotiationSyncState;
  /** SKUs whose source price the Core has proved. */
  provenSkus: string[];
  /** How often each lost submission has been asked about. */
  looks: Record<string, number>;
}

export interface PlanRequest {
  discuss_sn: string;
  action: NegotiationAction;
  prices?: NegotiationPrice[];
}

export interface Negotiations {
  sync(store: BoundStore, status: number | undefined): NegotiationSyncState;
  view(store: BoundStore, discussSn: unknown): { items: SheinNegotiation[]; total: number; sync: NegotiationSyncState };
  prepare(store: BoundStore, request: PlanRequest): object;
  submit(store: BoundStore, planId: unknown, isSourceAcknowledged: boolean): Attempt;
  reconcile(store: BoundStore, attemptId: unknown): Attempt & { official_status: number };
  proveSources(store: BoundStore, skuCodes: string[]): void;
}

const PLAN_LIFETIME = 10 * 60_000;
/** A long queue is read in portions; the caller asks again until all is read. */
const PORTION = 6;
/**
 * The order status that an action leaves behind. `prepare` takes only orders in status 1, and
 * `sync` looks for the 2 of a requote to open another round.
 */
const EFFECTS: Record<NegotiationAction, number> = { accept: 3, reject: 4, requote: 2 };

export function createNegotiations({ state, now }: ServiceContext): Negotiations {
  const stores = state.section<Record<string, StoreNegotiations>>("negotiations", () => ({}));

  function of(store: BoundStore): StoreNegotiations {
    return (stores[store.externalStoreId] ??= {
      orders: sampleNegotiations(store),
      plans: [],
      sync: { state: "never", complete: false, scanned: 0, error: "" },
      provenSkus: [],
      looks: {},
    });
  }

  // Covers the round, the status and the SKUs with their prices. A change to `operation` or
  // `appeal_count` alone does not make a plan stale.
  const fingerprintOf = ({ discuss_sn, serial_number, status, skus }: SheinNegotiation) => canonicalHash({ discuss_sn, serial_number, status, skus });
  const known = (orders: SheinNegotiation[], discussSn: unknown) => orders.find((order) => order.discuss_sn === discussSn) ?? refuse("ORDER_NOT_FOUND");

  /** What the platform has refused may be tried again in the same round. */
  const isAnswered = ({ operation }: SheinNegotiation) => operation !== undefined && operation.state !== "rejected";

  /** The platform has answered the seller's new quotes with another round. */
  function openNextRound(order: SheinNegotiation) {
    // An order in round 1 with 2 appeals goes to round 2 with 1 appeal, and the count never drops
    // below 0.
    Object.assign(order, { status: 1, serial_number: order.serial_number + 1, appeal_count: Math.max(0, order.appeal_count - 1) });
    // If the confirmed operation stayed, `isAnswered` would hold and `prepare` would refuse the
    // new round.
    delete order.operation;
  }

  function apply(order: SheinNegotiation, { action, summary }: Plan) {
    order.status = EFFECTS[action];
    // Accepting or rejecting changes the status alone; only a requote records new last prices.
    if (action !== "requote") return;
    for (const { sku_code, cost, currency } of summary.prices) {
      const sku = order.skus.find((candidate) => candidate.sku_code === sku_code);
      // A price without a matching SKU is written to a throwaway object and so has no effect.
      Object.assign(sku ?? {}, { last_price: cost, last_currency: currency });
    }
  }

  function carryOut(order: SheinNegotiation, plan: Plan): Attempt {
    const attempt_id = randomUUID();
    // Refused once per round: `submit` then stores the rejected operation, so a second plan finds
    // `order.operation` set and passes. The next round deletes the operation, and the first try is
    // refused again.
    if (order.discuss_sn.endsWith(REFUSED_ENDING) && !order.operation) return { attempt_id, state: "rejected", message: "平台未接受本次处理，请核对后重新操作" };
    // As far as is known it still waits for the seller, in whose list it stays until somebody has asked.
    if (order.discuss_sn.endsWith(LOST_ENDING)) return { attempt_id, state: "unknown", message: "平台未返回处理结果，请核对，不会自动重发" };
    // Reached only for a confirmed result. The two returns above leave status and prices as they
    // were.
    apply(order, plan);
    return { attempt_id, state: "confirmed", message: "平台已确认处理" };
  }

  return {
    sync(store, status) {
      const data = of(store);
      // Rounds open only when a fresh read starts. Doing it between portions would change
      // statuses, and with them the filtered total, halfway through the count. It must also come
      // before `total` is taken.
      if (data.sync.state !== "incomplete") for (const order of data.orders) if (order.status === 2 && order.operation?.state === "confirmed") openNextRound(order);
      const total = data.orders.filter((order) => status === undefined || order.status === status).length;
      const portion = store.siteCode === "US" ? total : PORTION;
      // With 14 matching orders, successive calls give 6, 12 and 14, and the last one is complete.
      // An empty queue is complete at once, as 0 equals 0.
      const scanned = Math.min(total, (data.sync.state === "incomplete" ? data.sync.scanned : 0) + portion);
      const complete = scanned === total;
      data.sync = { state: complete ? "complete" : "incomplete", complete, scanned, error: complete ? "" : "SYNC_CONTINUE: 还有核价单未读取", ...(status === undefined ? {} : { status_filter: status }) };
      return data.sync;
    },

    view(store, discussSn) {
      const { orders, sync } = of(store);
      // A single order can be looked up even before the first sync, while the list below is still
      // empty then.
      if (discussSn !== undefined) return { items: [known(orders, discussSn)], total: 1, sync };
      const items = sync.state === "never" ? [] : orders;
      return { items, total: items.length, sync };
    },

    prepare(store, { discuss_sn, action, prices = [] }) {
      const data = of(store);
      const order = known(data.orders, discuss_sn);
      // Looks at all orders of the store, not just the requested one.
      if (data.orders.some((candidate) => candidate.operation?.state === "unknown")) refuse("STORE_OUTCOME_UNKNOWN");
      if (order.status !== 1 || isAnswered(order)) refuse("ROUND_ALREADY_ATTEMPTED");
      // A requote needs an appeal left and a full set of prices within the suggestion. The other
      // actions ignore `prices` and show the suggested ones in the summary.
      if (action === "requote" && (order.appeal_count < 1 || !isWithinSuggestion(order, prices))) refuse("INVALID_REQUEST");
      const summary: NegotiationSummary = {
        title: order.title,
        sku_count: order.skus.length,
        prices: action === "requote" ? prices : order.skus.map((sku) => ({ sku_code: sku.sku_code, cost: sku.suggest_price, currency: sku.suggest_currency })),
        serial_number: order.serial_number,
        warning: action === "reject" ? "拒绝后将放弃该商品上新" : "",
        source_missing: action !== "reject" && order.skus.some((sku) => !data.provenSkus.includes(sku.sku_code)),
      };
      const plan: Plan = { plan_id: randomUUID(), discuss_sn, action, fingerprint: fingerprintOf(order), expiresAt: now() + PLAN_LIFETIME, summary };
      // Adding a plan outdates earlier ones for the same order, because `submit` accepts only the
      // last.
      data.plans.push(plan);
      return { plan_id: plan.plan_id, discuss_sn, action, fingerprint: plan.fingerprint, expires_at: timeText(plan.expiresAt), summary };
    },

    submit(store, planId, isSourceAcknowledged) {
      const { orders, plans } = of(store);
      const plan = plans.find((candidate) => candidate.plan_id === planId) ?? refuse("PLAN_NOT_FOUND");
      // Must stay ahead of the checks below. Otherwise repeating a submission that ended as
      // `unknown` would be refused instead of getting its answer back.
      if (plan.result) return plan.result;
      const order = known(orders, plan.discuss_sn);
      if (orders.some((candidate) => candidate.operation?.state === "unknown")) refuse("STORE_OUTCOME_UNKNOWN");
      if (isAnswered(order)) refuse("ROUND_ALREADY_ATTEMPTED");
      // Leaves `plan.result` unset, so the same plan can be submitted again with the
      // acknowledgement.
      if (plan.summary.source_missing && !isSourceAcknowledged) refuse("SOURCE_ACK_REQUIRED");
      const isOlder = plans.findLast((candidate) => candidate.discuss_sn === plan.discuss_sn) !== plan;
      // A plan is still good at the exact millisecond of `expiresAt`. The fingerprint catches an
      // order that moved on after `prepare`.
      const isStale = isOlder || now() > plan.expiresAt || plan.fingerprint !== fingerprintOf(order);
      plan.result = isStale ? { attempt_id: "", state: "stale", message: "核价计划已过期或议价单已变化，请重新准备" } : carryOut(order, plan);
      // Stored as a copy: `reconcile` changes the order's operation, while `plan.result` keeps the
      // first answer. A stale plan leaves the order free for a new one.
      if (!isStale) order.operation = { ...plan.result };
      return plan.result;
    },

    reconcile(store, attemptId) {
      const { orders, plans, looks } = of(store);
      const order = orders.find((candidate) => candidate.operation?.attempt_id === attemptId) ?? refuse("ORDER_NOT_FOUND");
      // This is the object on the order itself, so the assignment below settles the order and
      // lifts the block on its store.
      const attempt = order.operation as Attempt;
      const count = (looks[attempt.attempt_id] = (looks[attempt.attempt_id] ?? 0) + 1);
      // The first look counts 1 and still answers `unknown`; the second counts 2 and confirms.
      // After that the state no longer matches, so the plan is applied only once.
      if (attempt.state === "unknown" && count > 1) {
        Object.assign(attempt, { state: "confirmed", message: "平台已确认处理" });
        const plan = plans.find(({ result }) => result?.attempt_id === attemptId);
        if (plan) apply(order, plan);
      }
      return { ...attempt, official_status: order.status };
    },

    proveSources(store, skuCodes) {
      const data = of(store);
      // The set drops repeated codes. Plans already made keep their `source_missing`, which is
      // worked out in `prepare`.
      data.provenSkus = [...new Set([...data.provenSkus, ...skuCodes])];
    },
  };
}

/** A new quote covers every SKU, in its currency and at most at the suggested price. */
function isWithinSuggestion(order: SheinNegotiation, prices: NegotiationPrice[]): boolean {
  // Equal length together with a match for each SKU rules out extra rows when the SKU codes are
  // distinct. Costs are compared as numbers: for a suggested 12.50, 12.5 passes and 12.51 fails,
  // and text such as "abc" becomes NaN and fails too.
  return (
    prices.length === order.skus.length &&
    order.skus.every((sku) => prices.some((price) => price.sku_code === sku.sku_code && price.currency === sku.suggest_currency && Number(price.cost) <= Number(sku.suggest_price)))
  );
}
