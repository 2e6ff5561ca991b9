/*
 * Defines the columns of the store's product table and how missing values appear in them. The
 * cells keep no state: the two buttons hand the row's whole product to the callbacks of the
 * caller, which opens the editors. Review states and price ranges are formatted by helpers that
 * cope with absent data.
 */
import { PictureOutlined } from "@ant-design/icons";
import { Button, Tag } from "antd";
import type { ColumnsType } from "antd/es/table";
import type { StoreProductSummary } from "../../../contracts/core/store-products";
import { ListedImage } from "./listed-image";
import { reviewStatusTag } from "./review-status-tag";

interface Actions {
  onEditImages: (product: StoreProductSummary) => void;
  onEditPrices: (product: StoreProductSummary) => void;
}

/**
 * Returns a new array on each call, with the callbacks of that call bound into the buttons. The
 * first and last columns are fixed, so the product and its actions stay in view when the table
 * scrolls sideways.
 */
export function storeProductColumns({ onEditImages, onEditPrices }: Actions): ColumnsType<StoreProductSummary> {
  return [
    { title: "商品", key: "product", width: 420, fixed: "left", render: (_, product) => <ProductCell product={product} /> },
    { title: "类目 ID", dataIndex: "category_id", width: 140, render: (id: string | number) => id || "-" },
    { title: "状态", dataIndex: "shelf_status", width: 100, render: shelfTag },
    { title: "审核状态", key: "review", width: 120, render: (_, { latest_review }) => reviewStatusTag(latest_review?.status) },
    { title: "规格", key: "variants", width: 150, render: (_, { skc_count, sku_count }) => `${skc_count ?? "-"} SKC / ${sku_count ?? "-"} SKU` },
    { title: "售价", key: "price", width: 180, render: (_, product) => formatPriceRange(product) },
    { title: "库存", dataIndex: "inventory_total", width: 110 },
    {
      title: "操作",
      key: "actions",
      width: 220,
      fixed: "right",
      render: (_, product) => (
        <div className="table-actions">
          <Button size="small" icon={<PictureOutlined />} onClick={() => onEditImages(product)}>
            修改图片
          </Button>
          <Button size="small" onClick={() => onEditPrices(product)}>
            修改售价
          </Button>
        </div>
      ),
    },
  ];
}

/**
 * The placeholder also serves as the image's alt text and the tooltip, so a product without a
 * title still has a readable name.
 */
function ProductCell({ product: { image_url, title, spu_name } }: { product: StoreProductSummary }) {
  const shown = title || "未返回商品标题";
  return (
    <div className="shein-store-product-cell">
      <ListedImage className="product-row-thumb" src={image_url} alt={shown} size={56} fallback="无图" />
      <div className="table-text-stack">
        <strong className="table-ellipsis-line" title={shown}>{shown}</strong>
        <span className="table-secondary-line">{spu_name}</span>
      </div>
    </div>
  );
}

/**
 * Gets the raw field value because its column has a dataIndex. A missing status falls through to
 * the unknown label instead of being taken for 0.
 */
function shelfTag(status: number) {
  if (status === 1) return <Tag color="success">上架</Tag>;
  return <Tag>{status === 0 ? "下架" : "未知"}</Tag>;
}

/**
 * Writes one price when both ends are equal or the upper one is missing: 20 and 20 in USD give
 * "USD 20.00", 20 and 35.5 give "USD 20.00 - 35.50".
 */
export function formatPriceRange({
  price_min, price_max, currency,
}: Pick<StoreProductSummary, "price_min" | "price_max" | "currency">): string {
  // Tests the type and not the truth of the value, so a lowest price of 0 is written out instead
  // of becoming a dash. The trim below removes the leading space left by a missing currency.
  if (typeof price_min !== "number") return "-";
  const highest = typeof price_max === "number" && price_max !== price_min ? ` - ${price_max.toFixed(2)}` : "";
  return `${currency ?? ""} ${price_min.toFixed(2)}${highest}`.trim();
}
