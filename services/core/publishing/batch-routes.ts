/*
 * Exposes publication batches over HTTP, together with a quota check for a store and the setting
 * for the lowest source stock. Batch requests are passed to the batches object, which does the
 * work in the background; the preflight asks the store directly and changes no batch.
 */
import { LEAST_SOURCE_STOCK } from "../../../contracts/checks/publication-limits";
import type { PublicationBatchRequest } from "../../../contracts/core/publication";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { checkNumber } from "../number-rules";
import type { Routes } from "../router";
import { findStore, storeCommand } from "../stores/credentials";
import type { createBatches } from "./batches";
import { publishPolicies } from "./publish-policies";

interface Preflight {
  store_credential_id: string;
  required_product_count: number;
  required_skc_count: number;
}

const BASE = "/api/shein/publish/batches";

export function batchRoutes(core: Core, batches: ReturnType<typeof createBatches>): Routes {
  const { inventory } = publishPolicies(core);
  // Missing, unreadable or zero values fall back, so "limit=0" gives the default size and not an
  // empty page.
  const slice = (query: URLSearchParams, limit: number) => [Number(query.get("offset")) || 0, Number(query.get("limit")) || limit] as const;

  // The checks run from cheap to remote and stop at the first refusal. A refusal is an ordinary
  // answer with a reason, so the page can show it; the counts default to 1 if the request omits
  // them.
  async function preflight({ store_credential_id = "", required_product_count = 1, required_skc_count = 1 }: Partial<Preflight>) {
    const store = findStore(core, store_credential_id);
    const refusal = (reason: string) => ({ allowed: false, reason });
    if (!store.available) return refusal("店铺未授权或授权已失效，请重新授权");
    const { allowed, availableLimit } = await storeCommand<{ allowed: boolean; availableLimit: number }>(core, store, "check_publish_permission", {});
    // With 3 products required and 2 left, the answer is a refusal that names both numbers;
    // exactly 3 left is enough.
    if (!allowed || availableLimit < required_product_count) return refusal(`商品发布额度不足：需要 ${required_product_count}，剩余 ${availableLimit}`);
    const shelf = await storeCommand<{ need: boolean; remain_count: number }>(core, store, "query_shelf_quota", {});
    // The remaining count matters just when the store reports that a shelf quota applies;
    // otherwise it is ignored.
    if (shelf.need && shelf.remain_count < required_skc_count) return refusal(`在架额度不足：需要 ${required_skc_count}，剩余 ${shelf.remain_count}`);
    return { allowed: true, reason: "" };
  }

  return {
    [`POST ${BASE}`]: (request) => batches.begin(request.json<PublicationBatchRequest>()),
    [`GET ${BASE}`]: ({ query }) => batches.list(...slice(query, 10)),
    [`GET ${BASE}/:id`]: (request) => batches.describe(request.param("id"), ...slice(request.query, 20)),
    [`POST ${BASE}/:id/stop`]: (request) => batches.stop(request.param("id")),
    [`POST ${BASE}/:id/resume`]: (request) => {
      // Resuming can submit to the live store again, so it needs the literal true: a string "true"
      // or a missing field is refused.
      if (request.json<{ confirm_live_submit: boolean }>().confirm_live_submit !== true) refuse(422, "请先确认提交到 SHEIN");
      batches.resume(request.param("id"));
    },
    "POST /api/shein/publish/stores/preflight": (request) => preflight(request.json<Preflight>()),
    "GET /api/normal-publish-inventory": () => inventory.get(),
    "PUT /api/normal-publish-inventory": (request) => {
      const { minimum_source_stock = 0 } = request.json<{ minimum_source_stock: number }>();
      // The range is checked before the value is stored, since set is called with it directly. A
      // request without the field means 0.
      checkNumber(minimum_source_stock, LEAST_SOURCE_STOCK, "最低来源库存");
      return inventory.set({ minimum_source_stock });
    },
  };
}
