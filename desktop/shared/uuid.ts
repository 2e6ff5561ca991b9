const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** A UUID of versions 1 to 8 in lower case, the form in which member files are named. */
export const isLowerCaseUuid = (value: unknown): value is string => typeof value === "string" && UUID.test(value);

/** The same in any letter case. */
export const isUuid = (value: unknown): value is string => typeof value === "string" && UUID.test(value.toLowerCase());
