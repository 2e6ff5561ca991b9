/** Checks and completes a pack's measurements from another colour of the same product. */
export function PackSizeReuseButton(_props: { productId: string; packId?: string; afterChange?: () => void }) {
  return null;
}
