import { Image } from "antd";
import { useState } from "react";

interface Props {
  src: string;
  alt: string;
  size: number;
  className?: string;
  /** Stands in for a picture that there is none of, or that can't be loaded. */
  fallback: string;
}

/** A product's picture as SHEIN holds it; a click opens it in full. */
export function ListedImage({ src, alt, size, className = "", fallback }: Props) {
  const [failed, setFailed] = useState("");
  if (!src || failed === src) {
    return <span className={`shein-store-product-no-image ${className}`.trim()} style={{ width: size, height: size }}>{fallback}</span>;
  }
  return <Image className={className} src={src} alt={alt} width={size} height={size} preview={{ cover: null }} onError={() => setFailed(src)} />;
}
