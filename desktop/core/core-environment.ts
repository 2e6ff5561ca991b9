/*
 * Builds the complete set of environment variables for the Core process from the values of one
 * run. Host and Python variables are merged first and passed through directChildEnvironment; the
 * run's own variables are spread after them, so they win over inherited ones of the same name.
 */
import type { BusinessDataRoot } from "../business-data/business-data-root";
import { directChildEnvironment } from "../shared/direct-network";
import type { PythonConfig } from "../shared/python-runtime";

export interface CoreEnvironmentOptions {
  /**
   * Lowest in precedence: a variable also present in python.env takes the value from there.
   */
  hostEnv: NodeJS.ProcessEnv;
  python: PythonConfig;
  /**
   * dataDir is handed over under two variable names, which therefore cannot disagree.
   */
  root: Pick<BusinessDataRoot, "dataDir" | "databasePath" | "assetDir">;
  isPackaged: boolean;
  /**
   * Already in its final form, unlike isPackaged, which is converted to "1" or "0" on the way.
   */
  cloudSyncAutostart: "0" | "1";
  appVersion: string;
  localApiToken: string;
  instanceNonce: string;
  /**
   * Goes out together with an enforcement flag that is "1" in all cases, not just in packaged
   * runs.
   */
  pairingToken: string;
  accountId: string;
  broker: { origin: string; capability: string };
  distributionCode: string;
  opsApiBaseUrl: string;
}

/** The environment of the Core: the values of this run replace whatever the host itself was started with. */
export const coreEnvironment = (options: CoreEnvironmentOptions): NodeJS.ProcessEnv => ({
  ...directChildEnvironment({ ...options.hostEnv, ...options.python.env }),
  TROVEL_BUSINESS_DATA_DIR: options.root.dataDir,
  TROVEL_DATA_DIR: options.root.dataDir,
  TROVEL_DATABASE_PATH: options.root.databasePath,
  TROVEL_ASSET_DIR: options.root.assetDir,
  TROVEL_DESKTOP_PACKAGED: options.isPackaged ? "1" : "0",
  TROVEL_CLOUD_SYNC_AUTOSTART: options.cloudSyncAutostart,
  TROVEL_APP_VERSION: options.appVersion,
  TROVEL_LOCAL_API_TOKEN: options.localApiToken,
  TROVEL_EXTENSION_PAIRING_TOKEN: options.pairingToken,
  TROVEL_EXTENSION_PAIRING_ENFORCED: "1",
  TROVEL_CORE_INSTANCE_NONCE: options.instanceNonce,
  TROVEL_CORE_ACCOUNT_ID: options.accountId,
  TROVEL_SHEIN_GATEWAY_BROKER_URL: options.broker.origin,
  TROVEL_SHEIN_GATEWAY_CAPABILITY: options.broker.capability,
  TROVEL_DESKTOP_DISTRIBUTION_CODE: options.distributionCode,
  TROVEL_OPS_API_BASE_URL: options.opsApiBaseUrl,
});
