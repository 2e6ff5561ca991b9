import type { TrendKeyword, TrendKeywordInput } from "../../../contracts/core/trends";
import { get, request } from "../../core-api/client";
import { queryString, unlessAll } from "../../core-api/query";

export const listTrendKeywords = (filter: { search?: string; category?: string } = {}) =>
  get<TrendKeyword[]>(`/api/trends${queryString({ search: filter.search, category: unlessAll(filter.category) })}`, []);

const contentOf = ({ keyword, category, score, observation, sources, tags }: TrendKeywordInput) =>
  JSON.stringify([keyword.trim(), category, score ?? 0, observation, sources, tags]);

/** One after the other; tells how many. What stands in the list already is not added again: an earlier attempt ended half-way, or its answer was lost. */
export async function addTrendKeywords(keywords: readonly TrendKeywordInput[]): Promise<number> {
  const known = new Set((await listTrendKeywords()).map(contentOf));
  const fresh = keywords.filter((keyword) => !known.has(contentOf(keyword)));
  for (const keyword of fresh) await request("/api/trends", "POST", keyword);
  return fresh.length;
}

export const deleteTrendKeyword = (id: string) => request(`/api/trends/${id}`, "DELETE");

export const createTrendProductDraft = (id: string) => request<{ id: string }>(`/api/trends/${id}/products`, "POST", {}, { shape: { id: "" } });
