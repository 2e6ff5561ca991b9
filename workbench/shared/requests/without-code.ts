/** The Core puts its own code before some reasons, such as "[STORE_LEAF_UNAVAILABLE] …"; it says nothing to a seller. */
export const withoutCode = (reason: string): string => reason.replace(/^\s*\[[A-Z][A-Z0-9_]*\]\s*/, "");
