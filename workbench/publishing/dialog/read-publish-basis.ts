/*
 * Gathers what the publish forms need for one market, with all requests running side by side.
 * Stores and settings are indispensable, so a failure of either rejects the read, while missing
 * browser environments are tolerated. The context is the basis plus the remembered normal
 * threshold, whose failure rejects as well.
 */
import type { StoreHubBinding } from "../../../contracts/core/stores";
import { getModelSettings } from "../../core-api/settings";
import { listSheinStores, listStoreHubBindings } from "../../core-api/stores";
import { loadNormalMinimumStock } from "./normal-publish-inventory";
import type { PublishBasis, PublishContext } from "./publish-options";

/** Without the browser environments only opportunity products have to wait. */
export async function readPublishBasis(market: string): Promise<PublishBasis> {
  // The catch belongs to the bindings alone. An empty list leaves `hubBoundStoreIds` empty, so
  // `storesForMode` offers nothing in opportunity mode and normal mode is unaffected.
  const [stores, settings, bindings] = await Promise.all([
    listSheinStores(market),
    getModelSettings(),
    listStoreHubBindings().catch((error: unknown): StoreHubBinding[] => {
      console.error("The stores' browser environments could not be read", error);
      return [];
    }),
  ]);
  return { stores, settings, hubBoundStoreIds: new Set(bindings.map((binding) => binding.store_credential_id)) };
}

export async function readPublishContext(market: string): Promise<PublishContext> {
  const [basis, minimum] = await Promise.all([readPublishBasis(market), loadNormalMinimumStock()]);
  return { ...basis, normalMinimumStock: minimum.minimum_source_stock };
}
