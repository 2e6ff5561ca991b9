/*
 * Acts on a member account from two sides: through the sign-in form of a page, and by HTTPS posts
 * to the member service. Both kinds of post go through `tellMemberService`, which takes the
 * address and the certificate from files in the state folder, so those files must exist before
 * either is called.
 */
import { readFileSync } from "node:fs";
import { request } from "node:https";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { DEMO_ACCOUNT } from "../../services/member/accounts";
import { clickLast } from "./host-windows";

type Credentials = Pick<typeof DEMO_ACCOUNT, "username" | "password">;

export async function signIn(page: Page, { username, password }: Credentials = DEMO_ACCOUNT): Promise<void> {
  await page.getByLabel("登录账号").fill(username);
  await page.getByLabel("登录密码").fill(password);
  // A failed click is swallowed here, so a caller learns of the sign-in only by waiting for what
  // follows it, as `enterWorkbench` does.
  await clickLast(page.getByRole("button", { name: "验证并进入工作台" }));
}

/** Signs the account in on another computer, which ends the session of the application that runs on the state folder. */
export const signInElsewhere = (stateFolder: string, { username, password }: Credentials = DEMO_ACCOUNT): Promise<void> =>
  tellMemberService(stateFolder, "api/v1/plugin/login", { username, password, deviceName: "另一台电脑", pluginVersion: "1.0.0" });

/** SHEIN has every such operation wait, until the application is started again. */
export const holdOperation = (stateFolder: string, operation: string): Promise<void> =>
  tellMemberService(stateFolder, "__dev/fault", { path: `operations/${operation}`, times: 10_000, status: 429, code: "GATEWAY_RATE_LIMITED", retryAfter: 1 });

/**
 * A missing file throws at once, before there is a promise; a broken connection or a status other
 * than 200 rejects.
 */
function tellMemberService(stateFolder: string, path: string, body: object): Promise<void> {
  const { apiBaseUrl } = JSON.parse(readFileSync(join(stateFolder, "member-service.json"), "utf8")) as { apiBaseUrl: string };
  const ca = readFileSync(join(stateFolder, "member-service.crt"));
  const headers = { "Content-Type": "application/json" };
  return new Promise((resolve, reject) => {
    const sent = request(new URL(path, apiBaseUrl), { method: "POST", ca, headers, agent: false }, (response) => {
      // The body is not needed but has to be read: unread, the response would never reach `end`
      // and the promise would stay pending.
      response.resume();
      response.on("end", () => (response.statusCode === 200 ? resolve() : reject(new Error(`status ${response.statusCode}`))));
    });
    sent.on("error", reject);
    sent.end(JSON.stringify(body));
  });
}
