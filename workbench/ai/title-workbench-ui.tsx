export interface TitleToolsButtonProps {
  productIds?: readonly string[];
  productId?: string;
  packId?: string;
  disabled?: boolean;
  /** Runs when a product's check has ended with a changed result. */
  onChanged?: () => void;
}

/** The sensitive-word tool for titles and texts. */
export function TitleToolsButton(_props: TitleToolsButtonProps) {
  return null;
}
