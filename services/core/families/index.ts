import type { FamilyFactory } from "../core";
import { aiRedesignFamily } from "./ai/ai-redesign";
import { aiSettingsFamily } from "./ai/ai-settings";
import { promptsFamily } from "./ai/prompts";
import { analyticsFamily } from "./analytics/analytics";
import { trendsFamily } from "./analytics/trends";
import { fullManagedFamily } from "./orders/full-managed";
import { negotiationsFamily } from "./orders/negotiations";
import { orderFulfillmentFamily } from "./orders/order-fulfillment";
import { orderNotificationsFamily } from "./orders/order-notifications";
import { ordersFamily } from "./orders/orders";
import { sampleNegotiationsFamily } from "./orders/sample-negotiations";
import { copyBatchFamily } from "./packs/copy-batch";
import { heatMapsFamily } from "./packs/heat-maps";
import { imageLayoutFamily } from "./packs/image-layout";
import { packHeatFamily } from "./packs/pack-heat";
import { packImagesFamily } from "./packs/pack-images";
import { packSizesFamily } from "./packs/pack-sizes";
import { packsFamily } from "./packs/packs";
import { sizePublishFamily } from "./packs/size-publish";
import { supplierCodeFamily } from "./packs/supplier-code";
import { titleSensitiveFamily } from "./packs/title-sensitive";
import { catalogTagsFamily } from "./products/catalog-tags";
import { importsFamily } from "./products/imports";
import { manualProductsFamily } from "./products/manual-products";
import { productsFamily } from "./products/products";
import { tasksFamily } from "./products/tasks";
import { exportsFamily } from "./publishing/exports";
import { fullManagedPublishFamily } from "./publishing/full-managed-publish";
import { publicationHistoryFamily } from "./publishing/publication-history";
import { publishingFamily } from "./publishing/publishing";
import { workflowDetailsFamily } from "./publishing/workflow-details";
import { accountCloudFamily } from "./settings/account-cloud";
import { settingsFamily } from "./settings/settings";
import { storageFamily } from "./settings/storage";
import { supportFamily } from "./settings/support";
import { bitbrowserFamily } from "./stores/bitbrowser";
import { browserEnvironmentsFamily } from "./stores/browser-environments";
import { heatCleanupFamily } from "./stores/heat-cleanup";
import { storeAuthorizationFamily } from "./stores/store-authorization";
import { storeProductsFamily } from "./stores/store-products";
import { storeQuotasFamily } from "./stores/store-quotas";
import { storesFamily } from "./stores/stores";

/**
 * One file per family of endpoints, in the folder of its matter. To add one:
 * - `orders/orders.ts` exports a `FamilyFactory`: given the `Core`, it returns `routes`
 *   ("GET /api/orders/:id" to a handler), and where it needs them `seed` and `busy`;
 * - name it in the table below. Seeds run once per database, in this order.
 *
 * A handler returns its JSON answer, a `FileAnswer`, or nothing (204); `refuse(409, "…")` ends it with a
 * finished sentence. Records live in `core.store.collection<T>("name")`; those that several families share
 * are named in `records.ts`. What takes time is a step planned with `core.scheduler`, never a bare timer:
 * `scheduler.on("order-sync", id => …)` once in the factory, `scheduler.plan("order-sync", id, 3000)` to start it;
 * `scheduler.work` instead of `on` for a step that waits, as for SHEIN.
 */
export const families: Record<string, FamilyFactory> = {
  products: productsFamily,
  packs: packsFamily,
  "pack-images": packImagesFamily,
  "pack-sizes": packSizesFamily,
  "size-publish": sizePublishFamily,
  "image-layout": imageLayoutFamily,
  tasks: tasksFamily,
  "copy-batch": copyBatchFamily,
  "workflow-details": workflowDetailsFamily,
  "account-cloud": accountCloudFamily,
  "catalog-tags": catalogTagsFamily,
  "heat-maps": heatMapsFamily,
  imports: importsFamily,
  "pack-heat": packHeatFamily,
  prompts: promptsFamily,
  settings: settingsFamily,
  storage: storageFamily,
  "supplier-code": supplierCodeFamily,
  support: supportFamily,
  "ai-settings": aiSettingsFamily,
  "ai-redesign": aiRedesignFamily,
  "title-sensitive": titleSensitiveFamily,
  stores: storesFamily,
  "manual-products": manualProductsFamily,
  "store-quotas": storeQuotasFamily,
  "store-authorization": storeAuthorizationFamily,
  "store-products": storeProductsFamily,
  "browser-environments": browserEnvironmentsFamily,
  bitbrowser: bitbrowserFamily,
  publishing: publishingFamily,
  orders: ordersFamily,
  "order-fulfillment": orderFulfillmentFamily,
  negotiations: negotiationsFamily,
  "full-managed": fullManagedFamily,
  analytics: analyticsFamily,
  "full-managed-publish": fullManagedPublishFamily,
  "publication-history": publicationHistoryFamily,
  exports: exportsFamily,
  "heat-cleanup": heatCleanupFamily,
  "sample-negotiations": sampleNegotiationsFamily,
  trends: trendsFamily,
  "order-notifications": orderNotificationsFamily,
};
