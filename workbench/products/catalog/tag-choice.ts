const storageKey = (market: string) => `ai-catalog-tag:${market.toUpperCase() || "ALL"}`;

/** The tag by which the seller filters this market's products; empty for all. */
export const storedCatalogTag = (market: string): string => sessionStorage.getItem(storageKey(market)) ?? "";

export const storeCatalogTag = (market: string, tag: string): void => sessionStorage.setItem(storageKey(market), tag);

export const forgetCatalogTag = (market: string): void => sessionStorage.removeItem(storageKey(market));
