// Publications that succeeded, on this computer and in the member's account. Fields are spelled as the account cloud spells them.

import type { BusinessMode } from "../bridge";

export interface HistoryPrice {
  skc: string;
  sku: string;
  supplierSku: string;
  kind: "supply" | "selling";
  amount: string;
  currency: string;
  site?: string;
}

/** What was recorded at the moment of publication. */
export interface HistoryDetails {
  publishMode?: "normal" | "opportunity";
  businessMode?: BusinessMode | "";
  sourceUrl?: string;
  sourceSku?: string;
  sourceTitle?: string;
  sourcePrice?: string;
  sourceCurrency?: string;
  collectedAt?: string;
  capturedAt?: string;
  supplierCode?: string;
  skuDetails?: HistoryPrice[];
  detailsTruncated?: boolean;
}

export interface HistoryRecord {
  recordId: string;
  productTitle: string;
  status: "success" | "failed" | "publishing" | "pending" | "partial" | "cancelled";
  errorCode: string;
  imported?: boolean;
  cloudOnly?: boolean;
  cloudSynced?: boolean;
  mergeConflict?: boolean;
  occurredAt: string;
  storeId?: string;
  storeName: string;
  market: string;
  publishedProductId: string;
  sourcePlatform: string;
  sourceProductId: string;
  history?: HistoryDetails;
}

export interface HistoryPage {
  items: HistoryRecord[];
  total: number;
  /** Pairs of store id and name. */
  stores: [string, string][];
  cloudError?: string;
}

export interface HistoryImportPreview {
  new: number;
  duplicates: number;
  conflicts: number;
  invalid: number;
  errors: { file: string; row?: number; reason: string }[];
  preview_hash: string;
}

export interface HistoryImportResult {
  imported: number;
  duplicates: number;
  conflicts: number;
  invalid: number;
}

export interface HistoryFilters {
  search: string;
  source_filter: "all" | "local" | "cloud";
  status: string;
  store: string;
  market: string;
}

export interface HistoryExport {
  /** CSV text. */
  content: string;
  filename: string;
  total: number;
  warning?: string;
}

/** What a sync did for records that the seller had confirmed by hand. */
export interface ManualHistorySync {
  warning?: string;
  recovered: number;
  pending: number;
  issues?: { supplier_code?: string; message: string }[];
  has_more?: boolean;
}
