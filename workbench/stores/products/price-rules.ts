// Prices of products listed at SHEIN: what is current, what counts as a change.
import type { PriceChangeReason, PriceUpdateItem, StorePriceRow } from "../../../contracts/core/store-products";

export const MAX_PRICE_CHANGES = 100;

/** SHEIN's reasons for changing a supply price; without them no supply price can be saved. */
export type PriceReasons = readonly PriceChangeReason[] | "failed";

export const currentPrice = ({ special_price, base_price }: Pick<StorePriceRow, "special_price" | "base_price">): number =>
  special_price && special_price > 0 ? special_price : base_price;

export const priceDecimals = (currency: string): number => (currency.toUpperCase() === "JPY" ? 0 : 2);

export const isSamePrice = (left: number, right: number): boolean => Math.abs(left - right) < 0.001;

export const smallestPrice = (currency: string): number => 10 ** -priceDecimals(currency);

export function roundPrice(value: number, currency: string): number {
  const factor = 10 ** priceDecimals(currency);
  return Math.max(smallestPrice(currency), Math.round((value + Number.EPSILON) * factor) / factor);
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

/** `values` by row key, `reasons` by SKC: one reason covers all its supply prices. */
export function collectPriceChanges(
  rows: readonly StorePriceRow[],
  values: Readonly<Record<string, number | undefined>>,
  reasons: Readonly<Record<string, string | undefined>>,
): PriceUpdateItem[] {
  return rows.flatMap((row) => {
    const price = values[priceRowKey(row)];
    if (price === undefined || !Number.isFinite(price) || price <= 0 || isSamePrice(price, currentPrice(row))) return [];
    const reason = row.price_kind === "cost" ? reasons[row.skc_name] : undefined;
    return [{ ...priceUpdate(row, price), ...(reason && { change_reason_code: reason }) }];
  });
}

/** How many lines the SKC's cell covers, by row: none for all but its first. */
export function skcRowSpans(rows: readonly StorePriceRow[]): number[] {
  return rows.map((row, index) => {
    const isFirst = rows.findIndex(({ skc_name }) => skc_name === row.skc_name) === index;
    return isFirst ? rows.filter(({ skc_name }) => skc_name === row.skc_name).length : 0;
  });
}
