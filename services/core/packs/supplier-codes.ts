import type { Core } from "../core";

/** The seller's own main code of a pack. */
export interface SupplierCode {
  /** The pack's id. */
  id: string;
  code: string;
  revision: number;
  /** A product that is on sale may be published once more, under this code. */
  allow_confirmed_republication: boolean;
}

export const supplierCodesOf = (core: Core) => core.store.collection<SupplierCode>("pack-supplier-codes");

/** The code under which a pack's product may go to a store that has it already, or "". */
export function republicationCode(core: Core, packId: string): string {
  const own = supplierCodesOf(core).get(packId);
  return own?.allow_confirmed_republication ? own.code : "";
}
