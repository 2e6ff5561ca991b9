/*
 * Checks how images are grouped into places and how a selection reacts to new replies and to a
 * changed range. The first test covers the list of choices alone. The second carries one selection
 * through several steps, so each step relies on the result before it.
 */
import { expect, it } from "vitest";
import type { RedesignTarget } from "../../contracts/core/redesign";
import { slotChoices } from "./batch-image-selection";
import { emptySelection, withRange, withTargets } from "./redesign/request-selection";

/**
 * Builds a usable image in pack "P"; changes override any of these values.
 */
const target = (image_id: string, slot_key: string, changes: Partial<RedesignTarget> = {}) =>
  ({ image_id, slot_key, pack_id: "P", title: "", source_available: true, ...changes }) as RedesignTarget;

it("numbered originals share the choice of the standard place, others follow in order", () => {
  const targets = [
    target("1", "custom_a", { title: "领口：特写" }),
    target("2", "source_9"),
    target("3", "source_4"),
    target("4", "detail"),
    target("5", "source_1"),
    target("6", "heat_1"),
  ];
  // "source_4" and "source_1" fall on "detail" and "main" by position, so six targets give four
  // choices. "source_9" lies beyond the seven standard places and gets order 9 - 1 = 8, and the
  // heat image is left out.
  expect(slotChoices(targets).map(({ key, label, order }) => [key, label, order])).toEqual([
    ["main", "主图", 0],
    ["detail", "细节图 3", 3],
    ["source_9", "商品图 9", 8],
    ["custom_a", "领口", 100],
  ]);
});

it("a first reply selects all usable images; later ones keep the seller's choices and add what is new", () => {
  const main = target("main", "main");
  const scene = target("scene", "scene");
  const lost = target("lost", "ad", { source_available: false });
  let selection = withTargets(emptySelection(false), [main, scene, lost]);
  expect(selection.imageIds).toEqual(["main", "scene"]);

  // "scene" was known before and deselected, so it stays out; only "new" is added.
  selection = withTargets({ ...selection, imageIds: ["main"] }, [main, scene, target("new", "extra")]);
  expect(selection.imageIds).toEqual(["main", "new"]);

  // Heat images come and go with their switch, whatever the chosen places.
  const heat = target("heat", "heat_2");
  selection = withRange(selection, [main, scene, heat], { mode: "slots", slotKeys: ["scene"], includeHeat: true });
  expect(selection.imageIds).toEqual(["scene", "heat"]);
  expect(withTargets({ ...selection, range: { ...selection.range, includeHeat: false } }, [main, scene]).imageIds).toEqual(["scene"]);
});
