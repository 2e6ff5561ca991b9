// Stores as the local Core hands them to the page.

import type { BusinessMode } from "../bridge";

export type StoreAuthStatus = "待授权" | "已授权" | "授权失败" | "已停用" | "已解绑";

/** The error text that marks a store whose account binding was removed. */
export const STORE_UNBOUND_MESSAGE = "云端账号已解除此店铺绑定";

export interface StoreProductQuota {
  availableLimit?: number | string;
  totalLimit?: number | string;
}

export interface StoreShelfQuota {
  need?: boolean | string;
  remain_count?: number | string;
  total_quota_count?: number | string;
}

/** One SHEIN store bound on this computer. */
export interface StoreCredential {
  id: string;
  store_name: string;
  supplier_id: string;
  store_id?: string;
  market_code: string;
  localSite?: string;
  siteCode?: string;
  site_abbr?: string;
  main_site?: string;
  site_currency: string;
  supplier_business_mode?: BusinessMode | "";
  auth_status: StoreAuthStatus;
  available: boolean;
  error_message: string;
  authorized_at?: string;
  remark: string;
  last_synced_at?: string;
  quota_synced_at?: string;
  product_quota?: StoreProductQuota;
  shelf_quota?: StoreShelfQuota;
}

/** One store bound to the member account, with what the Core knows of its local record. */
export interface CloudStoreBinding {
  externalStoreId: string;
  displayName: string;
  siteCode: string;
  status: "active" | "disabled";
  configured: boolean;
  businessMode: BusinessMode | null;
  platformAuthorization?: { status: "configured" | "missing" };
  localName?: string;
  bindingStatus?: string;
  localStoreId?: string;
  localMatchKind?: "ambiguous";
  localMatchAmbiguous?: boolean;
  localMatchReason?: string;
  localRetiredCount?: number;
  localError?: string;
}

export interface CloudBindingSnapshot {
  stores: CloudStoreBinding[];
  pending?: CloudStoreBinding[];
  synced_at?: string;
  error?: string;
}

export interface QuotaReading {
  status: "succeeded" | "failed" | "missing" | "unavailable" | "not_probed";
  valid: boolean;
  unlimited: boolean;
  remaining?: number;
  used?: number;
  display_text: string;
  detail: string;
  data_at?: string;
  checked_at?: string;
  cached: boolean;
}

export interface StoreQuotaReadings {
  credential_id: string;
  readings: { product?: QuotaReading; shelf?: QuotaReading };
}

export type HubProvider = "hubstudio" | "zhanfu";

/** The local browser environment of a store. */
export interface StoreHubBinding {
  id?: string;
  bridge_id?: string;
  store_credential_id: string;
  /** One of BitBrowser is bound elsewhere, and carries a profile in place of the container. */
  provider: HubProvider | "bitbrowser";
  container_code: string;
  container_name: string;
  group_name: string;
  profile_id?: string;
  profile_name?: string;
}

export interface StoreFeature {
  label: string;
  availability: "available" | "limited" | "blocked" | "pending" | "unknown";
  permission_status: "subscribed" | "pending" | "not_subscribed" | "under_review" | "unknown";
  integration_status: "ready" | "not_integrated";
  reason: string;
}

/** What the platform lets a store do, as last asked. */
export interface StoreCapabilitySnapshot {
  business_mode: BusinessMode | "";
  service_available: boolean;
  authorization_status: string;
  market_code: string;
  site_currency: string;
  quota_readings: StoreQuotaReadings["readings"];
  warehouse_count?: number;
  features: StoreFeature[];
  probes: { label: string; status: "cached" | "succeeded" | "failed" | "skipped"; detail: string }[];
}
