import type { Platform } from "./platform/types";

/** Starts the desktop host on the given runtime and resolves when its start sequence has ended. */
export async function startHost(platform: Platform): Promise<void> {
  await platform.app.whenReady();
}
