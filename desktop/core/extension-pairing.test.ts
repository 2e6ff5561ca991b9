/*
 * Checks the pairing token's life on a real temp folder: made at the first call, read back at the
 * next, and refused when the stored record does not fit. Each test starts with an empty user data
 * folder, so the first successful call creates the one file that the helpers look up.
 */
import { mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, it } from "vitest";
import { loadOrCreateExtensionPairing } from "./extension-pairing";

const accountId = "11111111-2222-4333-8444-555555555555";
/**
 * Reversing the bytes is enough to keep the plain token out of the file. decrypt copies its input
 * first, because Buffer's reverse works in place.
 */
const encryption = {
  available: () => true,
  encrypt: (text: string) => Buffer.from(text).reverse(),
  decrypt: (bytes: Buffer) => Buffer.from(bytes).reverse().toString(),
};

let userDataDir: string;
beforeEach(() => {
  userDataDir = mkdtempSync(join(tmpdir(), "pairing-"));
});

const files = () => readdirSync(join(userDataDir, "account", "extension-pairing"));
const pairingFile = () => join(userDataDir, "account", "extension-pairing", files()[0]!);

it("makes one token per member, keeps it and stores it encrypted for the owner alone", async () => {
  const token = await loadOrCreateExtensionPairing({ encryption, userDataDir, accountId });
  // 32 random bytes are 256 bits; at 6 bits a character, base64url needs 43 characters and adds no
  // padding.
  expect(token).toMatch(/^[\w-]{43}$/);
  expect(await loadOrCreateExtensionPairing({ encryption, userDataDir, accountId })).toBe(token);
  expect(files()).toHaveLength(1);
  expect(statSync(pairingFile()).mode & 0o777).toBe(0o600);
  expect(readFileSync(pairingFile(), "utf8")).not.toContain(token);
});

it.each([
  ["another member's", { version: 1, accountId: accountId.replace("1", "2"), token: "a".repeat(43) }],
  ["a newer version's", { version: 2, accountId, token: "a".repeat(43) }],
  ["a short token's", { version: 1, accountId, token: "a".repeat(42) }],
])("stops at %s file and leaves it for a recovery", async (_, record) => {
  // This call just creates the file, so that pairingFile() can find its hashed name and the record
  // can be overwritten.
  await loadOrCreateExtensionPairing({ encryption, userDataDir, accountId });
  const content = encryption.encrypt(JSON.stringify(record));
  writeFileSync(pairingFile(), content);
  await expect(loadOrCreateExtensionPairing({ encryption, userDataDir, accountId })).rejects.toThrow(
    "采集插件配对数据无法读取，请联系管理员恢复配对。",
  );
  expect(readFileSync(pairingFile())).toEqual(content);
});

it("makes no token without an account or without encryption", async () => {
  const message = "无法安全保存采集插件配对，请重新登录后重试。";
  // This id fails the check of its form, which comes before any path is built or file is read.
  await expect(loadOrCreateExtensionPairing({ encryption, userDataDir, accountId: "../x" })).rejects.toThrow(message);
  const locked = { ...encryption, available: () => false };
  await expect(loadOrCreateExtensionPairing({ encryption: locked, userDataDir, accountId })).rejects.toThrow(message);
});
