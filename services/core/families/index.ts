import type { FamilyFactory } from "../core";
import { accountCloudFamily } from "./account-cloud";
import { aiRedesignFamily } from "./ai-redesign";
import { aiSettingsFamily } from "./ai-settings";
import { analyticsFamily } from "./analytics";
import { bitbrowserFamily } from "./bitbrowser";
import { browserEnvironmentsFamily } from "./browser-environments";
import { catalogTagsFamily } from "./catalog-tags";
import { copyBatchFamily } from "./copy-batch";
import { exportsFamily } from "./exports";
import { fullManagedPublishFamily } from "./full-managed-publish";
import { fullManagedFamily } from "./full-managed";
import { heatCleanupFamily } from "./heat-cleanup";
import { heatMapsFamily } from "./heat-maps";
import { imageLayoutFamily } from "./image-layout";
import { importsFamily } from "./imports";
import { manualProductsFamily } from "./manual-products";
import { negotiationsFamily } from "./negotiations";
import { orderFulfillmentFamily } from "./order-fulfillment";
import { orderNotificationsFamily } from "./order-notifications";
import { ordersFamily } from "./orders";
import { packHeatFamily } from "./pack-heat";
import { packImagesFamily } from "./pack-images";
import { packSizesFamily } from "./pack-sizes";
import { packsFamily } from "./packs";
import { productsFamily } from "./products";
import { promptsFamily } from "./prompts";
import { publicationHistoryFamily } from "./publication-history";
import { publishingFamily } from "./publishing";
import { sampleNegotiationsFamily } from "./sample-negotiations";
import { settingsFamily } from "./settings";
import { sizePublishFamily } from "./size-publish";
import { storesFamily } from "./stores";
import { storeAuthorizationFamily } from "./store-authorization";
import { storeProductsFamily } from "./store-products";
import { storeQuotasFamily } from "./store-quotas";
import { storageFamily } from "./storage";
import { supplierCodeFamily } from "./supplier-code";
import { supportFamily } from "./support";
import { tasksFamily } from "./tasks";
import { titleSensitiveFamily } from "./title-sensitive";
import { trendsFamily } from "./trends";
import { workflowDetailsFamily } from "./workflow-details";

/**
 * One file per family of endpoints. To add one:
 * - `families/orders.ts` exports a `FamilyFactory`: given the `Core`, it returns `routes`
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
