export interface BatchCopyButtonProps {
  productIds?: readonly string[];
  productId?: string;
  targetMarket: string;
  disabled?: boolean;
  onChanged?: () => void;
}

/** Rewrites titles and texts of the given products. */
export function BatchCopyButton(_props: BatchCopyButtonProps) {
  return null;
}
