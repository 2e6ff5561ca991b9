// One reader for all title badges of the page.
import type { TitleSensitiveStatus } from "../../../contracts/core/title-sensitive";
import { getTitleStatuses } from "./title-sensitive-api";

const PERIOD_MS = 2_500;
const IDS_PER_CALL = 100;

/**
 * A product's set is removed once empty, so the map's size tells whether anyone is subscribed and
 * its keys are the ids to ask for.
 */
const subscribers = new Map<string, Set<() => void>>();
/**
 * Answers outlive their subscribers, so a badge that returns can show the last one.
 */
const statuses = new Map<string, TitleSensitiveStatus>();
const changeListeners = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;
let reading = false;

export const titleStatusOf = (productId: string) => statuses.get(productId);

/** Tells about every check that ended with a new result. */
export function onTitleResults(listener: () => void): () => void {
  changeListeners.add(listener);
  return () => void changeListeners.delete(listener);
}

export async function refreshTitleStatuses(): Promise<void> {
  // Calls during a read are dropped, not queued; a product that joins meanwhile waits for a later
  // read.
  if (reading || !subscribers.size) return;
  reading = true;
  let changed = false;
  try {
    const ids = [...subscribers.keys()];
    for (let start = 0; start < ids.length; start += IDS_PER_CALL) {
      for (const status of await getTitleStatuses(ids.slice(start, start + IDS_PER_CALL))) {
        // Compared as text; a product without an earlier status counts as new.
        const isNew = JSON.stringify(statuses.get(status.product_id)) !== JSON.stringify(status);
        if (!isNew) continue;
        statuses.set(status.product_id, status);
        changed ||= status.state === "done" || status.state === "partial";
        for (const update of subscribers.get(status.product_id) ?? []) update();
      }
    }
    // After all slices, so that 250 finished products cause one call per listener and not 250.
    if (changed) for (const listener of changeListeners) listener();
  } catch {
    // The badges keep what they show until the next look.
  } finally {
    reading = false;
  }
}

export function subscribeToTitleStatus(productId: string, update: () => void): () => void {
  const own = subscribers.get(productId) ?? new Set();
  subscribers.set(productId, own.add(update));
  void refreshTitleStatuses();
  // The first subscriber starts the timer that all of them share.
  timer ??= setInterval(() => {
    if (document.visibilityState === "visible") void refreshTitleStatuses();
  }, PERIOD_MS);
  return () => {
    own.delete(update);
    if (!own.size) subscribers.delete(productId);
    if (subscribers.size) return;
    clearInterval(timer);
    // Must be undefined again, or the next subscriber would start no timer.
    timer = undefined;
  };
}
