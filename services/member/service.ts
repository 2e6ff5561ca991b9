import type { AddressInfo } from "node:net";
import { ensureCertificate } from "./certificate";
import { createControls } from "./controls";
import { refuse } from "./errors";
import { createMemberServer } from "./server";
import { createSessions } from "./sessions";
import { sessionRoutes } from "./session-routes";
import { openState } from "./state";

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
  close(): Promise<void>;
}

const PORTS_TRIED = 50;

export async function startMemberService({ folder, port, now = Date.now }: MemberServiceOptions): Promise<MemberService> {
  const certificate = ensureCertificate(folder);
  const state = openState(folder);
  const sessions = createSessions(state, now);
  const controls = createControls({
    "access-lifetime"({ seconds }) {
      if (typeof seconds !== "number") refuse("INVALID_REQUEST");
      sessions.setAccessLifetime(seconds);
      return {};
    },
  });
  const routes = [...sessionRoutes(sessions)];
  const server = createMemberServer({ certificate, state, sessions, routes, controls });

  for (let offset = 0; !server.listening; offset += 1) {
    try {
      await new Promise<void>((resolve, reject) => {
        server.once("error", reject);
        server.listen(port + offset, "127.0.0.1", () => {
          server.off("error", reject);
          resolve();
        });
      });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || offset >= PORTS_TRIED) throw error;
    }
  }
  return {
    baseUrl: `https://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    caFile: certificate.certFile,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
