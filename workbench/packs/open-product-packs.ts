import type { MaterialPack, PackCreation } from "../../contracts/core/packs";
import type { ProductAsset } from "../../contracts/core/products";
import { isOutcomeUnknown } from "../core-api/client";
import { createPack, listPacks } from "../core-api/packs";
import { listProductAssets } from "../core-api/products";
import { failureText } from "../shared/requests/error-message";

export interface ProductPacks {
  assets: ProductAsset[];
  /** The product's current pack first. */
  packs: MaterialPack[];
  /** What became of the first pack, for a product that had none. */
  creation?: { failure: string };
}

type PackDefaults = Omit<PackCreation, "product_id" | "auto_generate_copy">;

const running = new Map<string, Promise<ProductPacks>>();

/**
 * A product's pictures and packs; a product without a pack gets one. Overlapping calls for one product share
 * one run, also across visits of the page: two of them would create two packs.
 */
export function openProductPacks(productId: string, defaults: PackDefaults): Promise<ProductPacks> {
  const joined = running.get(productId);
  if (joined) return joined;
  const run = readOrCreate(productId, defaults).finally(() => running.delete(productId));
  running.set(productId, run);
  return run;
}

async function readOrCreate(product_id: string, defaults: PackDefaults): Promise<ProductPacks> {
  const [assets, packs] = await Promise.all([listProductAssets(product_id), listPacks(product_id)]);
  if (packs.length) return { assets, packs };
  try {
    // Copy is written later, with the copy tools.
    const pack = await createPack({ product_id, ...defaults, auto_generate_copy: false });
    return { assets, packs: [pack], creation: { failure: "" } };
  } catch (error) {
    console.error("The first pack could not be created", error);
    const made = isOutcomeUnknown(error) ? await listPacks(product_id) : [];
    return { assets, packs: made, creation: { failure: made.length ? "" : failureText("自动创建采集素材包失败", error) } };
  }
}
