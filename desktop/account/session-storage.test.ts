/*
 * Tests the session storage against real files in a temporary directory, with a simple reversible
 * scramble in place of the system's encryption. They cover the round trip, the order of writes,
 * damaged files, failures that must leave the file alone, and sessions that are refused. Most
 * checks build a new storage on the same directory, so only what is on disk carries over.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { beforeEach, expect, it } from "vitest";
import { createSessionStorage } from "./session-storage";

const ID = "6f9619ff-8b86-4d01-b42d-00cf4fc964ff";
const CLEARED = '{"schemaVersion":1,"cleared":true}';
const session = { username: "renamed", refreshToken: "refresh-1", refreshExpiresAt: "2027-01-01T00:00:00.000Z", accountId: ID, dataUsername: "first", dataId: ID };

/**
 * XOR with the same byte undoes itself: 0x72 becomes 0x28 and then 0x72 again. One function can
 * therefore encrypt and decrypt.
 */
const scramble = (bytes: Buffer) => Buffer.from(bytes.map((byte) => byte ^ 0x5a));
const encryption = {
  available: () => true,
  encrypt: (text: string) => scramble(Buffer.from(text)),
  decrypt: (bytes: Buffer) => scramble(bytes).toString(),
};

let userDataDir: string;
// A new directory for each test keeps files from leaking between them; void makes the hook return
// nothing.
beforeEach(() => void (userDataDir = mkdtempSync(join(tmpdir(), "session-"))));

/**
 * Each call acts like a new run of the program. The argument replaces single encryption functions
 * to provoke a failure.
 */
const storage = (more: Partial<typeof encryption> = {}) => createSessionStorage({ encryption: { ...encryption, ...more }, userDataDir });
const fileText = () => readFileSync(storage().filePath, "utf8");
function writeSession(text: string) {
  mkdirSync(dirname(storage().filePath), { recursive: true });
  writeFileSync(storage().filePath, text);
}
/**
 * Wraps any text as a well-formed file, so that a test can damage the encrypted content alone.
 */
const envelope = (inner: string) => JSON.stringify({ schemaVersion: 1, encrypted: true, data: encryption.encrypt(inner).toString("base64") });

it("keeps the session's own fields, encrypted, across runs", async () => {
  // The password and access token are extra fields: they must neither reach the file nor come back
  // on loading.
  expect(await storage().saveSession({ ...session, password: "pw-1", accessToken: "access-1" })).toEqual({ revision: 1 });
  expect(fileText()).not.toMatch(/refresh-1|pw-1|access-1|renamed/);
  expect(await storage().loadSession()).toEqual(session);
  // Also proves that no temporary file is left behind.
  expect(readdirSync(dirname(storage().filePath))).toEqual(["session.v1.json"]);
});

it("writes in turn and counts the revisions since the last clear", async () => {
  const store = storage();
  // Started together on purpose. If they overlapped, both could find no earlier revision and
  // return 1.
  const revisions = await Promise.all([store.saveSession(session), store.saveSession(session)]);
  expect(revisions).toEqual([{ revision: 1 }, { revision: 2 }]);
  await store.clearSession();
  expect(fileText()).toBe(CLEARED);
  expect(await store.loadSession()).toBeUndefined();
  expect(await store.saveSession(session)).toEqual({ revision: 1 });
});

// Each row fails at a different check. "AAAA" is valid base64, for instance, so only the further
// key is wrong there.
it.each<[string, string]>([
  ["empty file", ""],
  ["other version", '{"schemaVersion":2,"cleared":true}'],
  ["data that is no base64", '{"schemaVersion":1,"encrypted":true,"data":"plain word"}'],
  ["further key", '{"schemaVersion":1,"encrypted":true,"data":"AAAA","more":1}'],
  ["content that is no JSON", envelope("x")],
  ["invalid session inside", envelope(JSON.stringify({ schemaVersion: 1, revision: 1, session: { ...session, refreshToken: "" } }))],
])("counts damage as no session and clears it: %s", async (_name, text) => {
  writeSession(text);
  expect(await storage().loadSession()).toBeUndefined();
  // Loading alone must have replaced the damaged text with the cleared marker.
  expect(fileText()).toBe(CLEARED);
});

it("keeps a file that it cannot read for the moment", async () => {
  await storage().saveSession(session);
  const before = fileText();
  const locked = storage({
    decrypt: () => {
      throw new Error("key store busy");
    },
  });
  await expect(locked.loadSession()).rejects.toMatchObject({ code: "STORAGE_DECRYPT_FAILED" });
  // Saving reads the old revision first, so it too stops before it overwrites a file it can't
  // decrypt.
  await expect(locked.saveSession(session)).rejects.toMatchObject({ code: "STORAGE_DECRYPT_FAILED" });
  const missing = storage({ available: () => false });
  await expect(missing.loadSession()).rejects.toMatchObject({ code: "SECURE_STORAGE_UNAVAILABLE" });
  expect(fileText()).toBe(before);
});

it("reports failures of the file system without their text", async () => {
  // A directory in the file's place can be neither read as text nor replaced, and the entry inside
  // keeps it from being empty.
  mkdirSync(storage().filePath, { recursive: true });
  writeFileSync(join(storage().filePath, "occupied"), "");
  for (const [operation, code] of [["loadSession", "STORAGE_READ_FAILED"], ["clearSession", "STORAGE_WRITE_FAILED"]] as const) {
    const error = await storage()[operation]().catch((thrown: unknown) => thrown);
    expect(error).toMatchObject({ code, message: "Authorization storage is unavailable." });
  }
  expect(readdirSync(dirname(storage().filePath))).toEqual(["session.v1.json"]);
});

// Each row spoils one field of a valid session; 129 characters is one more than a name may have.
it.each<[string, object]>([
  ["data id of another account", { dataId: "7f9619ff-8b86-4d01-b42d-00cf4fc964ff" }],
  ["time without milliseconds", { refreshExpiresAt: "2027-01-01T00:00:00Z" }],
  ["renewal mark that is false", { refreshPending: false }],
  ["name of 129 characters", { username: "x".repeat(129) }],
])("refuses a session with: %s", async (_name, more) => {
  await expect(storage().saveSession({ ...session, ...more })).rejects.toMatchObject({ code: "INVALID_SESSION" });
});
