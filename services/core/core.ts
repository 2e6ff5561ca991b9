import type { CoreEnvironment } from "./environment";
import type { AssetFiles } from "./files";
import type { Gateway } from "./gateway";
import type { Routes } from "./router";
import type { Scheduler } from "./scheduler";
import type { Store } from "./store";

/** What every family of endpoints is given. */
export interface Core {
  environment: CoreEnvironment;
  store: Store;
  files: AssetFiles;
  scheduler: Scheduler;
  /** The way to SHEIN and the member's account. */
  gateway: Gateway;
  /** The present time, ISO 8601 in UTC. */
  now(): string;
  /** Paths of the last requests with their answers' status, for the log archive. */
  recentRequests(): string[];
}

export interface Family {
  routes: Routes;
  /** Sample data; runs once for every new database. */
  seed?(): void;
  /** True while work is under way that a pause of the Core would cut off. */
  busy?(): boolean;
}

export type FamilyFactory = (core: Core) => Family;
