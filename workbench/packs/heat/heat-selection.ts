// The picker asks the Core itself: choosing pictures for a large pack may take longer than the client waits.
import { API_BASE } from "../../core-api/client";

export interface HeatEntry {
  id: string;
  tag: string;
  images: { id: string; url: string; name: string }[];
  usage_count: number;
  /** The entry's files are present. */
  ready: boolean;
}

export interface PackHeatSelection {
  /** SKCs that a choice fills. */
  scope_count: number;
  /** State of the pack's heat slots; sent back with the choice. */
  fingerprint: string;
  items: HeatEntry[];
}

export const PAGE_SIZE = 24;

const FAILURE = "热图操作失败，请刷新后重试";

async function heatRequest<T>(packId: string, body?: object): Promise<T> {
  const response = await fetch(`${API_BASE}/api/packs/${encodeURIComponent(packId)}/heat-selection`, {
    method: body ? "POST" : "GET",
    ...(body && { headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) }),
  });
  const reply = (await response.json()) as T & { detail?: unknown };
  if (!response.ok) throw new Error(typeof reply?.detail === "string" ? reply.detail : FAILURE);
  return reply;
}

export async function readHeatSelection(packId: string): Promise<PackHeatSelection> {
  const selection = await heatRequest<PackHeatSelection | null>(packId);
  const isShown = (entry: HeatEntry | null) => Array.isArray(entry?.images) && entry.images.every((image) => typeof image?.url === "string");
  if (!Array.isArray(selection?.items) || !selection.items.every(isShown)) throw new Error(FAILURE);
  return selection;
}

export const applyHeatSelection = (packId: string, heatMapId: string, fingerprint: string) =>
  heatRequest<unknown>(packId, { heat_map_id: heatMapId, fingerprint, confirm: true });

export const heatImageUrl = (url: string) => (url.startsWith("/") ? API_BASE + url : url);

export function matchingEntries(items: readonly HeatEntry[], search: string): HeatEntry[] {
  const wanted = search.trim().toLowerCase();
  return items.filter(({ tag, images }) => [tag, ...images.map(({ name }) => name)].join(" ").toLowerCase().includes(wanted));
}
