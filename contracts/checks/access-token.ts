import { matches } from "./contract-values";

/** The form of every token that travels as a bearer or goes to the Core. */
export const isAccessToken = (value: unknown): value is string => matches(value, /^[A-Za-z0-9._-]{1,8192}$/);
