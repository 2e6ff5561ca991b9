// Mirroring of the member's light data to the account cloud.
import type { ManualHistorySync } from "./publication-history";

export interface CloudConflictField {
  /** Dotted path into the mirrored settings. */
  path: string;
  secret: boolean;
  local: unknown;
  cloud: unknown;
}

export interface CloudConflict {
  id: string;
  fields: CloudConflictField[];
}

export interface CloudSyncState {
  /** False: no cloud service; absent: not verified yet. */
  configured?: boolean | null;
  state: "idle" | "pending" | "conflict" | "offline" | "disabled";
  /** Absent while no member is signed in. */
  dataId?: string;
  lastSyncAt?: string;
  pendingCount?: number;
  hasLocalChanges?: boolean;
  hasMoreRecords?: boolean;
  publishRecordCount?: number;
  conflict?: CloudConflict | null;
  error?: { message?: string } | null;
  manualHistory?: ManualHistorySync;
}

export interface CloudPublishRecord {
  eventId: string;
  recordId: string;
  productTitle: string;
  sourcePlatform: string;
  sourceProductId: string;
  storeId: string;
  storeName: string;
  market: string;
  status: string;
  errorCode: string;
  publishedProductId: string;
  occurredAt: string;
}

export interface CloudPublishRecordPage {
  items: CloudPublishRecord[];
  total: number;
}
