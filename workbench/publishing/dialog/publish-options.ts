// From the publish dialog's form to the batch that the Core works through.
import type { PublicationBatchOptions, PublishMode } from "../../../contracts/core/publication";
import type { AppSettings } from "../../../contracts/core/settings";
import type { StoreCredential } from "../../../contracts/core/stores";

export type InventoryRule = PublicationBatchOptions["publish_inventory_rule"];

/** Fields that the current mode does not show are absent. */
export interface PublishFormValues {
  publish_mode: PublishMode;
  store_credential_ids: string[];
  opportunity_inventory_rule?: InventoryRule;
  minimum_source_stock?: number | null;
  normal_minimum_source_stock?: number | null;
  publish_inventory?: number | null;
  publish_price_multiplier?: number | null;
}

/** What every publish form reads when it opens. */
export interface PublishBasis {
  stores: StoreCredential[];
  /** Stores with a browser environment on this computer. */
  hubBoundStoreIds: ReadonlySet<string>;
  settings: Pick<AppSettings, "publish_inventory_rule" | "publish_inventory" | "publish_price_multiplier">;
}

export interface PublishContext extends PublishBasis {
  normalMinimumStock: number;
}

export const OPPORTUNITY_MINIMUM_STOCK = 3;
export const NORMAL_MINIMUM_STOCK = 1;

/** Opportunity products are published through the store's own browser environment. */
export function storesForMode(context: PublishBasis | undefined, mode: PublishMode): StoreCredential[] {
  const usable = context?.stores.filter((store) => store.available === true) ?? [];
  return mode === "normal" ? usable : usable.filter((store) => context?.hubBoundStoreIds.has(store.id));
}

export const firstStoreId = (stores: readonly StoreCredential[]) => stores.slice(0, 1).map((store) => store.id);

export function initialFormValues(context: PublishBasis): PublishFormValues {
  const { settings } = context;
  return {
    publish_mode: "normal",
    store_credential_ids: firstStoreId(storesForMode(context, "normal")),
    opportunity_inventory_rule: settingsRule(context),
    minimum_source_stock: OPPORTUNITY_MINIMUM_STOCK,
    publish_inventory: settings.publish_inventory,
    publish_price_multiplier: settings.publish_price_multiplier,
  };
}

/** The settings decide for normal publishing; the form decides for opportunity products. */
export function inventoryRuleInForce(
  context: PublishBasis | undefined,
  values: Pick<PublishFormValues, "publish_mode" | "opportunity_inventory_rule">,
): InventoryRule {
  return values.publish_mode === "normal" ? settingsRule(context) : (values.opportunity_inventory_rule ?? "custom");
}

const settingsRule = (context: PublishBasis | undefined): InventoryRule =>
  context?.settings.publish_inventory_rule === "source" ? "source" : "custom";

/** The order of the keys is part of the batch's identity. */
export function batchOptions(
  context: PublishContext | undefined,
  productIds: readonly string[],
  values: PublishFormValues,
): PublicationBatchOptions {
  const normal = values.publish_mode === "normal";
  const rule = inventoryRuleInForce(context, values);
  return {
    product_ids: [...productIds],
    store_credential_ids: [...new Set(values.store_credential_ids)],
    mode: values.publish_mode,
    publish_inventory_rule: rule,
    minimum_source_stock: normal
      ? (values.normal_minimum_source_stock ?? NORMAL_MINIMUM_STOCK)
      : (values.minimum_source_stock ?? OPPORTUNITY_MINIMUM_STOCK),
    publish_inventory: rule === "source" ? null : (values.publish_inventory ?? null),
    publish_price_multiplier: values.publish_price_multiplier ?? null,
  };
}
