// Which images of the chosen packs a redesign covers, by their place in the pack.
import type { RedesignTarget } from "../../contracts/core/redesign";

const STANDARD_SLOTS = ["main", "showcase", "scene", "detail", "marketing", "ad", "extra"];
const NUMBERED_SOURCE = /^source_(\d+)$/;
const UNKNOWN_RANK = 100;

type Slotted = Pick<RedesignTarget, "slot_key">;

export const isHeat = (target: Slotted) => (target.slot_key ?? "").startsWith("heat_");

/** Collected images take the place of the slot with their number, so that packs of both kinds share a choice. */
export function slotKey({ slot_key }: Slotted): string {
  const number = Number(NUMBERED_SOURCE.exec(slot_key ?? "")?.[1]);
  return STANDARD_SLOTS[number - 1] ?? slot_key ?? "";
}

export interface SlotChoice {
  key: string;
  label: string;
  order: number;
}

function slotChoice(target: RedesignTarget): SlotChoice {
  const key = slotKey(target);
  const position = STANDARD_SLOTS.indexOf(key);
  if (position >= 0) return { key, label: position ? `细节图 ${position}` : "主图", order: position };
  const number = NUMBERED_SOURCE.exec(key)?.[1];
  if (number) return { key, label: `商品图 ${number}`, order: Number(number) - 1 };
  return { key, label: target.title?.split(/[：:]/)[0] || key, order: UNKNOWN_RANK };
}

export function slotChoices(targets: readonly RedesignTarget[]): SlotChoice[] {
  const choices = new Map(targets.filter((target) => !isHeat(target)).map((target) => [slotKey(target), slotChoice(target)]));
  return [...choices.values()].sort((a, b) => a.order - b.order || a.key.localeCompare(b.key));
}

export interface ImageRange {
  packIds: readonly string[];
  mode: "all" | "slots";
  slotKeys: readonly string[];
  includeHeat: boolean;
}

export const isInRange = (target: RedesignTarget, { packIds, mode, slotKeys, includeHeat }: ImageRange) =>
  packIds.includes(target.pack_id) &&
  (isHeat(target) ? includeHeat : mode === "all" || slotKeys.includes(slotKey(target)));

/** A target without a usable reference shows in the range, but cannot be chosen. */
export const isSelectable = (target: RedesignTarget) => target.source_available !== false;

export const selectedByRange = (targets: readonly RedesignTarget[], range: ImageRange): string[] =>
  targets.filter((target) => isSelectable(target) && isInRange(target, range)).map((target) => target.image_id);
