// The settings that the Core keeps.

export interface ActiveMarketSetting {
  market_code: string;
}

export interface ModelServiceOption {
  id: string;
  display_name: string;
  text_models: string[];
  image_models: string[];
  default_text_model: string;
  default_image_model: string;
  base_url: string;
}

/**
 * The mapped types below build their field names from this union, so a further value adds a full
 * set of fields to each of them.
 */
export type ModelType = "text" | "image";

/** Per model type: the choice that is stored, and what the Core tells about its keys. */
export type ModelSettings = {
  /**
   * Expands once per model type: "text" gives text_model_provider, text_model_name,
   * text_model_api_key and text_model_base_url, and with "image" that makes eight string fields.
   */
  [K in ModelType as `${K}_model_provider` | `${K}_model_name` | `${K}_model_api_key` | `${K}_model_base_url`]: string;
} & {
  [K in ModelType as
    | `${K}_model_connect_timeout_seconds`
    | `${K}_model_read_timeout_seconds`
    | `${K}_model_max_retries`]: number | null;
};

/**
 * What can be read but not written: it is part of AppSettings and left out of WritableAppSettings.
 */
type ModelKeyState = {
  [K in ModelType as `${K}_model_api_key_configured`]: boolean;
} & {
  /**
   * Keyed by provider, so a provider that is not listed reads as undefined rather than false.
   */
  [K in ModelType as `${K}_model_api_key_configured_by_provider`]: Record<string, boolean>;
} & {
  /** Echoes such as "••••••••a1b2", never the key itself. */
  [K in ModelType as `${K}_model_api_keys_by_provider`]: Record<string, string>;
};

export interface CollectionSettings {
  import_concurrency: number;
  image_concurrency: number;
  publish_concurrency: number;
  publish_inventory_rule: "custom" | "source";
  publish_inventory: number;
  publish_price_multiplier: number;
  exchange_rate_enabled: boolean;
  supplier_code_rule: "custom" | "source";
  supplier_code_prefix: string;
  heat_map_enabled: boolean;
  heat_map_assignment_rule: "same" | "different";
  auto_rewrite_pack_copy_enabled: boolean;
  auto_rewrite_pack_copy_sources: string[];
  shein_import_proxy_enabled: boolean;
  shein_import_proxy_url: string;
}

/**
 * An AppSettings value also fits this type, because extra fields of a variable pass the structural
 * check. Code that sends settings back has to pick the fields itself, or the key echoes and
 * service options go along.
 */
export type WritableAppSettings = CollectionSettings & ModelSettings;

export type AppSettings = WritableAppSettings & ModelKeyState & { model_service_options: ModelServiceOption[] };

/** Where the settings of a custom service start. */
export type CustomModelDefaults = Partial<Record<ModelType, { name: string; base_url: string; api_key: string }>>;

export interface StorageUsage {
  data_dir: string;
  /**
   * Can be null while each section still has a number of bytes, so the total needs its own test
   * before it is formatted.
   */
  total_bytes: number | null;
  sections: { key: string; label: string; bytes: number; files: number }[];
}

export interface CleanupCategory {
  key: string;
  label: string;
  description: string;
  warning: string;
  blocked_reason: string;
  default_selected: boolean;
  group: "safe" | "advanced";
  reclaimable_bytes: number;
  item_count: number;
  conflicts_with: string[];
}

export interface CleanupPreview {
  categories: CleanupCategory[];
}

export interface CleanupResult {
  released_bytes: number;
  /**
   * One status and message per entry, so a cleanup can succeed in one category and fail in
   * another.
   */
  results: { key: string; status: string; message: string; released_bytes: number }[];
}

export interface ExchangeRate {
  currency_code: string;
  /** Decimal text. */
  cny_per_unit: string;
  status: string;
}

export interface ArchiveMetadata {
  filename: string;
}
