/*
 * Answers what is left of a store's quotas and which features it can use. Plain GETs read the last
 * stored probe, or failing that the quotas kept on the store record. A refresh sends three store
 * commands side by side, writes the results to the store record and to the "quota-readings"
 * collection, and only then builds its answer from those two. The capability snapshot reuses the
 * same readings and adds features derived from the store's business mode and availability.
 */
import type {
  QuotaReading, StoreCapabilitySnapshot, StoreCredential, StoreFeature, StoreProductQuota, StoreQuotaReadings, StoreShelfQuota,
} from "../../../../contracts/core/stores";
import { ApiError } from "../../api-error";
import type { Core, Family } from "../../core";
import { recordsOf } from "../../records";
import { findStore, storeCommand } from "../../stores/credentials";

interface StoredReadings {
  id: string;
  readings: StoreQuotaReadings["readings"];
  warehouse_count?: number;
}

const NOT_PROBED: QuotaReading = { status: "not_probed", valid: false, unlimited: false, display_text: "尚未读取", detail: "点击刷新后读取", cached: false };

/** What is left of a store's quotas, and what the platform lets it do. */
export function storeQuotasFamily(core: Core): Family {
  const stored = core.store.collection<StoredReadings>("quota-readings");
  const { stores } = recordsOf(core.store);

  // A stored probe wins as a whole, even where one of its readings failed. Only a store without a
  // probe falls back to its own record, and there each quota falls back separately: a known
  // product quota shows as cached while a missing shelf quota shows as not probed.
  const itemOf = (store: StoreCredential): StoreQuotaReadings => ({
    credential_id: store.id,
    readings: stored.get(store.id)?.readings ?? {
      product: store.product_quota ? productReading(store.product_quota, store.quota_synced_at, true) : NOT_PROBED,
      shelf: store.shelf_quota ? shelfReading(store.shelf_quota, store.quota_synced_at, true) : NOT_PROBED,
    },
  });

  /** Each reading stands for itself: one that fails does not hide the other. */
  async function probe(store: StoreCredential): Promise<StoredReadings> {
    const at = core.now();
    // Filled in from inside the callbacks below. A command that fails never reaches its
    // assignment, so the patch has no key for that quota and carries no empty value in its place.
    const changes: Partial<StoreCredential> = { quota_synced_at: at };
    // A failing command does not reject the whole group: the two quota calls turn errors into
    // failed readings, and a rejected warehouse command becomes undefined.
    const [product, shelf, warehouse_count] = await Promise.all([
      reading(async () => productReading((changes.product_quota = await storeCommand<StoreProductQuota>(core, store, "check_publish_permission", {})), at)),
      reading(async () => shelfReading((changes.shelf_quota = await storeCommand<StoreShelfQuota>(core, store, "query_shelf_quota", {})), at)),
      storeCommand<{ warehouses: unknown[] }>(core, store, "warehouse_list", {}).then(({ warehouses }) => warehouses.length, () => undefined),
    ]);
    stores.patch(store.id, changes);
    // The count is left out when unknown rather than stored as 0, because 0 is a real answer for a
    // store with no warehouses.
    return stored.put({ id: store.id, readings: { product, shelf }, ...(warehouse_count !== undefined && { warehouse_count }) });
  }

  // Takes a function, not a promise, so that the command, the assignment and the conversion all
  // run inside the try. An ApiError passes its own detail on to the reader; other errors get a
  // general text.
  async function reading(read: () => Promise<QuotaReading>): Promise<QuotaReading> {
    try {
      return await read();
    } catch (error) {
      const detail = error instanceof ApiError ? error.detail : "读取失败，请稍后重试";
      return { status: "failed", valid: false, unlimited: false, display_text: "读取失败", detail, checked_at: core.now(), cached: false };
    }
  }

  // The status argument names what a good reading is called: "cached" for a plain GET, "succeeded"
  // right after a probe. A reading that was never probed becomes "skipped", and whatever else is
  // left becomes "failed".
  function capabilities(store: StoreCredential, status: "cached" | "succeeded"): StoreCapabilitySnapshot {
    const { readings } = itemOf(store);
    const warehouse_count = stored.get(store.id)?.warehouse_count;
    return {
      business_mode: store.supplier_business_mode ?? "",
      service_available: store.available,
      authorization_status: store.auth_status,
      market_code: store.market_code,
      site_currency: store.site_currency,
      quota_readings: readings,
      ...(warehouse_count !== undefined && { warehouse_count }),
      features: featuresOf(store),
      probes: [["商品发布额度", readings.product], ["在架额度", readings.shelf]].map(([label, value]) => {
        const { status: result, detail } = value as QuotaReading;
        return { label: label as string, status: result === "succeeded" ? status : result === "not_probed" ? "skipped" : "failed", detail };
      }),
    };
  }

  return {
    routes: {
      "GET /api/shein/quota-readings": ({ query }) => ({
        items: query.getAll("credential_id").flatMap((id) => {
          // Unknown ids are dropped without an error, so the answer can hold fewer items than the
          // query asked for.
          const store = stores.get(id);
          return store ? [itemOf(store)] : [];
        }),
      }),
      "POST /api/shein/quota-readings/:id/refresh": async (request) => {
        await probe(findStore(core, request.param("id")));
        // Looks the store up again, since the probe has patched its record after the first lookup.
        return itemOf(findStore(core, request.param("id")));
      },
      "GET /api/shein/stores/:id/capabilities": (request) => capabilities(findStore(core, request.param("id")), "cached"),
      "POST /api/shein/stores/:id/capabilities/refresh": async (request) => {
        await probe(findStore(core, request.param("id")));
        return capabilities(findStore(core, request.param("id")), "succeeded");
      },
    },
  };
}

