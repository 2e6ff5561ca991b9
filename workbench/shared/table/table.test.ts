/*
 * Checks the paging defaults with their overrides, and the height calculation for a table body,
 * both as plain functions without rendering.
 */
import { expect, it } from "vitest";
import { adaptiveBodyHeight } from "./adaptive-table-scroll";
import { tablePagination } from "./table";

it("lets every paging value be overridden", () => {
  expect(tablePagination()).toMatchObject({ defaultPageSize: 20, pageSizeOptions: [10, 20, 50, 100] });
  const chosen = tablePagination({ pageSize: 50, pageSizeOptions: [50] });
  expect(chosen).toMatchObject({ pageSize: 50, pageSizeOptions: [50], showSizeChanger: true });
  expect(chosen).not.toHaveProperty("defaultPageSize");
});

it("gives the table body what the window leaves", () => {
  const measure = { windowHeight: 700, cardTop: 200, cardHeight: 400, bodyHeight: 300, bottomGap: 24, minHeight: 120 };
  // The card needs 400 - 300 = 100 px around the body, leaving 700 - 200 - 24 - 100 = 376.
  expect(adaptiveBodyHeight(measure)).toBe(376);
  // Here -24 px would be left, so the minimum applies.
  expect(adaptiveBodyHeight({ ...measure, windowHeight: 300 })).toBe(120);
});
