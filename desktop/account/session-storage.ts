/*
 * Stores the member's session as an encrypted envelope inside a small JSON file and reads it back
 * with strict checks. A save reads the current file for its revision, writes the next one and
 * reads it again to verify it. Saves and clears pass through one queue, so a revision is never
 * counted from a file that another save is replacing. Failures leave as coded errors, while a
 * missing, cleared or damaged file simply means that there is no session.
 */
import { randomBytes } from "node:crypto";
import { readFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { hasExactOwnKeys, isRecord } from "../../contracts/checks/contract-values";
import type { StringEncryption } from "../platform/types";
import { replaceFile } from "../shared/atomic-file";
import { isValidSession, sanitizeSession, type StoredSession } from "./stored-session";

const SCHEMA_VERSION = 1;
/**
 * Clearing writes this marker instead of deleting the file. It holds no revision, so counting
 * starts again at 1.
 */
const CLEARED = JSON.stringify({ schemaVersion: SCHEMA_VERSION, cleared: true });

type SessionStorageCode =
  | "STORAGE_READ_FAILED"
  | "SECURE_STORAGE_UNAVAILABLE"
  | "STORAGE_DECRYPT_FAILED"
  | "INVALID_SESSION"
  | "STORAGE_WRITE_FAILED"
  | "WRITE_VERIFICATION_FAILED";

/** Says no more than its code: a path or the system's own text has no place in a log line. */
export class SessionStorageError extends Error {
  override readonly name = "SessionStorageError";
  constructor(readonly code: SessionStorageCode) {
    super("Authorization storage is unavailable.");
  }
}

export interface SessionStorage {
  readonly filePath: string;
  loadSession(): Promise<StoredSession | undefined>;
  saveSession(session: unknown): Promise<{ revision: number }>;
  clearSession(): Promise<void>;
}

/**
 * The part that is encrypted. Its schemaVersion is checked separately from the one in the readable
 * outer file.
 */
interface Envelope {
  schemaVersion: 1;
  revision: number;
  session: StoredSession;
}

/** Keeps the member's session in one encrypted file. Every write replaces the file as a whole, one write after the other. */
export function createSessionStorage(options: { encryption: StringEncryption; userDataDir: string }): SessionStorage {
  const { encryption } = options;
  const filePath = join(options.userDataDir, "account", "session.v1.json");
  // The end of the queue. It never rejects, so the next write can always start.
  let lastWrite: Promise<unknown> = Promise.resolve();

  function inTurn<T>(write: () => Promise<T>): Promise<T> {
    const outcome = lastWrite.then(write);
    // The failure is swallowed only for the queue; the caller still receives it through outcome.
    lastWrite = outcome.catch(() => undefined);
    return outcome;
  }

  async function replace(text: string): Promise<void> {
    // The process ID and random bytes keep two writers from sharing a temporary file.
    const temporaryName = `${basename(filePath)}.tmp-${process.pid}-${randomBytes(6).toString("hex")}`;
    await replaceFile(filePath, text, { temporaryName, mode: 0o600 }).catch(() => {
      throw new SessionStorageError("STORAGE_WRITE_FAILED");
    });
  }

  /** A damaged file is cleared at once, so that its refresh token does not stay on the disk. One that may be read later is kept. */
  async function readStoredEnvelope(): Promise<Envelope | undefined> {
    const text = await readFile(filePath, "utf8").catch((error: NodeJS.ErrnoException) => {
      if (error.code === "ENOENT") return undefined;
      throw new SessionStorageError("STORAGE_READ_FAILED");
    });
    // Compared with undefined because an empty file is damage, not absence: its text is falsy but
    // must go on to be cleared.
    if (text === undefined) return undefined;
    const file = parse(text);
    if (isClearedMarker(file)) return undefined;
    const data = encryptedData(file);
    // If decryption throws, the function ends here, before the clearing below, and the file stays
    // for a later attempt.
    const envelope = data === undefined ? undefined : parse(decrypt(data));
    if (isValidEnvelope(envelope)) return envelope;
    // Calls replace directly, because save runs this within its own turn: queueing here would wait
    // for a turn that can't end.
    await replace(CLEARED);
    return undefined;
  }

  function requireEncryption(): void {
    if (!encryption.available()) throw new SessionStorageError("SECURE_STORAGE_UNAVAILABLE");
  }

  function decrypt(data: string): string {
    requireEncryption();
    try {
      return encryption.decrypt(Buffer.from(data, "base64"));
    } catch {
      throw new SessionStorageError("STORAGE_DECRYPT_FAILED");
    }
  }

  async function save(session: StoredSession): Promise<{ revision: number }> {
    // Needed up front, since decrypt makes this check only when there is encrypted data to read.
    requireEncryption();
    // A stored revision 4 gives 5; a missing, cleared or damaged file gives 1.
    const revision = ((await readStoredEnvelope())?.revision ?? 0) + 1;
    const envelope: Envelope = { schemaVersion: SCHEMA_VERSION, revision, session };
    const data = encryption.encrypt(JSON.stringify(envelope)).toString("base64");
    await replace(JSON.stringify({ schemaVersion: SCHEMA_VERSION, encrypted: true, data }));
    const written = await readStoredEnvelope();
    // Both sides have gone through sanitizeSession, so their texts can be compared. A file that
    // reads back as no session doesn't match either.
    if (JSON.stringify(sanitizeSession(written?.session)) !== JSON.stringify(session)) {
      throw new SessionStorageError("WRITE_VERIFICATION_FAILED");
    }
    return { revision };
  }

  return Object.freeze({
    filePath,
    async loadSession() {
      const envelope = await readStoredEnvelope();
      // Hands out a new object, or undefined if there is no session.
      return envelope && { ...(sanitizeSession(envelope.session) as StoredSession) };
    },
    async saveSession(value: unknown) {
      const session = sanitizeSession(value);
      // Refused before it joins the queue, so an invalid session neither waits nor touches the
      // file.
      if (!session) throw new SessionStorageError("INVALID_SESSION");
      return inTurn(() => save(session));
    },
    clearSession: () => inTurn(() => replace(CLEARED)),
  });
}

/**
 * Undefined is a clear sign of failure, because no valid JSON text parses to it.
 */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

const isClearedMarker = (file: unknown): boolean =>
  isRecord(file) && hasExactOwnKeys(file, ["schemaVersion", "cleared"]) && file.schemaVersion === SCHEMA_VERSION && file.cleared === true;

/**
 * Returns the base64 text only if the outer file has exactly the expected keys and values;
 * anything else counts as damage.
 */
function encryptedData(file: unknown): string | undefined {
  const valid =
    isRecord(file) &&
    hasExactOwnKeys(file, ["schemaVersion", "encrypted", "data"]) &&
    file.schemaVersion === SCHEMA_VERSION &&
    file.encrypted === true &&
    isCanonicalBase64(file.data);
  return valid ? (file.data as string) : undefined;
}

/**
 * Buffer.from skips characters that aren't base64 instead of failing, so the text is encoded again
 * and compared: "plain word" comes back without its space and is refused.
 */
const isCanonicalBase64 = (value: unknown): boolean =>
  typeof value === "string" && value !== "" && Buffer.from(value, "base64").toString("base64") === value;

/**
 * The revision must be a safe integer from 1 up, so that adding one to it gives a usable count.
 */
const isValidEnvelope = (value: unknown): value is Envelope =>
  isRecord(value) &&
  hasExactOwnKeys(value, ["schemaVersion", "revision", "session"]) &&
  value.schemaVersion === SCHEMA_VERSION &&
  Number.isSafeInteger(value.revision) &&
  (value.revision as number) >= 1 &&
  isValidSession(value.session);
