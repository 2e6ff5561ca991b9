/*
 * Joins each market code with its label and currency for use as options, in the order of
 * `MARKET_CODES`, and finds labels by code.
 */
import { MARKET_CODES, type MarketCode } from "../../contracts/core/markets";

export interface MarketOption {
  value: string;
  label: string;
  /** ISO 4217. */
  currency: string;
}

/**
 * Keyed by `MarketCode`, so a code added there without details here fails the type check.
 */
const DETAILS: Record<MarketCode, Omit<MarketOption, "value">> = {
  US: { label: "美国", currency: "USD" },
  GB: { label: "英国", currency: "GBP" },
  CA: { label: "加拿大", currency: "CAD" },
  MX: { label: "墨西哥", currency: "MXN" },
  FR: { label: "法国", currency: "EUR" },
  DE: { label: "德国", currency: "EUR" },
};

export const MARKETS: readonly MarketOption[] = MARKET_CODES.map((value) => ({ value, ...DETAILS[value] }));

/**
 * A code that isn't listed comes back unchanged, so there is still something to show.
 */
export function marketLabel(code: string): string {
  return MARKETS.find((market) => market.value === code)?.label ?? code;
}

export function marketShopperLabel(code: string): string {
  return `${marketLabel(code)} SHEIN 用户`;
}
