/*
 * Checks which category id a publication is shown under and when its names may be used.
 */
import { expect, it } from "vitest";
import type { PublishDraft } from "../../../contracts/core/publication";
import { getPublishedCategory } from "./published-category-name";

// The columns are case name, record, expected id and expected path. In the third case the id path
// ends in 13 while the id is 12, so the name is refused; in the fourth `["1", "12"]` holds
// numbers, so `category_path` is used instead.
it.each<[string, object, string, string[]]>([
  ["the submitted category, not the matched one", { payload: { category_id: "12" }, category_match: { category_id: 13, category_name_path: ["女装"] } }, "12", []],
  ["names kept with the same category", { payload: { category_id: 12 }, category_match: { category_id: "12", category_name_path: [" 女装 ", "上衣"] } }, "12", ["女装", "上衣"]],
  ["no names of a path that leads elsewhere", { category_id: "12", category_match: { category_id: "12", category_id_path: ["1", "13"], category_name: "上衣" } }, "12", []],
  ["the next names when some are only numbers", { category_id: "12", form: { category_name_path: ["1", "12"], category_path: ["女装"] } }, "12", ["女装"]],
  ["the leaf's name alone", { category_id: "12", form: { category_name: "上衣" } }, "12", ["上衣"]],
  ["no category under an invalid id", { category_id: "012", form: { category_id: "a1", category_name: "上衣" } }, "", []],
])("reads %s", (_case, record, id, path) => {
  expect(getPublishedCategory(record as PublishDraft)).toEqual({ id, path });
});
