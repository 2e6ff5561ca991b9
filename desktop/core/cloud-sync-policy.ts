/** Tells the Core whether to begin its account cloud sync by itself: "1" or "0". */
export function cloudSyncAutostart(isPackaged: boolean, env: NodeJS.ProcessEnv): "0" | "1" {
  const chosen = env.TROVEL_CLOUD_SYNC_AUTOSTART;
  if (chosen === "0" || chosen === "1") return chosen;
  return isPackaged ? "1" : "0";
}
