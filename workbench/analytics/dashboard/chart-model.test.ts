/*
 * Checks the chart's geometry and axis texts together with the small formatters for times,
 * percentages and picture addresses. The sizes are picked so that expected positions can be worked
 * out by hand.
 */
import { expect, test } from "vitest";
import type { DashboardTrendPoint } from "../../../contracts/core/analytics";
import { amount } from "../test-snapshot";
import { axisText, layOutChart, pointLabel } from "./chart-model";
import { percent, safeImage, stamp } from "./display-text";

/**
 * The order count equals the position in the list, and a null amount is marked partial. The date
 * pattern holds for up to nine values.
 */
const days = (...values: (string | null)[]): DashboardTrendPoint[] =>
  values.map((value, index) => ({ date: `2026-01-0${index + 1}`, orders: index, income: amount(value, value ? "complete" : "partial") }));

/**
 * Less the margins this leaves a plot 300 wide and 100 high, so four days stand at x 42, 142, 242
 * and 342.
 */
const SIZE = { width: 354, height: 143 };

test("a missing amount breaks the line, and its day can still be read", () => {
  const rows = days("10", "20", null, "0");
  const chart = layOutChart(rows, "income", SIZE);
  expect(chart.segments.map((segment) => segment.map(({ index }) => index))).toEqual([[0, 1], [3]]);
  expect(chart.segments[1]?.[0]).toMatchObject({ x: 342, y: chart.bottom });
  // Positions outside the plot are held to the first and last day; 242 finds the third day
  // although it has no point.
  expect([0, 242, 9999].map(chart.indexAt)).toEqual([0, 2, 3]);
  expect(pointLabel(rows[2]!, "income")).toBe("2026-01-03 · 预计收入 待返回/换算（已知部分）");
});

test("a single day stands in the middle, with one date", () => {
  const chart = layOutChart(days("5"), "income", SIZE);
  // 42 on the left plus half of 300.
  expect(chart.segments[0]?.[0]?.x).toBe(192);
  expect(chart.dates.map(({ text }) => text)).toEqual(["01.01"]);
  expect(chart.indexAt(10)).toBe(0);
});

// The last row guards against an exponent: 12340 to three digits would otherwise read "1.23e+4".
test.each([
  [23_000, "income", "2.3万"], [9.2, "orders", "9"], [0, "income", "0.0"], [0, "orders", "0"], [1500, "orders", "1.5k"], [12.3, "income", "12"],
  [1.234e8, "income", "1.23亿"], [1.234e12, "income", "12300亿"],
] as const)("%d on the axis of %s reads %s", (value, metric, text) => expect(axisText(value, metric)).toBe(text));

test("times without a zone are Beijing's", () => {
  expect(["2026-03-01 08:30:00", "2026-03-01T00:30:00Z", "2026-03-01T08:30:00+0800", "", "gestern"].map(stamp))
    .toEqual(["03/01 08:30", "03/01 08:30", "03/01 08:30", "暂无入库记录", "时间待核对"]);
  expect([0, -3.24, "12.5", null, "x"].map(percent)).toEqual(["0.0%", "-3.2%", "+12.5%", "", ""]);
});

test("pictures come from public addresses only", () => {
  expect(safeImage("https://img.example.com/a.jpg")).toBe("https://img.example.com/a.jpg");
  for (const address of [
    "http://img.example.com/a.jpg", "https://me@img.example.com/a.jpg", "https://LOCALHOST/a", "https://192.168.1.1/a", "https://172.20.0.1/a", "https://[::1]/a", "/a.jpg",
  ]) expect(safeImage(address), address).toBe("");
  // The private 172 block ends at 172.31, so this neighbour must still pass.
  expect(safeImage("https://172.32.0.1/a")).not.toBe("");
});
