/**
 * Resolves a market code to the longitude and latitude of its marker through one constant table.
 * The check for a location goes through the same lookup, so the two agree on each input.
 */
type Place = readonly [longitude: number, latitude: number];

/** Where a market's marker stands on the globe. */
const PLACES: ReadonlyMap<string, Place> = new Map([
  ["MX", [-102.5, 23.6]],
  ["US", [-98, 38.5]],
  ["GB", [-2, 54]],
  ["UK", [-2, 54]],
  ["DE", [10.4, 51]],
  ["FR", [2.3, 46]],
  ["CA", [-106, 57]],
  ["BR", [-51, -14]],
  ["AU", [134, -25]],
  ["SA", [45, 24]],
  ["AE", [54, 24]],
  ["ES", [-4, 40]],
  ["IT", [12.5, 42]],
  ["JP", [138, 37]],
  ["KR", [128, 36]],
  ["CN", [104, 35]],
  ["PL", [19, 52]],
  ["NL", [5, 52]],
  ["BE", [4, 50.5]],
  ["SE", [16, 62]],
  ["ZA", [25, -29]],
  ["IN", [79, 22]],
]);

/**
 * Null and undefined become the empty string, which the table lacks, and so give undefined; "gb"
 * is upper-cased and gives [-2, 54].
 */
export const placeOf = (code: unknown): Place | undefined => PLACES.get(String(code ?? "").toUpperCase());

export const hasLocation = (code?: unknown): boolean => placeOf(code) !== undefined;
