/*
 * Picks the rows that carry a buyers' price, groups them by site and currency, and turns the
 * prices typed for one group into update items. The text from siteGroup ties this together: row
 * keys, the default choice, the displayed name and the one-site check depend on its form.
 */
import type { PriceUpdateItem, StorePriceRow, StoreProductDetail } from "../../../contracts/core/store-products";
import { MARKETS } from "../../shared/markets";
import { isEdited, priceDecimals, priceUpdate, typedPrice, type TypedPrices } from "./price-rules";

export type SellingRow = StorePriceRow & { site: string };

export const siteGroup = (row: StorePriceRow): string => `${row.site}|${row.currency}`;

export const siteName = (group: string): string => group.replace("|", " · ");

export const retailRowKey = (row: StorePriceRow): string => `${row.sku_code}|${siteGroup(row)}`;

const isSelling = (row: StorePriceRow): row is SellingRow => row.price_kind === "selling" && Boolean(row.site && row.currency);

export const sellingRows = (detail: Pick<StoreProductDetail, "price_rows"> | undefined): SellingRow[] =>
  detail?.price_rows.filter(isSelling) ?? [];

/** The site of the active market, by its code or else by its currency; none when that is not certain. */
export function defaultSiteGroup(rows: readonly SellingRow[], activeMarket: string): string {
  const market = activeMarket.toLowerCase();
  const groups = (of: readonly SellingRow[]) => [...new Set(of.map(siteGroup))];
  if (!market) return groups(rows).length === 1 ? groups(rows)[0]! : "";
  // Matches a whole site code or its last part after a hyphen: for market "US" both "us" and
  // "shein-us" fit, while "plus" does not.
  const bySite = rows.find(({ site }) => site.toLowerCase() === market || site.toLowerCase().endsWith(`-${market}`));
  if (bySite) return siteGroup(bySite);
  // A currency settles the site only when a single group uses it; with two groups in EUR the
  // seller has to choose.
  const byCurrency = groups(rows.filter(({ currency }) => currency === marketCurrency(activeMarket)));
  return byCurrency.length === 1 ? byCurrency[0]! : "";
}

const marketCurrency = (market: string) => (market === "JP" ? "JPY" : MARKETS.find(({ value }) => value === market)?.currency);

/** The changed prices of one site; fails with the sentence to show. */
export function makeSellingUpdate(rows: readonly StorePriceRow[], prices: TypedPrices): PriceUpdateItem[] {
  // An empty list passes both tests and gives no items, which the dialog reports as no change.
  if (!rows.every(isSelling) || new Set(rows.map(siteGroup)).size > 1) throw new Error("只能提交当前一个站点的买家售价");
  return rows.flatMap((row) => {
    const typed = prices[retailRowKey(row)];
    if (!isEdited(row, typed)) return [];
    const price = typedPrice(typed);
    if (!price || price <= 0) throw new Error("请输入大于 0 的有效售价");
    // Refuses excess decimals instead of rounding them away: 12.345 in USD is about 0.005 off its
    // two-decimal form and fails, while 12.34 passes. The tolerance leaves room for floating-point
    // error.
    if (Math.abs(price - Number(price.toFixed(priceDecimals(row.currency)))) > 1e-8) throw new Error(`${row.currency} 的小数位数不正确`);
    return [priceUpdate(row, price)];
  });
}
