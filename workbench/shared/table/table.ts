/*
 * Supplies the paging defaults for tables, with the caller's values spread last so that they win.
 */
import type { TablePaginationConfig } from "antd";

export const DEFAULT_PAGE_SIZE = 20;
export const SMALL_PAGE_SIZE = 10;
export const PAGE_SIZE_OPTIONS = [10, 20, 50, 100];
export const LONG_PAGE_SIZE_OPTIONS = [...PAGE_SIZE_OPTIONS, 200, 500, 1000];

/**
 * A given pageSize, even an undefined one, leaves defaultPageSize out.
 */
export function tablePagination(overrides: TablePaginationConfig = {}): TablePaginationConfig {
  return {
    ...("pageSize" in overrides ? {} : { defaultPageSize: DEFAULT_PAGE_SIZE }),
    pageSizeOptions: PAGE_SIZE_OPTIONS,
    showSizeChanger: true,
    ...overrides,
  };
}
