/*
 * Checks how a pack's picture slots and SKUs become SKC groups. groupsOf runs both steps, building
 * scopes from the slots and then joining them with the SKUs.
 */
import { expect, it } from "vitest";
import { buildImageScopes, buildPackSkcGroups } from "./skc-groups";
import { sku, slot } from "./test-packs";

const variants = [sku("1"), sku("2", { price: "12", stock_quantity: 9 }), sku("3")];
const groupsOf = (images: Parameters<typeof buildImageScopes>[0], skus = variants) => buildPackSkcGroups(buildImageScopes(images), skus);

it("gives each scope its linked SKUs, and one without links all of them", () => {
  const groups = groupsOf([
    slot("a", { scope_key: "red", scope_label: "红", source_variant_snapshot_ids: ["2", "", "1"] }),
    slot("b", { scope_key: "red", slot_key: "detail", source_variant_snapshot_ids: ["1", "gone"] }),
    slot("c", { scope_key: "blue", scope_label: "蓝", file_path: "", asset_id: null }),
  ]);
  // Red links 2, 1 and an unknown id: the empty link is dropped, 1 counts once and "gone" matches
  // no SKU, which leaves 2. Blue links none and gets all 3.
  expect(groups.map(({ key, label, skuCount }) => [key, label, skuCount])).toEqual([["red", "红", 2], ["blue", "蓝", 3]]);
  // Prices follow the order of the links, 2 before 1, so 12 comes first; stock runs from low to
  // high.
  expect(groups[0]).toMatchObject({ mainImageId: "a", priceSummary: "USD 12 ~ USD 9.9", stockSummary: "5 ~ 9" });
  expect(groups[1]).toMatchObject({ hasMainImageSlot: true, priceSummary: "USD 9.9 ~ USD 12" });
  // The main slot exists but has neither file nor asset.
  expect(groups[1]?.mainImageId).toBeUndefined();
});

it("has one group without pictures and none without SKUs", () => {
  expect(groupsOf([])).toMatchObject([{ key: "__default__", label: "默认 SKC", skuCount: 3, hasMainImageSlot: false }]);
  expect(groupsOf([], [])).toEqual([]);
  expect(groupsOf([slot("a")], [sku("1", { price: "", price_currency: "" })])).toMatchObject([{ key: "__default__", priceSummary: "" }]);
});
