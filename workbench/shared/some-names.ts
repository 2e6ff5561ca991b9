const NAMED = 3;

/** What an action on several records names in its question: "甲、乙、丙 等 12 个". */
export const someNames = (names: readonly string[]): string =>
  names.slice(0, NAMED).join("、") + (names.length > NAMED ? ` 等 ${names.length} 个` : "");
