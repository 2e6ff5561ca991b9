import type { MaterialPack } from "../../contracts/core/packs";

export interface BatchImagesButtonProps {
  productIds?: readonly string[];
  packId?: string;
  imageIds?: readonly string[];
  disabled?: boolean;
  onChanged?: () => void;
  label?: string;
  entry?: "global" | "pack" | "single";
}

/** Opens the request for redesigned images of products, a pack or single images. */
export function BatchImagesButton(_props: BatchImagesButtonProps) {
  return null;
}

/** The state of a pack's latest redesign, with the way to its candidates. */
export function PackImageReviewBar(_props: { pack: MaterialPack | null | undefined; onChanged?: () => void }) {
  return null;
}

/** The state of a product's latest redesign. */
export function RedesignPackBadges(_props: { productId: string }) {
  return null;
}
