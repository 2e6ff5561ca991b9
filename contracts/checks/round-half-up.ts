/** Half of the last place counts as a whole one, also where a product such as 15.9 × 1.15 comes out a hair below it. */
export function roundHalfUp(value: number, decimals: number): number {
  const factor = 10 ** decimals;
  return Math.round(Number((value * factor).toPrecision(14))) / factor;
}
