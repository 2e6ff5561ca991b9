/*
 * Checks the dashboard against itself: orders must add up to the same total by day, by store and
 * by market, and income without an exchange rate must be reported as partial.
 */
import { expect, test } from "vitest";
import type { DashboardSnapshot } from "../../../../contracts/core/analytics";
import { openTestCore } from "../../test-core";

test("the dashboard adds up, and says what it could not count", async () => {
  const { call } = openTestCore();
  const read = (query: string) => call<DashboardSnapshot>("GET", `/api/analytics/dashboard?${query}`);
  const all = await read("start_date=2026-01-01&end_date=2026-05-01");
  expect(all.metrics.orders).toBe(200);
  expect(all.metrics.income).toMatchObject({ status: "partial", total_count: 200, missing_rate_count: 19 });
  expect(all.warnings[0]).toContain("19");
  for (const rows of [all.trend, all.store_ranking, all.markets]) expect(rows.reduce((sum, row) => sum + row.orders, 0)).toBe(200);
  const sum = all.store_ranking.reduce((cents, row) => cents + Math.round(Number(row.income.value ?? 0) * 100), 0);
  // Store incomes are rounded to cents one by one, so the sum may be off by up to one cent per
  // store.
  expect(Math.abs(sum - Math.round(Number(all.metrics.income.value) * 100))).toBeLessThanOrEqual(all.store_ranking.length);
  const abroad = await read("start_date=2026-01-01&end_date=2026-05-01&market=NZ");
  expect(abroad.metrics.income).toMatchObject({ value: null, status: "partial" });
  expect(abroad.options).toEqual(all.options);
  // A narrower filter changes the scope but not the owner.
  expect([abroad.owner_token === all.owner_token, abroad.scope_key === all.scope_key]).toEqual([true, false]);
});
