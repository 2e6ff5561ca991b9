import { createHash, randomBytes, randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { StringEncryption } from "../platform/types";
import { replaceFile } from "../shared/atomic-file";

const TOKEN = /^[A-Za-z0-9_-]{43}$/;

const isMissing = (error: unknown) => error instanceof Error && "code" in error && error.code === "ENOENT";

function readToken(text: string, accountId: string): string {
  const record = JSON.parse(text) as { version?: unknown; accountId?: unknown; token?: unknown } | null;
  if (record?.version !== 1 || record.accountId !== accountId || typeof record.token !== "string" || !TOKEN.test(record.token)) {
    throw new Error("Pairing record does not match the account");
  }
  return record.token;
}

/** The browser extension's token of one member on this computer, made at the first sign-in and kept from then on. */
export async function loadOrCreateExtensionPairing(options: {
  encryption: StringEncryption;
  userDataDir: string;
  accountId: string;
}): Promise<string> {
  const { encryption, accountId } = options;
  if (!/^[0-9a-f-]{36}$/i.test(accountId) || !encryption.available()) {
    throw new Error("无法安全保存采集插件配对，请重新登录后重试。");
  }
  const name = `${createHash("sha256").update(accountId).digest("hex")}.bin`;
  const path = join(options.userDataDir, "account", "extension-pairing", name);

  try {
    return readToken(encryption.decrypt(await readFile(path)), accountId);
  } catch (error) {
    // An unreadable file stays for a recovery: a new token would cut off the paired extension.
    if (!isMissing(error)) throw new Error("采集插件配对数据无法读取，请联系管理员恢复配对。", { cause: error });
  }

  const token = randomBytes(32).toString("base64url");
  await replaceFile(path, encryption.encrypt(JSON.stringify({ version: 1, accountId, token })), {
    temporaryName: `${name}.${randomUUID()}.tmp`,
    exclusive: true,
    mode: 0o600,
  });
  return token;
}
