/*
 * Drives the order alerts through the member services of a real `RunState`, with fake timers and a
 * counted global `fetch`. It shows that stopping can be undone by a new start while disposing
 * cannot.
 */
import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import type { AccountSession } from "../account/types";
import type { HostWindow } from "../platform/types";
import { RunState } from "../run/run-state";
import type { RunValues } from "../run/run-values";
import { createEmbeddedTenantBranding } from "../run/tenant-branding";
import { DEFAULT_TENANT_MANIFEST, normalizeTenantManifest } from "../run/tenant-manifest";
import { createOrderAlerts } from "./order-alerts";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("polls for the signed-in member, rests during a relocation, and ends with the member's leave", async () => {
  vi.useFakeTimers();
  const poll = vi.fn(async () => new Response(JSON.stringify({ events: [] })));
  // `createOrderAlerts` takes no fetch of its own, so the polls can only be caught at the global.
  vi.stubGlobal("fetch", poll);
  const state = new RunState(createEmbeddedTenantBranding(normalizeTenantManifest(DEFAULT_TENANT_MANIFEST)));
  const account = { username: "a", dataId: "11111111-2222-4333-8444-555555555555" };
  state.accountSession = { getState: () => ({ phase: "authorized", account }) } as unknown as AccountSession;
  state.authorizationGranted = true;
  // A page that has finished loading is one of the conditions for polling, next to the ready
  // status and the granted authorization.
  const page = { isLoading: () => false, isDestroyed: () => false, send() {} };
  state.mainWindow = { exists: () => true, page } as unknown as HostWindow;
  state.memberServices = [
    createOrderAlerts({
      platform: {} as never,
      run: { userDataDir: mkdtempSync(join(tmpdir(), "alerts-")), localApiToken: "token" } as RunValues,
      state,
      status: { current: () => ({ phase: "ready" }) } as never,
      quit: { isQuitting: () => false } as never,
      openMainWindow: () => undefined,
    }),
  ];
  const startAll = () => state.memberServices.forEach((service) => service.start());
  const pollsIn = async (seconds: number) => {
    // Each window is counted from zero, without the polls of the one before.
    poll.mockClear();
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return poll.mock.calls.length;
  };

  startAll();
  // One poll comes within the first seconds and the next 60 s later, so 64 s hold exactly two.
  expect(await pollsIn(64)).toBe(2);
  state.stopMemberServices();
  expect(await pollsIn(600)).toBe(0);
  startAll();
  expect(await pollsIn(4)).toBe(1);
  state.disposeMemberServices();
  startAll();
  expect(await pollsIn(600)).toBe(0);
});
