/*
 * Builds one list of publication records from drafts, opportunity tasks, the cloud collection and
 * imported records, and writes that list back to the cloud collection. Drafts and tasks pass
 * through the same record builder, and a cloud record with the same id is dropped in favour of the
 * local one. syncHistory starts from readHistory, so the numbers it finds are stored in the cloud
 * collection and show up in the next read, without the draft itself being changed.
 */
import { draftDisplayStatus } from "../../../contracts/core/draft-status";
import type { PublishMode } from "../../../contracts/core/publication";
import type { HistoryRecord } from "../../../contracts/core/publication-history";
import { ApiError } from "../api-error";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { storeCommand } from "../stores/credentials";
import { sourcePriceOf } from "./build-form";
import { draftsOf, normalRecordId, opportunityRecordId, opportunityTasksOf, type StoredDraft } from "./publication-store";

interface KeptRecord extends HistoryRecord {
  id: string;
}

export const importedHistoryOf = (core: Core) => core.store.collection<KeptRecord>("imported-history");
/** What the account cloud holds. */
const cloudHistoryOf = (core: Core) => core.store.collection<KeptRecord>("cloud-history");

const withoutId = ({ id: _id, ...record }: KeptRecord): HistoryRecord => record;

type Published = Pick<StoredDraft, "product_id" | "store_credential_id" | "form" | "submitted_at" | "updated_at"> & Partial<Pick<StoredDraft, "business_mode">>;

/** Every publication that came to a product, from this computer, the account cloud or a file. */
export function readHistory(core: Core): HistoryRecord[] {
  const { stores, importSources } = recordsOf(core.store);
  const names = new Map(stores.all().map((store) => [store.id, store]));
  // A working copy that shrinks: ids found among drafts and tasks are deleted from it further
  // down, and what remains is cloud-only. The records must be built before that, because they look
  // themselves up here to tell whether they are synced.
  const cloud = new Map(cloudHistoryOf(core).all().map((record) => [record.id, record]));

  const common = (recordId: string, published: Published, publishMode: PublishMode): HistoryRecord => {
    // A publication without a submission time is dated by its last update.
    const { form, store_credential_id: storeId, business_mode: businessMode = "", submitted_at: occurredAt = published.updated_at } = published;
    const source = importSources.get(`${published.product_id}-source`);
    const store = names.get(storeId);
    // The source price comes from the first SKU of the first colour and stands for the whole
    // product. A form without SKUs passes an empty object instead of failing.
    const reference = sourcePriceOf(form.skc_list?.[0]?.sku_list?.[0] ?? {});
    // One entry per SKU, over all colours: two colours with three sizes each give six.
    // Full-managed stores name a supply price, others a selling price. A deleted store leaves
    // currency and site blank.
    const prices = (form.skc_list ?? []).flatMap((skc) => (skc.sku_list ?? []).map((entry) => ({
      skc: skc.supplier_code ?? "", sku: entry.supplier_sku ?? "", supplierSku: entry.supplier_sku ?? "",
      kind: businessMode === "FULL_MANAGED" ? "supply" as const : "selling" as const,
      amount: String(entry.price ?? ""), currency: store?.site_currency ?? "", site: store?.market_code ?? "",
    })));
    return {
      recordId,
      productTitle: form.title ?? "",
      status: "success",
      errorCode: "",
      cloudSynced: cloud.has(recordId),
      occurredAt,
      storeId,
      storeName: store?.store_name ?? "",
      market: store?.market_code ?? "",
      publishedProductId: "",
      sourcePlatform: String(form.source_platform ?? ""),
      sourceProductId: source?.source_product_id ?? "",
      history: {
        publishMode, businessMode, sourceUrl: String(form.source_url ?? ""), sourceSku: String(form.source_sku ?? ""), sourceTitle: form.title ?? "",
        sourcePrice: String(reference.price), sourceCurrency: reference.currency,
        collectedAt: source?.imported_at ?? "", capturedAt: occurredAt, supplierCode: String(form.supplier_code ?? ""), skuDetails: prices, detailsTruncated: false,
      },
    };
  };

  const drafts = draftsOf(core).all().filter((draft) => draftDisplayStatus(draft) === "成功").map((draft) => {
    const id = normalRecordId(draft.id);
    const record = common(id, draft, "normal");
    // A number on the draft itself wins over whatever the cloud collection holds.
    if (draft.remote_spu_name) return { ...record, publishedProductId: draft.remote_spu_name };
    // The seller's word stands until the platform's number is known.
    const confirmed = cloud.get(id)?.publishedProductId ?? "";
    // A successful draft without a number takes the one that an earlier sync found. If there is
    // none, the pending code marks the record for syncHistory to look up.
    return { ...record, publishedProductId: confirmed, errorCode: confirmed ? "LOCAL_MANUAL_CONFIRMED" : "LOCAL_MANUAL_PENDING_ID" };
  });
  // A task counts as published by its platform number, not by its status, so there is no pending
  // case as there is for drafts.
  const tasks = opportunityTasksOf(core).all().filter((task) => task.remote_spu_name).map((task) => ({
    ...common(opportunityRecordId(task.id), task, "opportunity"),
    publishedProductId: task.remote_spu_name ?? "",
  }));
  // Without this step a synced publication would be listed twice, once as local and once as
  // cloud-only.
  for (const { recordId } of [...drafts, ...tasks]) cloud.delete(recordId);
  // Their records on this computer have been deleted.
  const cloudOnly = [...cloud.values()].map((record) => ({ ...withoutId(record), cloudSynced: false, cloudOnly: true }));
  return [...drafts, ...tasks, ...cloudOnly, ...importedHistoryOf(core).all().map(withoutId)];
}

