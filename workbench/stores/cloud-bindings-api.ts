import type { CloudBindingSnapshot } from "../../contracts/core/stores";
import { API_BASE } from "../core-api/client";
import { isRecord } from "../../contracts/checks/contract-values";

const READ_TIMEOUT_MS = 10_000;

/** Settles what the account's list leaves open about a store. */
export interface StoreModeConfirmation {
  externalStoreId: string;
  businessMode: "SEMI_MANAGED" | "SELF_OPERATED";
  siteCode: string;
  confirm: true;
}

// Outside the shared client: its time limit would report a long sync as failed while the Core still works on it.
async function exchange(path: string, init?: RequestInit): Promise<Partial<CloudBindingSnapshot>> {
  const response = await globalThis.fetch(`${API_BASE}/api/shein/cloud-bindings/${path}`, init);
  if (!response.ok) throw new Error(`The account's stores were refused: ${response.status}`);
  const reply: unknown = await response.json();
  const lists = isRecord(reply) ? [reply.stores, reply.pending].filter(Array.isArray) : [];
  // Without a list it says nothing of the stores, not that there are none.
  if (!lists.length || !lists.flat().every(isRecord)) throw new Error("The account's stores came incomplete");
  return reply as Partial<CloudBindingSnapshot>;
}

const post = (path: string, body: object) =>
  exchange(path, { method: "POST", headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) });

export const readCloudBindings = (signal: AbortSignal) =>
  exchange("status", { signal: AbortSignal.any([signal, AbortSignal.timeout(READ_TIMEOUT_MS)]) });

export const syncCloudBindings = () => post("sync", { force: true });

export const confirmStoreMode = (confirmation: StoreModeConfirmation) => post("mode", confirmation);
