/*
 * Converts collection settings in both directions between the stored form and the one on screen.
 * On the way in, empty rules and an empty prefix get a default, so that a choice is visible. On
 * the way out, the submitted fields become a partial update with texts trimmed and switches made
 * true or false.
 */
import type { CollectionSettings } from "../../../contracts/core/settings";

/**
 * Last resort for the prefix in both directions, when neither the form nor the stored settings
 * give one.
 */
const DEFAULT_PREFIX = "XX";

/** What the form holds of the settings, each by its name: a new one is asked for here by the type check. */
export const collectionFormValues = (settings: CollectionSettings): CollectionSettings => ({
  import_concurrency: settings.import_concurrency,
  image_concurrency: settings.image_concurrency,
  publish_concurrency: settings.publish_concurrency,
  publish_inventory_rule: settings.publish_inventory_rule || "custom",
  publish_inventory: settings.publish_inventory,
  publish_price_multiplier: settings.publish_price_multiplier,
  exchange_rate_enabled: settings.exchange_rate_enabled,
  supplier_code_rule: settings.supplier_code_rule || "custom",
  supplier_code_prefix: settings.supplier_code_prefix || DEFAULT_PREFIX,
  heat_map_enabled: settings.heat_map_enabled,
  heat_map_assignment_rule: settings.heat_map_assignment_rule || "same",
  auto_rewrite_pack_copy_enabled: settings.auto_rewrite_pack_copy_enabled,
  auto_rewrite_pack_copy_sources: settings.auto_rewrite_pack_copy_sources,
  shein_import_proxy_enabled: settings.shein_import_proxy_enabled,
  shein_import_proxy_url: settings.shein_import_proxy_url,
});

/** `values` holds the shown fields only. A stock that is not shown is left out, so the stored one stays. */
export function buildCollectionSettingsPayload(
  values: Partial<CollectionSettings>,
  storedPrefix: string = DEFAULT_PREFIX,
): Partial<CollectionSettings> {
  // Rewriting counts as on only with the switch on and SHEIN ticked. With the switch off the
  // source list is not shown, so it is undefined here and the result ends up false.
  const rewritten = values.auto_rewrite_pack_copy_enabled && values.auto_rewrite_pack_copy_sources?.includes("SHEIN");
  // The spread comes first so that the entries below override it; numbers pass through untouched.
  // A typed prefix of "  " with a stored "AB " is sent as "AB". A proxy address that is not shown
  // goes out as empty text.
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
