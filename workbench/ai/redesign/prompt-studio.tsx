import { CloudSyncPanel } from "./cloud-sync-panel";

/** The instructions that every image redesign starts from, and the account cloud that mirrors them. */
export function ImagePromptStudio() {
  return <CloudSyncPanel />;
}
