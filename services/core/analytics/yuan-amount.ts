/*
 * Adds up money in mixed currencies as one yuan figure. A value without an amount, a finite number
 * or a currency is just counted; the others go into their currency's sum, and the sums are
 * converted afterwards. The counts decide between a complete and a partial result; an empty list
 * is complete with "0.00".
 */
import type { DashboardAmount } from "../../../contracts/core/analytics";
import { type Rates, yuanOf } from "../settings/exchange-rates";

export interface Money {
  amount: unknown;
  currency: string | undefined;
}

/** Sums what can be put into yuan and tells what could not; a missing amount is never a zero. */
export function sumInYuan(values: Money[], rates: Rates): DashboardAmount {
  const missing = { missing_amount_count: 0, invalid_amount_count: 0, missing_currency_count: 0, missing_rate_count: 0 };
  const cents = new Map<string, number>();
  let known_count = 0;
  for (const { amount, currency } of values) {
    // Tested before Number(), which would turn null and "" into a valid 0.
    if (amount === undefined || amount === null || amount === "") missing.missing_amount_count += 1;
    else if (!Number.isFinite(Number(amount))) missing.invalid_amount_count += 1;
    else if (!currency) missing.missing_currency_count += 1;
    else {
      // Whole cents keep float errors out of the sum: 0.1 and 0.2 become 10 + 20 = 30, later
      // "0.30". An amount without a rate is added too, so its currency still gets a row, with cny
      // null.
      cents.set(currency, (cents.get(currency) ?? 0) + Math.round(Number(amount) * 100));
      if (yuanOf(amount, currency, rates)) known_count += 1;
      else missing.missing_rate_count += 1;
    }
  }
  const by_currency = Array.from(cents, ([currency, sum]) => {
    const amount = (sum / 100).toFixed(2);
    return { currency, amount, rate: currency === "CNY" ? "1" : rates[currency] ?? "", cny: yuanOf(amount, currency, rates) || null };
  });
  const total = by_currency.reduce((sum, row) => sum + Math.round(Number(row.cny ?? 0) * 100), 0);
  return {
    value: values.length && !known_count ? null : (total / 100).toFixed(2),
    status: known_count === values.length ? "complete" : "partial",
    known_count,
    total_count: values.length,
    ...missing,
    by_currency,
  };
}
