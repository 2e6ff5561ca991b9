import type { TitleSensitiveSettings } from "../../../contracts/core/title-sensitive";
import { searchText } from "../../../contracts/checks/search-text";
import type { Core } from "../core";

export const sensitiveSettingsOf = (core: Core) =>
  core.store.value<TitleSensitiveSettings>("title-sensitive-settings", { words: ["最好", "第一", "free shipping"], store_credential_id: null });

const LATIN = String.raw`[\p{Script=Latin}\p{N}]`;

const escaped = (text: string) => text.replaceAll(/[.*+?^${}()|[\]\\/]/g, String.raw`\$&`).replaceAll(/\s+/g, String.raw`\s+`);

/** Finds a word in any letter case. Chinese has no spaces, but "art" is no part of "party". */
function patternOf(word: string): RegExp {
  const text = [...new Set([word, searchText(word)])].filter(Boolean).map(escaped).join("|");
  const isLatin = (character = "") => new RegExp(LATIN, "u").test(character);
  return new RegExp(`${isLatin(word[0]) ? `(?<!${LATIN})` : ""}(?:${text})${isLatin(word.at(-1)) ? `(?!${LATIN})` : ""}`, "giu");
}

/** The text without the words, its line breaks kept, and which of them it held. Of "free" and "free shipping" the longer goes first. */
export function removeWords(text: string, words: string[]): { text: string; removed: string[] } {
  const removed = new Set<string>();
  let rest = text;
  for (const word of words.toSorted((a, b) => b.length - a.length)) {
    const without = rest.replaceAll(patternOf(word), " ");
    if (without !== rest) removed.add(word);
    rest = without;
  }
  return { text: removed.size ? rest.replaceAll(/[^\S\n]+/g, " ").trim() : text, removed: words.filter((word) => removed.has(word)) };
}

/** Whether nothing that could be read is left of a text. */
export const isEmptied = (before: string, after: string): boolean => before !== after && !/[\p{L}\p{N}]/u.test(after);
