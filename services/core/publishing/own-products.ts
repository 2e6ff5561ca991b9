import type { ManualProductDraft } from "../../../contracts/core/manual-products";
import type { Core } from "../core";

/** A product that the seller wrote, as it is kept. */
export interface OwnProduct extends Omit<ManualProductDraft, "publications"> {
  archived: boolean;
  /** Given by the system when the seller left it blank; it never changes again. */
  assigned_code: string;
  /** What the last check prepared for publication. */
  prepared?: { draft_id: string; fingerprint: string };
  /** Its publications, the latest first. */
  draft_ids: string[];
}

export const ownProductsOf = (core: Core) => core.store.collection<OwnProduct>("manual-products");

export const findOwnProduct = (core: Core, productId: string): OwnProduct | undefined =>
  ownProductsOf(core).all().find((own) => own.product_id === productId);
