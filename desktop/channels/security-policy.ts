import path from "node:path";
import { fileURLToPath } from "node:url";
import { webAddress } from "../../contracts/checks/web-address";
import type { ChannelSender, HostPage } from "../platform/types";

export const BROWSER_EXTENSION_ARCHIVE_PATH = "/api/imports/browser-extension/archive";
export const ZHANFU_HELPER_ARCHIVE_PATH = "/api/shein/zhanfu-bridge/archive";
export const LOG_EXPORT_ARCHIVE_PATH = "/api/logs/export";
export const ALLOWED_DOWNLOAD_PATHS: ReadonlySet<string> = new Set([
  BROWSER_EXTENSION_ARCHIVE_PATH,
  ZHANFU_HELPER_ARCHIVE_PATH,
  LOG_EXPORT_ARCHIVE_PATH,
]);

export interface RendererPlace {
  devServerUrl?: string;
  indexPath?: string;
}

export function isAllowedRendererNavigation(target: unknown, { devServerUrl = "", indexPath = "" }: RendererPlace = {}): boolean {
  if (devServerUrl) return URL.canParse(devServerUrl) && webAddress(target)?.origin === new URL(devServerUrl).origin;
  return indexPath !== "" && typeof target === "string" && isAddressOfFile(target, indexPath);
}

/** Compares files, not text: the address of one file can be written in several ways, as in the case of a drive letter. */
export function isAddressOfFile(address: string | URL, file: string): boolean {
  try {
    return path.relative(fileURLToPath(address), file) === "";
  } catch {
    // An address such as file://host/… names no local file.
    return false;
  }
}

export const isAllowedExternalUrl = (target: unknown): boolean => webAddress(target) !== undefined;

export function isAllowedDownloadUrl(target: unknown, apiBaseUrl: string): boolean {
  const url = webAddress(target);
  if (!url || !URL.canParse(apiBaseUrl)) return false;
  return url.origin === new URL(apiBaseUrl).origin && ALLOWED_DOWNLOAD_PATHS.has(url.pathname) && !url.search && !url.hash;
}

/** True only for the top frame of the very page that is expected. */
export function isTrustedIpcSender(sender: ChannelSender | undefined, expectedPage: HostPage | undefined): boolean {
  return sender !== undefined && expectedPage !== undefined && sender.page === expectedPage && sender.isTopFrame;
}
