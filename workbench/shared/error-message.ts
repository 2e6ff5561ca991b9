const PROGRAMMING_ERRORS = [TypeError, RangeError, ReferenceError, SyntaxError, DOMException];

/** The failure's own sentence, or the fallback when it has none for a seller. */
export function errorMessageOr(error: unknown, fallback: string): string {
  if (!(error instanceof Error) || PROGRAMMING_ERRORS.some((kind) => error instanceof kind)) return fallback;
  return error.message.trim() ? error.message : fallback;
}
