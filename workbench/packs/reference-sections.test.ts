/*
 * Checks how pictures are divided into sections, which one is preselected and which file names
 * count as collected, with one small set of pictures and two colour groups.
 */
import { expect, it } from "vitest";
import type { ProductAsset } from "../../contracts/core/products";
import { buildReferenceSections, defaultReferenceAssetId, isCollectedFileName } from "./reference-sections";
import type { PackSkcGroup } from "./skc-groups";
import { slot } from "./test-packs";

const asset = (id: string, original_name = `${id}.png`, usage = "") => ({ id, original_name, usage }) as ProductAsset;
const group = (key: string, ...assetIds: string[]) => ({ key, label: key, assetIds }) as PackSkcGroup;

/**
 * "own" is marked as a reference and "loose" has a collected name; no group lists either of them.
 */
const assets = [asset("blue"), asset("own", "我的图.png", "reference"), asset("red"), asset("loose", "SHEIN-77-variant-3.WEBP")];
/**
 * "gone" has no picture, and "red" is in both groups, so the order of the sections decides where
 * it appears.
 */
const groups = [group("红", "gone", "red"), group("蓝", "blue", "red")];
const sectionsOf = (scope: string, from = groups) =>
  buildReferenceSections(slot("a", { scope_key: scope }), from, from[1], assets).map(({ key, assets }) => [key, assets.map(({ id }) => id)]);

it("sorts every picture into the first section that takes it", () => {
  // "red" goes to the current group and is therefore missing from 蓝. "loose" is kept out of the
  // unbound section by its name and ends in the last one.
  expect(sectionsOf("红")).toEqual([["current-红", ["red"]], ["unbound", ["own"]], ["skc-蓝", ["blue"]], ["all", ["loose"]]]);
  // No group has the key 无, so the second group passed as current takes over. 红 has nothing left
  // and gets no section.
  expect(sectionsOf("无")).toEqual([["current-蓝", ["blue", "red"]], ["unbound", ["own"]], ["all", ["loose"]]]);
});

it("takes collected pictures as the product's own when no colour has any", () => {
  expect(sectionsOf("红", [group("红")])).toEqual([["unbound", ["blue", "own", "red", "loose"]]]);
});

it("offers the slot's own colour first, then an upload", () => {
  expect(["红", "无"].map((scope) => defaultReferenceAssetId(slot("a", { scope_key: scope }), groups, assets))).toEqual(["red", "own"]);
  expect(defaultReferenceAssetId(slot("a"), [], [])).toBe("");
});

// 1688-12.jpg fails because a further part must stand between the prefix and the final number.
it.each([
  ["1688-99-12.jpg", true],
  ["TIKTOK_SHOP-a-b-variant-2.png", true],
  ["1688-12.jpg", false],
  ["photo-1.jpg", false],
  ["SHEIN-1-2.gif", false],
])("%s is a collected name: %s", (name, collected) => expect(isCollectedFileName(name)).toBe(collected));
