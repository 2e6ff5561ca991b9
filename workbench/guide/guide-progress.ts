/**
 * Reads and writes how far an account has come in the guide, as one JSON record per account in the
 * storage it is given. Reader and writer build the key with the same function, so they agree on
 * trimming and encoding. Neither throws when storage is missing or fails: reading then answers the
 * unseen state, and saving answers false.
 */
export interface GuideProgress {
  seen: boolean;
  completed: boolean;
  step: number;
}

/**
 * Raising it makes every older record count as unseen, as the reader accepts only an equal
 * version.
 */
const VERSION = 1;
const UNSEEN: GuideProgress = { seen: false, completed: false, step: 0 };

/** The record's key; empty for a blank account, for which nothing is kept. */
export function guideStorageKey(accountId: unknown): string {
  // Anything but a string counts as blank, and the blank id itself is returned as the empty key.
  const id = typeof accountId === "string" ? accountId.trim() : "";
  return id && `corvel-erp:first-use-guide:v1:${encodeURIComponent(id)}`;
}

export function readGuideProgress(storage: Storage | undefined, accountId: string, stepCount: number): GuideProgress {
  const key = guideStorageKey(accountId);
  if (!storage || !key) return UNSEEN;
  try {
    const record = JSON.parse(storage.getItem(key) ?? "null") as Record<string, unknown> | null;
    // A missing item is parsed from "null" and ends here as well.
    if (record?.version !== VERSION || typeof record.seen !== "boolean") return UNSEEN;
    // Fractions and non-numbers become 0; whole numbers are then limited to the guide's steps, so
    // with six steps 9 gives 5 and -2 gives 0.
    const step = Number.isInteger(record.step) ? Number(record.step) : 0;
    return {
      seen: record.seen,
      completed: record.completed === true,
      step: Math.min(Math.max(step, 0), stepCount - 1),
    };
  } catch {
    return UNSEEN; // Unreadable storage counts as never seen; the guide then shows once more.
  }
}

/**
 * True means that the record was written. It always stores seen as true, whatever the progress
 * passed in says.
 */
export function saveGuideProgress(storage: Storage | undefined, accountId: string, progress: GuideProgress): boolean {
  const key = guideStorageKey(accountId);
  if (!storage || !key) return false;
  try {
    const { completed, step } = progress;
    storage.setItem(key, JSON.stringify({ version: VERSION, seen: true, completed: completed === true, step }));
    return true;
  } catch {
    return false;
  }
}
