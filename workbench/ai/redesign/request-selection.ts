/*
 * Computes the next selection from the last one without changing its input. emptySelection is the
 * start, withTargets takes in a reply and withRange a change of range; both leave it to
 * selectedByRange which ids are eligible.
 */
import type { RedesignTarget } from "../../../contracts/core/redesign";
import { selectedByRange, type ImageRange } from "../batch-image-selection";

export interface RequestSelection {
  range: ImageRange;
  imageIds: readonly string[];
  /** Images of the last reply; none before the first. */
  known: readonly string[] | undefined;
  page: number;
}

export const emptySelection = (includeHeat: boolean): RequestSelection => ({
  range: { packIds: [], mode: "all", slotKeys: ["main"], includeHeat },
  imageIds: [],
  known: undefined,
  page: 0,
});

export const packIdsOf = (targets: readonly RedesignTarget[]) => [...new Set(targets.map((target) => target.pack_id))];

/** The first reply chooses all of it; a later one keeps the seller's choices and adds what is new. */
export function withTargets(selection: RequestSelection, targets: readonly RedesignTarget[]): RequestSelection {
  const { imageIds, known: former } = selection;
  const known = targets.map((target) => target.image_id);
  // Only undefined means that no reply has come yet. An empty array is truthy, so a first reply
  // without images still counts as the first.
  if (!former) {
    const range: ImageRange = { ...selection.range, mode: "all", packIds: packIdsOf(targets) };
    return { range, imageIds: selectedByRange(targets, range), known, page: 0 };
  }
  // With former [a, b], chosen [a] and eligible [a, b, c] the result is [a, c]: b was known and
  // not chosen, so it stays out, while c is new.
  const eligible = selectedByRange(targets, selection.range);
  return { ...selection, known, imageIds: eligible.filter((id) => imageIds.includes(id) || !former.includes(id)) };
}

/**
 * Rebuilds the ticks from the new range, so ticks set or removed by hand are lost, and goes back
 * to the first page.
 */
export function withRange(selection: RequestSelection, targets: readonly RedesignTarget[], change: Partial<ImageRange>): RequestSelection {
  const range = { ...selection.range, ...change };
  return { ...selection, range, imageIds: selectedByRange(targets, range), page: 0 };
}
