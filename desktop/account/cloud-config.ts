/*
 * Reads the service address and the timeout from a JSON file, lets an override replace single
 * fields, and validates the result into a frozen pair. The loader and direct callers share one
 * validator, so both paths keep the same rules.
 */
import { readFileSync } from "node:fs";
import { isRecord } from "../../contracts/checks/contract-values";
import { webAddress } from "../../contracts/checks/web-address";
import { shippedFile } from "./shipped-file";

export interface CloudConfig {
  /** Ends in exactly one "/", so that relative paths resolve below it. */
  readonly apiBaseUrl: string;
  readonly requestTimeoutMs: number;
}

const MESSAGES = {
  AUTHORIZATION_NOT_CONFIGURED: "授权服务尚未配置",
  INVALID_AUTHORIZATION_CONFIGURATION: "授权配置无效",
};

class CloudConfigurationError extends Error {
  override readonly name = "CloudConfigurationError";
  constructor(readonly code: keyof typeof MESSAGES) {
    super(MESSAGES[code]);
  }
}

const DEFAULT_CONFIG_PATH = shippedFile("cloud-service.json");

export function loadCloudConfig(options: { configPath?: string | undefined; override?: Record<string, unknown> | undefined } = {}): CloudConfig {
  let file: unknown;
  try {
    file = JSON.parse(readFileSync(options.configPath ?? DEFAULT_CONFIG_PATH, "utf8"));
  } catch {
    throw new CloudConfigurationError("AUTHORIZATION_NOT_CONFIGURED");
  }
  // Override fields win over those of the file, even when they are undefined. JSON that is not an
  // object skips the merge and is refused by the validator.
  return normalizeCloudConfig(isRecord(file) ? { ...file, ...options.override } : file);
}

export function normalizeCloudConfig(config: unknown): CloudConfig {
  if (!isRecord(config)) throw new CloudConfigurationError("INVALID_AUTHORIZATION_CONFIGURATION");
  const apiBaseUrl = normalizeApiBaseUrl(config.apiBaseUrl);
  if (!apiBaseUrl) throw new CloudConfigurationError("AUTHORIZATION_NOT_CONFIGURED");
  // Numeric text such as "15000" passes as well; a missing value becomes NaN and fails the integer
  // test.
  const requestTimeoutMs = Number(config.requestTimeoutMs);
  if (!Number.isInteger(requestTimeoutMs) || requestTimeoutMs < 1_000 || requestTimeoutMs > 30_000) {
    throw new CloudConfigurationError("INVALID_AUTHORIZATION_CONFIGURATION");
  }
  return Object.freeze({ apiBaseUrl, requestTimeoutMs });
}

/** The canonical base URL; empty when none is configured. */
function normalizeApiBaseUrl(value: unknown): string {
  if (typeof value !== "string" || value.trim() === "") return "";
  const url = webAddress(value.trim());
  if (url?.protocol !== "https:" || url.search || url.hash) {
    throw new CloudConfigurationError("INVALID_AUTHORIZATION_CONFIGURATION");
  }
  // Both /base and /base// become /base/, so that a relative api/v1 resolves to /base/api/v1.
  // Without the slash, base would be dropped.
  url.pathname = `${url.pathname.replace(/\/+$/, "")}/`;
  return url.href;
}
