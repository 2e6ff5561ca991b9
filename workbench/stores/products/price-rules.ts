// Prices of products listed at SHEIN: what is current, what counts as a change.
import { readNumber } from "../../../contracts/checks/number-text";
import { roundHalfUp } from "../../../contracts/checks/round-half-up";
import type { PriceChangeReason, PriceUpdateItem, StorePriceRow } from "../../../contracts/core/store-products";
import { numberProblem, type NumberLimits } from "../../shared/fields/number-limits";

export const MAX_PRICE_CHANGES = 100;

/** SHEIN's reasons for changing a supply price; without them no supply price can be saved. */
export type PriceReasons = readonly PriceChangeReason[] | "failed";

export const currentPrice = ({ special_price, base_price }: Pick<StorePriceRow, "special_price" | "base_price">): number =>
  special_price && special_price > 0 ? special_price : base_price;

export const priceDecimals = (currency: string): number => (currency.toUpperCase() === "JPY" ? 0 : 2);

const isSamePrice = (left: number, right: number): boolean => Math.abs(left - right) < 0.001;

/** "USD 20.70". */
export const priceText = (currency: string | null | undefined, price: number): string => `${currency ?? ""} ${writtenPrice(price, currency ?? "")}`.trim();

/** What the seller has typed, by row key; the other rows keep their current price. */
export type TypedPrices = Readonly<Record<string, string>>;

/** A price as its field shows it, with all decimals of the currency. */
export function writtenPrice(price: number, currency: string): string {
  const written = price.toFixed(priceDecimals(currency));
  return Number(written) === price ? written : String(price);
}

export const fieldPrice = (row: StorePriceRow, typed: string | undefined): string => typed ?? writtenPrice(currentPrice(row), row.currency);

const priceLimits = (currency: string): NumberLimits => ({
  missing: "请输入价格",
  min: smallestPrice(currency),
  decimals: priceDecimals(currency),
});

const smallestPrice = (currency: string): number => 10 ** -priceDecimals(currency);

export function roundPrice(value: number, currency: string): number {
  return Math.max(smallestPrice(currency), roundHalfUp(value, priceDecimals(currency)));
}

export const priceRowKey = (row: StorePriceRow): string => `${row.price_kind}:${row.sku_code}:${row.site ?? ""}:${row.currency}`;

export function priceUpdate(row: StorePriceRow, price: number): PriceUpdateItem {
  return {
    price_kind: row.price_kind,
    skc_name: row.skc_name,
    product_code: row.sku_code,
    currency_code: row.currency,
    ...(row.site && { site: row.site }),
    price,
  };
}

/** NaN for text that is no price. */
export const typedPrice = (typed = ""): number => readNumber(typed) ?? NaN;

export const isEdited = (row: StorePriceRow, typed: string | undefined): boolean =>
  typed !== undefined && !isSamePrice(typedPrice(typed), currentPrice(row));

/** What is wrong with a price; one that was left alone is never held against the seller. */
export const priceProblem = (row: StorePriceRow, typed: string | undefined): string | undefined =>
  isEdited(row, typed) ? numberProblem(typed, priceLimits(row.currency)) : undefined;

/** Why the prices cannot be submitted as they stand, or "". */
export function priceFault(rows: readonly StorePriceRow[], prices: TypedPrices): string {
  for (const row of rows) {
    const problem = priceProblem(row, prices[priceRowKey(row)]);
    if (problem) return `SKU ${row.sku_code}：${problem}`;
  }
  return "";
}

/** One reason, by SKC, covers all its supply prices. */
export function collectPriceChanges(
  rows: readonly StorePriceRow[],
  prices: TypedPrices,
  reasons: Readonly<Record<string, string | undefined>>,
): PriceUpdateItem[] {
  return rows.flatMap((row) => {
    const typed = prices[priceRowKey(row)];
    if (!isEdited(row, typed)) return [];
    const reason = row.price_kind === "cost" ? reasons[row.skc_name] : undefined;
    return [{ ...priceUpdate(row, typedPrice(typed)), ...(reason && { change_reason_code: reason }) }];
  });
}

/** How many lines the SKC's cell covers, by row: none for all but its first. */
export function skcRowSpans(rows: readonly StorePriceRow[]): number[] {
  return rows.map((row, index) => {
    const isFirst = rows.findIndex(({ skc_name }) => skc_name === row.skc_name) === index;
    return isFirst ? rows.filter(({ skc_name }) => skc_name === row.skc_name).length : 0;
  });
}
