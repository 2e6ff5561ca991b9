import type { MaterialPack } from "../../../contracts/core/packs";

export interface Copy {
  title: string;
  description: string;
}

/** What a publication to this market carries: the site's own copy, else the pack's. */
export const publishedCopy = (pack: MaterialPack, market: string): Copy =>
  pack.localizations.find((entry) => entry.market_code === market) ?? pack;
