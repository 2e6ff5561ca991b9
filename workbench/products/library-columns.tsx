/*
 * Builds the column definitions of the product library table. The caller passes what a product
 * record does not hold: the row offset, the thumbnails and the row actions. Placeholder rows,
 * whose collection has not yet given a product, get a dash or a waiting tag where price, images
 * and pack would stand. Status, copy and pack badges are separate components that receive the
 * product id.
 */
import type { TableColumnsType } from "antd";
import type { Product, ProductThumbnailMap } from "../../contracts/core/products";
import { formatDateTime } from "../shared/date-time";
import { TableTag } from "../shared/table/table-tag";
import { CopyStatusCell } from "./batch/copy-status";
import { ProductCell, type RowActions } from "./product-cell";
import { PACK_STATUS_COLORS, priceText, WORKFLOW_STATUS_COLORS } from "./product-records";
import { sourcePlatformColor } from "./source-platforms";
import { PackBadges, ProductFailure, PublicationLibraryStatus } from "../workflow";

/**
 * One element shared by the cells that have nothing to show.
 */
const NONE = <span className="muted-text">—</span>;
/**
 * The image tag turns green from this count on: 5 is green, 4 is orange.
 */
const ENOUGH_IMAGES = 5;

interface Context {
  /** Rows on the pages before this one. */
  offset: number;
  /**
   * Looked up by product id.
   */
  thumbnails: ProductThumbnailMap;
  actions: RowActions;
}

/** The page's look marks these columns as well, but the kit rewrites a cell's classes when the mouse enters its row. */
const MARKED = {
  source: "marvik-source-column",
  aligned: "marvik-collection-aligned-column",
  store: "marvik-published-store-column",
};

/**
 * The column widths add up to 1775; with the tick column of 48 that makes the 1823 of
 * LIBRARY_TABLE_WIDTH, so a changed width must be carried over there. An offset of 40 numbers the
 * first row 41.
 */
export function libraryColumns({ offset, thumbnails, actions }: Context): TableColumnsType<Product> {
  return [
    { title: "序号", width: 65, render: (_, _product, index) => offset + index + 1 },
    {
      title: "商品",
      width: 470,
      fixed: "left",
      render: (_, product) => <ProductCell product={product} thumbnail={thumbnails[product.id]} actions={actions} />,
    },
    {
      title: "采集来源",
      className: MARKED.source,
      width: 100,
      render: (_, { import_source_platform: platform }) =>
        platform ? (
          <span title={platform}>
            <TableTag color={sourcePlatformColor(platform)}>{platform}</TableTag>
          </span>
        ) : (
          NONE
        ),
    },
    {
      title: "价格",
      className: MARKED.aligned,
      width: 120,
      // A dash means there is no product yet, while "未采集" means the product exists but its price
      // is empty.
      render: (_, product) => {
        if (product.is_import_placeholder) return NONE;
        return product.price ? priceText(product) : <span className="muted-text">未采集</span>;
      },
    },
    {
      title: "图片",
      className: MARKED.aligned,
      width: 90,
      // A missing count compares as false against the threshold, so it shows a dash in an orange
      // tag.
      render: (_, { is_import_placeholder, image_count }) =>
        is_import_placeholder ? (
          <TableTag>等待采集</TableTag>
        ) : (
          <TableTag color={image_count >= ENOUGH_IMAGES ? "green" : "orange"}>{`${image_count ?? "—"} 张`}</TableTag>
        ),
    },
    {
      title: "状态 / 失败原因",
      className: MARKED.aligned,
      width: 240,
      render: (_, { id, workflow_status: status }) => (
        <>
          <PublicationLibraryStatus productId={id} status={status} color={WORKFLOW_STATUS_COLORS[status]} />
          <ProductFailure productId={id} status={status} />
        </>
      ),
    },
    {
      title: "采集素材包",
      className: MARKED.aligned,
      width: 200,
      // The pack status comes from the record itself; the two cells after it are given only the
      // id.
      render: (_, product) =>
        product.is_import_placeholder ? (
          NONE
        ) : (
          <div className="library-pack-cell">
            <TableTag color={PACK_STATUS_COLORS[product.pack_status]}>{product.pack_status}</TableTag>
            <CopyStatusCell productId={product.id} />
            <PackBadges productId={product.id} />
          </div>
        ),
    },
    {
      title: "发布店铺",
      className: MARKED.store,
      width: 160,
      // The title repeats the full name for hovering, as the line may be cut short.
      render: (_, { latest_publish_store: store }) =>
        store ? (
          <span className="table-ellipsis-line" title={store}>
            {store}
          </span>
        ) : (
          NONE
        ),
    },
    { title: "发布时间", width: 170, render: (_, product) => (product.latest_publish_at ? formatDateTime(product.latest_publish_at) : NONE) },
    { title: "更新时间", width: 160, render: (_, product) => (product.updated_at ? formatDateTime(product.updated_at) : NONE) },
  ];
}

/** All columns and the tick boxes. */
export const LIBRARY_TABLE_WIDTH = 1823;
