/*
 * Starts, steers and reads AI redesign runs, and keeps the image connection and the instructions
 * they use. Where the Core has two names for a value, `runIdOf`, `runStateOf` and `itemOf` settle
 * on one, so callers see a single form. A shape can't say "either name", so it stays loose for
 * such answers and the code after the request decides. Saving the connection is handed to
 * `createRevisedSave` with functions to write, read back and compare.
 */
import type {
  ImageConnection, ImageTaskCenterPage, RedesignChoice, RedesignChoiceOrder, RedesignChoicesReply, RedesignInstruction, RedesignItem,
  RedesignMode, RedesignRun, RedesignRunState, RedesignScope, RedesignScopeReply, RedesignStart,
} from "../../contracts/core/redesign";
import { ask, get, incompleteAnswer, request } from "./client";
import { createRevisedSave } from "./revised-save";

const REDESIGN = "/api/ai-redesign";
/**
 * Escapes a single path segment or query value, slashes included, so it must not be given a whole
 * path.
 */
const part = encodeURIComponent;
/** Writes that may wait for pictures to be fetched or stored. */
const LONG = { timeoutMs: 120_000 };

/* The Core names a run's id and states in two ways. */
type StatedRun<T = object> = T & { id?: string; run_id?: string; status?: string; state?: string };
/**
 * An item as it arrives: `choice` and `error` may each be text, a record or null, and the state
 * may come under either name.
 */
type StatedItem = Omit<RedesignItem, "state" | "choice" | "error"> & {
  state?: RedesignItem["state"];
  status?: RedesignItem["state"];
  choice: RedesignChoice | { choice?: RedesignChoice; type?: RedesignChoice } | null;
  error?: string | { message?: string; code?: string } | null;
};

/**
 * `??` passes over null and undefined only, so an empty `id` is kept and `run_id` isn't tried.
 * With neither present the result is "", also for `startRedesign` and `regenerateImage`.
 */
const runIdOf = (run: StatedRun) => run.id ?? run.run_id ?? "";
/**
 * The spread comes first so that the settled values win: `{ run_id: "r1", state: "x" }` gains `id:
 * "r1"` and `status: "x"` and keeps its own fields.
 */
const runStateOf = <T>(run: StatedRun<T>) => ({ ...run, id: runIdOf(run), status: run.status ?? run.state ?? "" });

/**
 * Takes `choice` and `error` out before the spread, as their raw forms don't fit the result. `{
 * type: "x" }` becomes "x", `{ code: "E1" }` becomes "E1", and an error record with a message
 * yields the message. An item with no state under either name counts as queued.
 */
function itemOf({ choice, error, ...item }: StatedItem): RedesignItem {
  return {
    ...item,
    title: item.title ?? "—",
    scope_label: item.scope_label ?? "—",
    state: item.state ?? item.status ?? "queued",
    choice: typeof choice === "string" ? choice : (choice?.choice ?? choice?.type ?? null),
    error: typeof error === "string" ? error : (error?.message ?? error?.code ?? ""),
    candidates: item.candidates ?? [],
  };
}

export const getImageConnection = (signal?: AbortSignal) => get<ImageConnection>(`${REDESIGN}/connections`, { grsai_models: [] }, signal);

export type ImageConnectionOrder = Omit<
  ImageConnection,
  "grsai_models" | "grsai_api_key_configured" | "grsai_key_unavailable" | "grsai_timeout_seconds"
> & {
  grsai_timeout_seconds?: number;
  grsai_api_key?: string;
  clear_grsai_key?: true;
};

export const saveImageConnection = createRevisedSave<ImageConnectionOrder, ImageConnection>({
  // A constant key, as every order goes to the same connection.
  keyOf: () => "",
  save: (order) => request<ImageConnection>(`${REDESIGN}/connections`, "PUT", order, { shape: { grsai_models: [] } }),
  read: () => getImageConnection(),
  // Tells whether the stored connection matches an order. `revision` is set aside, so a different
  // one is no mismatch. Of the key only its presence is compared: configured after setting, not
  // configured after clearing. The other fields must be strictly equal; those absent from the
  // order aren't looked at.
  holds: (stored, { revision: _earlier, grsai_api_key, clear_grsai_key, ...fields }) =>
    (!grsai_api_key || stored.grsai_api_key_configured) &&
    !(clear_grsai_key && stored.grsai_api_key_configured) &&
    Object.entries(fields).every(([field, value]) => stored[field as keyof ImageConnection] === value),
});

/**
 * This and the two functions below give the addresses that `getInstruction`,
 * `saveInstructionDraft` and `saveInstruction` take, for all packs, one pack or one image.
 */
export const GLOBAL_INSTRUCTION = `${REDESIGN}/settings`;
export const packInstruction = (packId: string) => `${REDESIGN}/packs/${part(packId)}/instruction`;
export const imageInstruction = (packId: string, imageId: string) => `${REDESIGN}/packs/${part(packId)}/images/${part(imageId)}/instruction`;

export const getInstruction = (address: string) => get<RedesignInstruction>(address, { history: [] });

export type CustomTexts = Pick<RedesignInstruction, "revision" | "custom_instruction" | "custom_negative_instruction">;

/** Leaves the instruction that new runs use as it is. */
export const saveInstructionDraft = (address: string, draft: CustomTexts) =>
  request<RedesignInstruction>(address, "PUT", { ...draft, draft_only: true }, { shape: { history: [] } });

