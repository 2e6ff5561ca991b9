/*
 * Runs a real member service over HTTPS for tests and talks to it as a client would. The folder,
 * the clock offset and the bearer token live in the closure and outlast a restart, while the
 * service itself is replaced. Sign in before calling member routes, and close at the end to remove
 * the folder.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { get, request } from "node:https";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DEMO_ACCOUNT } from "./accounts";
import { startMemberService } from "./service";

export interface TestReply {
  status: number;
  data: Record<string, unknown>;
  code: string | undefined;
  retryAfter: string | undefined;
}

export interface TestClient {
  call(method: string, path: string, body?: unknown, token?: string): Promise<TestReply>;
  /** Signs the demo member in and keeps the token for the calls that follow. */
  signIn(): Promise<void>;
  fetchFile(address: string): Promise<{ contentType: string | undefined; size: number }>;
  advance(ms: number): void;
  restart(): Promise<void>;
  close(): Promise<void>;
}

/** A service of its own on a free port, with a clock that tests can move. */
export async function startTestService(): Promise<TestClient> {
  const folder = mkdtempSync(join(tmpdir(), "member-"));
  let offset = 0;
  // The clock reads `offset` at each call, so `advance` also moves the time of a service that is
  // already running.
  const start = () => startMemberService({ folder, port: 0, now: () => Date.now() + offset });
  let service = await start();
  let bearer = "";

  // The default token is read at call time; an empty one sends no authorization header. Error
  // statuses resolve like any other reply, and only a failed connection or unreadable JSON
  // rejects.
  function call(method: string, path: string, body?: unknown, token = bearer): Promise<TestReply> {
    // "login" becomes "api/v1/plugin/login", while a path starting with "__dev/" is used as it is.
    const url = new URL(path.startsWith("__dev/") ? path : `api/v1/plugin/${path}`, service.baseUrl);
    const headers = { "content-type": "application/json", ...(token ? { authorization: `Bearer ${token}` } : {}) };
    return new Promise((resolve, reject) => {
      // Without a shared agent each call opens its own connection, so none is reused after a
      // restart.
      const sent = request(url, { method, headers, ca: readFileSync(service.caFile), agent: false }, (response) => {
        let text = "";
        response.on("data", (chunk: Buffer) => (text += chunk.toString("utf8")));
        response.on("end", () => {
          // An exception in this listener would not reach the promise by itself, so it is passed
          // on by hand.
          try {
            const reply = JSON.parse(text) as { data?: Record<string, unknown>; error?: { code: string } };
            resolve({ status: response.statusCode ?? 0, data: reply.data ?? {}, code: reply.error?.code, retryAfter: response.headers["retry-after"] });
          } catch (error) {
            reject(error as Error);
          }
        });
      });
      sent.on("error", reject);
      sent.end(body === undefined ? undefined : JSON.stringify(body));
    });
  }

  return {
    call,
    async signIn() {
      const { username, password } = DEMO_ACCOUNT;
      const reply = await call("POST", "login", { username, password, deviceName: "测试电脑", pluginVersion: "1.0.0" }, "");
      bearer = reply.data.accessToken as string;
    },
    fetchFile(address) {
      return new Promise((resolve, reject) => {
        // Only the path of the address is used. With port 0 a restart may bring another port, and
        // an address handed out earlier still has to work.
        get(new URL(new URL(address).pathname, service.baseUrl), { ca: readFileSync(service.caFile), agent: false }, (response) => {
          let size = 0;
          response.on("data", (chunk: Buffer) => (size += chunk.length));
          response.on("end", () => resolve({ contentType: response.headers["content-type"], size }));
        }).on("error", reject);
      });
    },
    advance(ms) {
      offset += ms;
    },
    async restart() {
      await service.close();
      // The same folder brings the saved state back, so the old service must be closed first.
      service = await start();
    },
    async close() {
      await service.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
