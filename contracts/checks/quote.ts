// What SHEIN takes in a new quote of a price negotiation.

export const QUOTE_LIMITS = { min: 0.01, max: 99_999.99, decimals: 2 } as const;
export const LONGEST_QUOTE_REASON = 255;

/** Decimal text within the limits, without sign, exponent or leading zero. */
export function isQuoteAmount(value: unknown): value is string {
  if (typeof value !== "string" || !/^(0|[1-9]\d*)(\.\d+)?$/.test(value)) return false;
  const { min, max, decimals } = QUOTE_LIMITS;
  const [, fraction = ""] = value.split(".");
  return fraction.length <= decimals && Number(value) >= min && Number(value) <= max;
}
