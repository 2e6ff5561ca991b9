import type { CollectionSettings } from "../../../contracts/core/settings";

export const DEFAULT_PREFIX = "XX";

/** Shown until the stored settings arrive. */
export const COLLECTION_DEFAULTS: CollectionSettings = {
  import_concurrency: 3,
  image_concurrency: 3,
  publish_concurrency: 3,
  publish_inventory_rule: "custom",
  publish_inventory: 200,
  publish_price_multiplier: 2,
  exchange_rate_enabled: true,
  supplier_code_rule: "custom",
  supplier_code_prefix: DEFAULT_PREFIX,
  heat_map_enabled: true,
  heat_map_assignment_rule: "same",
  auto_rewrite_pack_copy_enabled: false,
  auto_rewrite_pack_copy_sources: ["SHEIN"],
  shein_import_proxy_enabled: false,
  shein_import_proxy_url: "",
};

const FIELDS = Object.keys(COLLECTION_DEFAULTS) as (keyof CollectionSettings)[];

export function collectionFormValues(settings: CollectionSettings): CollectionSettings {
  const copied = Object.fromEntries(FIELDS.map((field) => [field, settings[field]])) as unknown as CollectionSettings;
  return {
    ...copied,
    publish_inventory_rule: settings.publish_inventory_rule || "custom",
    heat_map_assignment_rule: settings.heat_map_assignment_rule || "same",
    supplier_code_rule: settings.supplier_code_rule || "custom",
    supplier_code_prefix: settings.supplier_code_prefix || DEFAULT_PREFIX,
  };
}

/** `values` holds the shown fields only. A stock that is not shown is left out, so the stored one stays. */
export function buildCollectionSettingsPayload(
  values: Partial<CollectionSettings>,
  storedPrefix: string = DEFAULT_PREFIX,
): Partial<CollectionSettings> {
  const rewritten = values.auto_rewrite_pack_copy_enabled && values.auto_rewrite_pack_copy_sources?.includes("SHEIN");
  return {
    ...values,
    publish_inventory_rule: values.publish_inventory_rule ?? "custom",
    exchange_rate_enabled: Boolean(values.exchange_rate_enabled),
    supplier_code_rule: values.supplier_code_rule ?? "custom",
    supplier_code_prefix: values.supplier_code_prefix?.trim() || storedPrefix.trim() || DEFAULT_PREFIX,
    heat_map_enabled: Boolean(values.heat_map_enabled),
    heat_map_assignment_rule: values.heat_map_assignment_rule ?? "same",
    auto_rewrite_pack_copy_enabled: Boolean(rewritten),
    auto_rewrite_pack_copy_sources: ["SHEIN"],
    shein_import_proxy_enabled: Boolean(values.shein_import_proxy_enabled),
    shein_import_proxy_url: values.shein_import_proxy_url?.trim() ?? "",
  };
}
