import { draftDisplayStatus } from "../../../contracts/core/draft-status";
import type { DraftForm } from "../../../contracts/core/publication";
import type { HistoryRecord } from "../../../contracts/core/publication-history";
import { ApiError } from "../api-error";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { storeCommand } from "../stores/credentials";
import { draftsOf, normalRecordId, opportunityRecordId, opportunityTasksOf } from "./publication-store";

export interface ImportedRecord extends HistoryRecord {
  id: string;
}

/** What the account cloud knows of a record. */
export interface HistoryMark {
  id: string;
  synced: boolean;
  confirmedProductId?: string;
}

export const importedHistoryOf = (core: Core) => core.store.collection<ImportedRecord>("imported-history");
const historyMarksOf = (core: Core) => core.store.collection<HistoryMark>("history-marks");

/** Every publication that came to a product, from this computer or from a file. */
export function readHistory(core: Core): HistoryRecord[] {
  const { stores, importSources } = recordsOf(core.store);
  const names = new Map(stores.all().map((store) => [store.id, store]));
  const marks = new Map(historyMarksOf(core).all().map((mark) => [mark.id, mark]));

  const common = (recordId: string, productId: string, storeId: string, form: DraftForm, occurredAt: string, publishMode: "normal" | "opportunity"): HistoryRecord => {
    const source = importSources.get(`${productId}-source`);
    const store = names.get(storeId);
    const sku = form.skc_list?.[0]?.sku_list?.[0];
    const prices = (form.skc_list ?? []).flatMap((skc) => (skc.sku_list ?? []).map((entry) => ({
      skc: skc.supplier_code ?? "", sku: entry.supplier_sku ?? "", supplierSku: entry.supplier_sku ?? "",
      kind: store?.supplier_business_mode === "FULL_MANAGED" ? "supply" as const : "selling" as const,
      amount: String(entry.price ?? ""), currency: store?.site_currency ?? "", site: store?.market_code ?? "",
    })));
    return {
      recordId,
      productTitle: form.title ?? "",
      status: "success",
      errorCode: "",
      cloudSynced: marks.get(recordId)?.synced ?? false,
      occurredAt,
      storeId,
      storeName: store?.store_name ?? "",
      market: store?.market_code ?? "",
      publishedProductId: "",
      sourcePlatform: String(form.source_platform ?? ""),
      sourceProductId: source?.source_product_id ?? "",
      history: {
        publishMode, businessMode: store?.supplier_business_mode ?? "", sourceUrl: String(form.source_url ?? ""), sourceSku: String(form.source_sku ?? ""), sourceTitle: form.title ?? "",
        sourcePrice: String(sku?.source_price ?? ""), sourceCurrency: String(sku?.source_price_currency ?? ""),
        collectedAt: source?.imported_at ?? "", capturedAt: occurredAt, supplierCode: String(form.supplier_code ?? ""), skuDetails: prices, detailsTruncated: false,
      },
    };
  };

  const drafts = draftsOf(core).all().filter((draft) => draftDisplayStatus(draft) === "成功").map((draft) => {
    const id = normalRecordId(draft.id);
    const record = common(id, draft.product_id, draft.store_credential_id, draft.form, draft.submitted_at ?? draft.updated_at, "normal");
    if (draft.remote_spu_name) return { ...record, publishedProductId: draft.remote_spu_name };
    // The seller's word stands until the platform's number is known.
    const confirmed = marks.get(id)?.confirmedProductId ?? "";
    return { ...record, publishedProductId: confirmed, errorCode: confirmed ? "LOCAL_MANUAL_CONFIRMED" : "LOCAL_MANUAL_PENDING_ID" };
  });
  const tasks = opportunityTasksOf(core).all().filter((task) => task.remote_spu_name).map((task) => ({
    ...common(opportunityRecordId(task.id), task.product_id, task.store_credential_id, task.form, task.submitted_at ?? task.updated_at, "opportunity"),
    publishedProductId: task.remote_spu_name ?? "",
  }));
  return [...drafts, ...tasks, ...importedHistoryOf(core).all().map(({ id: _id, ...record }) => record)];
}

export interface ManualHistory {
  recovered: number;
  pending: number;
  issues: { supplier_code: string; message: string }[];
  has_more: boolean;
}

/** Marks all records as known to the cloud, and looks up the platform's number of those that a seller confirmed by hand. */
export async function syncHistory(core: Core): Promise<ManualHistory> {
  const marks = historyMarksOf(core);
  const result: ManualHistory = { recovered: 0, pending: 0, issues: [], has_more: false };
  for (const { recordId, errorCode, storeId = "", history } of readHistory(core)) {
    const mark = { ...marks.get(recordId), id: recordId, synced: true };
    const code = history?.supplierCode ?? "";
    const spu = errorCode === "LOCAL_MANUAL_PENDING_ID" ? await findListed(core, storeId, history?.skuDetails?.[0]?.skc ?? "") : "";
    if (errorCode === "LOCAL_MANUAL_PENDING_ID") {
      result[spu ? "recovered" : "pending"] += 1;
      if (!spu) result.issues.push({ supplier_code: code, message: "平台商品中没有找到这个货号，请到商家后台核对" });
    }
    marks.put(spu ? { ...mark, confirmedProductId: spu } : mark);
  }
  return result;
}

async function findListed(core: Core, storeId: string, skcCode: string): Promise<string> {
  const store = recordsOf(core.store).stores.get(storeId);
  if (!store?.available || !skcCode) return "";
  try {
    const query = { pageNum: 1, pageSize: 1, skcSupplierCodeList: [skcCode] };
    return (await storeCommand<{ items: { spu_name: string }[] }>(core, store, "search_products", query)).items[0]?.spu_name ?? "";
  } catch (error) {
    if (error instanceof ApiError) return "";
    throw error;
  }
}
