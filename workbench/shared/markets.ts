export interface MarketOption {
  value: string;
  label: string;
  /** ISO 4217. */
  currency: string;
}

export const MARKETS: readonly MarketOption[] = [
  { value: "US", label: "美国", currency: "USD" },
  { value: "GB", label: "英国", currency: "GBP" },
  { value: "CA", label: "加拿大", currency: "CAD" },
  { value: "MX", label: "墨西哥", currency: "MXN" },
  { value: "FR", label: "法国", currency: "EUR" },
  { value: "DE", label: "德国", currency: "EUR" },
];

export function marketLabel(code: string): string {
  return MARKETS.find((market) => market.value === code)?.label ?? code;
}

export function marketShopperLabel(code: string): string {
  return `${marketLabel(code)} SHEIN 用户`;
}
