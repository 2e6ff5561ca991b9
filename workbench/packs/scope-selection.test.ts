/*
 * Checks that scopeSelection shows one colour at a time and falls back to the first SKU's colour.
 */
import { expect, it } from "vitest";
import { scopeSelection } from "./scope-selection";
import { pack, sku, slot } from "./test-packs";

it("starts at the first SKU's colour and reaches every other, also one that no SKU is linked to", () => {
  const shown = pack({
    variants: [sku("1"), sku("2")],
    images: [
      slot("a", { scope_key: "blue" }),
      slot("b", { scope_key: "red", source_variant_snapshot_ids: ["1", "2"] }),
    ],
  });
  const slotsFor = (chosen: string) => scopeSelection(shown, chosen).slots.map(({ id }) => id);
  // An empty and an unknown key both give red, although blue's slot comes first in the images.
  expect(["", "gone", "red", "blue"].map(slotsFor)).toEqual([["b"], ["b"], ["b"], ["a"]]);
});
