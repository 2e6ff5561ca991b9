import { Image } from "antd";
import { productAssetFileUrl, productAssetThumbnailUrl } from "../core-api/products";

interface Props {
  productId: string;
  assetId: string;
  size: number;
  className?: string;
  alt?: string;
  /** False for an asset of which the Core keeps no thumbnail. */
  thumbnail?: boolean;
}

/** A product's picture in small; a click opens it in full. */
export function AssetImage({ productId, assetId, size, className, alt = "商品图片", thumbnail = true }: Props) {
  const file = productAssetFileUrl(productId, assetId);
  return (
    <Image
      className={className ?? ""}
      src={thumbnail ? productAssetThumbnailUrl(productId, assetId) : file}
      alt={alt}
      width={size}
      height={size}
      loading="lazy"
      preview={{ src: file, cover: size < 60 ? null : "预览" }}
    />
  );
}
