// Exact amounts as whole millionths of a currency unit. Amounts travel as decimal text, never as floating-point numbers.

export const UNIT = 1_000_000n;
const CENT = UNIT / 100n;

/** The smallest amount that a quote may carry; every other currency has cents. */
const TICKS: Readonly<Record<string, bigint>> = {
  JPY: UNIT,
  KRW: UNIT,
  CLP: UNIT,
  HUF: UNIT,
  ISK: UNIT,
  VND: 100n * UNIT,
  IDR: 100n * UNIT,
};

export const tickOf = (currency: string): bigint => TICKS[currency] ?? CENT;

export const isCurrency = (value: unknown): value is string => typeof value === "string" && /^[A-Z]{3}$/.test(value);

/** Of digits with at most six decimals, a leading "-" included; callers have tested the text. */
export function toMicros(text: string): bigint {
  const [whole = "", fraction = ""] = text.split(".");
  return BigInt(whole + fraction.padEnd(6, "0"));
}

/** An amount that is a multiple of the currency's tick, as a quote writes it. */
export function quoteText(micros: bigint, currency: string): string {
  return tickOf(currency) < UNIT ? centsText(micros / CENT) : String(micros / UNIT);
}

/** value / scale with exactly two decimals, rounded half away from zero; never "-0.00". */
export function twoDecimals(value: bigint, scale: bigint): string {
  const magnitude = value < 0n ? -value : value;
  const hundredths = (magnitude * 100n + scale / 2n) / scale;
  return (value < 0n && hundredths > 0n ? "-" : "") + centsText(hundredths);
}

const centsText = (cents: bigint) => `${cents / 100n}.${String(cents % 100n).padStart(2, "0")}`;
