import type { StoreQuotaReadings } from "../../contracts/core/stores";
import { ask, get } from "../core-api/client";
import { queryString } from "../core-api/query";

const READINGS = "/api/shein/quota-readings";
const PROBE_TIMEOUT_MS = 90_000;

export async function listQuotaReadings(storeIds: readonly string[], signal?: AbortSignal): Promise<StoreQuotaReadings[]> {
  const reply = await get<{ items: StoreQuotaReadings[] }>(`${READINGS}${queryString({ credential_id: storeIds })}`, { items: [{ readings: {} }] }, signal);
  return reply.items;
}

/** Asks SHEIN, which changes nothing there. Without `force` the Core may answer from what it has just read. */
export const refreshQuotaReading = (storeId: string, force: boolean) =>
  ask<StoreQuotaReadings>(`${READINGS}/${encodeURIComponent(storeId)}/refresh?force=${force}`, {}, { readings: {} }, { timeoutMs: PROBE_TIMEOUT_MS });
