/*
 * Checks the messages that move a store's existing credentials, in both directions. A command is
 * unwrapped and handed to the migration check, which tidies the name and site code but leaves the
 * credentials as they are. The result has its own stricter check. Each function returns a new
 * frozen object, or null when a rule is broken.
 */
import { hasExactOwnKeys, isRecord, matches, SITE_CODE, STORE_ID } from "../../../contracts/checks/contract-values";

export interface SheinStoreMigration {
  readonly externalStoreId: string;
  readonly displayName: string;
  readonly siteCode: string;
  readonly openKeyId: string;
  readonly secretKey: string;
}

export interface SheinStoreMigrationResult {
  readonly externalStoreId: string;
  readonly displayName: string;
  readonly siteCode: string;
  readonly configured: true;
}

const MIGRATION_KEYS = ["externalStoreId", "displayName", "siteCode", "openKeyId", "secretKey"];

/**
 * The length counts outer white space too. Trimming serves only to refuse blank text; the value
 * itself stays unchanged.
 */
function isCredential(value: unknown, maximum: number): value is string {
  return typeof value === "string" && value.length <= maximum && value.trim() !== "";
}

export function normalizeSheinStoreMigration(value: unknown): SheinStoreMigration | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, MIGRATION_KEYS)) return null;
  const { externalStoreId, openKeyId, secretKey } = value;
  if (!matches(externalStoreId, STORE_ID)) return null;
  if (typeof value.displayName !== "string" || typeof value.siteCode !== "string") return null;
  const displayName = value.displayName.trim();
  // Tidied before the pattern and length checks, so " us " is tested and returned as "US".
  const siteCode = value.siteCode.trim().toUpperCase();
  if (displayName === "" || displayName.length > 255 || !SITE_CODE.test(siteCode)) return null;
  // Credentials pass untrimmed: white space may belong to them.
  if (!isCredential(openKeyId, 512) || !isCredential(secretKey, 4_096)) return null;
  return Object.freeze({ externalStoreId, displayName, siteCode, openKeyId, secretKey });
}

/** The form in which the Core posts a migration. */
export function normalizeSheinStoreMigrationCommand(value: unknown): SheinStoreMigration | null {
  if (!isRecord(value)) return null;
  // The kind has to be taken off first, because the migration check refuses any key beyond its own
  // five.
  const { kind, ...migration } = value;
  return kind === "migrate_store_credentials" ? normalizeSheinStoreMigration(migration) : null;
}

/** Any further key refuses the answer, so that a credential never travels back. */
export function normalizeSheinStoreMigrationResult(value: unknown): SheinStoreMigrationResult | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["externalStoreId", "displayName", "siteCode", "configured"])) return null;
  const { externalStoreId, displayName, siteCode, configured } = value;
  if (!matches(externalStoreId, STORE_ID) || !matches(siteCode, SITE_CODE) || configured !== true) return null;
  // Unlike in the migration input, nothing is trimmed here, and the site code must already be in
  // its final form.
  if (typeof displayName !== "string" || displayName === "" || displayName.length > 255) return null;
  return Object.freeze({ externalStoreId, displayName, siteCode, configured });
}
