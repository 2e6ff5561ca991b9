import type { SheinOAuthCapabilities, SheinStoreUnbindResult } from "../../contracts/bridge";
import type { AccountCloudResult } from "../gateway/account-cloud/account-cloud-command";
import type { CommandExecution } from "../gateway/broker-routes";
import type { HostLogger } from "../shared/configure-logging";
import type { Platform } from "../platform/types";

export { CloudClientError } from "./cloud-client-error";

export interface AccountIdentity {
  username: string;
  /** Present together; a session without them signs in, but has no data of its own. */
  accountId?: string;
  dataId?: string;
  dataUsername?: string;
}

export type AccountPhase =
  | "checking"
  | "not_configured"
  | "logged_out"
  | "authenticating"
  | "password_change_required"
  | "authorized"
  | "service_unavailable"
  | "blocked";

export interface AccountState {
  phase: AccountPhase;
  /** A finished Chinese sentence for the member. */
  message: string;
  canLogin: boolean;
  requiresPasswordChange: boolean;
  title: string;
  username?: string;
  account?: AccountIdentity;
}

export interface AuthorizedResult {
  status: "authorized";
  mode: "online";
  account: AccountIdentity;
}

export type CancelReason =
  | "superseded"
  | "disposed"
  | "local_session_clear_failed"
  | "window_closed"
  | "window_load_failed"
  | "user_cancelled"
  | "user_logout";

export interface CancelledResult {
  status: "cancelled";
  reason: CancelReason;
}

export type AuthorizationResult = AuthorizedResult | CancelledResult;

export interface SheinOAuthExchangeResult {
  externalStoreId: string;
  displayName: string;
  siteCode: string;
  configured: true;
  businessMode: string;
}

/** Inputs are checked inside, so callers may pass on what they received. Failures are `CloudClientError`s. */
export interface MemberOperations {
  executeSheinCommand(command: unknown, execution?: CommandExecution): Promise<unknown>;
  authorizeCore(request: unknown): Promise<{ token: string }>;
  storeWrite(command: unknown): Promise<unknown>;
  negotiation(command: unknown): Promise<unknown>;
  publishReview(command: unknown): Promise<unknown>;
  uploadSheinImage(upload: unknown): Promise<unknown>;
  syncSheinStoreBindings(bindings: unknown): Promise<unknown>;
  executeAccountCloud(command: unknown, execution?: CommandExecution): Promise<AccountCloudResult>;
  migrateSheinStoreCredentials(migration: unknown): Promise<unknown>;
  unbindSheinStore(unbind: unknown): Promise<SheinStoreUnbindResult>;
  createSheinOAuthAuthorization(input: { businessMode: unknown }): Promise<unknown>;
  getSheinOAuthCapabilities(): Promise<SheinOAuthCapabilities>;
  exchangeSheinOAuth(exchange: unknown): Promise<SheinOAuthExchangeResult>;
}

export interface AccountSession extends MemberOperations {
  /** Resolves when the start is over: signed in, or given up. */
  authorize(): Promise<AuthorizationResult>;
  /** True once the member is logged out; rejects when the stored session could not be cleared. */
  logout(): Promise<boolean>;
  closeAuthorizationWindow(): void;
  /** False when no sign-in window exists. */
  focus(): boolean;
  getState(): AccountState;
  dispose(): void;
}

/** The levels of the host log that the session writes to. */
export type AccountLogger = Pick<HostLogger, "warn" | "error">;

export type AccountFetch = (url: string, init: RequestInit) => Promise<Response>;

export type AccountPlatform = Pick<Platform, "channels" | "createWindow" | "displays" | "encryption">;
