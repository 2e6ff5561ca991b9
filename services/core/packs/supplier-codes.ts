import type { PackVariant } from "../../../contracts/core/packs";
import type { Core } from "../core";
import { recordsOf } from "../records";

/** The seller's own main code of a pack. */
export interface SupplierCode {
  /** The pack's id. */
  id: string;
  code: string;
  revision: number;
  /** A product that is on sale may be published once more, under this code. */
  allow_confirmed_republication: boolean;
}

/** SHEIN takes no longer main code. */
const LONGEST_CODE = 64;

export const supplierCodesOf = (core: Core) => core.store.collection<SupplierCode>("pack-supplier-codes");

/** The main code of a pack's next publications: its own, else that of the pack that it was split from, with a suffix. */
export function mainCodeOf(core: Core, packId: string): string {
  const own = supplierCodesOf(core).get(packId)?.code;
  const parentId = recordsOf(core.store).packs.get(packId)?.parent_pack_id;
  if (own || !parentId) return own ?? "";
  const inherited = mainCodeOf(core, parentId);
  const suffix = `-${packId.slice(-4).toUpperCase()}`;
  return inherited && inherited.slice(0, LONGEST_CODE - suffix.length) + suffix;
}

/** The code under which a pack's product may go to a store that has it already, or "". */
export function republicationCode(core: Core, packId: string): string {
  const own = supplierCodesOf(core).get(packId);
  return own?.allow_confirmed_republication ? own.code : "";
}

export type CodedVariant = Pick<PackVariant, "id" | "color" | "size">;

/** The codes that follow from a main code, by SKU. What a seller confirms and what is sent both come from here. */
export function deriveCodes(code: string, variants: readonly CodedVariant[]): Map<string, { skc: string; sku: string }> {
  const colours = [...new Set(variants.map((variant) => variant.color))];
  const taken = new Set<string>();
  return new Map(variants.map(({ id, color, size }) => {
    const skc = `${code}-C${colours.indexOf(color) + 1}`;
    const first = `${skc}-${size || "0"}`;
    let sku = first;
    for (let number = 2; taken.has(sku); number += 1) sku = `${first}-${number}`;
    taken.add(sku);
    return [id, { skc, sku }];
  }));
}
