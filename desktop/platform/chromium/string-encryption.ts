/*
 * Encrypts texts with AES-256-GCM under one key, which is read or created on first use and then
 * kept in memory. Each result carries its own random IV in front and the authentication tag at the
 * end, so decrypting needs only the bytes and the key file.
 */
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import type { StringEncryption } from "../types";

const IV_BYTES = 12;
const TAG_BYTES = 16;

/** Encrypts with a key file beside the user data. Development only: the system's key store is not involved. */
export function createStringEncryption(keyFile: string): StringEncryption {
  let loaded: Buffer | undefined;
  const key = (): Buffer => (loaded ??= loadOrCreateKey(keyFile));
  return {
    available: () => true,
    encrypt(text) {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv("aes-256-gcm", key(), iv);
      // Layout: IV, ciphertext, tag. "abc" gives 12 + 3 + 16 = 31 bytes.
      return Buffer.concat([iv, cipher.update(text, "utf8"), cipher.final(), cipher.getAuthTag()]);
    },
    decrypt(bytes) {
      const decipher = createDecipheriv("aes-256-gcm", key(), bytes.subarray(0, IV_BYTES), { authTagLength: TAG_BYTES });
      decipher.setAuthTag(bytes.subarray(-TAG_BYTES));
      // final throws when the tag does not match, so altered bytes or another key yield no text.
      return Buffer.concat([decipher.update(bytes.subarray(IV_BYTES, -TAG_BYTES)), decipher.final()]).toString("utf8");
    },
  };
}

function loadOrCreateKey(file: string): Buffer {
  try {
    return Buffer.from(readFileSync(file, "utf8"), "base64");
  } catch (error) {
    // Only a missing file leads to a new key; replacing an unreadable one would make earlier
    // results undecryptable.
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
  }
  const key = randomBytes(32);
  mkdirSync(dirname(file), { recursive: true });
  // The wx flag makes the write fail if the file has appeared meanwhile, rather than overwrite its
  // key.
  writeFileSync(file, key.toString("base64"), { mode: 0o600, flag: "wx" });
  console.warn("开发运行：登录信息用本机密钥文件加密，不使用系统的密钥库。");
  return key;
}
