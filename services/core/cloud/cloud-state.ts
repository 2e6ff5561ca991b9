import type { Core } from "../core";

export interface CloudProgress {
  lastSyncAt: string;
  hasLocalChanges: boolean;
}

export const cloudProgressOf = (core: Core) =>
  core.store.value<CloudProgress>("account-cloud", { lastSyncAt: "", hasLocalChanges: false });

/** Settings that the account cloud mirrors have changed: the next synchronisation carries them. */
export function markCloudDirty(core: Core): void {
  cloudProgressOf(core).set({ ...cloudProgressOf(core).get(), hasLocalChanges: true });
  core.scheduler.plan("account-cloud-sync", "", 15_000);
}
