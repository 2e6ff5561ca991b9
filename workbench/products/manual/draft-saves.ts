// What becomes of a save that the editor can't follow to its end: one whose answer is lost, and the last one of a screen that is left.
import type { ManualProductData, ManualProductDraft } from "../../../contracts/core/manual-products";
import { createRevisedSave } from "../../core-api/revised-save";
import { getManualProduct, saveManualProduct } from "./manual-products-api";

/** By draft: the edits that could not be saved when their screen was left. */
const leftEdits = new Map<string, ManualProductData>();
let lastSaves: Promise<unknown> = Promise.resolve();

export const isSameData = (left: ManualProductData, right: ManualProductData): boolean =>
  JSON.stringify(left) === JSON.stringify(right);

export const saveDraft = createRevisedSave<ManualProductDraft, ManualProductDraft>({
  keyOf: ({ id }) => id,
  save: saveManualProduct,
  read: ({ id }) => getManualProduct(id),
  // The Core keeps the code that it has assigned.
  holds: (stored, { data }) => isSameData(stored.data, { ...data, merchant_code: stored.data.merchant_code }),
});

/** For the last save of a screen that is left; it never fails. */
export function leaveSave(save: Promise<void>): void {
  lastSaves = Promise.all([lastSaves, save]);
}

/** Until then the Core answers with what was there before. */
export const lastSavesDone = (): Promise<unknown> => lastSaves;

export const keepLeftEdits = ({ id, data }: ManualProductDraft): void => void leftEdits.set(id, data);

/** The draft with the edits that its last screen could not save. */
export function withLeftEdits(opened: ManualProductDraft): ManualProductDraft {
  const data = leftEdits.get(opened.id);
  leftEdits.delete(opened.id);
  return data ? { ...opened, data } : opened;
}
