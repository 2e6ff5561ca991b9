import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { expect, it, vi } from "vitest";
import type { AccountSession, AuthorizationResult } from "./account/types";
import type { Platform } from "./platform/types";
import { RunState } from "./run/run-state";
import type { RunValues } from "./run/run-values";
import { runStartSequence } from "./start-sequence";
import { createEmbeddedTenantBranding } from "./run/tenant-branding";
import { DEFAULT_TENANT_MANIFEST, normalizeTenantManifest } from "./run/tenant-manifest";

const account = { username: "a", accountId: "11111111-2222-4333-8444-555555555555", dataId: "11111111-2222-4333-8444-555555555555", dataUsername: "a" };
const authorized: AuthorizationResult = { status: "authorized", mode: "online", account };

function startOf({ result = authorized, encryption = true, brokerFails = () => {} } = {}) {
  const events: string[] = [];
  const note = (event: string) => () => void events.push(event);
  // An object rather than a plain flag, because a test changes it after the sequence has started
  // and `isQuitting` must read the present value.
  const host = { quitting: false };
  // Each start gets its own folder, so nothing stored by one case is found by another.
  const userDataDir = mkdtempSync(path.join(tmpdir(), "start-"));
  const manifest = normalizeTenantManifest(DEFAULT_TENANT_MANIFEST);
  const session = { direct: async () => {}, setHeaderRule: (pattern: string) => void events.push(`header ${pattern}`) };
  const errorBox = vi.fn(async () => {});
  // `onActivated` notes that a listener was registered, not that the application was activated.
  // That is why "activation" closes the list of a complete start.
  const platform = {
    app: { folders: { crashDumps: "" }, gpuStatus: "", onActivated: note("activation") },
    // The same object answers for the default and the sign-in session, so a header rule is
    // recorded whichever of them receives it.
    session: () => session,
    dialogs: { errorBox },
    encryption: { available: () => encryption, encrypt: (text: string) => Buffer.from(text), decrypt: String },
    displays: { primary: () => ({ workArea: { x: 0, y: 0, width: 1, height: 1 }, scaleFactor: 1 }) },
  } as unknown as Platform;
  const state = new RunState(createEmbeddedTenantBranding(manifest));
  const run = runStartSequence({
    platform,
    run: { log: { info() {}, warn() {}, error() {} }, manifest, userDataDir, logsDir: path.join(userDataDir, "logs"), version: "1.0.0", isPackaged: false } as unknown as RunValues,
    state,
    quit: { isQuitting: () => host.quitting, accept: () => true, quit: (reason) => events.push(`quit ${reason}`) > 0 },
    gateway: {
      start: async () => {
        // Noted before the failure hook runs, so "broker" is in the list even when the gateway
        // then throws.
        events.push("broker");
        brokerFails();
        return { origin: "", capability: "" };
      },
      endpoint: () => undefined,
      stop: async () => {},
    },
    createAccountSession: () =>
      ({
        authorize: async () => result,
        // The phase follows the result, since the sequence grants access only when both say that
        // the member is authorized.
        getState: () => ({ phase: result.status === "authorized" ? "authorized" : "logged_out", account }),
      }) as unknown as AccountSession,
    createMemberServices: () => [{ start: note("member services"), stop() {}, dispose() {} }],
    registerChannels: note("channels"),
    setMenu: note("menu"),
    openMainWindow: note("window"),
    startCore: note("core"),
  });
  return { run, events, host, state, errorBox };
}

it("brings up the services in order once the member has signed in", async () => {
  const { run, events, state } = startOf();
  await run;
  expect(events).toEqual([
    "broker", "header http://127.0.0.1:17891/*", "channels", "menu", "window", "core", "member services", "activation",
  ]);
  expect(state.extensionPairingToken).toHaveLength(43);
});

it("ends without a word when the member does not sign in", async () => {
  const { run, events, errorBox } = startOf({ result: { status: "cancelled", reason: "window_closed" } });
  await run;
  // Neither "broker" nor "window" appears: the sequence returns before it prepares any service.
  expect(events).toEqual(["quit sign-in-abandoned"]);
  expect(errorBox).not.toHaveBeenCalled();
});

it("says why a start failed, then quits", async () => {
  // Without encryption the pairing token cannot be loaded, and that step comes before the gateway
  // start. The events therefore hold the quit and no "broker".
  const { run, events, errorBox } = startOf({ encryption: false });
  await run;
  expect(errorBox).toHaveBeenCalledWith("授权启动失败", "无法安全保存采集插件配对，请重新登录后重试。");
  expect(events).toEqual(["quit start-failed"]);
});

it.each(["fails", "goes on"])("opens nothing after the session ended during the start, which %s", async (outcome) => {
  const start = startOf({
    brokerFails() {
      // The quit begins while the gateway is starting. If the gateway then throws, the sequence's
      // error branch returns silently; if it goes on, the check before the workbench opens stops
      // the start.
      start.host.quitting = true;
      if (outcome === "fails") throw new Error("unavailable");
    },
  });
  await start.run;
  // The header rule is set only after a gateway start that succeeded, so leaving it out lets both
  // outcomes share one expectation.
  expect(start.events.filter((event) => !event.startsWith("header"))).toEqual(["broker"]);
  expect(start.errorBox).not.toHaveBeenCalled();
});
