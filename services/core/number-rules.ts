import { LEAST_PRICE } from "../../contracts/checks/least-price";
import { readDecimal } from "../../contracts/checks/number-text";
import { refuse } from "./api-error";
import { isChanged } from "./is-changed";

export interface Limits {
  min: number;
  max: number;
  /** 0 for whole numbers. */
  decimals?: 0;
}

export const whole = (min: number, max: number): Limits => ({ min, max, decimals: 0 });

const PRICES: Limits = { min: LEAST_PRICE, max: 9_999_999.99 };
const STOCKS = whole(0, 9_999_999);

/** Refuses a number outside of its limits. */
export function checkNumber(value: unknown, { min, max, decimals }: Limits, name: string): void {
  const isWhole = decimals === 0;
  if (typeof value !== "number" || !(value >= min && value <= max) || (isWhole && !Number.isInteger(value))) {
    refuse(422, `${name}需为 ${min} 至 ${max} 之间的${isWhole ? "整数" : "数字"}`);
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
  checkNumber(price && Number(price), PRICES, `${place}的价格`);
  return price;
}
