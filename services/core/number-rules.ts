import { LEAST_PRICE } from "../../contracts/checks/least-price";
import { readDecimal } from "../../contracts/checks/number-text";
import { refuse } from "./api-error";
import { isChanged } from "./is-changed";

type Range = readonly [least: number, most: number];

export const PUBLISHED_STOCKS: Range = [0, 999_999];
export const SOURCE_STOCKS: Range = [1, 999_999];
export const PRICE_MULTIPLIERS: Range = [0.01, 1000];
const PRICES: Range = [LEAST_PRICE, 9_999_999.99];
const STOCKS: Range = [0, 9_999_999];

const isWithin = (value: unknown, [least, most]: Range) => typeof value === "number" && value >= least && value <= most;

/** Refuses a number of the settings that is out of its range; with `decimals` it need not be whole. */
export function checkNumber(value: unknown, range: Range, name: string, decimals = false): void {
  if (!isWithin(value, range) || !(decimals || Number.isInteger(value))) {
    refuse(422, `${name}需为 ${range[0]} 至 ${range[1]} 之间的${decimals ? "数字" : "整数"}`);
  }
}

interface Offer {
  price: string;
  stock_quantity: number | null;
}

/** Reads the price and stock that a seller entered for a SKU; `before` is what it has now. */
export function readOffer(entered: Offer, place: string, before?: Offer): Offer {
  const { price, stock_quantity = null } = entered;
  if (stock_quantity !== null && isChanged(stock_quantity, before?.stock_quantity)) checkNumber(stock_quantity, STOCKS, `${place}的库存`);
  return { price: readPrice(price, place, before?.price), stock_quantity };
}

/** A price as plain decimal text, however it was typed. */
export function readPrice(entered: string, place: string, before?: string): string {
  if (!isChanged(entered, before)) return entered;
  const price = readDecimal(entered) ?? "";
  checkNumber(price && Number(price), PRICES, `${place}的价格`, true);
  return price;
}
