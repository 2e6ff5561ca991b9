// The window bridge: every channel between the workbench page and the desktop host.
// Both sides are written against these types, so a wrong channel name or argument does not compile.

export type BusinessMode = "SEMI_MANAGED" | "SELF_OPERATED" | "FULL_MANAGED";

/**
 * The same shape answers `app:get-startup-status` and `app:retry-api` and is pushed on
 * `app:startup-status`, so a page can handle a reply and an event with the same code.
 */
export interface StartupStatus {
  phase: "starting" | "ready" | "error";
  /** A finished Chinese sentence for the start-up screen. */
  message: string;
  /** ISO 8601, UTC, with milliseconds. */
  timestamp: string;
}

export interface TenantInfo {
  appId: string;
  appName: string;
  appSubtitle: string;
  distributionCode: string;
  logoDataUrl: string;
  logoUrl: string;
  productName: string;
  storageNamespace: string;
  tenantCode: string;
}

export interface AppInfo {
  isPackaged: boolean;
  platform: string;
  version: string;
  tenant: TenantInfo;
}

/**
 * `mode` and `connectionStatus` admit one value each, so this type cannot describe an offline or
 * unready connection. `authorized` is a plain boolean and still has to be read.
 */
export interface AuthorizationProfile {
  authorized: boolean;
  mode: "online";
  connectionStatus: "ready";
  username: string;
  dataId: string;
}

/**
 * The error half of both `BridgeReply` and `MemberMessageReply`. `retryAfterMs` is in milliseconds
 * and may be absent, so a caller needs its own answer for that case.
 */
export interface BridgeFailure {
  code: string;
  message: string;
  retryAfterMs?: number;
}

/**
 * `ok` tells the two forms apart, and `data` can be read only after testing it. A failure of this
 * kind arrives in a resolved promise, so a caller that merely catches rejections would miss it.
 */
export type BridgeReply<T> = { ok: true; data: T } | { ok: false; error: BridgeFailure };

// Downloads and exports

export interface FileFilter {
  name: string;
  extensions: string[];
}

export interface DownloadFileRequest {
  url: string;
  defaultFilename?: string;
  filters?: FileFilter[];
  title?: string;
}

/**
 * Cancelling is a normal result and not an error. `filePath` exists only in the form whose
 * `canceled` is false, so the compiler demands that test first.
 */
export type SavedFile = { canceled: true } | { canceled: false; filePath: string };

/** One publication record in the exported workbook. The host writes a column for each field. */
export interface PublishRecordExportRow {
  recordId: string;
  title: string;
  status: string;
  failureStep: string;
  failureReason: string;
  verificationNote: string;
  publishMode: string;
  store: string;
  businessMode: string;
  market: string;
  site: string;
  originalCode: string;
  publishCode: string;
  source: string;
  sourceUrl: string;
  /**
   * Both types are allowed here and in the other price, stock and count fields, so narrow before
   * calculating: `"10" + 5` gives "105" and not 15.
   */
  sourceMin: number | string;
  sourceMax: number | string;
  sourceCurrency: string;
  priceMin: number | string;
  priceMax: number | string;
  priceCurrency: string;
  inventoryMin: number | string;
  inventoryMax: number | string;
  skuCount: number | string;
  spu: string;
  submittedAt: string;
  createdAt: string;
  updatedAt: string;
}

/**
 * Like `SavedFile`, with a count added to the form that was not cancelled.
 */
export type PublishRecordExportResult = { canceled: true } | { canceled: false; filePath: string; count: number };

export interface MiaoshouExportRequest {
  selection: string[];
  /**
   * `target_market` is the one required filter, so even a request that lists its `selection` has
   * to name a market.
   */
  filters: { target_market: string; search?: string; workflow_status?: string; source_platform?: string };
}

/**
 * `warnings` belongs to the successful form, so an export can finish with a file and still have
 * something to report; testing `canceled` alone would hide it.
 */
export type MiaoshouExportResult =
  | { canceled: true }
  | {
      canceled: false;
      filePath: string;
      productCount: number;
      skuCount: number;
      heatImageCount: number;
      imageCount: number;
      warnings: string[];
      bytes: number;
    };

/**
 * `phase` is free text here, so the compiler can't check that a page handles each phase. The type
 * doesn't rule out a `total` of 0 either: 3 of 12 is 25 %, but 0 of 0 gives NaN.
 */
export interface MiaoshouExportProgress {
  phase: string;
  current: number;
  total: number;
}

// Data location

export interface DataLocationInfo {
  source: string;
  busy: boolean;
}

/**
 * Spelled `cancelled` here, unlike `canceled` in the file results. The second form lacks the field
 * altogether, so narrow with `"cancelled" in choice`; reading `choice.cancelled` directly does not
 * compile.
 */
