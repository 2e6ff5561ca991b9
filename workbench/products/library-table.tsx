/*
 * Renders one page of the product library with tick boxes, paging and a retry after failure. It
 * holds no state: ticks, page and data come in as props, and changes go out through the callbacks.
 * It is memoised, so it renders again only when a prop changes identity.
 */
import type { TableProps } from "antd";
import { memo, useCallback, useMemo } from "react";
import type { Product, ProductThumbnailMap } from "../../contracts/core/products";
import { DataTable } from "../shared/page/data-table";
import { EmptyState } from "../shared/page/state-view";
import { renderRowTick } from "../shared/table/row-tick";
import { LONG_PAGE_SIZE_OPTIONS, tablePagination } from "../shared/table/table";
import { LIBRARY_TABLE_WIDTH, libraryColumns } from "./library-columns";
import type { RowActions } from "./product-cell";
import { isRemovableProduct } from "./product-records";

interface Props {
  items: Product[];
  page: number;
  pageSize: number;
  total: number;
  loading: boolean;
  failure: string;
  thumbnails: ProductThumbnailMap;
  tickedIds: string[];
  onTick: (ids: string[]) => void;
  onPage: (page: number, pageSize: number) => void;
  actions: RowActions;
  scrollY: number;
}

/**
 * This and the two functions below stand outside the component so that their identity stays the
 * same across renders.
 */
const EMPTY = <EmptyState title="没有符合条件的商品" text="调整筛选条件，或用浏览器采集插件采集新的商品。" />;
const rowClassName = (product: Product) => (product.is_import_placeholder ? "import-placeholder-row" : "");
/**
 * Only removable products can be ticked, and the label falls back to "采集任务" for a row without a
 * title.
 */
const getCheckboxProps = (product: Product) => ({ disabled: !isRemovableProduct(product), "aria-label": `选择 ${product.title || "采集任务"}` });

/** Typing in the toolbar must not reach the rows: every input is kept stable by the page. */
export const LibraryTable = memo(function LibraryTable(props: Props) {
  const { items, page, pageSize, total, thumbnails, tickedIds, onTick, onPage, actions, scrollY } = props;
  // Page 3 with 50 rows a page gives an offset of 100, so numbering runs on across pages.
  const columns = useMemo(
    () => libraryColumns({ offset: (page - 1) * pageSize, thumbnails, actions }),
    [actions, page, pageSize, thumbnails],
  );
  // Wrapped so that whatever the retry button passes, such as a click event, does not reach reload
  // as an argument.
  const retry = useCallback(() => actions.reload(), [actions]);
  const rowSelection: TableProps<Product>["rowSelection"] = {
    selectedRowKeys: tickedIds,
    // Table keys may be numbers or strings by type, while the ticked ids are strings.
    onChange: (keys) => onTick(keys.map(String)),
    getCheckboxProps,
    renderCell: renderRowTick,
    columnWidth: 48,
  };
  return (
    <DataTable<Product>
      windowed
      className="library-table"
      rowKey="id"
      columns={columns}
      dataSource={items}
      loading={props.loading}
      error={props.failure}
      onRetry={retry}
      empty={EMPTY}
      rowClassName={rowClassName}
      rowSelection={rowSelection}
      scroll={{ x: LIBRARY_TABLE_WIDTH, y: scrollY }}
      pagination={tablePagination({
        current: page,
        pageSize,
        total,
        pageSizeOptions: LONG_PAGE_SIZE_OPTIONS,
        // The count is the total over all pages, not the rows shown.
        showTotal: (count) => `共 ${count} 条记录`,
        onChange: onPage,
      })}
    />
  );
});
