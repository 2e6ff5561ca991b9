// What a seller may set for publications, in the settings and for a single one.

export const PUBLISHED_STOCK = { min: 0, max: 999_999, decimals: 0 } as const;
/** SKUs with less than this at their source are left out. */
export const LEAST_SOURCE_STOCK = { min: 1, max: 999_999, decimals: 0 } as const;
export const PRICE_MULTIPLIER = { min: 0.01, max: 1000 } as const;
