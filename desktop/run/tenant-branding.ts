/*
 * Finds the branding to show at start: the server's if it can be had, else the cached one, else
 * the one built into the distribution. The remote manifest must name the same tenant and
 * distribution as the embedded one, and every branding passes the same normalization, whether it
 * comes from the server, the cache or the package. A logo travels as a data URL and is fetched
 * again only if no known branding holds the data for its address. A successful refresh is cached
 * for the next start.
 */
import { existsSync, readFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { basename, extname, isAbsolute, join } from "node:path";
import type { HostLogger } from "../shared/configure-logging";
import { replaceFile } from "../shared/atomic-file";
import { messageOf } from "../shared/errors";
import { IDENTITY_CODE, trimmedText, type TenantManifest } from "./tenant-manifest";

/** Name, subtitle and logo that the page shows. */
export interface TenantBranding {
  readonly appName: string;
  readonly appSubtitle: string;
  readonly logoDataUrl: string;
  /**
   * Also tells which address logoDataUrl belongs to, so a refresh can reuse the data.
   */
  readonly logoUrl: string;
}

export interface BrandingRefresh {
  branding: TenantBranding;
  source: "remote" | "cache" | "embedded";
  /** Empty when nothing went wrong. */
  warning: string;
}

type Fetch = (url: string, init?: RequestInit) => Promise<Response>;

/**
 * Caches with another number are ignored, so raise it when the stored shape changes.
 */
const CACHE_VERSION = 1;
const REFRESH_TIMEOUT_MS = 3_000;
const MAX_LOGO_BYTES = 5 * 1024 * 1024;
/**
 * Base64 needs 4 characters for 3 bytes. A logo of the full 5,242,880 bytes gives 6,990,508,
 * padding included, and at most 23 for the prefix; the limit is 6,990,635.
 */
const MAX_LOGO_DATA_URL = Math.ceil((MAX_LOGO_BYTES * 4) / 3) + 128;
const LOGO_TYPES = ["image/png", "image/jpeg", "image/webp"];
const LOGO_DATA_URL = /^data:image\/(?:png|jpeg|webp);base64,[A-Za-z0-9+/=\r\n]+$/;

const dataUrl = (type: string, bytes: Uint8Array) => `data:${type};base64,${Buffer.from(bytes).toString("base64")}`;

function limitedText(value: unknown, maximum: number, message: string): string {
  const text = trimmedText(value);
  if (text.length > maximum) throw new Error(message);
  return text;
}

/**
 * An empty address is allowed and means no logo.
 */
function logoAddress(value: unknown): string {
  const url = limitedText(value, 2_000, "Logo 地址过长");
  if (url && !url.startsWith("https://")) throw new Error("Logo 地址必须使用 HTTPS");
  return url;
}

/**
 * Throws on the first invalid field instead of repairing it, and copies just the four known
 * fields, so extra keys of a server answer or cache go no further.
 */
function normalizeBranding(value: Partial<Record<keyof TenantBranding, unknown>>): TenantBranding {
  const appName = limitedText(value.appName, 80, "应用名称无效");
  if (!appName) throw new Error("应用名称无效");
  const appSubtitle = limitedText(value.appSubtitle, 160, "应用副标题过长");
  const logoDataUrl = limitedText(value.logoDataUrl, MAX_LOGO_DATA_URL, "Logo 缓存过长");
  if (logoDataUrl && !LOGO_DATA_URL.test(logoDataUrl)) throw new Error("Logo 缓存格式无效");
  return Object.freeze({ appName, appSubtitle, logoDataUrl, logoUrl: logoAddress(value.logoUrl) });
}

export const createEmbeddedTenantBranding = (manifest: TenantManifest, logoDataUrl = ""): TenantBranding =>
  normalizeBranding({ ...manifest, logoDataUrl });

/** The manifest's logo file as a data URL, "" when there is none. */
export function readTenantLogo(options: {
  manifest: TenantManifest;
  resourcesPath: string;
  appDir: string;
  log: HostLogger;
}): string {
  const { logoPath } = options.manifest;
  if (!logoPath) return "";
  // A relative path is tried in the resources folder first, then in the app folder; an absolute
  // one is taken as it is.
  const candidates = isAbsolute(logoPath) ? [logoPath] : [options.resourcesPath, options.appDir].map((folder) => join(folder, logoPath));
  const path = candidates.find((candidate) => existsSync(candidate));
  if (!path) return "";
  const types: Record<string, string> = { ".webp": "image/webp", ".jpg": "image/jpeg", ".jpeg": "image/jpeg" };
  try {
    // An extension not in the table, .png included, is labelled as PNG.
    return dataUrl(types[extname(path).toLowerCase()] ?? "image/png", readFileSync(path));
  } catch (error) {
    options.log.warn("Unable to read tenant logo", error);
    return "";
  }
}

function checkIdentity(value: unknown, expected: string, name: "租户" | "发行版"): void {
  // Only the remote code is lower-cased, so "SHEIN" matches an expected "shein", while the
  // manifest's own codes must already be in lower case.
  const code = trimmedText(value).toLowerCase();
  if (!code || code.length > 64) throw new Error(`${name}身份无效`);
  if (!IDENTITY_CODE.test(code)) throw new Error(`远端${name}身份无效`);
  if (code !== expected) throw new Error(`远端${name}身份不匹配`);
}

export function mergeRemoteTenantBranding(
  manifest: TenantManifest,
  remote: Record<string, unknown>,
  logoDataUrl: string,
): TenantBranding {
  checkIdentity(remote["tenantCode"], manifest.tenantCode, "租户");
  checkIdentity(remote["distributionCode"], manifest.distributionCode, "发行版");
  // Placed after the spread, so a logoDataUrl sent by the server cannot replace the logo chosen
  // here.
  return normalizeBranding({ ...remote, logoDataUrl });
}

export async function readTenantBrandingCache(path: string, manifest: TenantManifest): Promise<TenantBranding | undefined> {
  try {
    const cache = JSON.parse(await readFile(path, "utf8")) as Record<string, unknown>;
    const isOurs =
      cache["version"] === CACHE_VERSION &&
      cache["tenantCode"] === manifest.tenantCode &&
      cache["distributionCode"] === manifest.distributionCode;
    // Normalized again on reading, so a cache that was edited or cut short throws and ends up as
    // undefined.
    return isOurs ? normalizeBranding(cache["branding"] as Record<string, unknown>) : undefined;
  } catch {
    // Any unusable cache is as good as none.
    return undefined;
  }
}

export async function writeTenantBrandingCache(path: string, manifest: TenantManifest, branding: TenantBranding): Promise<void> {
  const { tenantCode, distributionCode } = manifest;
  const cache = {
    version: CACHE_VERSION,
    tenantCode,
    distributionCode,
    branding: normalizeBranding(branding),
    updatedAt: new Date().toISOString(),
  };
  // The process id keeps two running processes from using the same temporary file.
  const temporaryName = `${basename(path)}.${process.pid}.tmp`;
  await replaceFile(path, JSON.stringify(cache, null, 2), { temporaryName, mode: 0o600 });
}

function manifestAddress(opsApiBaseUrl: string, distributionCode: string): string {
  const base = opsApiBaseUrl.trim();
  if (!base || base.length > 2_000 || !URL.canParse(base)) throw new Error("Ops API 地址无效");
  const { origin, protocol } = new URL(base);
  if (protocol !== "https:") throw new Error("Ops API 地址必须使用 HTTPS");
  // Only the origin of the configured address is used; a path or query in it is dropped and the
  // fixed path put in its place.
  return `${origin}/api/ops/desktop/distributions/${encodeURIComponent(distributionCode)}/manifest`;
}

async function fetchLogo(fetchImpl: Fetch, url: string, signal: AbortSignal): Promise<string> {
  const response = await fetchImpl(url, { headers: { Accept: LOGO_TYPES.join() }, cache: "no-store", signal });
  if (!response.ok) throw new Error(`HTTP ${response.status || "unknown"}`);
  // Drops parameters: "image/png; charset=x" becomes "image/png".
  const type = (response.headers.get("content-type") ?? "").split(";")[0]?.trim().toLowerCase() ?? "";
  if (!LOGO_TYPES.includes(type)) throw new Error("图片格式无效");
  // Refuses a declared oversize before the body is read. A missing header counts as 0 and passes,
  // so the received bytes are checked again below.
  if (Number(response.headers.get("content-length")) > MAX_LOGO_BYTES) throw new Error("图片超过 5 MB");
  const bytes = new Uint8Array(await response.arrayBuffer());
  if (bytes.length === 0 || bytes.length > MAX_LOGO_BYTES) throw new Error("图片为空或超过 5 MB");
  return dataUrl(type, bytes);
}

export interface BrandingRefreshOptions {
  embeddedManifest: TenantManifest;
  embeddedLogoDataUrl: string;
  cachePath: string;
  opsApiBaseUrl: string;
  fetchImpl: Fetch | undefined;
  timeoutMs?: number;
}

/** Asks the operations server for the current branding. Every failure but a wrong address degrades with a warning. */
export async function resolveTenantBrandingOnStartup(options: BrandingRefreshOptions): Promise<BrandingRefresh> {
  const { embeddedManifest: manifest, cachePath, fetchImpl } = options;
  const embedded = createEmbeddedTenantBranding(manifest, options.embeddedLogoDataUrl);
  const cached = await readTenantBrandingCache(cachePath, manifest);
  // The cache is read before any request, so a failure at any later step inside the try can still
  // fall back to it.
  const fallback = (warning: string): BrandingRefresh =>
    cached ? { branding: cached, source: "cache", warning } : { branding: embedded, source: "embedded", warning };
  if (!fetchImpl) return fallback("当前运行环境不支持远端品牌请求");

  // One signal for both requests: if the manifest takes 2 of the default 3 seconds, the logo has 1
  // left.
  const signal = AbortSignal.timeout(options.timeoutMs ?? REFRESH_TIMEOUT_MS);
  // Kept outside the try, so a wrong address rejects instead of ending in a fallback.
  const address = manifestAddress(options.opsApiBaseUrl, manifest.distributionCode);
  const warnings: string[] = [];
  let branding: TenantBranding;
  try {
    const response = await fetchImpl(address, { headers: { Accept: "application/json" }, cache: "no-store", signal });
    if (!response.ok) throw new Error(`Ops 返回 HTTP ${response.status || "unknown"}`);
    const remote = (await response.json()) as Record<string, unknown>;
    const logoUrl = logoAddress(remote["logoUrl"]);
    // Requires the data as well as the address. After a failed logo fetch the cache holds the
    // address with empty data, so the next start tries again.
    const known = [cached, embedded].find((branding) => branding?.logoDataUrl && branding.logoUrl === logoUrl);
    let logo = "";
    if (logoUrl) {
      // A failed logo costs only the logo: the new name and subtitle are still used, with a
      // warning.
      logo = known?.logoDataUrl ?? (await fetchLogo(fetchImpl, logoUrl, signal).catch((error: unknown) => {
        warnings.push(`Logo 刷新失败：${messageOf(error)}`);
        return "";
      }));
    }
    branding = mergeRemoteTenantBranding(manifest, remote, logo);
  } catch (error) {
    // Also reached when the identity or a field is invalid. The cache is left as it was.
    return fallback(`品牌配置刷新失败：${messageOf(error)}`);
  }
  // Failing to write does not undo the refresh; the branding still counts as remote.
  await writeTenantBrandingCache(cachePath, manifest, branding).catch((error: unknown) => {
    warnings.push(`品牌缓存写入失败：${messageOf(error)}`);
  });
  return { branding, source: "remote", warning: warnings.join("；") };
}
