/*
 * Checks the close sync from its parts up to the whole decision. The preference tests use real
 * files in a new temporary folder, the sync tests replace only the network call, and the quit
 * tests replace every collaborator of the coordinator. Tables of cases state the expected number
 * of requests, quits or writes, so a step that runs too often fails as well as one that is
 * missing. The last test covers the setting that starts the Core's own sync.
 */
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { preferenceFileForDataId, readCloseSyncPreference, writeCloseSyncPreference } from "./close-sync-preference";
import { createCloseSyncCoordinator, syncCloudBeforeQuit, type CloseSyncCoordinatorOptions } from "./cloud-close-sync";
import { cloudSyncAutostart } from "../core/cloud-sync-policy";

const MEMBER = "6f9619ff-8b86-4d01-b42d-00cf4fc964ff";

describe("preference file", () => {
  let folder: string;
  beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), "close-sync-"))));

  it("belongs to one member, in whatever case the id is written", async () => {
    // The upper-case id must lead to the same file, or one member would have two preferences.
    const file = preferenceFileForDataId(folder, MEMBER.toUpperCase());
    expect(file).toBe(preferenceFileForDataId(folder, MEMBER));
    expect(file).toMatch(/cloud-close-sync-[0-9a-f]{24}\.json$/);
    expect(readCloseSyncPreference(file)).toBe("ask");
    await writeCloseSyncPreference(file, "always");
    expect(readFileSync(file, "utf8")).toBe('{"version":1,"mode":"always"}\n');
    expect(readCloseSyncPreference(file)).toBe("always");
    await expect(writeCloseSyncPreference(file, "never")).rejects.toThrow("Invalid close-sync preference");
    // One entry means that the successful write left no temporary file behind and that the refused
    // one created nothing.
    expect(readdirSync(folder)).toHaveLength(1);
    expect(() => preferenceFileForDataId(folder, "")).toThrow("Member data identity unavailable");
  });

  // Each text fails in another way: a version that is a string, a mode in the wrong case, JSON
  // without an object to read from, and no JSON at all.
  it.each(['{"version":"1","mode":"always"}', '{"version":1,"mode":"ALWAYS"}', "null", "x"])("reads %s as ask", (text) => {
    const file = join(folder, "preference.json");
    writeFileSync(file, text);
    expect(readCloseSyncPreference(file)).toBe("ask");
  });
});

describe("sync before quit", () => {
  // An answer that counts as finished. The cases below change one field at a time, so each shows
  // what that field alone does.
  const idle = { configured: true, state: "idle", pendingCount: 0, lastSyncAt: "2026-01-01T00:00:00Z" };
  const run = (fetchImpl: (url: string, init: RequestInit) => Promise<Response>, baseUrl = "http://127.0.0.1:17891") =>
    syncCloudBeforeQuit({ baseUrl, localToken: "token", fetchImpl });

  // The number is how many requests are expected. Unfinished answers are asked for again, up to
  // five times in all, while a conflict or an offline state ends the sync after the first.
  it.each<[string, object[], number, string | undefined]>([
    ["done at once", [idle], 1, undefined],
    ["done after further rounds", [{ ...idle, state: "pending" }, { ...idle, hasMoreRecords: true }, idle], 3, undefined],
    ["never done", [{ ...idle, lastSyncAt: null }], 5, "云同步仍有待补传数据；本机资料已保留"],
    ["conflict", [{ ...idle, conflict: {} }], 1, "云同步未完成或有设置冲突；本机资料已保留"],
    ["offline", [{ ...idle, state: "offline" }], 1, "云同步未完成或有设置冲突；本机资料已保留"],
  ])("%s", async (_name, answers, rounds, message) => {
    // The current call is already counted here, so the first one reads index 0. Past the end the
    // last answer repeats: with one answer, the fifth call gives min(5, 1) - 1 = 0.
    const fetchImpl = vi.fn(async () => Response.json(answers[Math.min(fetchImpl.mock.calls.length, answers.length) - 1]));
    const outcome = run(fetchImpl);
    await (message ? expect(outcome).rejects.toThrow(message) : expect(outcome).resolves.toMatchObject({ state: "idle" }));
    expect(fetchImpl).toHaveBeenCalledTimes(rounds);
  });

  it("ends within its time, however slowly the Core answers", async () => {
    vi.useFakeTimers();
    try {
      const slow = vi.fn(
        (_url: string, init: RequestInit) =>
          new Promise<Response>((resolve, reject) => {
            // Two such answers in a row take 38 seconds, so a third could not arrive before 57.
            // The sync must therefore break off the third request by itself within the 45 seconds
            // that pass below.
            setTimeout(() => resolve(Response.json({ ...idle, state: "pending" })), 19_000);
            init.signal?.addEventListener("abort", () => reject(new Error("aborted")));
          }),
      );
      // The expectation is attached before the clock moves, otherwise the rejection would come
      // while nobody handles it.
      const outcome = expect(run(slow)).rejects.toThrow("云同步未完成；本机资料已保留");
      await vi.advanceTimersByTimeAsync(45_000);
      await outcome;
      expect(slow).toHaveBeenCalledTimes(3);
    } finally {
      // Runs after a failure too, so that later tests do not inherit a clock that stands still.
      vi.useRealTimers();
    }
  });

  it("talks to the local Core alone", async () => {
    const fetchImpl = vi.fn();
    // As text this address begins with the local origin, so a mere comparison of the beginning
    // would let it through. It must be refused before a request carries the token anywhere.
    await expect(run(fetchImpl, "http://127.0.0.1:17891.elsewhere.test")).rejects.toThrow("本地会员同步尚未就绪");
    expect(fetchImpl).not.toHaveBeenCalled();
  });
});

