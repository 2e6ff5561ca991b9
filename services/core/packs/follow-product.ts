import { isDeepStrictEqual } from "node:util";
import { isStopped } from "../../../contracts/checks/stopped-sku";
import type { PackVariant } from "../../../contracts/core/packs";
import type { Product, ProductVariant, SkuValues } from "../../../contracts/core/products";
import type { Core } from "../core";
import { recordsOf, type StoredPack, type TakenValues } from "../records";

/** What isn't for sale at the product isn't in its pack either. */
const snapshotStatus = (sku: SkuValues): string => (isStopped(sku) ? sku.status : "快照");

export const copyParts = ({ title, description }: Pick<Product, "title" | "description">): object[] => [{ title }, { description }];

/** What means something only together, such as a price and its currency, is one part. */
function skuParts(sku: SkuValues): object[] {
  const { sku_code, price, price_currency, stock_quantity, stock_text } = sku;
  return [{ sku_code }, { price, price_currency }, { stock_quantity, stock_text }, { status: snapshotStatus(sku) }];
}

/** Copies of a product's SKUs for the pack, and what was taken over with them. */
export function takeSkus(packId: string, sources: ProductVariant[]): { variants: PackVariant[]; taken: TakenValues["skus"] } {
  const variants = sources.map((source, index): PackVariant => ({ ...source, id: `${packId}-v${index + 1}`, status: snapshotStatus(source) }));
  const taken = variants.map((variant, index) => [variant.id, { source_id: sources[index]?.id ?? "", parts: skuParts(variant) }] as const);
  return { variants, taken: Object.fromEntries(taken) };
}

/** The product's new values for the parts that the pack still has as it took them over. */
function follow(own: object[], taken: object[], now: object[]): { changes: object; taken: object[] } {
  const isNew = (part: object, index: number) => isDeepStrictEqual(own[index], taken[index]) && !isDeepStrictEqual(part, taken[index]);
  return {
    changes: Object.assign({}, ...now.filter(isNew)) as object,
    taken: now.map((part, index) => (isNew(part, index) ? part : taken[index] ?? part)),
  };
}

/** A split pack goes out under the whole's title until its own product is renamed: that counts as left alone. */
function ownCopy(pack: StoredPack): object[] {
  const [title = {}, ...others] = copyParts(pack);
  return [pack.title === pack.taken.shared_title ? pack.taken.copy[0] ?? title : title, ...others];
}

/** What the pack sells counts as left alone, also what it has sold again by itself: it stops once the product stops it. */
function ownSku(variant: PackVariant, taken: object[]): object[] {
  const parts = skuParts(variant);
  return isStopped(variant) ? parts : [...parts.slice(0, -1), ...taken.slice(-1)];
}

/** Carries a product's change over to its packs, except where the seller has given a pack values of its own. */
export function followProduct(core: Core, product: Product): void {
  const { packs, variants } = recordsOf(core.store);
  for (const pack of packs.all().filter((entry) => entry.product_id === product.id)) {
    const copy = follow(ownCopy(pack), pack.taken.copy, copyParts(product));
    const skus = followSkus(pack, variants.get);
    const followed: StoredPack = { ...pack, ...copy.changes, ...skus, taken: { ...pack.taken, copy: copy.taken, skus: skus.taken } };
    if (!isDeepStrictEqual(followed, pack)) packs.put({ ...followed, updated_at: core.now() });
  }
}

function followSkus(pack: StoredPack, sourceOf: (id: string) => ProductVariant | undefined) {
  const taken = { ...pack.taken.skus };
  const variants = pack.variants.map((variant) => {
    const known = taken[variant.id];
    const source = known && sourceOf(known.source_id);
    if (!source) return variant;
    const sku = follow(ownSku(variant, known.parts), known.parts, skuParts(source));
    taken[variant.id] = { ...known, parts: sku.taken };
    return { ...variant, ...sku.changes };
  });
  return { variants, taken };
}
