import type { Server } from "node:https";
import type { AddressInfo } from "node:net";
import { certificateKeyHash, ensureCertificate } from "./certificate";
import { cloudRoutes } from "./cloud-routes";
import type { ServiceContext } from "./context";
import { createControls } from "./controls";
import { coreTokenRoutes } from "./core-token-routes";
import { refuse } from "./errors";
import { createMessages } from "./message-routes";
import { createOAuth } from "./oauth-routes";
import { createPictures } from "./pictures";
import { createMemberServer } from "./server";
import { sessionRoutes } from "./session-routes";
import { createSessions } from "./sessions";
import { catalogueOperations } from "./shein/catalogue-operations";
import { createListedProducts } from "./shein/listed-products";
import { createNegotiations } from "./shein/negotiations";
import { negotiationRoutes } from "./shein/negotiation-routes";
import { createDeliveryAttempts } from "./shein/delivery-attempts";
import { fullManagedOperations } from "./shein/full-managed-operations";
import { createPurchaseOrders } from "./shein/full-managed-orders";
import { readLabelFile } from "./shein/label-file";
import { operationRoutes } from "./shein/operation-routes";
import { createSheinOrders } from "./shein/orders";
import { orderOperations } from "./shein/order-operations";
import { productOperations } from "./shein/product-operations";
import { publicationOperations } from "./shein/publication-operations";
import { publishReviewRoutes } from "./shein/publish-review-routes";
import { shippingOperations } from "./shein/shipping-operations";
import { createSourceUses } from "./shein/source-uses";
import { storeWriteRoutes } from "./shein/store-write-routes";
import { createWriteLedger } from "./shein/write-ledger";
import { openState } from "./state";
import { storeRoutes } from "./store-routes";
import { createStores } from "./stores";

export interface MemberServiceOptions {
  folder: string;
  /** The wished port; the next free one when it is taken. 0 takes any. */
  port: number;
  now?: () => number;
}

export interface MemberService {
  baseUrl: string;
  /** The certificate that clients of this run must trust. */
  caFile: string;
  /** The same certificate in the form in which a browser is told to trust it. */
  certificateKeyHash: string;
  close(): Promise<void>;
}

const PORTS_TRIED = 50;

export async function startMemberService({ folder, port, now = Date.now }: MemberServiceOptions): Promise<MemberService> {
  const certificate = ensureCertificate(folder);
  const state = openState(folder);
  let baseUrl = "";
  const context: ServiceContext = { state, now, folder, baseUrl: () => baseUrl };

  const sessions = createSessions(state, now);
  const pictures = createPictures(context);
  const stores = createStores(context);
  const oauth = createOAuth(context, stores);
  const messages = createMessages(context);
  const ledger = createWriteLedger(context);
  const sourceUses = createSourceUses(context);
  const products = createListedProducts(context, pictures);
  const orders = createSheinOrders(context, pictures);
  const purchaseOrders = createPurchaseOrders(context);
  const operations = {
    ...catalogueOperations,
    ...productOperations(products),
    ...publicationOperations(context, products),
    ...orderOperations(orders),
    ...shippingOperations(context, orders),
    ...fullManagedOperations(purchaseOrders, createDeliveryAttempts(context, purchaseOrders)),
  };
  const controls = createControls({
    empower: oauth.empower,
    message: messages.announce,
    "access-lifetime"({ seconds }) {
      if (typeof seconds !== "number") refuse("INVALID_REQUEST");
      sessions.setAccessLifetime(seconds);
      return {};
    },
  });
  const routes = [
    ...sessionRoutes(sessions),
    ...coreTokenRoutes,
    ...storeRoutes({ stores, pictures, hasOpenWrite: ledger.hasOpenWrite }),
    ...oauth.routes,
    ...operationRoutes({ stores, ledger, sourceUses, operations }),
    ...storeWriteRoutes(context, { stores, sessions, sourceUses }),
    ...negotiationRoutes({ stores, pictures, negotiations: createNegotiations(context, pictures) }),
    ...publishReviewRoutes(context, { ledger, stores, products }),
    ...cloudRoutes(context),
    ...messages.routes,
  ];
  const server = createMemberServer({ certificate, state, sessions, routes, controls, publicFile: (path) => pictures.read(path) ?? readLabelFile(path) });
  baseUrl = `https://127.0.0.1:${await listen(server, port)}/`;
  return {
    baseUrl,
    caFile: certificate.certFile,
    certificateKeyHash: certificateKeyHash(certificate),
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

async function listen(server: Server, port: number): Promise<number> {
  for (let offset = 0; ; offset += 1) {
    try {
      await new Promise<void>((resolve, reject) => {
        server.once("error", reject);
        server.listen(port + offset, "127.0.0.1", () => {
          server.off("error", reject);
          resolve();
        });
      });
      return (server.address() as AddressInfo).port;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || offset >= PORTS_TRIED) throw error;
    }
  }
}