describe("quit request", () => {
  const success = async () => ({ state: "idle", pendingCount: 0 });
  const failure = () => Promise.reject(new Error("offline"));
  // By default the member is asked, agrees, and the sync succeeds. A test overrides only what it
  // is about, and gets the collaborators back beside the coordinator's methods to inspect their
  // calls.
  function coordinator(options: Partial<CloseSyncCoordinatorOptions>) {
    const collaborators = {
      readPreference: () => "ask" as const,
      writePreference: vi.fn(async () => undefined),
      promptConsent: vi.fn(async () => "always" as const),
      promptFailure: vi.fn(async () => "stay" as const),
      performSync: vi.fn(success),
      quit: vi.fn(),
      ...options,
    };
    return { ...collaborators, ...createCloseSyncCoordinator(collaborators) };
  }

  // The two booleans say whether the application quits and whether the choice is written. A choice
  // that cannot be written does not hold up the quit, and a record still pending counts as a
  // failed sync. In the "always" case the consent dialog would reject, so passing shows that it is
  // not needed.
  it.each<[string, Partial<CloseSyncCoordinatorOptions>, boolean, boolean]>([
    ["synced, choice remembered", {}, true, true],
    ["synced, choice not writable", { writePreference: () => Promise.reject(new Error("disk full")) }, true, false],
    ["not this time", { promptConsent: async () => "skip" }, true, false],
    ["cancelled", { promptConsent: async () => "cancel" }, false, false],
    ["failed, stays", { performSync: failure }, false, false],
    ["failed, quits all the same", { performSync: failure, promptFailure: async () => "quit" }, true, false],
    ["something still pending", { performSync: async () => ({ state: "idle", pendingCount: 1 }) }, false, false],
    ["always", { readPreference: () => "always", promptConsent: failure }, true, false],
  ])("%s", async (_name, options, quits, remembers) => {
    const request = coordinator(options);
    expect(await request.requestQuit()).toBe(quits);
    expect(request.quit).toHaveBeenCalledTimes(quits ? 1 : 0);
    // A case with its own writePreference supplies a plain function, which has no calls to count.
    if (!options.writePreference) expect(request.writePreference).toHaveBeenCalledTimes(remembers ? 1 : 0);
    // Whatever the outcome, the coordinator must be free again, or a later quit request would be
    // turned away.
    expect(request.isBusy()).toBe(false);
  });

  it("runs once at a time", async () => {
    const request = coordinator({});
    // The second request is answered with false while the first is under way, and starts no sync
    // of its own.
    expect(await Promise.all([request.requestQuit(), request.requestQuit()])).toEqual([true, false]);
    expect(request.performSync).toHaveBeenCalledOnce();
  });

  it("asks nothing more when the session ended during the sync", async () => {
    let quitting = false;
    const request = coordinator({
      isQuitting: () => quitting,
      performSync() {
        // The quit begins while the sync is running. Its failure must then neither open a dialog
        // nor quit a second time.
        quitting = true;
        return failure();
      },
    });
    expect(await request.requestQuit()).toBe(false);
    expect(request.promptFailure).not.toHaveBeenCalled();
  });
});

// "1" and "0" overrule the packaged state in the first two cases. With an unknown or absent value
// the result follows that state: packaged gives "1", a development run gives "0".
it.each([
  ["1", false, "1"],
  ["0", true, "0"],
  ["yes", true, "1"],
  [undefined, false, "0"],
] as const)("tells the Core with %j, packaged %s, to start its sync: %s", (value, isPackaged, result) => {
  expect(cloudSyncAutostart(isPackaged, value === undefined ? {} : { TROVEL_CLOUD_SYNC_AUTOSTART: value })).toBe(result);
});
