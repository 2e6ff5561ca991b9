/** Versions 1 to 8 with the variant digit checked, letters in either case. */
export const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;
/** The form in which member files are named. */
export const LOWER_CASE_UUID = new RegExp(UUID.source);

export const isLowerCaseUuid = (value: unknown): value is string => typeof value === "string" && LOWER_CASE_UUID.test(value);

export const isUuid = (value: unknown): value is string => typeof value === "string" && UUID.test(value);
