/** The text of whatever was thrown; "" when it carries none. */
export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error ?? ""));