/**
 * Used is derived, not delivered: an availableLimit of 30 and a totalLimit of 100 give 30
 * remaining, 70 used and "30 / 100". Without a time, both time fields are left out.
 */
function productReading({ availableLimit, totalLimit }: StoreProductQuota, at?: string, cached = false): QuotaReading {
  const remaining = Number(availableLimit);
  return {
    status: "succeeded", valid: true, unlimited: false, remaining, used: Number(totalLimit) - remaining,
    display_text: `${remaining} / ${Number(totalLimit)}`, detail: "本月还可发布的新商品数", ...(at && { data_at: at, checked_at: at }), cached,
  };
}

function shelfReading({ need, remain_count, total_quota_count }: StoreShelfQuota, at?: string, cached = false): QuotaReading {
  const times = { ...(at && { data_at: at, checked_at: at }), cached };
  // Without a limit there is no remaining or used number at all, so callers must look at unlimited
  // before they read either.
  if (!need) return { status: "succeeded", valid: true, unlimited: true, display_text: "不限", detail: "该店铺没有在架数量限制", ...times };
  const remaining = Number(remain_count);
  return {
    status: "succeeded", valid: true, unlimited: false, remaining, used: Number(total_quota_count) - remaining,
    display_text: `${remaining} / ${Number(total_quota_count)}`, detail: "还可上架的商品数", ...times,
  };
}

function featuresOf({ available, supplier_business_mode: mode }: StoreCredential): StoreFeature[] {
  const isFull = mode === "FULL_MANAGED";
  // Fit is tested before availability, so a feature foreign to the business mode stays blocked
  // whether or not the store is available. An available SEMI_MANAGED store gets everything but
  // purchase orders; with no mode set, purchase orders and bargaining are both blocked and
  // consumer orders are not.
  const feature = (label: string, fits: boolean, unfit: string): StoreFeature => {
    if (!fits) return { label, availability: "blocked", permission_status: "not_subscribed", integration_status: "not_integrated", reason: unfit };
    return available
      ? { label, availability: "available", permission_status: "subscribed", integration_status: "ready", reason: "" }
      : { label, availability: "pending", permission_status: "unknown", integration_status: "ready", reason: "完成店铺授权后可用" };
  };
  return [
    feature("商品发布", true, ""),
    feature("商品管理", true, ""),
    feature("消费者订单", !isFull, "全托管店铺由平台销售和发货"),
    feature("采购与备货单", isFull, "仅全托管店铺使用"),
    feature("议价", mode === "SEMI_MANAGED", "仅半托管店铺使用"),
  ];
}
