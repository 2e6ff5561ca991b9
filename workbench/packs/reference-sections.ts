// How the replace dialog sorts a product's pictures for one slot.
import type { PackImage } from "../../contracts/core/packs";
import type { ProductAsset } from "../../contracts/core/products";
import type { PackSkcGroup } from "./skc-groups";
import { scopeKeyOf } from "./slots";

export interface ReferenceSection {
  key: string;
  label: string;
  description: string;
  assets: ProductAsset[];
  /** The SKC that the slot belongs to. */
  current: boolean;
}

/**
 * The middle part may itself contain hyphens, but a hyphen must follow it before the number. In
 * SHEIN-77-variant-3.WEBP it is 77; upper and lower case are treated alike.
 */
const COLLECTED_NAME = /^(?:SHEIN|1688|TEMU|AMAZON|TIKTOK_SHOP|unknown)-.*-(?:variant-)?\d+\.(?:jpe?g|png|webp)$/i;

/** Pictures that the collection named; the seller's own uploads keep their names. */
export const isCollectedFileName = (name: string) => COLLECTED_NAME.test(name);

const groupOf = (slot: PackImage, groups: readonly PackSkcGroup[]) => groups.find((group) => group.key === scopeKeyOf(slot));

/**
 * Tries the slot's own group first, then a picture marked as reference, then the first picture.
 * Without pictures the result is an empty string, which the dialog treats as no choice.
 */
export function defaultReferenceAssetId(slot: PackImage, groups: readonly PackSkcGroup[], assets: readonly ProductAsset[]): string {
  const known = new Set(assets.map((asset) => asset.id));
  // A group can list ids whose picture is not among the assets, so the first known id is taken.
  const own = groupOf(slot, groups)?.assetIds.find((id) => known.has(id));
  return own ?? (assets.find((asset) => asset.usage === "reference") ?? assets[0])?.id ?? "";
}

/** Every picture stands in the first section that takes it. */
export function buildReferenceSections(
  slot: PackImage,
  groups: readonly PackSkcGroup[],
  currentGroup: PackSkcGroup | undefined,
  assets: readonly ProductAsset[],
): ReferenceSection[] {
  const byId = new Map(assets.map((asset) => [asset.id, asset]));
  const linked = new Set(groups.flatMap((group) => group.assetIds));
  // A slot whose scope matches no group falls back to the group passed in by the caller.
  const anchor = groupOf(slot, groups) ?? currentGroup;
  const taken = new Set<string>();
  const sections: ReferenceSection[] = [];

  // Claims the candidates that no earlier call has taken and drops a section that would be empty.
  // The order of the calls below therefore decides where a shared picture appears.
  const add = (section: Omit<ReferenceSection, "assets" | "current">, candidates: readonly ProductAsset[], current = false) => {
    const own = candidates.filter((asset) => !taken.has(asset.id));
    for (const asset of own) taken.add(asset.id);
    if (own.length) sections.push({ ...section, assets: own, current });
  };
  // An id without a picture yields an empty array, which flatMap removes.
  const assetsOf = (group: PackSkcGroup) => group.assetIds.flatMap((id) => byId.get(id) ?? []);

  if (anchor) {
    const description = "优先展示当前主规格/SKC 已采集到的规格参考图。";
    add({ key: `current-${anchor.key}`, label: `${anchor.label} · 当前 SKC`, description }, assetsOf(anchor), true);
  }
  // Collected names are held back only while some group lists an id. Without such links they could
  // not be told apart by colour, so they all appear here.
  add(
    { key: "unbound", label: "商品级参考图", description: "本地上传或手动保留的参考图，不会自动关联任何 SKC。" },
    assets.filter((asset) => !linked.has(asset.id) && !(linked.size && isCollectedFileName(asset.original_name))),
  );
  // The anchor's pictures are already taken, so it is passed over.
  for (const group of groups) {
    if (group === anchor) continue;
    add({ key: `skc-${group.key}`, label: group.label, description: "其它 SKC 的规格参考图，可按需选作本次参考。" }, assetsOf(group));
  }
  // Gets the full list and must stay last; earlier, it would claim pictures that belong to a named
  // section.
  add({ key: "all", label: "其它参考图", description: "未归入当前规格分组的商品参考图。" }, assets);
  return sections;
}
