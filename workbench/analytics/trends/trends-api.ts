import type { TrendKeyword, TrendKeywordInput } from "../../../contracts/core/trends";
import { get, request } from "../../core-api/client";
import { queryString, unlessAll } from "../../core-api/query";

export const listTrendKeywords = (filter: { search?: string; category?: string } = {}) =>
  get<TrendKeyword[]>(`/api/trends${queryString({ search: filter.search, category: unlessAll(filter.category) })}`, []);

export const createTrendKeyword = (keyword: TrendKeywordInput) => request("/api/trends", "POST", keyword);

export const deleteTrendKeyword = (id: string) => request(`/api/trends/${id}`, "DELETE");

export const createTrendProductDraft = (id: string) => request<{ id: string }>(`/api/trends/${id}/products`, "POST", {}, { shape: { id: "" } });
