const DECIMAL = /^(-?)(\d+)(?:\.(\d*))?$/;

/** Decimal text as a whole number of its last place. */
function unitsOf(value: unknown): { units: bigint; places: number } | undefined {
  const match = DECIMAL.exec(String(value).trim());
  if (!match) return undefined;
  const [, sign, whole, fraction = ""] = match;
  return { units: BigInt(`${sign}${whole}${fraction}`), places: fraction.length };
}

/** An amount at a rate, in yuan with two decimals; half a fen counts as a whole one. Undefined when either is no plain decimal. */
export function inYuan(amount: unknown, rate: unknown): string | undefined {
  const [left, right] = [unitsOf(amount), unitsOf(rate)];
  if (!left || !right) return undefined;
  const product = left.units * right.units * 100n;
  const one = 10n ** BigInt(left.places + right.places);
  const size = product < 0n ? -product : product;
  const fen = String((size * 2n + one) / (one * 2n)).padStart(3, "0");
  return `${product < 0n && /[1-9]/.test(fen) ? "-" : ""}${fen.slice(0, -2)}.${fen.slice(-2)}`;
}
