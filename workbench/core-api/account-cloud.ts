/*
 * Calls the local service for everything about the account cloud: its state, synchronisation,
 * conflicts and publish records. Synchronising and resolving wait longer than the other calls.
 */
import type { CloudPublishRecordPage, CloudSyncState } from "../../contracts/core/account-cloud";
import { get, request } from "./client";

const CLOUD = "/api/account-cloud";
/** These wait for the account cloud. */
const LONG = { timeoutMs: 120_000 };
/**
 * A sample of the form an answer must have, not a default: one that does not fit counts as lost.
 */
const STATE = { state: "idle" } as const;

/**
 * Keeps the client's ordinary time limit, unlike the two calls below.
 */
export const getCloudStatus = (signal?: AbortSignal) => get<CloudSyncState>(`${CLOUD}/status`, STATE, signal);

export const syncAccountCloud = () => request<CloudSyncState>(`${CLOUD}/sync`, "POST", { include_records: true }, { ...LONG, shape: STATE });

export const resolveCloudConflict = (conflictId: string, choices: Record<string, "local" | "cloud">) =>
  request<CloudSyncState>(`${CLOUD}/resolve`, "POST", { conflict_id: conflictId, choices }, { ...LONG, shape: STATE });

export const listCloudPublishRecords = (limit: number, offset: number, signal?: AbortSignal) =>
  get<CloudPublishRecordPage>(`${CLOUD}/publish-records?limit=${limit}&offset=${offset}`, { items: [] }, signal);

/** Asks for a synchronisation after a mirrored setting has changed. */
export const queueCloudSync = () => request(`${CLOUD}/mark-dirty`, "POST", {});
