/*
 * Gathers the texts that name a value, under whatever keys a loosely shaped record holds them,
 * into pairs of language and text. Plain keys are read first, then nested containers, then other
 * keys that look like labels. Duplicates are dropped at the end, so the earliest find keeps its
 * place.
 */
import { isRecord } from "../../../contracts/checks/contract-values";
import { firstPrimitive, primitiveText, type LooseRecord } from "./loose-record";

export interface LabelEntry {
  language: string;
  text: string;
}

const PLAIN_KEYS = ["name", "attribute_value", "attributeValue", "value_name", "valueName", "display_name", "displayName", "label", "text"];
const CONTAINER_KEYS = ["labels", "names", "translations", "i18n", "multilingual_labels", "multilingualLabels", "language_values", "languageValues"];
const LANGUAGE_KEYS = ["language", "lang", "locale", "language_code", "languageCode", "locale_code", "localeCode"];
const TEXT_KEYS = ["name", "value", "label", "text", "translation", "attribute_value", "attributeValue"];
/**
 * Finds a whole word between separators or a capitalised camel-case part: "color_name" and
 * "colorName" match, "filename" does not.
 */
const OTHER_LABEL = /(?:^|[_-])(?:name|label|value|text)(?:$|[_-])|(?:Name|Label|Value|Text)(?:[A-Z]|$)/;
const NO_OTHER_LABEL = new Set([...PLAIN_KEYS, ...CONTAINER_KEYS, "attribute_value_id", "attributeValueId"]);
const MAX_DEPTH = 3;

export function distinctLabels(labels: readonly LabelEntry[]): LabelEntry[] {
  const known = new Set<string>();
  return labels.filter(({ language, text }) => {
    // The JSON array keeps language and text apart whatever characters they hold. "EN" and "en"
    // with the same text count as one.
    const key = JSON.stringify([language.toLowerCase(), text]);
    // add returns the set itself, which is truthy, so a new key passes the filter.
    return !known.has(key) && known.add(key);
  });
}

/** What a fixed value is called, in every language and under every key that the platform uses. */
export function collectLabelEntries(record: LooseRecord): LabelEntry[] {
  const labels: LabelEntry[] = [];
  const add = (language: string, value: unknown) => {
    const text = primitiveText(value);
    if (text) labels.push({ language: language || "默认", text });
  };
  function readContainer(value: unknown, language: string, depth: number): void {
    // Depth starts at 0, so levels 0 to 3 are read and anything nested deeper is ignored.
    if (depth > MAX_DEPTH) return;
    if (Array.isArray(value)) return value.forEach((item) => readContainer(item, language, depth + 1));
    if (!isRecord(value)) return add(language, value);
    const text = firstPrimitive(value, TEXT_KEYS);
    // An object with a text is one entry, and its own language goes before the inherited one.
    if (text) return add(firstPrimitive(value, LANGUAGE_KEYS) || language, text);
    // Without such a text the keys serve as languages: { en: "Red" } gives "Red" under "en".
    for (const [key, item] of Object.entries(value)) {
      if (typeof item === "object") readContainer(item, key, depth + 1);
      else add(key, item);
    }
  }

  for (const key of PLAIN_KEYS) add("", record[key]);
  for (const key of CONTAINER_KEYS) readContainer(record[key], "", 0);
  for (const [key, value] of Object.entries(record)) {
    if (!NO_OTHER_LABEL.has(key) && OTHER_LABEL.test(key)) add(key, value);
  }
  return distinctLabels(labels);
}
