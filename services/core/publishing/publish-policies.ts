/*
 * Holds the stored settings that steer publishing, each under its own key with the default that
 * stands beside it, and judges by the words of a title whether a wedding product is blocked.
 */
import type { BlockedCategories, MaterialPolicy, SizePolicy } from "../../../contracts/core/publish-policies";
import type { Core } from "../core";

export const publishPolicies = (core: Core) => ({
  blocked: core.store.value<BlockedCategories>("blocked-categories", { women_wedding: true, women_plus_wedding: true }),
  size: core.store.value<SizePolicy>("publish-size-policy", { value: 48, fill_missing: false, first_skc: false }),
  material: core.store.value<MaterialPolicy>("publish-material-policy", { fabric_fallback: false }),
  inventory: core.store.value<{ minimum_source_stock: number }>("publish-inventory", { minimum_source_stock: 1 }),
});

/** Wedding dresses need a permission that most stores lack. */
export function isBlockedCategory({ women_wedding, women_plus_wedding }: BlockedCategories, title: string): boolean {
  if (!/婚纱|新娘礼服/.test(title)) return false;
  // The plus-size words choose the switch: 大码婚纱 follows women_plus_wedding, plain 婚纱 follows
  // women_wedding.
  return /大码|加大/.test(title) ? women_plus_wedding : women_wedding;
}
