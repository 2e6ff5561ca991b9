/**
 * Draws a product's usable tags as chips and sums up the rest in one more: seven tags give five
 * chips and "+2".
 */
const SHOWN = 5;

/** Tags that the seller gave to a product. */
export function CatalogRowTags({ tags }: { tags: readonly unknown[] | undefined }) {
  // Accepts unknown values, so numbers and blank texts drop out before the counting.
  const texts = (tags ?? []).filter((tag): tag is string => typeof tag === "string" && tag.trim() !== "");
  if (!texts.length) return null;
  return (
    <div className="catalog-row-tags" role="group" aria-label="商品标签">
      {texts.slice(0, SHOWN).map((tag) => (
        <span key={tag} className="catalog-tag-chip" title={tag}>
          {tag}
        </span>
      ))}
      {texts.length > SHOWN && <span className="catalog-tag-chip">+{texts.length - SHOWN}</span>}
    </div>
  );
}
