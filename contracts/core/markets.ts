/** The markets of the workbench. */
export const MARKET_CODES = ["US", "GB", "CA", "MX", "FR", "DE"] as const;

export type MarketCode = (typeof MARKET_CODES)[number];

/** The same in the order in which filters offer them. */
export const MARKETS_TO_FILTER: readonly string[] = [...new Set(["MX", ...MARKET_CODES])];

/** Where a store can be. JP is no market of the workbench. */
export const STORE_SITES: readonly string[] = [...MARKETS_TO_FILTER, "JP"];