export type DataLocationChoice =
  | { cancelled: true }
  | {
      planId: string;
      source: string;
      target: string;
      bytes: number;
      files: number;
      warnings?: { message: string }[];
    };

/**
 * There is no form for a failed move, so a failure can't be told through this result. One that
 * reports a move must also state that the original was retained, and a host that removed the old
 * data could not truthfully return it.
 */
export type DataLocationResult = { cancelled: true } | { migrated: true; target: string; originalRetained: true };

/**
 * `completed` and `total` may each be absent, so a percentage can be worked out only when both are
 * there and `total` is above 0.
 */
export interface DataLocationProgress {
  phase: "waiting" | "complete" | "failed" | "copying" | "database" | "verifying";
  message?: string;
  completed?: number;
  total?: number;
}

// Software updates

export type SoftwareUpdateStatus =
  | "idle"
  | "disabled"
  | "checking"
  | "available"
  | "up_to_date"
  | "downloading"
  | "cancelling"
  | "verifying"
  | "downloaded"
  | "installing"
  | "error";

/**
 * The update calls return this whole state and `app:software-update-status` pushes it too, so a
 * page can replace what it holds instead of merging. `status` does not narrow the optional fields:
 * even while "downloading", `percent` may be undefined as far as the compiler knows.
 */
export interface SoftwareUpdateState {
  currentVersion: string;
  autoCheck: boolean;
  status: SoftwareUpdateStatus;
  version?: string;
  size?: number;
  releaseNotes?: string;
  releaseDate?: string;
  percent?: number;
  transferred?: number;
  bytesPerSecond?: number;
  message?: string;
  checkedAt?: string;
}

// Member messages

export interface MemberMessage {
  id: string;
  title: string;
  body: string;
  priority: "normal" | "urgent";
  createdAt: string;
  /**
   * Null where there is no read time; the successful reply to `app:read-member-message` carries
   * the time as a string.
   */
  readAt: string | null;
  /** Decimal text; the newest message has the largest. */
  cursor: string;
}

export interface MemberMessagePage {
  /** Newest first. */
  items: MemberMessage[];
  /** At most ten, all unread. */
  urgent: MemberMessage[];
  /**
   * A number of its own, because `urgent` is capped and `items` is one page, so neither length
   * gives the total.
   */
  unreadCount: number;
  nextCursor: string;
  hasMore: boolean;
}

/**
 * The caller names the data id that it expects, and a successful reply names the one it belongs
 * to. Comparing them shows the page whether an answer that arrives late still fits.
 */
export interface MemberMessageCall<P> {
  payload: P;
  expectedDataId: string;
}

/**
 * Differs from `BridgeReply` by the `dataId` beside the data. The failing form has none, so an
 * error can't be matched to a data id this way.
 */
export type MemberMessageReply<T> = { ok: true; dataId: string; data: T } | { ok: false; error: BridgeFailure };

// Stores

export interface SheinOAuthCapabilities {
  schemaVersion: 1;
  /**
   * A record over `BusinessMode` needs an entry for each mode: adding a mode to that union stops
   * code that builds this object from compiling until it has the new entry.
   */
  applications: Record<BusinessMode, { configured: boolean }>;
  reason?: "server_upgrade_required";
}

/**
 * `app:create-shein-oauth-authorization` returns no more than an address; the store's id comes
 * later as the event `app:shein-oauth-result`. A page that wants it has to subscribe, and this
 * shape has no place for a failure.
 */
export interface SheinOAuthResult {
  externalStoreId: string;
}

export interface SheinStoreUnbindResult {
  externalStoreId: string;
  bindingStatus: "unbound";
}

// Order alerts

export interface OrderAudioState {
  /**
   * `mode` does not narrow the fields below: `format` and `durationSeconds` may be null in either
   * mode, so check them for themselves.
   */
  mode: "system" | "file";
  fileName: string;
  format: string | null;
  durationSeconds: number | null;
}

export interface OrderAlertStatus {
  phase: string;
  lastCheckedAt: string | null;
  message: string;
  enabled: boolean;
  voice: boolean;
  pollSeconds: number;
  audio: OrderAudioState;
}

/**
 * `test` is the only field that sets a trial alert apart from a real one, so a listener that acts
 * on `count` should look at it first.
 */
export interface NewOrderAlert {
  count: number;
  voice: boolean;
  test: boolean;
  at: string;
}

export interface OrderAudioPreview {
  played: boolean;
  mode: "file" | "system";
  fallback: boolean;
}

/**
 * The setter's channel returns a mode as well, so a page can show what the host answered instead
 * of what it asked for.
 */
