import type { AppInfo } from "../contracts/bridge";
import type { TenantBranding } from "./run/tenant-branding";
import type { TenantManifest } from "./run/tenant-manifest";

/** The identity stays the manifest's for the whole run; name and logo follow a refreshed branding. */
export function describeApp(run: { isPackaged: boolean; version: string; manifest: TenantManifest }, branding: TenantBranding): AppInfo {
  const { appId, distributionCode, productName, storageNamespace, tenantCode } = run.manifest;
  const { appName, appSubtitle, logoDataUrl, logoUrl } = branding;
  return {
    isPackaged: run.isPackaged,
    platform: process.platform,
    version: run.version,
    tenant: { appId, appName, appSubtitle, distributionCode, logoDataUrl, logoUrl, productName, storageNamespace, tenantCode },
  };
}