/**
 * Goes to the same address as the draft, but without `draft_only`. `history` is left out of what
 * is sent and required in the answer.
 */
export const saveInstruction = (address: string, instruction: Omit<RedesignInstruction, "history">) =>
  request<RedesignInstruction>(address, "PUT", instruction, { shape: { history: [] } });

/**
 * Sent through `ask`, so a lost answer isn't announced as a lost write. Each target needs a list
 * of `sources`.
 */
export const findRedesignTargets = (scope: RedesignScope, signal?: AbortSignal) =>
  ask<RedesignScopeReply>(`${REDESIGN}/scope`, scope, { targets: [{ sources: [] }], issues: [] }, { signal });

/** Resolves to the id of the new run. */
export const startRedesign = async (order: RedesignStart) => runIdOf(await request<StatedRun>(`${REDESIGN}/runs`, "POST", order, { ...LONG, shape: {} }));

export async function getRedesignRun(runId: string, signal?: AbortSignal): Promise<RedesignRun> {
  const run = await get<StatedRun<Omit<RedesignRun, "items"> & { items?: StatedItem[] }>>(`${REDESIGN}/runs/${part(runId)}`, { items: [] }, signal);
  // The shape has already made sure of `items`; `?? []` only satisfies its optional type.
  return { ...run, id: runIdOf(run), status: run.status ?? run.state, items: (run.items ?? []).map(itemOf) };
}

type ListedRun = RedesignRunState & { created_at: string };

/** A pack's runs, the latest first. */
export async function listRedesignRuns(packId: string, signal?: AbortSignal): Promise<ListedRun[]> {
  const { items, runs } = await get<{ items?: StatedRun<ListedRun>[]; runs?: StatedRun<ListedRun>[] }>(
    `${REDESIGN}/runs?pack_id=${part(packId)}`,
    {},
    signal,
  );
  const listed = items ?? runs;
  // Gives the same message and code as a failed shape. An empty list is truthy and passes, so a
  // pack without runs yields `[]`.
  if (!listed) throw incompleteAnswer();
  return listed.map(runStateOf);
}

/** The latest run of each product that has one. */
export async function getLatestRuns(productIds: readonly string[]): Promise<Record<string, RedesignRunState>> {
  // The ids form one escaped value, `a%2Cb` for "a" and "b", so an id must not contain a comma.
  const { items } = await get<{ items?: Record<string, StatedRun> }>(
    `${REDESIGN}/runs/product-status?product_ids=${part(productIds.join(","))}`,
    {},
  );
  // Missing `items` yields an empty record here, where `listRedesignRuns` throws.
  return Object.fromEntries(Object.entries(items ?? {}).map(([id, run]) => [id, runStateOf(run)]));
}

export type RunAction = "cancel" | "continue" | "pause" | "archive" | "review";

/**
 * The action is the last part of the path. Only "review" sends `confirm`; the others send `{}`.
 */
export const steerRedesignRun = (runId: string, action: RunAction) =>
  request(`${REDESIGN}/runs/${runId}/${action}`, "POST", action === "review" ? { confirm: true } : {}, LONG);

/**
 * Moves `item_id` from the body into the path, whereas `chooseImages` leaves it in each entry.
 */
export const chooseImage = ({ item_id, ...order }: RedesignChoiceOrder) =>
  request(`${REDESIGN}/items/${item_id}/choice`, "POST", order, LONG);

export const chooseImages = (runId: string, items: RedesignChoiceOrder[]) =>
  request<RedesignChoicesReply>(`${REDESIGN}/runs/${runId}/choices`, "POST", { items }, { ...LONG, shape: { items: [] } });

export interface RegenerationOrder {
  instruction: string;
  negative_instruction: string;
  mode: RedesignMode;
  instruction_revision: number;
  request_id: string;
  source_asset_id?: string;
}

/** Resolves to the id of the image's new run. */
export const regenerateImage = async (itemId: string, order: RegenerationOrder) =>
  runIdOf(await request<StatedRun>(`${REDESIGN}/items/${itemId}/regenerate`, "POST", order, { ...LONG, shape: {} }));

/**
 * Unlike the pack and heat map addresses, this one and the next carry no `API_BASE`; a page from
 * another origin has to put it in front.
 */
export const itemSourceUrl = (itemId: string) => `${REDESIGN}/items/${itemId}/source`;
export const candidateFileUrl = (candidateId: string) => `${REDESIGN}/candidates/${candidateId}/file`;

export interface TaskCenterFilter {
  status: string;
  search: string;
  offset: number;
  limit: number;
  archived: boolean;
}

/**
 * Uses `URLSearchParams` directly, so an empty search is sent as `search=`, where `queryString`
 * would drop it. Its values must be text, hence `String`: false goes out as "false".
 */
export const getTaskCenter = ({ status, search, offset, limit, archived }: TaskCenterFilter, signal?: AbortSignal) =>
  get<ImageTaskCenterPage>(
    `${REDESIGN}/task-center?${new URLSearchParams({
      status, search, offset: String(offset), limit: String(limit), archived: String(archived),
    })}`,
    { items: [{ titles: [] }], counts: {} },
    signal,
  );

/**
 * Sends the limit as given, without a range check, and resolves to nothing a caller could use.
 */
export const setRedesignQueueLimit = (limit: number) => request(`${REDESIGN}/queue`, "PUT", { limit });