export type CloseSyncMode = "ask" | "always";

/** Requests of the page: channel name to arguments and result. */
export interface InvokeChannels {
  "app:download-file": { args: [DownloadFileRequest]; result: SavedFile };
  "app:export-publish-records": { args: [{ rows: PublishRecordExportRow[] }]; result: PublishRecordExportResult };
  "app:export-miaoshou": { args: [MiaoshouExportRequest]; result: MiaoshouExportResult };
  "app:cancel-miaoshou-export": { args: []; result: boolean };
  "app:get-info": { args: []; result: AppInfo };
  "app:data-location-info": { args: []; result: DataLocationInfo };
  "app:data-location-choose": { args: []; result: DataLocationChoice };
  "app:data-location-execute": { args: [string]; result: DataLocationResult };
  "app:check-software-update": { args: []; result: SoftwareUpdateState };
  "app:get-software-update-status": { args: []; result: SoftwareUpdateState };
  "app:download-software-update": { args: []; result: SoftwareUpdateState };
  "app:cancel-software-update": { args: []; result: SoftwareUpdateState };
  "app:install-software-update": { args: []; result: SoftwareUpdateState };
  "app:set-software-update-auto-check": { args: [boolean]; result: SoftwareUpdateState };
  "app:get-authorization-profile": { args: []; result: AuthorizationProfile };
  "app:list-member-messages": {
    args: [MemberMessageCall<{ before: string; limit: number }>];
    result: MemberMessageReply<MemberMessagePage>;
  };
  "app:read-member-message": {
    args: [MemberMessageCall<{ messageId: string }>];
    result: MemberMessageReply<{ messageId: string; readAt: string }>;
  };
  "app:get-shein-oauth-capabilities": { args: []; result: SheinOAuthCapabilities };
  "app:original-publish-review": { args: [unknown]; result: BridgeReply<unknown> };
  "app:create-shein-oauth-authorization": {
    args: [{ businessMode: BusinessMode }];
    result: { authorizationUrl: string };
  };
  "app:copy-shein-authorization-url": { args: [string]; result: true };
  "app:unbind-shein-store": { args: [{ storeId: string; reason?: string }]; result: SheinStoreUnbindResult };
  "app:get-startup-status": { args: []; result: StartupStatus };
  "app:get-cloud-close-sync-preference": { args: []; result: CloseSyncMode };
  "app:set-cloud-close-sync-preference": { args: [CloseSyncMode]; result: CloseSyncMode };
  "app:get-order-alert-status": { args: []; result: OrderAlertStatus };
  "app:set-order-alert-preferences": { args: [{ enabled: boolean; voice: boolean }]; result: OrderAlertStatus };
  "app:test-order-alert": { args: []; result: { tested: true } };
  "app:select-order-alert-audio": { args: []; result: { canceled: boolean; status: OrderAlertStatus } };
  "app:reset-order-alert-audio": { args: []; result: OrderAlertStatus };
  "app:preview-order-alert-audio": { args: []; result: OrderAudioPreview };
  "app:open-logs": { args: []; result: true };
  "app:logout-authorization": { args: []; result: true };
  "app:retry-api": { args: []; result: StartupStatus };
}

/** Events that the host pushes to the main window's page: channel name to value. */
export interface PushChannels {
  "app:startup-status": StartupStatus;
  "app:software-update-status": SoftwareUpdateState;
  "app:order-alert-status": OrderAlertStatus;
  "app:new-order-alert": NewOrderAlert;
  "app:orders-synced": { at: string };
  "app:open-orders": void;
  "app:shein-oauth-result": SheinOAuthResult;
  "app:data-location-progress": DataLocationProgress;
  "app:miaoshou-export-progress": MiaoshouExportProgress;
}

/**
 * Derived from the table's keys, so a channel added there is known here at once.
 */
export type InvokeChannel = keyof InvokeChannels;
export type PushChannel = keyof PushChannels;

/**
 * Spreads the argument tuple into parameters: "app:data-location-execute" becomes `(arg: string)
 * => Promise<DataLocationResult>`, and an empty tuple gives a function without parameters.
 */
type Call<C extends InvokeChannel> = (...args: InvokeChannels[C]["args"]) => Promise<InvokeChannels[C]["result"]>;
/**
 * The value type follows from the channel. For "app:open-orders" it is void, so that event tells
 * no more than that it happened. The function returned is the handle for ending the subscription.
 */
type Subscribe<C extends PushChannel> = (listener: (value: PushChannels[C]) => void) => () => void;

