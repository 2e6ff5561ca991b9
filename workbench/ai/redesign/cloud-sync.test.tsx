// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { CloudSyncState } from "../../../contracts/core/account-cloud";
import { conflictValueText, syncOutcome } from "./cloud-state";
import { CloudSyncPanel } from "./cloud-sync-panel";

/**
 * A finished synchronisation with nothing left over; each row below changes just the fields it
 * names.
 */
const done: CloudSyncState = { configured: true, state: "idle", dataId: "d", lastSyncAt: "2026-01-01T00:00:00Z" };

// The last row carries both an error and a conflict and expects "conflict", which fixes the
// priority in syncOutcome. A zero count must behave like an absent one.
it.each<[Partial<CloudSyncState>, string]>([
  [{}, "done"],
  [{ pendingCount: 0, hasMoreRecords: false }, "done"],
  [{ pendingCount: 2 }, "notice"],
  [{ hasMoreRecords: true }, "notice"],
  [{ hasLocalChanges: true }, "notice"],
  [{ state: "pending" }, "notice"],
  [{ configured: false }, "notice"],
  [{ error: { message: "x" } }, "error"],
  [{ error: { message: "x" }, conflict: { id: "c", fields: [] } }, "conflict"],
])("a synchronisation that ends with %o is told as %s", (changes, kind) =>
  expect(syncOutcome({ ...done, ...changes }).kind).toBe(kind));

// The rows cover both ways to be a secret: by path with `secret` false, and by the flag with a
// harmless path. "hidden" must come out as "已设置", never as itself.
it.each([
  ["models.text.apiKey", false, "sk-1", "已设置"],
  ["models.text.apiKey", false, "未设置", "未设置"],
  ["service.API_KEY", false, "", "未设置"],
  ["anything", true, "hidden", "已设置"],
  ["aiRedesign.mode", false, "model", "model"],
  ["limits", false, { a: 1 }, '{"a":1}'],
  ["limits", false, undefined, "null"],
])("the conflicting value of %s reads %s", (path, secret, value, text) =>
  expect(conflictValueText({ path, secret }, value)).toBe(text));

it("cuts a long text", () => expect(conflictValueText({ path: "a", secret: false }, "x".repeat(700))).toHaveLength(600));

/**
 * Two conflicts made here differ in `id` alone, so a renewed one looks the same apart from its
 * identity.
 */
const conflict = (id: string) => ({
  id,
  fields: [
    { path: "aiRedesign.mode", secret: false, local: "model", cloud: "custom" },
    { path: "models.text.apiKey", secret: true, local: "已设置", cloud: "未设置" },
  ],
});

/**
 * What the stubbed server answers next; a resolve request replaces it.
 */
let status: CloudSyncState;
/**
 * Bodies of the resolve requests in order; their number also decides how the stub reacts.
 */
const resolved: unknown[] = [];

beforeEach(() => {
  resolved.length = 0;
  status = { ...done, state: "conflict", conflict: conflict("c1") };
  // Each request gets the current `status`, whatever its address, so status reads and the
  // synchronisation see the same conflict; only an address ending in `/resolve` changes it first.
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    if (url.endsWith("/resolve")) {
      resolved.push(JSON.parse(String(init.body)));
      // The first resolve meets a cloud that changed meanwhile and gets conflict c2; the second
      // one ends in `done`.
      status = resolved.length === 1 ? { ...status, conflict: conflict("c2") } : done;
    }
    return Response.json(status);
  });
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * The async act lets the stubbed request and the state updates it causes settle before the next
 * step looks at the page.
 */
const press = (caption: string) => act(async () => fireEvent.click(screen.getByText(caption)));
/**
 * The caption may sit in an element inside the button, so the search climbs to the button itself.
 */
const isDisabled = (caption: string) => screen.getByText(caption).closest("button")?.disabled;

// Walks through two rounds: the choices for c1 are sent but answered with c2, which must empty the
// choices and block the apply button again; the choices for c2 then close the dialog.
it("a conflict is settled field by field, and chosen anew when the cloud changes meanwhile", async () => {
  await act(async () => void render(<App><CloudSyncPanel /></App>));
  await press("立即同步");
  expect(isDisabled("应用所选设置")).toBe(true);
  await press("全部采用云端版本");
  // Index 0 is the first field, `aiRedesign.mode`: it goes back to local after everything was set
  // to cloud, which gives the mixed choices expected below.
  await act(async () => fireEvent.click(screen.getAllByText("保留本机版本")[0]!));
  await press("应用所选设置");
  expect(resolved).toEqual([
    { conflict_id: "c1", choices: { "aiRedesign.mode": "local", "models.text.apiKey": "cloud" } },
  ]);
  screen.getByText("云端设置再次变化，请核对并重新选择。");
  expect(isDisabled("应用所选设置")).toBe(true);
  await press("全部保留本机版本");
  await press("应用所选设置");
  expect(screen.queryByText("选择冲突设置的来源")).toBeNull();
  screen.getByText("已应用本次选择的设置来源");
});
