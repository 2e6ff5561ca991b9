/*
 * Serves the price negotiation routes: it lists orders across stores, turns chosen orders into
 * plans, submits confirmed plans and settles attempts of unknown outcome. Orders come from the
 * member service on each request and get local source evidence added on the way out, while quote
 * rules are kept in the Core's own store. Plans and attempts are left to the submissions object,
 * so a submit depends on the plan ids of an earlier prepare. In list, prepare and sync, one
 * store's failure is reported beside the other stores' results.
 */
import { searchText } from "../../../../contracts/checks/search-text";
import type { NegotiationSyncState, SheinNegotiation } from "../../../../contracts/core/price-negotiation";
import type { StoreCredential } from "../../../../contracts/core/stores";
import { beijingText } from "../../../shared/beijing-time";
import { ApiError, found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { groupBy } from "../../group-by";
import { sourceEvidence } from "../../negotiations/source-evidence";
import { type AskNegotiations, createSubmissions, type PlannedOrder, type StoreView } from "../../negotiations/submissions";
import { pageOf } from "../../paging";
import { recordsOf } from "../../records";
import type { CoreRequest } from "../../router";
import { findStore } from "../../stores/credentials";

const BASE = "/api/price-negotiations";
const NEW_PRODUCT_TYPES = [0, 3];
const SOURCE_PRICES_AT_ONCE = 200;
const MOST_ITEMS = 20;

/**
 * The credential_id only selects the store; it is split off before the rest goes to
 * submissions.plan.
 */
interface PlanOrder extends PlannedOrder {
  credential_id: string;
}

interface QuoteRule {
  id: string;
  credential_id: string;
  currency: string;
  mode: "percent" | "amount";
  adjustment: string;
}

/** Prices that SHEIN negotiates with the seller. The member service keeps the rounds; the Core adds what goods cost. */
export function negotiationsFamily(core: Core): Family {
  const { stores } = recordsOf(core.store);
  const rules = core.store.collection<QuoteRule>("quote-rules");
  const ask: AskNegotiations = (store, action, data) =>
    core.gateway.call("/v1/stores/shein/negotiation", { storeId: store.supplier_id, action, data });
  const submissions = createSubmissions(core, ask);
  // Decides which stores are listed when the caller names none. A store named by its id is not
  // held to it.
  const isEligible = (store: StoreCredential) => store.available && store.supplier_business_mode !== "SELF_OPERATED";
  const failure = (store: StoreCredential, error: unknown) => {
    // Only an ApiError becomes an entry in the errors list. Anything else is thrown again and
    // fails the whole request.
    if (!(error instanceof ApiError)) throw error;
    return { credential_id: store.id, store_name: store.store_name, message: error.detail };
  };
  const syncEntry = (store: StoreCredential, sync: NegotiationSyncState) => ({ credential_id: store.id, store_name: store.store_name, sync, source_warning: "" });

  function present(store: StoreCredential) {
    // Evidence is set up once for each call of present, and the returned function is then used for
    // all orders of that store.
    const withSources = sourceEvidence(core);
    return (order: SheinNegotiation) => ({
      ...order,
      credential_id: store.id,
      store_name: store.store_name,
      title_source: "local_capture",
      skus: withSources(order.supplier_code, order.skus),
    });
  }

  async function list({ query }: CoreRequest) {
    const ids = (query.get("credential_ids") ?? "").split(",").filter(Boolean);
    // Empty ids are dropped, so a missing or blank parameter means all eligible stores. Unknown
    // ids are looked up outside the try below and fail the whole request instead of becoming an
    // entry.
    const asked = ids.length > 0 ? ids.map((id) => findStore(core, id)) : stores.all().filter(isEligible);
    const results = await Promise.all(asked.map(async (store) => {
      try {
        return { store, view: await ask<StoreView>(store, "view", {}) };
      } catch (error) {
        return { store, error: failure(store, error) };
      }
    }));
    const keyword = searchText(query.get("keyword"));
    // Filters work on the merged rows before paging. An absent or empty status or type filters
    // nothing, but status=0 does, because the query value is the non-empty string "0".
    const rows = results.flatMap(({ store, view }) => (view?.items ?? []).map(present(store))).filter((row) =>
      (!query.get("status") || row.status === Number(query.get("status"))) &&
      (!query.get("type") || row.type === Number(query.get("type"))) &&
      (query.get("pending_new_only") !== "true" || NEW_PRODUCT_TYPES.includes(row.type)) &&
      searchText(row.discuss_sn, row.title, row.skc_name, row.spu_name, ...row.skus.map((sku) => sku.sku_code)).includes(keyword));
    return {
      ...pageOf(rows, query),
      stores: results.flatMap(({ store, view }) => (view ? [syncEntry(store, view.sync)] : [])),
      errors: results.flatMap(({ error }) => error ?? []),
    };
  }

  async function prepare(request: CoreRequest) {
    const { items = [] } = request.json<{ items: PlanOrder[] }>();
    if (!items.length || items.length > MOST_ITEMS) refuse(422, `一次可处理 1 至 ${MOST_ITEMS} 个议价单`);
    const results = await Promise.all(items.map(async ({ credential_id, ...order }) => {
      // Stands outside the try, so an unknown store fails the whole preparation, while a refused
      // plan only adds an error with its discuss_sn.
      const store = findStore(core, credential_id);
      try {
        const { plan_id, discuss_sn, action, expires_at, summary } = await submissions.plan(store, order);
        return { plan: { credential_id, plan_id, discuss_sn, action, expires_at: beijingText(Date.parse(expires_at)), summary } };
      } catch (error) {
        return { error: { ...failure(store, error), discuss_sn: order.discuss_sn } };
      }
    }));
    return { plans: results.flatMap(({ plan }) => plan ?? []), errors: results.flatMap(({ error }) => error ?? []) };
  }

  async function submit(request: CoreRequest) {
    const { plans = [], confirmed, source_acknowledged = false } =
      request.json<{ plans: { credential_id: string; plan_id: string }[]; confirmed: boolean; source_acknowledged: boolean }>();
    if (confirmed !== true) refuse(422, "请确认核价操作计划及金额");
    // All stores are looked up before the first submission starts. With one unknown id among the
    // plans, nothing is sent, not even for the known stores.
    const byStore = [...groupBy(plans, (plan) => plan.credential_id)].map(([id, own]) => ({ store: findStore(core, id), ids: own.map((plan) => plan.plan_id) }));
    // Stores run side by side, but each store's plans go into a single submit call, which keeps
    // them under that store's control.
    const attempts = await Promise.all(byStore.map(({ store, ids }) => submissions.submit(store, ids, source_acknowledged)));
    const results = new Map(attempts.flatMap((own) => [...own]));
    return {
      results: plans.flatMap(({ credential_id, plan_id }) => {
        // Results follow the order of the request, not the order in which stores finished. A plan
        // without a result is left out.
        const result = results.get(plan_id);
        return result ? [{ credential_id, plan_id, attempt_id: result.attempt_id, state: result.state, message: result.message }] : [];
      }),
    };
  }

  async function reconcile(request: CoreRequest) {
    const { credential_id = "", attempt_id = "" } = request.json<{ credential_id: string; attempt_id: string }>();
    const { state, message, official_status } = await submissions.reconcile(findStore(core, credential_id), attempt_id);
    return { credential_id, attempt_id, state, message, ...(official_status !== undefined && { official_status }) };
  }

  async function sync(request: CoreRequest) {
    const { credential_ids = [], status } = request.json<{ credential_ids: string[]; status: number }>();
    // The first map finishes before the second begins, so an unknown id stops the request before
    // any store is synced.
    const results = await Promise.all(credential_ids.map((id) => findStore(core, id)).map(async (store) => {
      try {
        const { sync: state } = await ask<{ sync: NegotiationSyncState }>(store, "sync", status === undefined ? {} : { status });
        // Prices are reported only after a complete sync. This is inside the try, so an ApiError
        // while reporting lists the store under errors although its sync went through.
        if (state.complete) await reportSourcePrices(store);
        return { done: syncEntry(store, state) };
      } catch (error) {
        return { error: failure(store, error) };
      }
    }));
    return { stores: results.flatMap(({ done }) => done ?? []), errors: results.flatMap(({ error }) => error ?? []) };
  }

  /** The member service asks for the seller's word where a SKU's cost is not proved. */
  async function reportSourcePrices(store: StoreCredential): Promise<void> {
    const { items } = await ask<StoreView>(store, "view", {});
    const withSources = sourceEvidence(core);
    // SKUs without a source are left out. The snapshot id joins order and SKU, so a SKU that
    // appears in two orders gets two different ids.
    const prices = items.flatMap(({ discuss_sn, supplier_code, skus }) => withSources(supplier_code, skus).flatMap(({ sku_code, source }) =>
      (source ? [{ ...source, source_snapshot_id: `${discuss_sn}-${sku_code}`, unit: "件" }] : [])));
    // Sends the batches one after another: 450 prices go out as 200, 200 and 50, and with none no
    // request is made.
    for (let start = 0; start < prices.length; start += SOURCE_PRICES_AT_ONCE) {
      await ask(store, "source_prices", { items: prices.slice(start, start + SOURCE_PRICES_AT_ONCE) });
    }
  }

  return {
    routes: {
      [`GET ${BASE}/stores`]: () => ({
        stores: stores.all().map((store) => ({
          credential_id: store.id, store_name: store.store_name, eligible: isEligible(store), business_mode: store.supplier_business_mode ?? "", market: store.market_code,
        })),
      }),
      [`GET ${BASE}`]: list,
      [`GET ${BASE}/:store/:order`]: async (request) => {
        const store = findStore(core, request.param("store"));
        // The view is narrowed to one order, so the first item is the one asked for; an empty
        // answer is refused with the given sentence.
        const { items } = await ask<StoreView>(store, "view", { discuss_sn: request.param("order") });
        return present(store)(found(items[0], "本店未找到该议价单，请刷新后核对"));
      },
      [`POST ${BASE}/prepare`]: prepare,
      [`POST ${BASE}/submit`]: submit,
      [`POST ${BASE}/reconcile`]: reconcile,
      [`POST ${BASE}/sync`]: sync,
      [`GET ${BASE}/assistant/rules/:store`]: (request) => {
        const credential_id = request.param("store");
        return {
          credential_id,
          rules: rules.all().filter((rule) => rule.credential_id === credential_id).map(({ currency, mode, adjustment }) => ({ currency, mode, adjustment })),
        };
      },
      [`PUT ${BASE}/assistant/rules/:store`]: (request) => {
        const { id: credential_id } = findStore(core, request.param("store"));
        const { currency = "", mode, adjustment: typed = "" } = request.json<QuoteRule>();
        const adjustment = typed.trim();
        // The currency must be three capital letters. After trimming, "5", "-5" and "2.50" are
        // valid adjustments, while "+5", ".5", "5." and "1e3" are refused.
        if (!/^[A-Z]{3}$/.test(currency) || (mode !== "percent" && mode !== "amount") || !/^-?\d+(\.\d+)?$/.test(adjustment)) return refuse(422, "报价规则无效，请核对币种和调整值");
        // The id joins store and currency, such as store-us-1/USD, so a later rule for the same
        // pair takes the same id. The adjustment stays text, exactly as typed apart from outer
        // spaces.
        rules.put({ id: `${credential_id}/${currency}`, credential_id, currency, mode, adjustment });
        return { credential_id, rule: { currency, mode, adjustment } };
      },
    },
  };
}
