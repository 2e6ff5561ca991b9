/*
 * Answers the account-cloud endpoints from local records alone. One stored progress record holds
 * the last sync time and whether settings changed since; a sync, by hand or by the scheduler,
 * renews the time and clears the flag. Publish records aren't stored but derived from the products
 * at each request.
 */
import { cloudProgressOf, markCloudDirty } from "../cloud-state";
import type { Core, Family } from "../core";
import { newestFirst } from "../paging";
import { syncHistory } from "../publishing/history";
import { recordsOf } from "../records";
import type { CoreRequest } from "../router";

/** Tells the page and the host that everything is mirrored; there is no cloud behind it. */
export function accountCloudFamily(core: Core): Family {
  const progress = cloudProgressOf(core);
  const { products, importSources } = recordsOf(core.store);

  // Gives one event per product, for its latest publication, so a product published three times
  // appears once. The ids are built from the product's id and stay the same between requests, and
  // products never published are left out.
  function publications() {
    // Indexed once to save a search per product. If a product has several sources, the last one in
    // the list wins.
    const sources = new Map(importSources.all().map((source) => [source.product_id, source]));
    return newestFirst(products.all(), (product) => product.latest_publish_at)
      .filter((product) => product.latest_publish_at)
      .map((product) => ({
        eventId: `${product.id}-publication`,
        recordId: product.id,
        productTitle: product.title,
        sourcePlatform: product.import_source_platform,
        sourceProductId: sources.get(product.id)?.source_product_id ?? "",
        storeId: "",
        storeName: product.latest_publish_store,
        market: product.target_market,
        status: "success",
        errorCode: "",
        publishedProductId: "",
        occurredAt: product.latest_publish_at,
      }));
  }

  // An empty account id or sync time is left out of the answer, because spreading "" adds no
  // field. pendingCount merely repeats the flag as 0 or 1 and doesn't count the changes.
  function status() {
    const { lastSyncAt, hasLocalChanges } = progress.get();
    return {
      configured: true,
      state: hasLocalChanges ? "pending" : "idle",
      ...(core.environment.accountId && { dataId: core.environment.accountId }),
      ...(lastSyncAt && { lastSyncAt }),
      pendingCount: hasLocalChanges ? 1 : 0,
      hasLocalChanges,
      hasMoreRecords: false,
      publishRecordCount: publications().length,
    };
  }

  // Writes the progress before building the status, so the answer already shows "idle". The sync
  // route takes this status before it waits for the history.
  const sync = () => {
    progress.set({ lastSyncAt: core.now(), hasLocalChanges: false });
    return status();
  };
  // The step's name must match the one that markCloudDirty plans, or changed settings would stay
  // pending until a sync by hand.
  core.scheduler.on("account-cloud-sync", sync);

  return {
    routes: {
      "GET /api/account-cloud/status": status,
      "POST /api/account-cloud/sync": async (request) => ({
        ...sync(),
        ...(request.json<{ include_records: boolean }>().include_records === true && { manualHistory: await syncHistory(core) }),
      }),
      "POST /api/account-cloud/mark-dirty": () => markCloudDirty(core),
      "GET /api/account-cloud/publish-records": ({ query }: CoreRequest) => {
        const all = publications();
        // A missing or non-numeric offset becomes 0, and a limit of 0 or none becomes 50. Offset
        // 50 with limit 20 gives the records 50 to 69, while total still counts them all.
        const offset = Number(query.get("offset")) || 0;
        return { items: all.slice(offset, offset + (Number(query.get("limit")) || 50)), total: all.length };
      },
    },
  };
}
