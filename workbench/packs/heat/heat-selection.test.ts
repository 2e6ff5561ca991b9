/*
 * Checks the helpers behind the choice of heat pictures: searching entries, building picture
 * addresses and wording a refused request.
 */
import { expect, it, vi } from "vitest";
import { heatImageUrl, matchingEntries, readHeatSelection, type HeatEntry } from "./heat-selection";

const entry = (id: string, tag: string, ...names: string[]): HeatEntry => ({
  id, tag, usage_count: 0, ready: true, images: names.map((name) => ({ id: name, url: "", name })),
});

it("finds entries by tag and by picture name in any letter case", () => {
  const items = [entry("1", "夏季", "Dress-01.png"), entry("2", "冬季", "coat.png")];
  // The padded "  dress " is trimmed and matches "Dress-01.png", while 季 occurs in both tags and
  // finds both entries.
  expect(["  dress ", "季", "冬", "没有"].map((search) => matchingEntries(items, search).map(({ id }) => id))).toEqual([["1"], ["1", "2"], ["2"], []]);
});

it("loads the Core's pictures from the Core and others unchanged", () => {
  expect(heatImageUrl("/api/x")).toMatch(/^http:\/\/127\.0\.0\.1:17891\/api\/x$/);
  expect(heatImageUrl("https://a/b.png")).toBe("https://a/b.png");
});

// A text detail is shown as it is; a list is no sentence for the user, so the general message
// replaces it.
it.each([
  ["图库已变化", "图库已变化"],
  [["a"], "热图操作失败，请刷新后重试"],
])("tells a refusal with detail %j", async (detail, text) => {
  vi.stubGlobal("fetch", async () => Response.json({ detail }, { status: 409 }));
  await expect(readHeatSelection("p")).rejects.toThrow(text);
});
