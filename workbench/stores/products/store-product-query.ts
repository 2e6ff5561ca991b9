/*
 * Turns the filter texts into the query for SHEIN's product search and words the notes about what
 * that query leaves out. Notes and query share the same splitting, the same limit of ten and the
 * same reading of categories and times, so what the seller is told matches what is sent. Input
 * that can't be used is dropped from the query and doesn't make it fail.
 */
import { readNumber } from "../../../contracts/checks/number-text";
import type { StoreProductQuery } from "../../../contracts/core/store-products";
import { dateTimeProblem } from "../../shared/fields/date-text";
import { splitList } from "../../shared/fields/split-list";

export type ShelfFilter = "all" | 0 | 1;

/** "2026-01-31 18:00:00", or "". */
type DateRange = [string, string];

export interface StoreProductFilters {
  codeType: "skc" | "spu" | "sku";
  codes: string;
  supplierCodeType: "skc_supplier" | "supplier_sku";
  supplierCodes: string;
  categories: string;
  published: DateRange;
  updated: DateRange;
}

export const EMPTY_FILTERS: StoreProductFilters = {
  codeType: "skc",
  codes: "",
  supplierCodeType: "skc_supplier",
  supplierCodes: "",
  categories: "",
  published: ["", ""],
  updated: ["", ""],
};

/**
 * The chosen code type decides under which name the list is sent; the lists for the other types
 * are left out of the query.
 */
const CODE_FIELDS = { spu: "spu_name_list", skc: "skc_name_list", sku: "sku_code_list" } as const;
const SUPPLIER_CODE_FIELDS = { skc_supplier: "skc_supplier_code_list", supplier_sku: "supplier_sku_list" } as const;

/** SHEIN takes ten codes in one search. */
const MAX_CODES = 10;

export const parseCodeList = (text: string): string[] => splitList(text).slice(0, MAX_CODES);

/**
 * Accepts whole numbers above 0 that a JavaScript number holds exactly. A longer ID would be
 * rounded to a different one, so it is refused.
 */
function readCategory(text: string): number | undefined {
  const id = readNumber(text);
  return id && id > 0 && Number.isSafeInteger(id) ? id : undefined;
}

/** What of a field the search leaves out, as a sentence for the seller, or "". */
export function codesNote(text: string): string {
  // Counts before the cut: 12 codes give 2 extra, and those are the last two because parseCodeList
  // keeps the first ten.
  const extra = splitList(text).length - MAX_CODES;
  return extra > 0 ? `一次最多搜索 ${MAX_CODES} 个，最后 ${extra} 个不参与搜索` : "";
}

export function categoriesNote(text: string): string {
  // Unreadable IDs are named first; the note about too many codes appears once all of them can be
  // read.
  const unread = splitList(text).filter((code) => !readCategory(code));
  return unread.length ? `类目 ID 只能是数字，“${unread.join("、")}”不参与搜索` : codesNote(text);
}

const isReadable = (range: DateRange) => !range.some(dateTimeProblem);

/** What can't be read is told by its field. */
export function timeRangeNote([start, end]: DateRange): string {
  if (!isReadable([start, end])) return "";
  // Comparing text works because the format puts the year first and pads its parts with zeros.
  // Equal times pass.
  if (start && end) return end < start ? "结束时间早于开始时间，不按这个时间筛选" : "";
  return start || end ? `选择${start ? "结束" : "开始"}时间后才会按这个时间筛选` : "";
}

export function buildStoreProductQuery(
  filters: StoreProductFilters,
  { page, pageSize, shelf, language }: { page: number; pageSize: number; shelf: ShelfFilter; language: string },
): StoreProductQuery {
  const codes = parseCodeList(filters.codes);
  const supplierCodes = parseCodeList(filters.supplierCodes);
  const categories = parseCodeList(filters.categories).flatMap((code) => readCategory(code) ?? []);
  // Spreading false adds no field, so an unused filter is absent and not sent empty. Shelf status
  // 0 survives because it is compared with "all" and not tested for truth.
  return {
    page_num: page,
    page_size: pageSize,
    language_list: [language],
    ...(shelf !== "all" && { shelf_status: shelf }),
    ...(codes.length > 0 && { [CODE_FIELDS[filters.codeType]]: codes }),
    ...(supplierCodes.length > 0 && { [SUPPLIER_CODE_FIELDS[filters.supplierCodeType]]: supplierCodes }),
    ...(categories.length > 0 && { category_ids: categories }),
    ...timeRange("create_time", filters.published),
    ...timeRange("update_time", filters.updated),
  };
}

function timeRange(field: "create_time" | "update_time", range: DateRange): Partial<StoreProductQuery> {
  const [start, end] = range;
  // Readability is tested on its own because timeRangeNote returns "" for unreadable times as
  // well. Both ends are sent or neither.
  if (!start || !end || !isReadable(range) || timeRangeNote(range)) return {};
  return { [`${field}_start`]: start, [`${field}_end`]: end };
}
