import type { Core } from "../core";

/** Leads from a code that was published to SHEIN back to the product and its publication. */
export interface PublishedCode {
  /** The supplier code in capital letters. */
  id: string;
  product_id: string;
  record_id: string;
}

const codesOf = (core: Core) => core.store.collection<PublishedCode>("published-codes");

export const findPublishedCode = (core: Core, code: string | undefined) => (code ? codesOf(core).get(code.toUpperCase()) : undefined);

export function rememberPublishedCodes(core: Core, codes: Iterable<string>, product_id: string, record_id: string): void {
  for (const code of new Set(codes)) if (code) codesOf(core).put({ id: code.toUpperCase(), product_id, record_id });
}
