/*
 * Assembles the SHEIN side of the member service by creating its shared state, merging the
 * operation groups into one table and returning the routes built on them. The same ledger,
 * products and orders are handed to all parts that need them, so a publication made through an
 * operation is visible to the review routes. The lost sample publication runs once the table is
 * complete and before the routes are returned.
 */
import { LOST_PUBLICATION } from "../../shared/lost-publication";
import { DEMO_ACCOUNT } from "../accounts";
import type { ServiceContext } from "../context";
import { MemberServiceError } from "../errors";
import type { Pictures } from "../pictures";
import type { Route } from "../routes";
import type { Sessions } from "../sessions";
import { storeRoutes } from "../store-routes";
import type { Stores } from "../stores";
import { catalogueOperations } from "./catalogue-operations";
import { createDeliveryAttempts } from "./delivery-attempts";
import { fullManagedOperations } from "./full-managed-operations";
import { createPurchaseOrders } from "./full-managed-orders";
import { createListedProducts } from "./listed-products";
import { negotiationRoutes } from "./negotiation-routes";
import { createNegotiations } from "./negotiations";
import { operationRoutes } from "./operation-routes";
import type { Operations } from "./operations";
import { orderOperations } from "./order-operations";
import { createSheinOrders } from "./orders";
import { productOperations } from "./product-operations";
import { publicationOperations } from "./publication-operations";
import { publishReviewRoutes } from "./publish-review-routes";
import { shippingOperations } from "./shipping-operations";
import { createSourceUses } from "./source-uses";
import { storeWriteRoutes } from "./store-write-routes";
import { createWriteLedger, type WriteLedger } from "./write-ledger";

/** The sample data tell of a publication without an answer; here is what really became of it. */
function publishLost(ledger: WriteLedger, stores: Stores, operations: Operations): void {
  const { requestId, storeId, payload } = LOST_PUBLICATION;
  const store = stores.find(DEMO_ACCOUNT.dataId, storeId);
  // Skips the sample when the demo account has no such store, or when the ledger already knows the
  // request, as after a restart with saved state. Otherwise it would be published again.
  if (!store || ledger.find(DEMO_ACCOUNT.dataId, requestId)) return;
  try {
    // Going through the ledger leaves a record of the request that the review routes can find
    // later.
    ledger.perform(DEMO_ACCOUNT.dataId, { requestId, storeId, operation: "publish_or_edit", payload }, () => operations.publish_or_edit({ store, payload }));
  } catch (error) {
    // A service error is an accepted result here and does not stop the setup. Anything else is
    // passed on.
    if (!(error instanceof MemberServiceError)) throw error;
  }
}

export interface SheinSideOptions {
  sessions: Pick<Sessions, "isActive">;
  stores: Stores;
  pictures: Pictures;
}

/** Everything that SHEIN answers for a member's stores. */
export function sheinRoutes(context: ServiceContext, { sessions, stores, pictures }: SheinSideOptions): Route[] {
  const ledger = createWriteLedger(context);
  const sourceUses = createSourceUses(context);
  const products = createListedProducts(context);
  // Order and shipping operations share this instance, so a parcel dispatched by one shows up in
  // the answers of the other.
  const orders = createSheinOrders(context);
  const purchaseOrders = createPurchaseOrders(context);
  // Later groups replace earlier entries of the same name, so the order of the spreads matters if
  // names ever coincide.
  const operations: Operations = {
    ...catalogueOperations,
    // Defined in place because it needs the pictures, which the operation groups are not given.
    transform_pic: ({ payload }) => ({ image_type: payload.image_type, image_url: pictures.copyOf(String(payload.original_url)) }),
    ...productOperations(products),
    ...publicationOperations(context, products),
    ...orderOperations(orders),
    ...shippingOperations(context, orders),
    ...fullManagedOperations(purchaseOrders, createDeliveryAttempts(context, purchaseOrders)),
  };
  publishLost(ledger, stores, operations);
  // A store counts as having an open write only while some write is unreviewed. The ledger may
  // still list a reviewed write, but it no longer holds up the unbinding.
  return [
    ...storeRoutes({ stores, pictures, hasOpenWrite: (memberId, storeId) => ledger.openWrites(memberId, storeId).some((write) => !write.isReviewed) }),
    ...operationRoutes({ stores, ledger, sourceUses, operations }),
    ...storeWriteRoutes(context, { stores, sessions, sourceUses, ledger }),
    ...negotiationRoutes({ stores, pictures, negotiations: createNegotiations(context) }),
    ...publishReviewRoutes(context, { ledger, stores, products }),
  ];
}
