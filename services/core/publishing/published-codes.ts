import { refuse } from "../api-error";
import type { Core } from "../core";
import { supplierCodesOf } from "../packs/supplier-codes";
import { recordsOf } from "../records";
import { ownProductsOf } from "./own-products";

/** Leads from a code that was published to SHEIN back to the product and its publication, also when the library has lost the product. */
export interface PublishedCode {
  /** The supplier code in capital letters. */
  id: string;
  product_id: string;
  record_id: string;
  /** What the product was collected at. */
  price: string;
  price_currency: string;
}

const codesOf = (core: Core) => core.store.collection<PublishedCode>("published-codes");

export const findPublishedCode = (core: Core, code: string | undefined) => (code ? codesOf(core).get(code.toUpperCase()) : undefined);

export function rememberPublishedCodes(core: Core, codes: Iterable<string>, product_id: string, record_id: string): void {
  const { price = "", price_currency = "" } = recordsOf(core.store).products.get(product_id) ?? {};
  for (const code of new Set(codes)) if (code) codesOf(core).put({ id: code.toUpperCase(), product_id, record_id, price, price_currency });
}

/** A main code that the seller gives stands for one product, collected or own: its orders are led back by it. */
export function checkFreeCode(core: Core, code: string, productId: string, packId?: string): void {
  const isSame = (other: string) => other.toLowerCase() === code.toLowerCase();
  const { packs } = recordsOf(core.store);
  if (supplierCodesOf(core).all().some((entry) => entry.id !== packId && isSame(entry.code) && packs.get(entry.id))) {
    refuse(409, "这个货号已用于其他素材包，请换一个");
  }
  if (ownProductsOf(core).all().some((own) => own.product_id !== productId && !own.archived && isSame(own.assigned_code))) {
    refuse(409, "这个货号已用于其他自主商品，请换一个");
  }
  const published = findPublishedCode(core, code);
  if (published && published.product_id !== productId) refuse(409, "这个货号已用于发布其他商品，请换一个");
}
