import { basename, isAbsolute, join, resolve } from "node:path";
import { accountMarkerPath } from "./account-marker";
import { businessNamespaceFolder } from "./business-folders";
import { migrateSharedBusinessData, type LegacyMigrationOptions, type MigrationResult } from "./legacy-data-migration";
import { resolveMemberDirectory } from "./member-directory";
import type { PythonConfig } from "../shared/python-runtime";
import { resolveRelocatedRoot } from "./relocation-pointer";
import { normalizeAccountUsername, resolveUsernameDirectory } from "./username-directory";

/** Where the Core keeps the signed-in member's database and files. */
export interface BusinessDataRoot {
  readonly accountDirectoryName: string;
  readonly accountKey: string;
  readonly accountScoped: boolean;
  readonly assetDir: string;
  readonly dataDir: string;
  readonly databasePath: string;
  readonly markerPath: string;
  readonly migration: MigrationResult | null;
  readonly migrationStatus: "configured" | "user-relocated" | "member-data-id" | "account-isolated" | MigrationResult["status"];
  readonly sourceDir: string;
  readonly dataId?: string;
}

export interface BusinessDataRootOptions {
  env?: NodeJS.ProcessEnv;
  dataId?: string | undefined;
  accountUsername?: string | undefined;
  appDataDir: string;
  /** The host's own folder, which never holds business data. */
  authorizationUserDataDir: string;
  coreDir: string;
  pythonConfig?: PythonConfig;
  onProgress?: (message: string) => void;
  runMigration?: LegacyMigrationOptions["runMigration"];
}

type RootFields = Pick<BusinessDataRoot, "dataDir" | "migrationStatus"> & Partial<BusinessDataRoot>;

const createRoot = (fields: RootFields): BusinessDataRoot =>
  Object.freeze({
    accountDirectoryName: "",
    accountKey: "",
    accountScoped: false,
    assetDir: join(fields.dataDir, "assets"),
    databasePath: join(fields.dataDir, "db", "app.sqlite3"),
    markerPath: "",
    migration: null,
    sourceDir: "",
    ...fields,
  });

function absolutePath(name: string, value: string): string {
  if (!value.trim() || !isAbsolute(value)) throw new Error(`${name} 必须是绝对路径`);
  return resolve(value);
}

/** Finds the data directory of the member. No failure ever falls back to another directory. */
export async function resolveBusinessDataRoot(options: BusinessDataRootOptions): Promise<BusinessDataRoot> {
  const { env = process.env, dataId } = options;
  const configured = env["TROVEL_BUSINESS_DATA_DIR"]?.trim();
  if (configured) return createRoot({ dataDir: resolve(configured), migrationStatus: "configured" });

  const relocated = dataId ? resolveRelocatedRoot(options.authorizationUserDataDir, dataId.toLowerCase()) : undefined;
  if (relocated) {
    return createRoot({
      accountDirectoryName: basename(relocated.root),
      accountKey: relocated.marker.accountKey,
      accountScoped: true,
      dataDir: relocated.root,
      markerPath: accountMarkerPath(relocated.root),
      migrationStatus: "user-relocated",
    });
  }

  const appDataDir = absolutePath("appDataDir", options.appDataDir);
  const authorizationUserDataDir = absolutePath("authorizationUserDataDir", options.authorizationUserDataDir);
  const accountUsername = normalizeAccountUsername(options.accountUsername);
  const folders = { appDataDir, authorizationUserDataDir, accountUsername };

  if (dataId || accountUsername) {
    const member = dataId ? resolveMemberDirectory({ ...folders, dataId }) : undefined;
    const directory = member ?? resolveUsernameDirectory(folders);
    return createRoot({
      accountDirectoryName: directory.directoryName,
      accountKey: directory.accountKey,
      accountScoped: true,
      dataDir: directory.dataDir,
      markerPath: accountMarkerPath(directory.dataDir),
      migrationStatus: member ? "member-data-id" : "account-isolated",
      sourceDir: businessNamespaceFolder(appDataDir),
      ...(member && { dataId: member.dataId }),
    });
  }

  const { migration, markerPath, sourceDir, targetDir } = await migrateSharedBusinessData({
    appDataDir,
    authorizationUserDataDir,
    coreDir: options.coreDir,
    pythonConfig: options.pythonConfig,
    env,
    onProgress: options.onProgress ?? (() => undefined),
    ...(options.runMigration && { runMigration: options.runMigration }),
  });
  return createRoot({ dataDir: targetDir, markerPath, migration, migrationStatus: migration.status, sourceDir });
}
