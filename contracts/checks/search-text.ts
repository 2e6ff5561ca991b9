/** What every search compares: the typed words and the texts searched in, alike in width and letter case, without invisible characters. */
export const searchText = (...texts: readonly (string | number | null | undefined)[]): string =>
  texts.join(" ").normalize("NFKC").replace(/\p{Cf}/gu, "").trim().toLowerCase();
