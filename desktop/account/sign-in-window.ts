import { isAddressOfFile } from "../channels/security-policy";
import type { ChannelHandler, ChannelSender, HostWindow } from "../platform/types";
import { IPC_CHANNELS } from "./sign-in-channels";
import type { AccountPlatform, AccountState } from "./types";

const PREFERRED = { width: 960, height: 660 };
const LEAST = { width: 720, height: 520 };
const SCREEN_MARGIN = 32;

export interface SignInWindowOptions {
  platform: AccountPlatform;
  title: string;
  iconPath: string;
  /** The document of the sign-in page. */
  uiPath: string;
  isSignedIn(): boolean;
  getState(): AccountState;
  onClosed(): void;
  onLoadFailed(error: unknown): void;
}

/** The host's small window for signing in. While a member is signed in, only the host closes it. */
export function createSignInWindow(options: SignInWindowOptions) {
  const { platform, uiPath } = options;
  let window: HostWindow | undefined;
  let mayClose = false;

  const current = () => (window?.exists() ? window : undefined);

  function push(state: AccountState): void {
    const page = current()?.page;
    if (page && !page.isDestroyed()) page.send(IPC_CHANNELS.STATE, state);
  }

  function open(): void {
    mayClose = false;
    if (current()) return;
    const { width, height } = windowSize(platform);
    const opened = platform.createWindow({
      bounds: { width, height },
      minimum: { width: Math.min(LEAST.width, width), height: Math.min(LEAST.height, height) },
      title: options.title,
      fixedTitle: false,
      icon: options.iconPath,
      background: "#17142B",
      bridge: "sign-in-bridge",
      partition: "account-signin",
      restricted: true,
      allowNavigation: (url) => isAddressOfFile(url, uiPath),
      onNewWindow: () => undefined,
      overrulesUnload: () => true,
    });
    window = opened;
    opened.onFirstRendered(() => {
      opened.show();
      push(options.getState());
    });
    opened.onCloseRequested(() => mayClose || !options.isSignedIn());
    opened.onClosed(() => {
      if (window === opened) window = undefined;
      options.onClosed();
    });
    opened.page.load({ file: uiPath }).catch((error: unknown) => {
      if (window === opened) options.onLoadFailed(error);
    });
  }

  return {
    open,
    push,
    close(): void {
      mayClose = true;
      current()?.close();
    },
    focus(): boolean {
      current()?.show();
      return current() !== undefined;
    },
    /** Refuses every request but those of the sign-in page's own top frame. */
    guarded(handler: (input: unknown) => unknown): ChannelHandler {
      return (sender: ChannelSender, input: unknown) => {
        const trusted = current()?.page === sender.page && sender.isTopFrame && isAddressOfFile(sender.frameUrl, uiPath);
        if (!trusted) throw new Error("Untrusted authorization IPC sender.");
        return handler(input);
      };
    },
  };
}

function windowSize({ displays }: AccountPlatform): { width: number; height: number } {
  const { workArea } = displays.primary();
  const fit = (area: number, preferred: number) => {
    const available = Number.isFinite(area) && area > 0 ? Math.max(1, Math.trunc(area) - SCREEN_MARGIN) : preferred;
    return Math.min(preferred, available);
  };
  return { width: fit(workArea.width, PREFERRED.width), height: fit(workArea.height, PREFERRED.height) };
}
