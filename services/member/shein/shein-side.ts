import type { ServiceContext } from "../context";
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
import { createWriteLedger } from "./write-ledger";

export interface SheinSideOptions {
  sessions: Pick<Sessions, "isActive">;
  stores: Stores;
  pictures: Pictures;
}

/** Everything that SHEIN answers for a member's stores. */
export function sheinRoutes(context: ServiceContext, { sessions, stores, pictures }: SheinSideOptions): Route[] {
  const ledger = createWriteLedger(context);
  const sourceUses = createSourceUses(context);
  const products = createListedProducts(context, pictures);
  const orders = createSheinOrders(context, pictures);
  const purchaseOrders = createPurchaseOrders(context);
  const operations: Operations = {
    ...catalogueOperations,
    transform_pic: ({ payload }) => ({ image_type: payload.image_type, image_url: pictures.copyOf(String(payload.original_url)) }),
    ...productOperations(products),
    ...publicationOperations(context, products),
    ...orderOperations(orders),
    ...shippingOperations(context, orders),
    ...fullManagedOperations(purchaseOrders, createDeliveryAttempts(context, purchaseOrders)),
  };
  return [
    ...storeRoutes({ stores, pictures, hasOpenWrite: ledger.hasOpenWrite }),
    ...operationRoutes({ stores, ledger, sourceUses, operations }),
    ...storeWriteRoutes(context, { stores, sessions, sourceUses }),
    ...negotiationRoutes({ stores, pictures, negotiations: createNegotiations(context, pictures) }),
    ...publishReviewRoutes(context, { ledger, stores, products }),
  ];
}
