/*
 * Checks the health journal through the JSON file it writes, with a new temporary folder and a
 * fixed fake time for each test. A call of create() plays a new run of the application on the same
 * folder, so calling it again stands for a restart.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createHealthDiagnostics } from "./health-diagnostics";

let directory: string;
const path = () => join(directory, "health-diagnostics.json");
const journal = () => JSON.parse(readFileSync(path(), "utf8")) as { cleanExit: boolean; events: Record<string, unknown>[] };
const create = (options = {}) => createHealthDiagnostics({ directory, version: "2.1.0", ...options });

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), "health-"));
  // Months count from 0, so this is 31 January, 08:15 UTC, the timestamp expected below.
  vi.useFakeTimers({ now: Date.UTC(2026, 0, 31, 8, 15) });
});
afterEach(() => vi.useRealTimers());

it("tells a clean end of the previous run from an unclean one", () => {
  const first = create();
  expect(journal()).toEqual({ cleanExit: false, events: [] });
  expect(statSync(path()).mode & 0o777).toBe(0o600);
  expect(first.markCleanExit()).toBe(true);
  // Finds cleanExit true and adds no event, but sets the file back to false. This run never marks
  // its end, so the next create() reports it as unclean.
  create();
  expect(journal()).toEqual({ cleanExit: false, events: [] });
  create();
  expect(journal().events).toEqual([
    { timestamp: "2026-01-31T08:15:00.000Z", version: "2.1.0", event: "app_unclean_previous_exit" },
  ]);
});

it("measures an unresponsive episode from its first report to its end", () => {
  const health = create();
  health.record("renderer_unresponsive");
  vi.advanceTimersByTime(5_000);
  health.record("renderer_unresponsive");
  vi.advanceTimersByTime(7_000);
  health.record("renderer_responsive");
  // The episode was closed by renderer_responsive, with 5,000 + 7,000 = 12,000 ms since the first
  // report, so this event gets no duration.
  health.record("renderer_gone");
  health.record("core_exit", { durationMs: 12.4, memoryMb: -1 });
  expect(journal().events.map(({ event, durationMs, memoryMb }) => [event, durationMs, memoryMb])).toEqual([
    ["renderer_unresponsive", undefined, undefined],
    ["renderer_unresponsive", undefined, undefined],
    ["renderer_responsive", 12_000, undefined],
    ["renderer_gone", undefined, undefined],
    ["core_exit", 12, undefined],
  ]);
});

it("keeps the newest valid entries of an earlier journal", () => {
  const entry = { timestamp: "2026-01-30T00:00:00.000Z", version: "2.0.0", event: "core_exit", durationMs: 5 };
  const invalid = [
    { ...entry, timestamp: "2026-02-30T00:00:00.000Z" },
    { ...entry, timestamp: "2026-01-30T00:00:00Z" },
    { ...entry, event: "unknown" },
    null,
  ];
  // These are 155 events. The newest 100 hold 95 copies, the four invalid ones and the last;
  // without the four, 96 remain, and the unclean exit noted by create() makes 97.
  const events = [...Array.from({ length: 150 }, () => entry), ...invalid, { ...entry, event: "renderer_unresponsive" }];
  writeFileSync(path(), JSON.stringify({ cleanExit: false, events }));
  create();
  const kept = journal().events;
  expect(kept).toHaveLength(97);
  // The duration of 5 is gone, because a stored renderer_unresponsive may not carry one.
  expect(kept.at(-2)).toEqual({ timestamp: entry.timestamp, version: "2.0.0", event: "renderer_unresponsive" });
  expect(kept.at(-1)).toMatchObject({ event: "app_unclean_previous_exit" });
});

it("notes a stalled event loop, at most once per cool-down", () => {
  let now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => now);
  // 5,000 is below the minimum of 10,000, so the default cool-down of 60,000 ms applies.
  const health = create({ lagCooldownMs: 5_000 });
  expect(health.startLagMonitor()).toBe(true);
  expect(health.startLagMonitor()).toBe(false);
  const tick = (late: number) => {
    now += 1_000 + late;
    vi.advanceTimersByTime(1_000);
  };
  tick(1_499);
  expect(journal().events).toEqual([]);
  // Recorded at 7,499 ms of the mocked clock. The next tick comes at 33,499, only 26,000 ms later,
  // and is left out; the one at 95,499 is 88,000 ms later and counts.
  tick(4_000);
  tick(25_000);
  tick(61_000);
  expect(journal().events.map((event) => event["durationMs"])).toEqual([4_000, 61_000]);
  expect(health.stopLagMonitor()).toBe(true);
  vi.restoreAllMocks();
});

it("answers false when it cannot write, and refuses a version it could not store", () => {
  const health = create();
  rmSync(directory, { recursive: true });
  writeFileSync(directory, "a file in the folder's place");
  expect(health.record("core_exit")).toBe(false);
  expect(health.markCleanExit()).toBe(false);
  // Both suffixes fit the pattern's 20 characters, but the whole has 47, so the length limit of 40
  // alone refuses it.
  expect(() => create({ version: `1.0.0-${"a".repeat(20)}+${"b".repeat(20)}` })).toThrow(TypeError);
});
