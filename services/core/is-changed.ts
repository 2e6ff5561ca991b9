import { isDeepStrictEqual } from "node:util";

/** Only what the seller has changed is checked: a value that is stored already and was left alone never refuses his save. */
export const isChanged = (value: unknown, stored: unknown): boolean => !isDeepStrictEqual(value, stored);
