/*
 * Keeps a bounded list of health events in memory and rewrites the whole journal file after each
 * change. Creating it reads the previous run's file, keeps the entries that pass validation, and
 * notes an unclean exit if that run left cleanExit false. The file then says false until
 * markCleanExit succeeds, so a crash needs no code of its own to be noticed. Hangs of the page are
 * reported from outside through record, while stalls of the main event loop are found by a timer
 * here.
 */
import { readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { replaceFileSync } from "../shared/atomic-file";
import { isCanonicalTime } from "../shared/canonical-time";

const FILE_NAME = "health-diagnostics.json";
const MAX_EVENTS = 500;
const MAX_FILE_BYTES = 131_072;
const MAX_DURATION_MS = 86_400_000;
const MAX_MEMORY_MB = 1_048_576;
const VERSION_PATTERN = /^\d+\.\d+\.\d+(?:-[A-Za-z0-9.-]{1,20})?(?:\+[A-Za-z0-9.-]{1,20})?$/;

const RECORDABLE_EVENTS = ["renderer_unresponsive", "renderer_responsive", "renderer_gone", "core_exit"] as const;
/**
 * The last two events are added by this code itself; record refuses them.
 */
const STORED_EVENTS = [...RECORDABLE_EVENTS, "main_event_loop_lag", "app_unclean_previous_exit"] as const;

export type HealthEvent = (typeof RECORDABLE_EVENTS)[number];
type StoredEvent = (typeof STORED_EVENTS)[number];

interface Metrics {
  durationMs?: number | undefined;
  memoryMb?: number | undefined;
}

interface Entry {
  timestamp: string;
  version: string;
  event: StoredEvent;
  durationMs?: number;
  memoryMb?: number;
}

export interface HealthDiagnosticsOptions {
  directory: string;
  version: string;
  maxEvents?: number;
  lagIntervalMs?: number;
  lagThresholdMs?: number;
  lagCooldownMs?: number;
}

/** The local journal of hangs, crashes and unclean ends. Its operations answer false instead of failing. */
export interface HealthDiagnostics {
  record(event: HealthEvent, metrics?: Metrics): boolean;
  markCleanExit(): boolean;
  startLagMonitor(): boolean;
  stopLagMonitor(): boolean;
}

/**
 * Too small and too large are treated differently: for maxEvents, 0 gives the default of 100,
 * while 900 is cut to 500. The minimum is compared before rounding.
 */
function wholeNumber(value: number | undefined, fallback: number, minimum: number, maximum: number): number {
  return value !== undefined && Number.isFinite(value) && value >= minimum ? Math.min(Math.round(value), maximum) : fallback;
}

const isVersion = (value: unknown): value is string =>
  typeof value === "string" && value.length <= 40 && VERSION_PATTERN.test(value);

/**
 * Returns an object to spread, so an unusable value leaves the key out of the entry instead of
 * storing null. Zero is kept.
 */
function metric<K extends keyof Metrics>(name: K, value: unknown, maximum: number): { [P in K]?: number } {
  if (typeof value !== "number" || !Number.isFinite(value) || value < 0) return {};
  return { [name]: Math.min(Math.round(value), maximum) } as { [P in K]?: number };
}

const createEntry = (timestamp: string, version: string, event: StoredEvent, metrics: Record<keyof Metrics, unknown>): Entry => ({
  timestamp,
  version,
  event,
  ...metric("durationMs", metrics.durationMs, MAX_DURATION_MS),
  ...metric("memoryMb", metrics.memoryMb, MAX_MEMORY_MB),
});

/**
 * Gives a list of one or none, so that flatMap drops invalid entries. The entry is rebuilt from
 * known fields, which keeps unknown keys of the file out of the journal.
 */
function storedEntry(value: unknown): Entry[] {
  const entry = value as Partial<Record<keyof Entry, unknown>> | null;
  const event = STORED_EVENTS.find((name) => name === entry?.event);
  if (!entry || !event || !isCanonicalTime(entry.timestamp) || !isVersion(entry.version)) return [];
  const hasDuration = event !== "renderer_unresponsive" && event !== "app_unclean_previous_exit";
  const hasMemory = event !== "app_unclean_previous_exit";
  // Where a metric does not belong to the event this yields false, which metric() drops because it
  // is not a number.
  const metrics = { durationMs: hasDuration && entry.durationMs, memoryMb: hasMemory && entry.memoryMb };
  return [createEntry(entry.timestamp, entry.version, event, metrics)];
}

function readPrevious(path: string): { cleanExit: boolean; events: unknown[] } | undefined {
  try {
    // The size is checked before reading, so an oversized journal is never loaded; it counts as no
    // journal and is overwritten.
    if (statSync(path).size > MAX_FILE_BYTES) return undefined;
    const { cleanExit, events } = JSON.parse(readFileSync(path, "utf8")) as Record<string, unknown>;
    return typeof cleanExit === "boolean" && Array.isArray(events) ? { cleanExit, events } : undefined;
  } catch {
    // A missing or damaged journal tells nothing about the previous run.
    return undefined;
  }
}

export function createHealthDiagnostics(options: HealthDiagnosticsOptions): HealthDiagnostics {
  const { directory, version } = options;
  if (!directory.trim()) throw new TypeError("directory is required");
  if (!isVersion(version)) throw new TypeError("version must be a short version number");
  const maxEvents = wholeNumber(options.maxEvents, 100, 1, MAX_EVENTS);
  const lagIntervalMs = wholeNumber(options.lagIntervalMs, 1_000, 250, 60_000);
  const lagThresholdMs = wholeNumber(options.lagThresholdMs, 1_500, 250, 60_000);
  const lagCooldownMs = wholeNumber(options.lagCooldownMs, 60_000, 10_000, 86_400_000);

  const path = join(directory, FILE_NAME);
  const previous = readPrevious(path);
  // Cuts to the newest entries before validating, so invalid ones use up places and fewer than
  // maxEvents may remain.
  let events = previous?.events.slice(-maxEvents).flatMap(storedEntry) ?? [];
  let cleanExit = false;
  let unresponsiveSince: number | undefined;
  let lagTimer: NodeJS.Timeout | undefined;
  // Makes the first stall pass the cool-down check, whatever the clock says.
  let lastLagAt = -Infinity;

  const persist = () => {
    try {
      replaceFileSync(path, `${JSON.stringify({ cleanExit, events })}\n`, { mode: 0o600 });
      return true;
    } catch {
      // The entries stay in memory; the next successful write brings the file up to date.
      return false;
    }
  };
  const add = (event: StoredEvent, { durationMs, memoryMb }: Metrics = {}) => {
    events = [...events, createEntry(new Date().toISOString(), version, event, { durationMs, memoryMb })].slice(-maxEvents);
    return persist();
  };

  // Both branches write the file, which puts cleanExit: false on disk for this run. With no
  // readable journal, previous is undefined and nothing is reported.
  if (previous?.cleanExit === false) add("app_unclean_previous_exit");
  else persist();

  return {
    record(event, { durationMs, memoryMb } = {}) {
      if (!RECORDABLE_EVENTS.includes(event)) return false;
      if (event === "core_exit") return add(event, { durationMs, memoryMb });
      if (event === "renderer_unresponsive") {
        // Repeated reports keep the first time, so the episode is measured from its start.
        unresponsiveSince ??= Date.now();
        return add(event, { memoryMb });
      }
      // Reached by renderer_responsive and renderer_gone, which both end an episode; a duration
      // passed by the caller is ignored. Date.now() can jump back when the system clock is set,
      // hence the floor of 0.
      const episode = unresponsiveSince === undefined ? undefined : Math.max(0, Date.now() - unresponsiveSince);
      unresponsiveSince = undefined;
      return add(event, { durationMs: episode, memoryMb });
    },

    markCleanExit() {
      const before = cleanExit;
      cleanExit = true;
      if (persist()) return true;
      // Without this, a later record() that can write again would store a clean exit that was
      // reported as failed.
      cleanExit = before;
      return false;
    },

    startLagMonitor() {
      if (lagTimer) return false;
      let dueAt = performance.now() + lagIntervalMs;
      lagTimer = setInterval(() => {
        const now = performance.now();
        const lateness = now - dueAt;
        // Counted from the actual time, so one long stall does not make the following ticks look
        // late as well.
        dueAt = now + lagIntervalMs;
        if (lateness < lagThresholdMs || now - lastLagAt < lagCooldownMs) return;
        lastLagAt = now;
        add("main_event_loop_lag", { durationMs: lateness });
      }, lagIntervalMs);
      // The timer alone must not keep the process alive.
      lagTimer.unref();
      return true;
    },

    stopLagMonitor() {
      if (!lagTimer) return false;
      clearInterval(lagTimer);
      lagTimer = undefined;
      return true;
    },
  };
}
