/*
 * Puts the member service together in one folder and starts it on the loopback address. The
 * certificate and state come first, because the modules built after them share that state and one
 * clock through the context. Their routes are joined into one table for the server. The base URL
 * is known only once a port is bound, so it is saved and returned last.
 */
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
import { readLabelFile } from "./shein/label-file";
import { sheinRoutes } from "./shein/shein-side";
import { openState } from "./state";
import { createStores } from "./stores";

export interface MemberServiceOptions {
  folder: string;
  /** The wished port; the next free one when it is taken. 0 takes any. */
  port: number;
  /**
   * The clock in milliseconds since the epoch, handed to the sessions and the context.
   */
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

/**
 * The highest offset tried: a wished port of 8000 leads to 8000 up to and including 8050.
 */
const PORTS_TRIED = 50;

export async function startMemberService({ folder, port, now = Date.now }: MemberServiceOptions): Promise<MemberService> {
  const certificate = ensureCertificate(folder);
  const state = openState(folder);
  let baseUrl = "";
  // A function, not a value: the context is built before the server listens, and a copied string
  // would stay empty.
  const context: ServiceContext = { state, now, folder, baseUrl: () => baseUrl };

  const sessions = createSessions(state, now);
  const pictures = createPictures(context);
  const stores = createStores(context);
  const oauth = createOAuth(context, stores);
  const messages = createMessages(context);
  const controls = createControls({
    empower: oauth.empower,
    message: messages.announce,
    "access-lifetime"({ seconds }) {
      if (typeof seconds !== "number") refuse("INVALID_REQUEST");
      sessions.setAccessLifetime(seconds);
      return {};
    },
  });
  // matchRoute takes the first match, so a route with a parameter hides a later literal one of the
  // same method and length.
  const routes = [
    ...sessionRoutes(sessions),
    ...coreTokenRoutes,
    ...oauth.routes,
    ...sheinRoutes(context, { stores, sessions, pictures }),
    ...cloudRoutes(context),
    ...messages.routes,
  ];
  const server = createMemberServer({ certificate, state, sessions, routes, controls, publicFile: (path) => pictures.read(path) ?? readLabelFile(path) });
  // The port really bound, which differs from the wished one when that is 0 or taken.
  baseUrl = `https://127.0.0.1:${await listen(server, port)}/`;
  state.saveAddress(baseUrl);
  return {
    baseUrl,
    caFile: certificate.certFile,
    certificateKeyHash: certificateKeyHash(certificate),
    close: () =>
      new Promise((resolve) => {
        // close alone waits for open connections to end, so the next line breaks them; otherwise
        // an idle client could hold up the promise.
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
          // Taken off once listening, or this settled promise would silently swallow a later
          // server error.
          server.off("error", reject);
          resolve();
        });
      });
      return (server.address() as AddressInfo).port;
    } catch (error) {
      // Only a taken port leads to the next one; any other failure would likely repeat and is
      // thrown at once.
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || offset >= PORTS_TRIED) throw error;
    }
  }
}
