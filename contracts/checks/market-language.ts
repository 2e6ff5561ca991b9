const LANGUAGES: Record<string, string> = { MX: "es", FR: "fr", DE: "de" };

/** The language in which a market's shoppers read. */
export const marketLanguage = (code: string): string => LANGUAGES[code] ?? "en";
