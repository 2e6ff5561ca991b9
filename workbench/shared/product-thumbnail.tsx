/*
 * Shows a product picture as a lazily loaded square image, or a tile of the same size with one
 * letter when there is no asset. The address comes from assetPreviewUrl, which falls back to the
 * full file when no thumbnail path is recorded.
 */
import type { ProductAsset } from "../../contracts/core/products";
import { productAssetFileUrl, productAssetThumbnailUrl } from "../core-api/products";

export function assetPreviewUrl(asset: ProductAsset): string {
  const url = asset.thumbnail_path ? productAssetThumbnailUrl : productAssetFileUrl;
  return url(asset.product_id, asset.id);
}

interface Props {
  asset: ProductAsset | undefined;
  /** Its first character stands in for a missing picture. */
  title: string;
  size?: number;
}

export function ProductThumbnail({ asset, title, size = 48 }: Props) {
  if (asset) {
    return (
      <img
        className="product-row-thumb"
        src={assetPreviewUrl(asset)}
        alt={asset.original_name}
        width={size}
        height={size}
        loading="lazy"
      />
    );
  }
  // Spreading splits by code point, so a leading emoji isn't cut in half; a blank title gives "P".
  return (
    <span className="product-row-thumb product-row-thumb-empty" style={{ width: size, height: size }} aria-hidden="true">
      {([...(title ?? "").trim()][0] ?? "P").toUpperCase()}
    </span>
  );
}
