/*
 * Turns an unknown value from the page into a typed export request or throws a sentence for the
 * user. The selection is checked first, then the filters, then the market, and the result is a new
 * object.
 */
import type { MiaoshouExportRequest } from "../../contracts/bridge";
import { MARKET_CODES } from "../../contracts/core/markets";

const MAX_SELECTION = 5_000;
const MAX_FILTER_LENGTH = 500;
const PRODUCT_ID = /^product-[a-zA-Z0-9-]+$/;
const FILTERS = new Set(["target_market", "search", "workflow_status", "source_platform"]);
const MARKETS = new Set<unknown>(MARKET_CODES);

export function validateRequest(request: unknown): MiaoshouExportRequest {
  // Defaults replace only undefined: a missing selection becomes [], while null is refused.
  const { selection = [], filters = {} } = (request ?? {}) as Record<string, unknown>;
  const isSelection =
    Array.isArray(selection) &&
    selection.length <= MAX_SELECTION &&
    selection.every((id) => typeof id === "string" && PRODUCT_ID.test(id));
  if (!isSelection) throw new Error("导出商品选择无效");

  const isFilters =
    typeof filters === "object" &&
    filters !== null &&
    !Array.isArray(filters) &&
    Object.entries(filters).every(
      ([name, value]) => FILTERS.has(name) && typeof value === "string" && value.length <= MAX_FILTER_LENGTH,
    );
  if (!isFilters) throw new Error("导出筛选条件无效");
  if (!MARKETS.has((filters as Record<string, unknown>)["target_market"])) throw new Error("请选择有效的目标市场");
  // The Set drops repeated ids and keeps the order of first appearance; the length limit was
  // applied before that.
  return { selection: [...new Set(selection as string[])], filters: { ...filters } as MiaoshouExportRequest["filters"] };
}
