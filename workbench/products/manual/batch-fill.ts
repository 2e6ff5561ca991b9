/*
 * Writes batch values into the chosen SKUs of a draft, changing the records in place.
 */
import type { ManualProductData } from "../../../contracts/core/manual-products";
import { filled } from "./draft-records";

export const BATCH_FIELDS = ["price", "stock", "weight", "length", "width", "height"] as const;

export type BatchValues = Partial<Record<(typeof BATCH_FIELDS)[number], string>>;

/** A blank batch value never overwrites. */
export function applyBatch(
  data: ManualProductData,
  batch: BatchValues,
  chosen: { has: (skuId: string) => boolean },
  onlyBlank: boolean,
): void {
  for (const sku of data.skcs.flatMap(({ skus }) => skus)) {
    if (!chosen.has(sku.id)) continue;
    for (const field of BATCH_FIELDS) {
      const value = batch[field];
      // A stock of 0 counts as filled, so `onlyBlank` keeps it; null doesn't.
      if (value === undefined || !filled(value) || (onlyBlank && filled(sku[field]))) continue;
      // Stock is a number in the record, the other fields are text: "3" becomes 3.
      if (field === "stock") sku.stock = Number(value);
      else sku[field] = value;
    }
  }
}
