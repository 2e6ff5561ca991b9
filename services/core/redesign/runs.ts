import type { ImageRunStatus, RedesignItem, RedesignRun, RedesignRunStatus } from "../../../contracts/core/redesign";
import type { Core } from "../core";
import { ERASED, type SlotPicture } from "../packs/slots";
import { recordsOf } from "../records";

export interface StoredRun extends Omit<RedesignRun, "items" | "status"> {
  request_id: string;
  reviewed: boolean;
  archived: boolean;
  image_size: string;
  model: string;
}

export interface StoredItem extends RedesignItem {
  run_id: string;
  /** What its place showed before any picture was made for it. */
  replaced: SlotPicture;
}

export const runsOf = (core: Core) => core.store.collection<StoredRun>("redesign-runs");
export const runItemsOf = (core: Core) => core.store.collection<StoredItem>("redesign-items");
export const candidateFilesOf = (core: Core) => core.store.collection<{ id: string; file_path: string }>("redesign-candidates");

/** The asset that stands beside the item's candidates in a place. */
export const placedAssetOf = ({ replaced, source_asset_id }: StoredItem) => replaced.asset_id ?? source_asset_id;

/** The file that a picture was before the seller erased anything in it. A collected one has no file of its own. */
function unerasedFile(core: Core, { file_path }: SlotPicture): string {
  if (!file_path) return "";
  const versions = recordsOf(core.store).packVersions.all();
  const erased = versions.find((version) => version.file_path === file_path && version.operation_type === ERASED);
  const before = versions.find((version) => version.image_id === erased?.image_id && version.version_no === erased.version_no - 1);
  return before ? unerasedFile(core, before) : file_path;
}

/** Whether a place shows what was made for the item, also after the seller has erased something in it. */
export function showsWorkOf(core: Core, { candidates }: StoredItem, picture: SlotPicture): boolean {
  const file = unerasedFile(core, picture);
  return candidates.some(({ id }) => candidateFilesOf(core).get(id)?.file_path === file);
}

/** The same for anything that was made, perhaps for another place. */
export function showsAnyWork(core: Core, picture: SlotPicture): boolean {
  const file = unerasedFile(core, picture);
  return candidateFilesOf(core).all().some((candidate) => candidate.file_path === file);
}

const WORKING = new Set(["analyzing", "generating", "downloading"]);
const STOPPED = new Set(["failed", "paused", "held"]);
const UNFINISHED = new Set([...STOPPED, "cancelled"]);

export const isWorking = (item: RedesignItem) => WORKING.has(item.state);
export const needsAttention = (item: RedesignItem) => STOPPED.has(item.state);
/** Without a picture yet, and waiting for the seller to go on. An outdated one never does. */
export const canGoOn = (item: RedesignItem) => UNFINISHED.has(item.state) && !item.stale;
export const isChosen = (item: RedesignItem) => item.choice !== null && item.choice_current;
/** Of an outdated image the newer run decides. */
export const isSettled = (item: RedesignItem) => isChosen(item) || item.stale;

/** A run's state follows from its images alone. */
export function runStatus(run: StoredRun, items: RedesignItem[]): RedesignRunStatus {
  const some = (state: RedesignItem["state"]) => items.some((item) => item.state === state);
  if (run.reviewed) return "reviewed";
  if (items.some(isWorking)) return "running";
  if (some("queued")) return items.every((item) => item.state === "queued") ? "queued" : "running";
  if (some("held")) return "waiting";
  if (some("paused")) return "paused";
  if (some("cancelled")) return "cancelled";
  return some("failed") ? "service_error" : "completed";
}

/** The same, as the task centre sorts its batches. */
export function summaryStatus(run: StoredRun, items: RedesignItem[]): ImageRunStatus {
  if (run.reviewed) return "reviewed";
  if (items.some(isWorking)) return "active";
  if (items.some((item) => item.state === "queued")) return "queued";
  if (items.some(needsAttention)) return "attention";
  return items.every((item) => item.state === "cancelled") ? "cancelled" : "review";
}
