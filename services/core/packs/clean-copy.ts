/*
 * Removes brand names and the given words from a pack's title and description and from those of
 * its sites, then shortens the titles to the store's limit if there is one. Cleaned copies stay
 * beside their originals until all have been checked, and the pack passed in is never modified:
 * the caller gets the changed texts and a status to keep. One emptied text fails the whole run and
 * returns no change.
 */
import type { MaterialPack } from "../../../contracts/core/packs";
import type { TitleLengthField, TitleSensitiveStatus } from "../../../contracts/core/title-sensitive";
import { shortenTitle } from "../tasks/copywriter";
import type { Copy } from "./pack-copy";
import { isEmptied, removeWords } from "./sensitive-words";

const BRANDS = ["Nordavo", "Trevanto", "Osolia", "Lumikka", "Mirva"];

/** What the chosen store says about titles in the product's category. */
export interface LengthRule {
  store_name: string;
  /** Null when the store gave none: titles stay as long as they are. */
  limit: number | null;
  error?: string;
}

interface Cleaning {
  /** The changed texts; nothing when the pack stays as it was. */
  change?: Pick<MaterialPack, "title" | "description" | "localizations">;
  status: Pick<TitleSensitiveStatus, "state" | "result" | "error">;
}

/** Cleans every copy that a publication may carry, all or none: a site's own goes before the pack's. */
export function cleanPack(pack: MaterialPack, words: string[], rule: LengthRule | undefined): Cleaning {
  const all = [...BRANDS, ...words];
  const clean = (copy: Copy, id: string, label: string) => {
    const title = removeWords(copy.title, all);
    const description = removeWords(copy.description, all);
    // Shortening comes after removal, so words that go anyway don't use up the limit; `title.text`
    // remains at hand to tell later whether shortening did anything.
    const after: Copy = { title: rule?.limit ? shortenTitle(title.text, rule.limit) : title.text, description: description.text };
    return { copy, id, label, title, description, after };
  };
  // Keeps the order of `pack.localizations`: the result matches sites to their cleaned texts by
  // index.
  const sites = pack.localizations.map((copy) => clean(copy, `title-${copy.market_code}`, `${copy.market_code} 站点标题`));
  const own = clean(pack, "title", "素材包标题");
  const cleaned = [...sites, own];
  if (cleaned.some(({ copy, after }) => isEmptied(copy.title, after.title) || isEmptied(copy.description, after.description))) {
    return { status: { state: "failed", error: "删除后标题或描述为空，已保留原文，请手动修改" } };
  }

  const isChanged = cleaned.some(({ copy, after }) => copy.title !== after.title || copy.description !== after.description);
  // Filters the word list rather than joining the findings, so a word removed from three copies is
  // reported once, in list order.
  const removedFrom = (...parts: (keyof Copy)[]) =>
    all.filter((word) => cleaned.some((entry) => parts.some((part) => entry[part].removed.includes(word))));
  const removed = removedFrom("title", "description");
  // `...rule` follows `limit: null` and so overrides it. With a limit, a title that only lost
  // words is "checked"; one that was also cut is "shortened".
  const fields = cleaned.map(({ copy, id, label, title, after }): TitleLengthField => ({
    id, label, before_length: copy.title.length, after_length: after.title.length, limit: null, source: "official", ...rule,
    state: rule?.limit === null ? "deferred" : after.title === title.text ? "checked" : "shortened", before: copy.title, after: after.title,
  }));
  return {
    ...(isChanged && { change: { ...own.after, localizations: pack.localizations.map((entry, index) => ({ ...entry, ...sites[index]?.after })) } }),
    status: {
      state: "done",
      result: {
        removed,
        brands: removed.filter((word) => BRANDS.includes(word)),
        sensitive_words: removed.filter((word) => words.includes(word)),
        title_removed: removedFrom("title"),
        description_removed: removedFrom("description"),
        original_titles: cleaned.map(({ id, copy }) => ({ id, title: copy.title })),
        ...(rule && { title_length: { complete: true, changed_fields: fields.filter(({ state }) => state === "shortened").length, fields } }),
      },
    },
  };
}
