/*
 * Shows the picture and identifying facts of an order line, with fallback wording for details the
 * record lacks. ProductImage picks the picture and hands its address to onPreview on a click.
 */
import { useState } from "react";
import type { OrderItem } from "../../../contracts/core/orders";
import { API_BASE } from "../../core-api/client";

interface Props {
  item: OrderItem;
  onPreview: (url: string) => void;
}

/** Picture, title and specification of one order line. */
export function OrderProduct({ item, onPreview }: Props) {
  const { quantity, display_title, spu_name, attribute_text, seller_sku, skc } = item;
  // A purchase quantity has to be a positive whole number; 0, 1.5 or a missing value reads 待核对 on
  // screen and in the accessible label.
  const isKnown = typeof quantity === "number" && Number.isInteger(quantity) && quantity > 0;
  return (
    <div className="order-product">
      <ProductImage item={item} onPreview={onPreview} />
      <div className="order-product-text">
        <strong title={display_title}>{display_title || spu_name || "商品信息未返回"}</strong>
        <span>
          规格：{attribute_text || "平台未返回"}
          <b className="order-quantity" role="img" aria-label={isKnown ? `购买数量 ${quantity} 件` : "购买数量待核对"}>
            ×{isKnown ? quantity : "待核对"}
          </b>
        </span>
        <span>货号：{seller_sku || "—"}</span>
        {item.image_source === "local" && <span>本地关联商品图</span>}
        <span>
          SPU：{spu_name || "—"} · SKC：{skc || "—"}
        </span>
      </div>
    </div>
  );
}

function ProductImage({ item, onPreview }: Props) {
  // A full address wins over a path, which is resolved against the API base.
  const source = item.image_url || (item.image_path ? `${API_BASE}${item.image_path}` : "");
  // Holds the address that failed rather than a flag, so a different picture for the same line
  // gets its own attempt.
  const [failedSource, setFailedSource] = useState("");
  if (!source || source === failedSource) return <span className="order-picture is-missing">暂无图片</span>;
  return (
    <button
      type="button"
      className="order-picture"
      title={item.image_source === "local" ? "预览本地关联商品图" : "预览商品图片"}
      onClick={() => onPreview(source)}
    >
      <img src={source} alt="商品图片" loading="lazy" referrerPolicy="no-referrer" onError={() => setFailedSource(source)} />
    </button>
  );
}