export interface ManualHistory {
  recovered: number;
  pending: number;
  issues: { supplier_code: string; message: string }[];
  has_more: boolean;
}

/** Brings all records of this computer to the cloud, and looks up the platform's number of those that a seller confirmed by hand. */
export async function syncHistory(core: Core): Promise<ManualHistory> {
  const result: ManualHistory = { recovered: 0, pending: 0, issues: [], has_more: false };
  for (const record of readHistory(core)) {
    const { recordId: id, errorCode, storeId = "", history, imported } = record;
    // Imported records are listed in the history but are not copied to the cloud.
    if (imported) continue;
    const isPending = errorCode === "LOCAL_MANUAL_PENDING_ID";
    // The lookup uses the first SKU entry's colour code. Records that are not pending skip the
    // request, so syncing costs one search at most per pending record.
    const spu = isPending ? await findListed(core, storeId, history?.skuDetails?.[0]?.skc ?? "") : "";
    // Each pending record adds to exactly one counter: with three pending and one found, recovered
    // is 1 and pending is 2, and the other two are listed as issues.
    if (isPending) result[spu ? "recovered" : "pending"] += 1;
    if (isPending && !spu) result.issues.push({ supplier_code: history?.supplierCode ?? "", message: "平台商品中没有找到这个货号，请到商家后台核对" });
    // Records are written whether or not a number was found, under their record id, so repeating
    // the sync replaces entries instead of adding more. A found number also changes the code to
    // confirmed, which ends the lookups for that record.
    cloudHistoryOf(core).put({ ...record, id, ...(spu && { publishedProductId: spu, errorCode: "LOCAL_MANUAL_CONFIRMED" }) });
  }
  return result;
}

async function findListed(core: Core, storeId: string, skcCode: string): Promise<string> {
  const store = recordsOf(core.store).stores.get(storeId);
  // An unavailable store or a missing colour code gives no result without a request; the record
  // simply stays pending.
  if (!store?.available || !skcCode) return "";
  try {
    const query = { pageNum: 1, pageSize: 1, skcSupplierCodeList: [skcCode] };
    return (await storeCommand<{ items: { spu_name: string }[] }>(core, store, "search_products", query)).items[0]?.spu_name ?? "";
  } catch (error) {
    // An expected refusal counts as not found, so one store's failure doesn't stop the sync of the
    // remaining records. Other errors are passed on and end it.
    if (error instanceof ApiError) return "";
    throw error;
  }
}
