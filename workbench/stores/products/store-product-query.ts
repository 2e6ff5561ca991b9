import type { Dayjs } from "dayjs";
import type { StoreProductQuery } from "../../../contracts/core/store-products";

export type ShelfFilter = "all" | 0 | 1;

type DateRange = [Dayjs | null, Dayjs | null] | null;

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
  published: null,
  updated: null,
};

const CODE_FIELDS = { spu: "spu_name_list", skc: "skc_name_list", sku: "sku_code_list" } as const;
const SUPPLIER_CODE_FIELDS = { skc_supplier: "skc_supplier_code_list", supplier_sku: "supplier_sku_list" } as const;

/** SHEIN takes ten codes in one search. */
const MAX_CODES = 10;

export function parseCodeList(text: string): string[] {
  const codes = text.split(/[\r\n,，]+/).map((code) => code.trim());
  return [...new Set(codes)].filter(Boolean).slice(0, MAX_CODES);
}

export function buildStoreProductQuery(
  filters: StoreProductFilters,
  { page, pageSize, shelf, language }: { page: number; pageSize: number; shelf: ShelfFilter; language: string },
): StoreProductQuery {
  const codes = parseCodeList(filters.codes);
  const supplierCodes = parseCodeList(filters.supplierCodes);
  const categories = parseCodeList(filters.categories).map(Number).filter((id) => Number.isInteger(id) && id > 0);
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
  const [start, end] = range ?? [];
  if (!start || !end) return {};
  const pattern = "YYYY-MM-DD HH:mm:ss";
  return { [`${field}_start`]: start.format(pattern), [`${field}_end`]: end.format(pattern) };
}
