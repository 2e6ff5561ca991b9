/*
 * Pins the rules of the dashboard's model functions, from formatting amounts and counts through
 * date ranges, the request address and rankings to the acceptance of a snapshot. Amounts are
 * decimal strings, and some cases use values that floating-point numbers could not tell apart.
 */
import { describe, expect, it, test } from "vitest";
import type { DashboardProductRow, DashboardStoreRow } from "../../contracts/core/analytics";
import {
  chartNumber, compareAmounts, countText, moneyText, presetDates, quantityText, queryPath, rankProducts, rankStores, requireSnapshot, validDates,
} from "./analytics-dashboard-model";
import { snapshot } from "./test-snapshot";

// The 20-digit amount and the kept trailing zero both rule out a detour through numbers. Spaces,
// exponents, a plus sign and a bare decimal point are refused.
test.each([
  ["1000.250", "1,000.250"], ["-1000", "-1,000"], ["0.5", "0.5"], ["12345678901234567890.1", "12,345,678,901,234,567,890.1"],
  [null, "—"], ["", "—"], [" 1", "—"], ["1e3", "—"], ["1.", "—"], ["+1", "—"],
])("amount %j reads %s", (value, text) => expect(moneyText(value)).toBe(text));

test("counts and quantities that cannot be told are not zero", () => {
  expect([1000, 0, 1.5, -1, "12"].map(countText)).toEqual(["1,000", "0", "—", "—", "—"]);
  const quantity = (quantity: number | null, missing_quantity_count: number) => quantityText({ quantity, missing_quantity_count } as DashboardProductRow);
  // A zero with missing quantities is unknown, since the missing ones might add to it; a 3 is
  // shown even with one missing.
  expect([quantity(null, 0), quantity(0, 1), quantity(0, 0), quantity(3, 1)]).toEqual(["待核对", "待核对", "0", "3"]);
  // The empty string has to give null, although Number would turn it into 0.
  expect([null, "", "12.5", -1, "x"].map(chartNumber)).toEqual([null, null, 12.5, null, null]);
});

test("presets count whole days, today included", () => {
  // One day in March, 28 in February and one in January make 30.
  expect(presetDates("30d", "2026-03-01")).toEqual({ start_date: "2026-01-31", end_date: "2026-03-01" });
  expect(presetDates("7d", "2026-01-10").start_date).toBe("2026-01-04");
  expect(presetDates("today", "2026-01-10").start_date).toBe("2026-01-10");
});

// Both ends count: 2025-01-01 to 2026-01-01 is 366 days and just allowed, one day more is not.
// 2023 has no 29 February.
test.each([
  ["2026-03-01", "2026-03-01", ""],
  ["2025-01-01", "2026-01-01", ""],
  ["2025-01-01", "2026-01-02", "单次最多查看 366 天"],
  ["2026-03-02", "2026-03-01", "开始日期不能晚于结束日期"],
  ["2023-02-29", "2023-03-01", "日期无效"],
  ["", "2023-03-01", "请选择开始和结束日期"],
])("from %s to %s: %s", (start_date, end_date, problem) => expect(validDates({ start_date, end_date })).toBe(problem));

test("the address names only what restricts", () => {
  const filters = { start_date: "2026-01-01", end_date: "2026-01-07", market: "", store_key: "a&b" };
  // The empty market is left out, and the escaped ampersand cannot begin another parameter.
  expect(queryPath(filters)).toBe("/api/analytics/dashboard?start_date=2026-01-01&end_date=2026-01-07&store_key=a%26b");
});

test("amounts are ordered exactly, larger first and missing ones last", () => {
  // The two longest values differ only in their last digit and would be equal as numbers. 1e3 is
  // no valid amount and ranks with null; the two keep their input order.
  const values = [null, "9", "1e3", "-1", "10", "0", "10000000000000000000.001", "10000000000000000000.002"];
  expect([...values].sort(compareAmounts)).toEqual(["10000000000000000000.002", "10000000000000000000.001", "10", "9", "0", "-1", null, "1e3"]);
  expect(compareAmounts("1.0", "1")).toBe(0);
});

test("rankings keep ten rows, equal ones by key", () => {
  // a and b tie at 5 and are ordered by key; d with a real 0 comes before c, whose quantity is
  // unknown.
  const products = [["c", null], ["b", 5], ["a", 5], ["d", 0]].map(([key, quantity]) => ({ key, quantity }) as DashboardProductRow);
  expect(rankProducts(products, "quantity").map(({ key }) => key)).toEqual(["a", "b", "d", "c"]);
  // Twelve stores with orders from 0 to 11, of which the two lowest must drop out.
  const stores = Array.from({ length: 12 }, (_, index) => ({ key: String(index), orders: index }) as DashboardStoreRow);
  expect(rankStores(stores, "orders").map(({ orders }) => orders)).toEqual([11, 10, 9, 8, 7, 6, 5, 4, 3, 2]);
});

describe("a snapshot is shown only", () => {
  const { filters } = snapshot();
  it.each([
    ["when it is complete", { schema_version: "1" }, "数据大屏返回内容不完整，请重试或更新客户端", false],
    ["in yuan", { currency: "USD" }, "数据大屏返回内容不完整，请重试或更新客户端", false],
    ["to its account", { account_id: "other" }, "本地服务账号与当前登录账号不一致，请重新登录后进入数据大屏", true],
    ["for its range", { filters: { ...filters, start_date: "2025-12-31" } }, "返回数据与当前筛选范围不一致，请重新读取", true],
  ])("%s", (_name, change, message, discardSnapshot) => {
    // Each row changes one field of a valid snapshot. The flag is false for a malformed answer and
    // true for one of another account or range.
    expect(() => requireSnapshot({ ...snapshot(), ...change }, ["member"], filters)).toThrow(expect.objectContaining({ message, discardSnapshot }));
  });

  it("and an absent market is the empty one", () => {
    const { market: _market, ...echoed } = filters;
    expect(() => requireSnapshot({ ...snapshot(), filters: echoed }, ["member"], filters)).not.toThrow();
    // With no accepted account, even an otherwise valid snapshot is refused.
    expect(() => requireSnapshot(snapshot(), [], filters)).toThrow();
  });
});
