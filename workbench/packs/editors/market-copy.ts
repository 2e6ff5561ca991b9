import type { MaterialPack, PackLocalization } from "../../../contracts/core/packs";
import { marketLanguage } from "../../../contracts/checks/market-language";

export type MarketCopy = Omit<PackLocalization, "source">;

/** The market's own copy; what it lacks comes from the pack. */
export function marketCopyOf(pack: MaterialPack, market: string): MarketCopy {
  const own = pack.localizations.find((entry) => entry.market_code === market);
  return {
    market_code: market,
    language: own?.language || marketLanguage(market),
    title: own?.title || pack.title,
    description: own?.description || pack.description,
  };
}
