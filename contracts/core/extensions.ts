// Providers outside SHEIN: trend sources and the older publishing stores.

export interface ExtensionProvider {
  name: string;
  display_name: string;
  provider_type: string;
}

export interface TrendDiscovery {
  provider_name: string;
  seed_keywords: string[];
  target_market: string;
  limit: number;
}

export interface ExtensionStore {
  id: string;
  name: string;
  status: "启用" | "停用";
}

export interface ExtensionPublishRecord {
  id: string;
  remote_product_id: string;
  pack_id: string;
  status: string;
  provider_name: string;
  store_id: string;
  updated_at: string;
  /**
   * Has to be narrowed before any field of it is read.
   */
  payload_snapshot: unknown;
}

export interface ExtensionPublishRequest {
  pack_id: string;
  /**
   * The explicit undefined lets a caller pass an unset value even under
   * exactOptionalPropertyTypes.
   */
  store_id?: string | undefined;
  provider_name: string;
  /**
   * Required, so a caller has to choose between trial and real run.
   */
  dry_run: boolean;
}
