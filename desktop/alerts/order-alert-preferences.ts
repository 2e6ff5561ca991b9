/*
 * Keeps one member's alert settings, together with the ids of orders already announced, in a JSON
 * file named after the account. Loading creates the file with alerts on when there is none, and
 * falls back to silence when its content is invalid. `withSeen` returns a new object and writes
 * nothing, so a caller must pass the result to `writePreferences` to make it last.
 */
import { randomUUID } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { HASH, matches } from "../../contracts/checks/contract-values";
import { replaceFileSync } from "../shared/atomic-file";
import { requireMemberFileKey } from "../shared/member-file-key";

export interface OrderAlertPreferences {
  version: 1;
  enabled: boolean;
  voice: boolean;
  /** When alerts were last switched on: older orders are never announced. */
  enabledSince: string;
  /** Ids of the order events announced already, oldest first. */
  seen: string[];
}

const MAX_SEEN = 1000;

export const isEventId = (value: unknown): value is string => matches(value, HASH);

export const preferenceFile = (directory: string, accountId: string): string =>
  join(directory, `order-alerts-${requireMemberFileKey(accountId)}.json`);

/**
 * Drops from the front, so the oldest ids go first: 1000 known ids plus 1 new one leave the last
 * 999 and the new one.
 */
export const withSeen = (preferences: OrderAlertPreferences, ids: string[]): OrderAlertPreferences => ({
  ...preferences,
  seen: [...preferences.seen, ...ids].slice(-MAX_SEEN),
});

export function writePreferences(file: string, preferences: OrderAlertPreferences): void {
  const temporaryName = `.order-alerts-${randomUUID()}.tmp`;
  replaceFileSync(file, `${JSON.stringify(preferences)}\n`, { temporaryName, exclusive: true, mode: 0o600 });
}

/**
 * Invalid content is left on disk as it is; only a missing file is written here.
 */
export function loadPreferences(file: string, now: number): OrderAlertPreferences {
  const defaults: OrderAlertPreferences = { version: 1, enabled: true, voice: true, enabledSince: new Date(now).toISOString(), seen: [] };
  if (!existsSync(file)) {
    writePreferences(file, defaults);
    return defaults;
  }
  try {
    const saved = JSON.parse(readFileSync(file, "utf8")) as Partial<OrderAlertPreferences>;
    const isValid =
      saved.version === 1 && typeof saved.enabled === "boolean" && typeof saved.voice === "boolean" && !Number.isNaN(Date.parse(saved.enabledSince ?? ""));
    // Settings survive a damaged list: entries that are not event ids are dropped one by one, and
    // a `seen` that is no array counts as empty.
    if (isValid) return withSeen({ ...defaults, ...saved, seen: [] }, Array.isArray(saved.seen) ? saved.seen.filter(isEventId) : []);
  } catch {
    // Unreadable is treated as invalid.
  }
  // Without the list of announced orders silence is safer than telling them all again.
  return { ...defaults, enabled: false, voice: false };
}
