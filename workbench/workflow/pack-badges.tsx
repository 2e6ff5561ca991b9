import { RedesignPackBadges } from "../ai/ai-redesign-ui";
import { SensitiveTitleBadge } from "../ai/title-sensitive-ui";

/** What the AI tools say about a product's pack. */
export function PackBadges({ productId }: { productId: string }) {
  return (
    <>
      <RedesignPackBadges productId={productId} />
      <SensitiveTitleBadge productId={productId} />
    </>
  );
}
