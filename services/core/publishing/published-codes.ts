import type { Core } from "../core";
import { recordsOf } from "../records";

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
