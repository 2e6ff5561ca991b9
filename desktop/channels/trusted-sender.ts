import type { HostLogger } from "../shared/configure-logging";
import type { ChannelSender, HostWindow } from "../platform/types";
import { isTrustedIpcSender } from "./security-policy";

/** The first step of every handler: only the top frame of the main window's page may ask the host for anything. */
export const createSenderCheck =
  (getWindow: () => HostWindow | undefined, log: HostLogger) =>
  (sender: ChannelSender): void => {
    const window = getWindow();
    if (isTrustedIpcSender(sender, window?.exists() ? window.page : undefined)) return;
    log.warn(`[security] rejected IPC sender ${sender.frameUrl || sender.page.url() || "(unknown)"}`);
    throw new Error("Untrusted IPC sender.");
  };
