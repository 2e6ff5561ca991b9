/*
 * Reads a pack's selectable heat entries and posts the chosen one back to the same address. A
 * reading carries a fingerprint that has to accompany the choice, so readHeatSelection comes
 * before applyHeatSelection. The remaining helpers prepare entries for display and search.
 */
import { searchText } from "../../../contracts/checks/search-text";
import { API_BASE, requestCoreApi, withBody } from "../../core-api/client";
import { LONG_WORK } from "../../core-api/packs";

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

/**
 * The caller's order is spread last, so its fields win over the shared ones. A refusal whose
 * detail is not a string is reported with FAILURE.
 */
const heatRequest = <T>(packId: string, order: Parameters<typeof requestCoreApi>[1]) =>
  requestCoreApi<T>(`/api/packs/${encodeURIComponent(packId)}/heat-selection`, {
    ...LONG_WORK,
    readRefusal: async (response) => {
      const { detail } = (await response.json()) as { detail?: unknown };
      return typeof detail === "string" ? detail : FAILURE;
    },
    ...order,
  });

export const readHeatSelection = (packId: string) => heatRequest<PackHeatSelection>(packId, { shape: { items: [{ images: [{ url: "" }] }] } });

export const applyHeatSelection = (packId: string, heatMapId: string, fingerprint: string) =>
  heatRequest<unknown>(packId, {
    method: "POST",
    ...withBody({ heat_map_id: heatMapId, fingerprint, confirm: true }),
  });

/**
 * Paths starting with a slash get API_BASE in front; other addresses pass unchanged.
 */
export const heatImageUrl = (url: string) => (url.startsWith("/") ? API_BASE + url : url);

/**
 * Tag and image names are searched together, in the form that searchText gives both sides.
 */
export function matchingEntries(items: readonly HeatEntry[], search: string): HeatEntry[] {
  const wanted = searchText(search);
  return items.filter(({ tag, images }) => searchText(tag, ...images.map(({ name }) => name)).includes(wanted));
}
