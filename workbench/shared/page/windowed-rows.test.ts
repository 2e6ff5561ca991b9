/*
 * Pins how visibleRange turns a scroll position into a slice of rows plus the spacer heights
 * around it, with RowHeights supplying measured heights and an average for the rest. No DOM is
 * involved, so every pixel figure follows from the few heights measured in each test.
 */
import { expect, it } from "vitest";
import { RowHeights, visibleRange } from "./windowed-rows";

const rows = Array.from({ length: 1000 }, (_, index) => ({ key: String(index) }));

it("keeps the rows around the visible part and the height of all others", () => {
  const heights = new RowHeights();
  heights.measure("0", 100);
  heights.measure("1", 300); // 200 on average
  // Rows are taken until 600 + 500 = 1100 px are covered: 100, 400, 600, 800, 1000, 1200, hence
  // six.
  expect(visibleRange(rows, heights, 0, 600, 500)).toEqual({ start: 0, end: 6, before: 0, after: 994 * 200 });
  const middle = visibleRange(rows, heights, 50_000, 600, 500);
  expect(middle.before).toBeLessThanOrEqual(49_500);
  expect(middle.before + (middle.end - middle.start) * 200).toBeGreaterThanOrEqual(51_100);
  expect(middle.before + (middle.end - middle.start) * 200 + middle.after).toBe(200_000);
  expect(visibleRange(rows, heights, 1e9, 600, 500)).toMatchObject({ end: 1000, after: 0 });
});

it("stays with the same rows at the end when they grow", () => {
  const heights = new RowHeights();
  const end = () => visibleRange(rows, heights, 1000 * 100 - 600, 600, 300);
  for (const key of ["0", "1", "2"]) heights.measure(key, 100);
  const { start } = end();
  for (const { key } of rows.slice(start)) heights.measure(key, 100);
  // Measuring a key again replaces its own height but not the average, which stays 1300 / 13 =
  // 100, so start remains 990.
  for (const { key } of rows.slice(start)) heights.measure(key, 130);
  expect(end()).toMatchObject({ start, before: start * 100 });
});

it("keeps rows that share merged cells together", () => {
  const heights = new RowHeights();
  heights.measure("0", 100);
  const groups = rows.map((row, index) => ({ ...row, props: { record: { span: index % 7 ? 0 : 7 } } }));
  // Row 19 is reached first, then start steps back to its group's head at 14; the end runs on from
  // 24 to 28.
  expect(visibleRange(groups, heights, 2000, 400, 0)).toEqual({ start: 14, end: 28, before: 1400, after: 97_200 });
});
