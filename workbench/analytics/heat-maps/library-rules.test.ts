/*
 * Checks with small literal inputs how the library names tags, splits pasted lines, orders images
 * and portions uploads.
 */
import { expect, test } from "vitest";
import type { HeatMapItem } from "../../../contracts/core/heat-maps";
import { displayList, linkLines, tagOptions, tagProblem, uploadPortions } from "./library-rules";

test("a tag is named once, whatever its letter case", () => {
  expect(tagOptions(["Summer"], " summer ")).toHaveLength(1);
  expect(tagOptions(["Summer"], " all ").at(-1)).toEqual({ value: "all", label: "新建标签「all」" });
  expect([" ", "a".repeat(40), "a".repeat(41)].map(tagProblem)).toEqual(["请选择或新建标签", "", "热图标签不能超过 40 个字符"]);
  expect(linkLines("a\r\n\n b \na")).toEqual(["a", "b"]);
});

test("ties keep the order of the list, and what was never used comes last", () => {
  // Neither "" nor "x" can be parsed as a date, so a and c both count as never used and tie behind
  // b.
  const items = [["a", "", 1], ["b", "2026-01-01", 2], ["c", "x", 1]].map(([tag, last_used_at, usage_count]) => ({ tag, last_used_at, usage_count }) as HeatMapItem);
  const order = (search: string, sort: Parameters<typeof displayList>[2]) => displayList(items, search, sort).map(({ tag }) => tag).join("");
  expect([order("", "last-used"), order("", "least-used"), order(" B", "updated")]).toEqual(["bac", "acb", "b"]);
});

test("many or large files go in several requests, in their order and none twice", () => {
  // Ten of the 1 MB files fill the first request by number. The other two and a 30 MB file make 32
  // MB; the next 30 would pass 50 MB and starts a new one. The 200 MB file goes alone.
  const sizes = [...Array<number>(12).fill(1), 30, 30, 200, 20];
  const portions = uploadPortions(sizes.map((size) => ({ size: size * 1024 * 1024 })));
  expect(portions.map((files) => files.length)).toEqual([10, 3, 1, 1, 1]);
});
