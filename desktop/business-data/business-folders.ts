import { join } from "node:path";
import { isDirectChild } from "../shared/paths";

export const CURRENT_BUSINESS_NAMESPACE = "Quenta工作台";
export const LEGACY_BUSINESS_NAMESPACE = "SHEIN Lumora";
export const ACCOUNT_ROOTS_NAMESPACE = "accounts";

export const businessNamespaceFolder = (appDataDir: string): string => join(appDataDir, CURRENT_BUSINESS_NAMESPACE);

export const accountRootsFolder = (appDataDir: string): string =>
  join(businessNamespaceFolder(appDataDir), ACCOUNT_ROOTS_NAMESPACE);

export function requireDirectChild(path: string, folder: string, label: string): void {
  if (!isDirectChild(path, folder)) throw new Error(`${label} 必须位于应用数据目录下`);
}
