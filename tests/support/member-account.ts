import { readFileSync } from "node:fs";
import { request } from "node:https";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { DEMO_ACCOUNT } from "../../services/member/accounts";

type Credentials = Pick<typeof DEMO_ACCOUNT, "username" | "password">;

export async function signIn(page: Page, { username, password }: Credentials = DEMO_ACCOUNT): Promise<void> {
  await page.getByLabel("登录账号").fill(username);
  await page.getByLabel("登录密码").fill(password);
  await page.getByRole("button", { name: "验证并进入工作台" }).click();
}

/** Signs the account in on another computer, which ends the session of the application that runs on the state folder. */
export function signInElsewhere(stateFolder: string, { username, password }: Credentials = DEMO_ACCOUNT): Promise<void> {
  const { apiBaseUrl } = JSON.parse(readFileSync(join(stateFolder, "member-service.json"), "utf8")) as { apiBaseUrl: string };
  const ca = readFileSync(join(stateFolder, "member-service.crt"));
  const headers = { "Content-Type": "application/json" };
  return new Promise((resolve, reject) => {
    const sent = request(new URL("api/v1/plugin/login", apiBaseUrl), { method: "POST", ca, headers, agent: false }, (response) => {
      response.resume();
      response.on("end", () => (response.statusCode === 200 ? resolve() : reject(new Error(`status ${response.statusCode}`))));
    });
    sent.on("error", reject);
    sent.end(JSON.stringify({ username, password, deviceName: "另一台电脑", pluginVersion: "1.0.0" }));
  });
}
