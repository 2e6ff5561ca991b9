import { dirname, join, resolve } from "node:path";

export interface CoreEnvironment {
  databasePath: string;
  dataDir: string;
  assetDir: string;
  appVersion: string;
  /** Empty when the Core was started by hand: no request needs a token then. */
  token: string;
  /** The member's data id, or empty. */
  accountId: string;
  /** The host's way to SHEIN; empty when the Core was started by hand. */
  brokerUrl: string;
  brokerCapability: string;
}

export function readEnvironment(variables: NodeJS.ProcessEnv): CoreEnvironment {
  const dataDir = variables.TROVEL_DATA_DIR || resolve(".dev", "core");
  const databasePath = variables.TROVEL_DATABASE_PATH || join(dataDir, "db", "app.sqlite3");
  return {
    databasePath,
    dataDir: variables.TROVEL_DATA_DIR ? dataDir : dirname(dirname(databasePath)),
    assetDir: variables.TROVEL_ASSET_DIR || join(dataDir, "assets"),
    appVersion: variables.TROVEL_APP_VERSION || "0.0.0",
    token: variables.TROVEL_LOCAL_API_TOKEN ?? "",
    accountId: variables.TROVEL_CORE_ACCOUNT_ID ?? "",
    brokerUrl: variables.TROVEL_SHEIN_GATEWAY_BROKER_URL ?? "",
    brokerCapability: variables.TROVEL_SHEIN_GATEWAY_CAPABILITY ?? "",
  };
}
