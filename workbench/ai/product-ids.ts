/**
 * Settles which product ids to work on, without empty strings or duplicates.
 */
interface Given {
  productIds?: readonly string[] | undefined;
  /** Counts alone when given. */
  productId?: string | undefined;
}

export const productIdsOf = ({ productIds = [], productId }: Given): string[] => [
  ...new Set((productId ? [productId] : productIds).filter(Boolean)),
];
