import type { ManualPictureRole, ManualSkc } from "../../../contracts/core/manual-products";

export const isSingleRole = (role: ManualPictureRole): boolean => role === "square" || role === "swatch";

/** Product pictures add up; of the square and the swatch picture a style keeps the latest. */
export function assignPicture(skc: ManualSkc, asset_id: string, role: ManualPictureRole): void {
  if (isSingleRole(role)) skc.pictures = skc.pictures.filter((picture) => picture.role !== role);
  const isAssigned = skc.pictures.some((picture) => picture.asset_id === asset_id && picture.role === role);
  if (!isAssigned) skc.pictures.push({ asset_id, role });
}

const ROLE_CAPTIONS = { gallery: "商品图", square: "方形图", swatch: "色块图", detail: "详情图" };

export const assignableRoles = (["gallery", "square", "swatch"] as const).map((value) => ({ value, label: ROLE_CAPTIONS[value] }));

/** The first product picture is the one that buyers see first. */
export function pictureCaption({ pictures }: ManualSkc, index: number): string {
  const isMain = pictures.findIndex(({ role }) => role === "gallery") === index;
  return isMain ? "主图" : ROLE_CAPTIONS[pictures[index]!.role];
}
