/*
 * Pins down how a keyword file becomes rows: one test gives text to the parser, the other gives
 * raw bytes to the decoder that stands before it.
 */
import { expect, test } from "vitest";
import { csvText, parseTrendCsv, splitTrendList } from "./trend-csv";

test("columns count by place; the heading and rows without a keyword are dropped", () => {
  // The heading is known by its second cell, in any case of letters. The full-width comma splits
  // the tags but not the columns, and a sixth column is ignored.
  const text = 'x,KEYWORD\r\n\r\nlinen apron, 家居 ,88,小众,夏季，度假,more\n,skipped\n"a,b",,hot\nmug\n';
  expect(parseTrendCsv(text)).toEqual([
    { keyword: "linen apron", category: "家居", score: 88, observation: "小众", sources: ["CSV"], tags: ["夏季", "度假"] },
    { keyword: '"a', category: 'b"', score: 0, observation: "hot", sources: ["CSV"], tags: [] },
    { keyword: "mug", category: "", score: 0, observation: "", sources: ["CSV"], tags: [] },
  ]);
  expect(parseTrendCsv("mug,,８５")[0]?.score).toBe(85);
  // Null marks a score that cannot be read, while a missing one, as for "mug" above, is 0.
  expect(parseTrendCsv("mug,,many")[0]?.score).toBeNull();
  expect(parseTrendCsv("关键词,类目")).toEqual([]);
  expect(splitTrendList("a, b，c\n")).toEqual(["a", "b", "c"]);
});

test.each([
  ["UTF-8 with a mark, as spreadsheets save it", [0xef, 0xbb, 0xbf, 0xe9, 0x94, 0x85, 0x09, 0x0d, 0x0a], "锅\t\r\n"],
  ["GBK", [0xb9, 0xd8, 0xbc, 0xfc, 0xb4, 0xca], undefined],
  ["bytes that are no text", [0x50, 0x4b, 0x03, 0x04], undefined],
])("a file of keywords: %s", (_kind, bytes, text) => {
  expect(csvText(new Uint8Array(bytes).buffer)).toBe(text);
});
