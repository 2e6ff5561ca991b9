import type { MaterialPack, PackLocalization } from "../../../contracts/core/packs";
import { marketLabel } from "../../shared/markets";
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

/** What goes out in place of the pack's copy, where the site has its own. */
export function marketCopyNotice(pack: MaterialPack, market: string): string | undefined {
  const own = pack.localizations.find((entry) => entry.market_code === market);
  return own && `发布到${marketLabel(market)}的标题和描述取自“站点文案”：${own.title}`;
}
