/*
 * Keeps up the appearance of a cloud mirror from local data alone. Progress (last sync time and a
 * dirty flag) and an optional conflict are the shared state: other settings routes raise the flag,
 * sync clears it, and status derives its answer from both. The publish records shown as mirrored
 * are built on request from the local record index.
 */
import type { CloudPublishRecord, CloudSyncState } from "../../../../contracts/core/account-cloud";
import type { PublicationRecord, RecordDisplayStatus } from "../../../../contracts/core/publication";
import { createCloudConflict } from "../../cloud/cloud-conflict";
import { cloudProgressOf, markCloudDirty } from "../../cloud/cloud-state";
import type { Core, Family } from "../../core";
import { syncHistory } from "../../publishing/history";
import { createRecordIndex, findRecord } from "../../publishing/publication-store";
import { recordsOf } from "../../records";

/**
 * Both 处理中 and 待核对 become "publishing", as a record still to be checked has no settled outcome to
 * report.
 */
const STATUSES: Record<RecordDisplayStatus, string> = { 处理中: "publishing", 成功: "success", 失败: "failed", 待核对: "publishing", 已取消: "cancelled" };

/** Tells the page and the host that everything is mirrored; there is no cloud behind it. */
export function accountCloudFamily(core: Core): Family {
  const progress = cloudProgressOf(core);
  const conflict = createCloudConflict(core);
  const index = createRecordIndex(core);

  function cloudRecord(record: PublicationRecord): CloudPublishRecord {
    // The draft is preferred over the opportunity task. A record with neither gets empty ids, and
    // so no import source is found for it.
    const { store_credential_id = "", product_id = "" } = record.draft ?? record.opportunity_task ?? {};
    // The event id includes the update time, so a record that changes gets a new event id while
    // its recordId stays the same.
    return {
      eventId: `${record.id}:${record.updated_at}`,
      recordId: record.id,
      productTitle: record.product_title,
      sourcePlatform: record.source_platform,
      sourceProductId: recordsOf(core.store).importSources.get(`${product_id}-source`)?.source_product_id ?? "",
      storeId: store_credential_id,
      storeName: record.store_name,
      market: record.target_market,
      status: STATUSES[record.display_status],
      errorCode: "",
      publishedProductId: record.remote_spu_name ?? "",
      occurredAt: record.updated_at,
    };
  }

  function status(): CloudSyncState {
    const { lastSyncAt, hasLocalChanges } = progress.get();
    const unsettled = conflict.read();
    // A conflict outranks local changes: with both present the state is "conflict", though
    // pendingCount still says 1.
    return {
      configured: true,
      state: unsettled ? "conflict" : hasLocalChanges ? "pending" : "idle",
      ...(core.environment.accountId && { dataId: core.environment.accountId }),
      ...(lastSyncAt && { lastSyncAt }),
      pendingCount: hasLocalChanges ? 1 : 0,
      hasLocalChanges,
      hasMoreRecords: false,
      publishRecordCount: index().length,
      ...(unsettled && { conflict: unsettled }),
    };
  }

  function sync(): CloudSyncState {
    // While a conflict is open, neither the sync time nor the dirty flag moves, so the local
    // changes stay marked until the conflict is resolved.
    if (!conflict.read()) progress.set({ lastSyncAt: core.now(), hasLocalChanges: false });
    return status();
  }
  core.scheduler.on("account-cloud-sync", sync);

  return {
    routes: {
      "GET /api/account-cloud/status": status,
      "POST /api/account-cloud/sync": async (request) => ({
        ...sync(),
        ...(request.json<{ include_records: boolean }>().include_records === true && { manualHistory: await syncHistory(core) }),
      }),
      "POST /api/account-cloud/resolve": (request) => {
        const { conflict_id, choices } = request.json<{ conflict_id: string; choices: Record<string, string> }>();
        // Throws on a wrong id or missing choices, so the sync below runs just after a successful
        // resolve.
        conflict.resolve(conflict_id, choices);
        return sync();
      },
      "POST /dev/cloud-conflict": conflict.provoke,
      "POST /api/account-cloud/mark-dirty": () => markCloudDirty(core),
      "GET /api/account-cloud/publish-records": ({ query }) => {
        const all = index();
        const offset = Number(query.get("offset")) || 0;
        // A missing, zero or unreadable limit becomes 50. With offset=50 and limit=20 the page
        // holds index entries 50 to 69.
        const page = all.slice(offset, offset + (Number(query.get("limit")) || 50));
        // An index entry whose record can't be found is left out of the page; total counts the
        // index.
        return { items: page.flatMap(({ id }) => findRecord(core, id) ?? []).map(cloudRecord), total: all.length };
      },
    },
  };
}
