import { expect, test } from "vitest";
import { parseTrendCsv, splitTrendList } from "./trend-csv";

test("columns count by place; the heading and rows without a keyword are dropped", () => {
  const text = 'x,KEYWORD\r\n\r\nlinen apron, 家居 ,88,小众,夏季，度假,more\n,skipped\n"a,b",,hot\nmug\n';
  expect(parseTrendCsv(text)).toEqual([
    { keyword: "linen apron", category: "家居", score: 88, observation: "小众", sources: ["CSV"], tags: ["夏季", "度假"] },
    { keyword: '"a', category: 'b"', score: 0, observation: "hot", sources: ["CSV"], tags: [] },
    { keyword: "mug", category: "", score: 0, observation: "", sources: ["CSV"], tags: [] },
  ]);
  expect(parseTrendCsv("mug,,many")[0]?.score).toBeNull();
  expect(parseTrendCsv("关键词,类目")).toEqual([]);
  expect(splitTrendList("a, b，c\n")).toEqual(["a", "b", "c"]);
});
