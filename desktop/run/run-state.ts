import type { AuthorizationProfile, PushChannel, PushChannels } from "../../contracts/bridge";
import type { AccountIdentity, AccountSession } from "../account/types";
import type { HealthDiagnostics } from "./health-diagnostics";
import type { HostWindow } from "../platform/types";
import type { TenantBranding } from "./tenant-branding";

/** Runs beside the Core while a member is signed in, from the first window to the start of any quit. */
export interface MemberService {
  start(): void;
  /** Pauses; may be started again. */
  stop(): void;
  /** Ends for good: the member leaves or the host quits. */
  dispose(): void;
}

/** What changes during a run and concerns several units; one record for the whole host. */
export class RunState {
  /** The member is held as signed in: from the end of the sign-in to logout or the loss of the session. */
  authorizationGranted = false;
  accountSession: AccountSession | undefined;
  /** Empty until the member has signed in; for the Core only. */
  extensionPairingToken = "";
  mainWindow: HostWindow | undefined;
  health: HealthDiagnostics | undefined;
  memberServices: MemberService[] = [];
  /** Exports and downloads that write to the member's disk now. */
  runningDataOperations = 0;

  constructor(public branding: TenantBranding) {}

  readonly signedInSession = (): AccountSession | undefined => (this.authorizationGranted ? this.accountSession : undefined);

  readonly openWindow = (): HostWindow | undefined => (this.mainWindow?.exists() ? this.mainWindow : undefined);

  member(): AccountIdentity | undefined {
    return this.accountSession?.getState().account;
  }

  readonly authorizationProfile = (): AuthorizationProfile => {
    const { phase, account } = this.accountSession?.getState() ?? {};
    return {
      authorized: this.authorizationGranted && phase === "authorized",
      mode: "online",
      connectionStatus: "ready",
      username: account?.username ?? "",
      dataId: account?.dataId ?? "",
    };
  };

  /** Sends an event to the main window's page, when there is one. */
  readonly push = <C extends PushChannel>(channel: C, value: PushChannels[C]): void => {
    const page = this.openWindow()?.page;
    if (page && !page.isDestroyed()) page.send(channel, value);
  };

  stopMemberServices(): void {
    for (const service of this.memberServices) service.stop();
  }

  disposeMemberServices(): void {
    for (const service of this.memberServices.splice(0)) service.dispose();
  }
}
