import { refuse } from "./api-error";

export interface PageReply<T> {
  items: T[];
  total: number;
  page: number;
  page_size: number;
}

/** A page past the end is empty but keeps the true total. */
export function pageOf<T>(all: T[], query: URLSearchParams, defaultSize = 20): PageReply<T> {
  const page = wholeNumber(query.get("page"), 1);
  const page_size = wholeNumber(query.get("page_size"), defaultSize);
  return { items: all.slice((page - 1) * page_size, page * page_size), total: all.length, page, page_size };
}

function wholeNumber(text: string | null, fallback: number): number {
  if (!text) return fallback;
  const value = Number(text);
  return Number.isInteger(value) && value > 0 ? value : refuse(422, "分页参数无效");
}

/** Latest first; equal times keep their order, so that an unchanged list stays the same text. */
export function newestFirst<T>(items: T[], timeOf: (item: T) => string): T[] {
  return items
    .map((item) => ({ item, time: timeOf(item) }))
    .sort((a, b) => (a.time < b.time ? 1 : a.time > b.time ? -1 : 0))
    .map(({ item }) => item);
}
