import type { MaterialPack } from "../../../contracts/core/packs";

export interface Copy {
  title: string;
  description: string;
}

/** What a publication to this market carries: the site's own copy, else the pack's. */
export const publishedCopy = (pack: MaterialPack, market: string): Copy & { language?: string } =>
  pack.localizations.find((entry) => entry.market_code === market) ?? pack;

/** The pack with other words for that market. */
export function withPublishedCopy<T extends MaterialPack>(pack: T, market: string, copy: Copy): T {
  const { title, description } = copy;
  const published = publishedCopy(pack, market);
  if (published === pack) return { ...pack, title, description };
  return { ...pack, localizations: pack.localizations.map((entry) => (entry === published ? { ...entry, title, description } : entry)) };
}