/** The object `zarorEzudiro` on the page's window. */
export interface WindowBridge {
  /**
   * Members refer to their channels by name, so renaming one in the tables breaks the build here.
   * Adding a channel does not: without a member of its own it stays out of the page's reach
   * unnoticed.
   */
  downloadFile: Call<"app:download-file">;
  exportPublishedRecords: Call<"app:export-publish-records">;
  exportMiaoshou: Call<"app:export-miaoshou">;
  cancelMiaoshouExport: Call<"app:cancel-miaoshou-export">;
  onMiaoshouExportProgress: Subscribe<"app:miaoshou-export-progress">;
  getAppInfo: Call<"app:get-info">;
  getDataLocation: Call<"app:data-location-info">;
  chooseDataLocation: Call<"app:data-location-choose">;
  executeDataLocation: Call<"app:data-location-execute">;
  onDataLocationProgress: Subscribe<"app:data-location-progress">;
  checkForSoftwareUpdate: Call<"app:check-software-update">;
  getSoftwareUpdateStatus: Call<"app:get-software-update-status">;
  downloadSoftwareUpdate: Call<"app:download-software-update">;
  cancelSoftwareUpdate: Call<"app:cancel-software-update">;
  installSoftwareUpdate: Call<"app:install-software-update">;
  setSoftwareUpdateAutoCheck: Call<"app:set-software-update-auto-check">;
  onSoftwareUpdateStatus: Subscribe<"app:software-update-status">;
  getAuthorizationProfile: Call<"app:get-authorization-profile">;
  listMemberMessages: Call<"app:list-member-messages">;
  readMemberMessage: Call<"app:read-member-message">;
  getSheinOAuthCapabilities: Call<"app:get-shein-oauth-capabilities">;
  onSheinOAuthResult: Subscribe<"app:shein-oauth-result">;
  reviewOriginalPublish: Call<"app:original-publish-review">;
  createSheinOAuthAuthorization: Call<"app:create-shein-oauth-authorization">;
  copySheinAuthorizationUrl: Call<"app:copy-shein-authorization-url">;
  unbindSheinStore: Call<"app:unbind-shein-store">;
  getStartupStatus: Call<"app:get-startup-status">;
  getCloudCloseSyncPreference: Call<"app:get-cloud-close-sync-preference">;
  setCloudCloseSyncPreference: Call<"app:set-cloud-close-sync-preference">;
  getOrderAlertStatus: Call<"app:get-order-alert-status">;
  setOrderAlertPreferences: Call<"app:set-order-alert-preferences">;
  testOrderAlert: Call<"app:test-order-alert">;
  selectOrderAlertAudio: Call<"app:select-order-alert-audio">;
  resetOrderAlertAudio: Call<"app:reset-order-alert-audio">;
  previewOrderAlertAudio: Call<"app:preview-order-alert-audio">;
  onOrderAlertStatus: Subscribe<"app:order-alert-status">;
  onNewOrderAlert: Subscribe<"app:new-order-alert">;
  onOrdersSynced: Subscribe<"app:orders-synced">;
  onOpenOrders: Subscribe<"app:open-orders">;
  onStartupStatus: Subscribe<"app:startup-status">;
  openLogs: Call<"app:open-logs">;
  logoutAuthorization: Call<"app:logout-authorization">;
  retryApi: Call<"app:retry-api">;
}

/** What the platform gives a bridge script: the only ways from a page to the host. */
export interface BridgeTransport {
  /**
   * Channels are plain strings and values unknown at this level. The checking comes from `Call`
   * and `Subscribe`, so code that joins the two has to assert the types itself, and a wrong
   * channel name passed here does compile.
   */
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  subscribe(channel: string, listener: (value: unknown) => void): () => void;
}

/** The object `desktopSignIn` on the sign-in page's window. */
export interface SignInBridge {
  /**
   * Answers with the state at one moment; `onState` reports later ones, so a page that is to stay
   * current needs both.
   */
  getState(): Promise<SignInState>;
  login(credentials: { username: string; password: string }): Promise<SignInReply>;
  changePassword(change: { currentPassword: string; nextPassword: string }): Promise<SignInReply>;
  cancel(): Promise<{ ok: boolean }>;
  onState(listener: (state: SignInState) => void): () => void;
}

/** The part of the account state that the sign-in page reads. */
export interface SignInState {
  /**
   * Free text, so the compiler can't list the phases; `canLogin` answers separately whether
   * signing in is possible.
   */
  phase: string;
  message: string;
  canLogin: boolean;
  username?: string;
}

/**
 * Unlike `BridgeReply`, `ok` narrows nothing: `state` may be missing either way. A refusal has no
 * text of its own, so the words to show can come only from `state.message`.
 */
export interface SignInReply {
  ok: boolean;
  state?: SignInState;
  requiresPasswordChange?: boolean;
}
