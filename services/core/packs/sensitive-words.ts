import type { TitleSensitiveSettings } from "../../../contracts/core/title-sensitive";
import type { Core } from "../core";

export const sensitiveSettingsOf = (core: Core) =>
  core.store.value<TitleSensitiveSettings>("title-sensitive-settings", { words: ["最好", "第一", "free shipping"], store_credential_id: null });

const LATIN = String.raw`[\p{Script=Latin}\p{N}]`;

/** Finds a word in any letter case. Chinese has no spaces, but "art" is no part of "party". */
function patternOf(word: string): RegExp {
  const text = word.replaceAll(/[.*+?^${}()|[\]\\/]/g, String.raw`\$&`).replaceAll(/\s+/g, String.raw`\s+`);
  const isLatin = (character = "") => new RegExp(LATIN, "u").test(character);
  return new RegExp(`${isLatin(word[0]) ? `(?<!${LATIN})` : ""}${text}${isLatin(word.at(-1)) ? `(?!${LATIN})` : ""}`, "giu");
}

export const wordsIn = (text: string, words: string[]): string[] => words.filter((word) => patternOf(word).test(text));

/** The text without the words; its line breaks stay. */
export function withoutWords(text: string, words: string[]): string {
  const found = wordsIn(text, words);
  if (!found.length) return text;
  return found.reduce((rest, word) => rest.replaceAll(patternOf(word), " "), text).replaceAll(/[^\S\n]+/g, " ").trim();
}

/** Whether nothing that could be read is left of a text. */
export const isEmptied = (before: string, after: string): boolean => before !== after && !/[\p{L}\p{N}]/u.test(after);
