import { request } from "node:https";
import type { Page } from "playwright-core";
import { DEMO_ACCOUNT } from "../../services/member/accounts";

const { username, password } = DEMO_ACCOUNT;

export async function signIn(page: Page): Promise<void> {
  await page.fill("#login-username", username);
  await page.fill("#login-password", password);
  await page.click("#login-submit");
}

/** Signs the same member in from another computer, which ends the session of the running application. */
export function signInElsewhere(): Promise<void> {
  const body = JSON.stringify({ username, password, deviceName: "另一台电脑", pluginVersion: "1.0.0" });
  const options = { method: "POST", headers: { "content-type": "application/json" }, rejectUnauthorized: false, agent: false } as const;
  return new Promise((resolve, reject) => {
    const sent = request("https://127.0.0.1:17901/api/v1/plugin/login", options, (response) => {
      response.resume().on("end", () => (response.statusCode === 200 ? resolve() : reject(new Error(`Status ${response.statusCode}`))));
    });
    sent.on("error", reject).end(body);
  });
}
