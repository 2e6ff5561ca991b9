// What becomes of a save that the editor can't follow to its end: one without an answer, and the last one of a screen that is left.
import type { ManualProductData, ManualProductDraft } from "../../../contracts/core/manual-products";
import { ApiRequestError } from "../../core-api/client";
import { getManualProduct, saveManualProduct } from "./manual-products-api";

/** By draft: what was sent last when no answer came. */
const unanswered = new Map<string, ManualProductData>();
/** By draft: the edits that could not be saved when their screen was left. */
const leftEdits = new Map<string, ManualProductData>();
let lastSaves: Promise<unknown> = Promise.resolve();

export const isSameData = (left: ManualProductData, right: ManualProductData): boolean =>
  JSON.stringify(left) === JSON.stringify(right);

/** The stored draft, if it holds what was sent. The Core keeps the code that it has assigned. */
async function readArrived(id: string, sent: ManualProductData): Promise<ManualProductDraft | undefined> {
  const stored = await getManualProduct(id);
  return isSameData(stored.data, { ...sent, merchant_code: stored.data.merchant_code }) ? stored : undefined;
}

/** A save whose answer is lost has often been stored, and then only the next revision can be saved. */
export async function saveDraft(draft: ManualProductDraft): Promise<ManualProductDraft> {
  const { id, data } = draft;
  const earlier = unanswered.get(id);
  const arrived = earlier && (await readArrived(id, earlier));
  unanswered.delete(id);
  try {
    return await saveManualProduct({ ...draft, revision: arrived?.revision ?? draft.revision });
  } catch (failure) {
    if (failure instanceof ApiRequestError && failure.code === "http") throw failure;
    unanswered.set(id, data);
    const stored = await readArrived(id, data).catch(() => undefined);
    if (!stored) throw failure;
    unanswered.delete(id);
    return stored;
  }
}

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
