// The image groups of a listed product while they are being edited.
import type { ImageGroupEdit, StoreImageScope, StoreProductDetail, StoreProductImage } from "../../../contracts/core/store-products";

/**
 * Type of a group's first image. Loading, deleting and appending each restore this rule, and
 * moving never touches position 0.
 */
const MAIN = 1;
export const DETAIL = 2;

/** What the seller can add; the main image is always and only a group's first. */
export const ADDABLE_TYPES = [
  { value: DETAIL, label: "详情图" },
  { value: 5, label: "方形图" },
  { value: 6, label: "色块图" },
];

/**
 * A type that is neither the main one nor addable is shown as a detail image.
 */
export const imageTypeLabel = (type: number): string =>
  type === MAIN ? "主图" : (ADDABLE_TYPES.find(({ value }) => value === type)?.label ?? "详情图");

/**
 * The type is part of the key, so an SPU and an SKC with the same id stay apart.
 */
export const scopeKey = ({ scope_type, scope_id }: StoreImageScope): string => `${scope_type}:${scope_id}`;

export const scopeName = ({ label, scope_id }: StoreImageScope): string => label || scope_id;

export type WorkingImages = Readonly<Record<string, readonly StoreProductImage[]>>;

/**
 * Makes the first image the main one and turns later main images into detail images: types 2, 1, 5
 * become 1, 2, 5. The loaded scopes are not modified.
 */
export function normaliseScopeImages(scopes: readonly StoreImageScope[]): WorkingImages {
  return Object.fromEntries(
    scopes.map((scope) => [
      scopeKey(scope),
      scope.images.map(({ image_item_id, image_type, image_url }, position) => ({
        ...(image_item_id && { image_item_id }),
        image_type: position === 0 ? MAIN : image_type === MAIN ? DETAIL : image_type,
        image_url,
      })),
    ]),
  );
}

/**
 * Item ids are left out, so only order, type and address count. Groups are compared in key order,
 * which replacing the images of an existing key preserves.
 */
const contentOf = (groups: WorkingImages) =>
  JSON.stringify(Object.entries(groups).map(([key, images]) => [key, images.map(({ image_type, image_url }) => [image_type, image_url])]));

export const isSameImages = (one: WorkingImages, other: WorkingImages): boolean => contentOf(one) === contentOf(other);

/**
 * The main image stays put and nothing may take its place. Of four images, position 1 can only go
 * right, position 3 only left, and position 2 both ways.
 */
export const canMove = (count: number, position: number, step: 1 | -1): boolean =>
  position > 0 && position + step > 0 && position + step < count;

/**
 * Returns the same array when the move is not allowed, otherwise a copy with two neighbours
 * swapped, each keeping its type.
 */
export function moveImage(images: readonly StoreProductImage[], position: number, step: 1 | -1): readonly StoreProductImage[] {
  if (!canMove(images.length, position, step)) return images;
  const moved = [...images];
  [moved[position], moved[position + step]] = [moved[position + step]!, moved[position]!];
  return moved;
}

/**
 * Deleting the main image promotes the next one: types 1, 5, 2 become 1, 2. The last image can be
 * deleted too; `imageGroupFault` then stops the empty group from being saved.
 */
export function deleteImage(images: readonly StoreProductImage[], position: number): StoreProductImage[] {
  return images.filter((_, index) => index !== position).map((image, index) => (index === 0 ? { ...image, image_type: MAIN } : image));
}

/**
 * The first image of an empty group becomes the main one whatever type was chosen. Only type and
 * address are taken over.
 */
export function appendImage(images: readonly StoreProductImage[], { image_type, image_url }: StoreProductImage): StoreProductImage[] {
  return [...images, { image_type: images.length ? image_type : MAIN, image_url }];
}

/** Why the groups cannot be submitted as they stand, or "". */
export function imageGroupFault(scopes: readonly StoreImageScope[], working: WorkingImages): string {
  for (const scope of scopes) {
    const images = working[scopeKey(scope)] ?? [];
    const name = scopeName(scope);
    if (!images.length) return `${name} 图片列表不能为空`;
    if (images[0]!.image_type !== MAIN) return `${name} 第一张图片必须是主图`;
    if (images.some(({ image_url }) => !image_url.trim())) return `${name} 存在未填写完整的图片链接`;
  }
  return "";
}

/** SHEIN takes all groups of a product at once, the untouched ones too. */
export function buildImageGroupEdit({ image_scopes }: Pick<StoreProductDetail, "image_scopes">, working: WorkingImages): ImageGroupEdit {
  const groupOf = (scope: StoreImageScope) => ({
    image_group_code: scope.image_group_code,
    images: (working[scopeKey(scope)] ?? []).map((image) => ({ ...image, image_url: image.image_url.trim() })),
  });
  const product = image_scopes.find(({ scope_type }) => scope_type === "spu");
  // An SPU group puts its code and images at the top level, and SKC groups go to `skc_updates`.
  // One SPU and two SKC groups give "spu" with two updates; without an SPU group it is "skc" with
  // no images at the top.
  return {
    scope_type: product ? "spu" : "skc",
    ...(product && groupOf(product)),
    skc_updates: image_scopes.filter(({ scope_type }) => scope_type === "skc").map((scope) => ({ skc_name: scope.scope_id, ...groupOf(scope) })),
    confirm_live_edit: true,
  };
}
