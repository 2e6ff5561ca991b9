import { isBoundedText, isRecord } from "../../contracts/checks/contract-values";
import { type Check, oneOf, record } from "../../contracts/checks/record-checks";
import { isCanonicalTime } from "../shared/canonical-time";
import { isUuid } from "../../contracts/checks/uuid";

/** The member's session as it is kept across runs: never a password, never an access token. */
export interface StoredSession {
  readonly username: string;
  readonly refreshToken: string;
  readonly refreshExpiresAt: string;
  /** A renewal was started whose result is not on disk: the refresh token may be used up. */
  readonly refreshPending?: true;
  readonly accountId?: string;
  /** The name under which the member's data folder was first created. */
  readonly dataUsername?: string;
  readonly dataId?: string;
}

const name: Check = (value) => isBoundedText(value, 1, 128);

const fields = record(
  { username: name, refreshToken: name, refreshExpiresAt: isCanonicalTime },
  { refreshPending: oneOf(true), accountId: isUuid, dataUsername: name, dataId: isUuid },
);

export function isValidSession(value: unknown): value is StoredSession {
  if (!fields(value)) return false;
  const { accountId, dataUsername, dataId } = value as StoredSession;
  return (accountId === undefined) === (dataUsername === undefined) && (dataId === undefined || dataId === accountId);
}

const FIELDS = ["username", "refreshToken", "refreshExpiresAt", "refreshPending", "accountId", "dataUsername", "dataId"];

/** A copy with the fields of a session alone, in their order; nothing when they break a rule. */
export function sanitizeSession(value: unknown): StoredSession | undefined {
  if (!isRecord(value)) return undefined;
  const copy = Object.fromEntries(FIELDS.filter((field) => Object.hasOwn(value, field)).map((field) => [field, value[field]]));
  return isValidSession(copy) ? Object.freeze(copy) : undefined;
}
