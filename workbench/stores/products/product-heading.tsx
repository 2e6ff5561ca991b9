/*
 * Shows a product's title above its SPU code and whatever the caller adds after it. The loaded
 * detail's title comes first, then the list's, then a placeholder; an empty title counts as
 * missing.
 */
import type { ReactNode } from "react";
import type { StoreProductDetail, StoreProductSummary } from "../../../contracts/core/store-products";

/** Names the product at the head of its editors. */
export function ProductHeading({ product, detail, children }: { product: StoreProductSummary; detail: StoreProductDetail | undefined; children?: ReactNode }) {
  return (
    <div className="shein-store-product-heading">
      <strong>{detail?.title || product.title || "未返回商品标题"}</strong>
      <span className="muted-text">
        SPU：{product.spu_name}
        {children}
      </span>
    </div>
  );
}
