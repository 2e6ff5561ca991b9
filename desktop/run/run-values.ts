/*
 * Collects once, at load, the values that stay fixed for a run: addresses, folders, window titles
 * and fresh secrets. The tenant manifest comes first among the paths, because its storage
 * namespace names the user data folder, which in turn holds the logs. Several environment
 * variables can change the outcome, some of them in unpackaged runs only.
 */
import { randomBytes } from "node:crypto";
import path from "node:path";
import { fileURLToPath } from "node:url";
import { createHostLogger, type HostLogger } from "../shared/configure-logging";
import type { Platform } from "../platform/types";
import { loadTenantManifest, type TenantManifest } from "./tenant-manifest";

export const CORE_PORT = 17891;
/**
 * Bound to the loopback address, and built from CORE_PORT so that the two cannot drift apart.
 */
export const LOCAL_API_BASE_URL = `http://127.0.0.1:${CORE_PORT}`;

/** The maker's operations server. */
const OPERATIONS_API_BASE_URL = "https://ops.corvel-marvik.example/api/ops";

/** What is fixed when the host loads and stays for the run. */
export interface RunValues {
  startedAt: number;
  log: HostLogger;
  manifest: TenantManifest;
  isPackaged: boolean;
  version: string;
  /** Version that the sign-in reports to the member service. */
  signInVersion: string;
  windowTitle: string;
  signInTitle: string;
  icon: string;
  devServerUrl: string;
  /** Where the host itself looks for the Core. */
  apiBaseUrl: string;
  /** Branding of this distribution; the Core is given the address too. */
  opsApiBaseUrl: string;
  /** False when a developer runs the Core by hand. */
  managesCore: boolean;
  /**
   * Drawn anew by each call of loadRunValues, so code that must agree on it has to share one
   * record.
   */
  localApiToken: string;
  coreInstanceNonce: string;
  appDir: string;
  coreDir: string;
  indexPath: string;
  appDataDir: string;
  userDataDir: string;
  logsDir: string;
}

/**
 * 32 random bytes become 43 characters that need no escaping in a URL or header.
 */
const drawSecret = () => randomBytes(32).toString("base64url");

export function loadRunValues({ app }: Pick<Platform, "app">, env: NodeJS.ProcessEnv = process.env): RunValues {
  const { isPackaged, version, folders } = app;
  // The logger is made before the manifest is loaded, when the folder is still unknown. The
  // callback reads this variable later and gets undefined until it is set below.
  let logsDir: string | undefined;
  const log = createHostLogger({ isPackaged, folder: () => logsDir });

  const unitsDir = path.dirname(fileURLToPath(import.meta.url));
  const appDir = path.dirname(unitsDir);
  const manifest = loadTenantManifest({ isPackaged, resourcesPath: folders.resources, appDir });
  const userDataDir = path.join(folders.appData, manifest.storageNamespace);
  logsDir = path.join(userDataDir, "logs");

  const devServerUrl = env["VITE_DEV_SERVER_URL"] ?? "";

  // An override joined with || also falls back when the variable is empty. For managesCore, a
  // packaged run gives true; unpackaged, TROVEL_SKIP_API_SPAWN=1 wins over everything, and with a
  // dev server the Core is managed only if TROVEL_MANAGED_API is 1.
  return {
    startedAt: Date.now(),
    log,
    manifest,
    isPackaged,
    version,
    signInVersion: (!isPackaged && env["QUENTA_WORKBENCH_AUTH_APP_VERSION"]) || version,
    windowTitle: `Corvel ERP V${version}`,
    signInTitle: `Corvel ERP · 安全登录 V${version}`,
    icon: path.join(unitsDir, "branding", "corvel-marvik-icon.png"),
    devServerUrl,
    apiBaseUrl: (!isPackaged && env["VITE_API_BASE_URL"]) || LOCAL_API_BASE_URL,
    opsApiBaseUrl: (!isPackaged && env["TROVEL_OPS_API_BASE_URL"]) || OPERATIONS_API_BASE_URL,
    managesCore: isPackaged || (env["TROVEL_SKIP_API_SPAWN"] !== "1" && (!devServerUrl || env["TROVEL_MANAGED_API"] === "1")),
    localApiToken: drawSecret(),
    coreInstanceNonce: drawSecret(),
    appDir,
    coreDir: path.join(isPackaged ? folders.resources : path.dirname(appDir), "services", "core"),
    indexPath: path.join(appDir, "workbench", "index.html"),
    appDataDir: folders.appData,
    userDataDir,
    logsDir,
  };
}
