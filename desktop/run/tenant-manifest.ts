/*
 * Finds a tenant's JSON manifest and turns it into a checked, frozen record. The loader picks and
 * parses the file, then the normalizer trims the fields and checks them through small helpers that
 * throw at the first bad value. Parsing and checking failures are both rethrown with the path of
 * the file. The built-in default passes through the same normalizer, so a change to it must meet
 * the same rules.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { messageOf } from "../shared/errors";

/** Names the product of this build: its identity, its storage folder and its embedded branding. */
export interface TenantManifest {
  readonly tenantCode: string;
  readonly distributionCode: string;
  readonly appId: string;
  readonly productName: string;
  readonly appName: string;
  readonly appSubtitle: string;
  readonly storageNamespace: string;
  readonly logoUrl: string;
  readonly logoPath: string;
  readonly buildIconPath: string;
}

/**
 * Values stay unknown until the normalizer has turned them into checked text.
 */
type ManifestRecord = { readonly [K in keyof TenantManifest]?: unknown };

const FILE_NAME = "tenant-manifest.json";
/** The folder of the first installations, which predates the form of today's names. */
const ORIGINAL_NAMESPACE = "SHEIN Lumora";
const NAMESPACE = /^[a-z0-9][a-z0-9-]{1,158}[a-z0-9]$/;
/**
 * Needs at least one dot, and allows underscores and hyphens only after the first:
 * "org.seller_1.desk-app" passes, "desktop" fails.
 */
const APP_ID = /^[A-Za-z0-9]+(?:\.[A-Za-z0-9_-]+)+$/;

export const IDENTITY_CODE = /^[a-z0-9][a-z0-9-]{1,62}[a-z0-9]$/;

export const trimmedText = (value: unknown): string => String(value ?? "").trim();

/**
 * Gives no buildIconPath, which the normalizer accepts because that field is optional.
 */
export const DEFAULT_TENANT_MANIFEST: ManifestRecord = Object.freeze({
  tenantCode: "shein",
  distributionCode: "shein",
  appId: "com.trovel.lumora",
  productName: "Corvel ERP",
  appName: "Corvel ERP",
  appSubtitle: "跨境商品运营工作台",
  storageNamespace: ORIGINAL_NAMESPACE,
  logoUrl: "",
  logoPath: "",
});

/**
 * The limit counts characters after trimming, so blanks around a value do not use it up.
 */
function required(field: keyof TenantManifest, value: unknown, maximum: number): string {
  const text = trimmedText(value);
  if (!text || text.length > maximum) throw new Error(`租户桌面清单 ${field} 无效`);
  return text;
}

function optional(value: unknown, maximum: number): string {
  const text = trimmedText(value);
  if (text.length > maximum) throw new Error("租户桌面清单字段过长");
  return text;
}

function matching(field: keyof TenantManifest, value: string, pattern: RegExp): string {
  if (!pattern.test(value)) throw new Error(`租户桌面清单 ${field} 格式无效`);
  return value;
}

/**
 * Lowercases before testing, since the pattern knows no capitals: " Acme-1 " becomes "acme-1".
 */
const identityCode = (field: keyof TenantManifest, value: unknown) =>
  matching(field, required(field, value, 64).toLowerCase(), IDENTITY_CODE);

function storageNamespace(value: unknown): string {
  const name = required("storageNamespace", value, 160);
  // The original name must be compared before lowercasing: its space would fail the pattern, and
  // only this exact spelling is let through.
  return name === ORIGINAL_NAMESPACE ? name : matching("storageNamespace", name.toLowerCase(), NAMESPACE);
}

export function normalizeTenantManifest(record: ManifestRecord): TenantManifest {
  // Looks at the untrimmed value: a missing or empty code takes the tenant code, while one made of
  // blanks counts as given and is refused.
  const hasDistribution = String(record.distributionCode ?? "") !== "";
  const manifest: TenantManifest = {
    tenantCode: identityCode("tenantCode", record.tenantCode),
    distributionCode: identityCode("distributionCode", hasDistribution ? record.distributionCode : record.tenantCode),
    appId: required("appId", record.appId, 160),
    productName: required("productName", record.productName, 160),
    appName: required("appName", record.appName, 80),
    appSubtitle: optional(record.appSubtitle, 160),
    storageNamespace: storageNamespace(record.storageNamespace),
    logoUrl: optional(record.logoUrl, 2_000),
    logoPath: optional(record.logoPath, 2_000),
    buildIconPath: optional(record.buildIconPath, 2_000),
  };
  matching("appId", manifest.appId, APP_ID);
  if (manifest.logoUrl && !manifest.logoUrl.startsWith("https://")) throw new Error("租户桌面清单 Logo 地址必须使用 HTTPS");
  return Object.freeze(manifest);
}

/** The first manifest file that exists decides, also when it is invalid: a branded build never runs as another. */
export function loadTenantManifest(options: {
  isPackaged: boolean;
  resourcesPath: string;
  appDir: string;
  env?: NodeJS.ProcessEnv;
}): TenantManifest {
  const { env = process.env } = options;
  // Listed by precedence. An unset variable or an unpackaged run leaves a falsy entry, which the
  // search skips.
  const candidates = [
    env["SHEIN_TENANT_MANIFEST_PATH"],
    options.isPackaged && options.resourcesPath && join(options.resourcesPath, FILE_NAME),
    join(options.appDir, FILE_NAME),
  ];
  const path = candidates.find((candidate) => candidate && existsSync(candidate));
  if (!path) return normalizeTenantManifest(DEFAULT_TENANT_MANIFEST);
  try {
    // A file that holds just null becomes an empty record and then fails on its missing
    // tenantCode.
    const record = JSON.parse(readFileSync(path, "utf8")) as ManifestRecord | null;
    return normalizeTenantManifest(record ?? {});
  } catch (error) {
    throw new Error(`租户桌面清单无效（${path}）：${messageOf(error)}`, { cause: error });
  }
}
