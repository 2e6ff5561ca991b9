/** The state of a product's check for sensitive words. */
export function SensitiveTitleBadge(_props: { productId: string }) {
  return null;
}
