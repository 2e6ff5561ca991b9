import { isOutcomeUnknown } from "../../core-api/client";

const PROGRAMMING_ERRORS = [TypeError, RangeError, ReferenceError, SyntaxError, DOMException];

/** What the Core's client says when an answer gives no reason: for the log, not for a seller. */
const NO_REASON = /^API request failed: \d+$/;

/** Lists and dialogs read themselves again then: `useLostAnswers`. */
export const OUTCOME_UNKNOWN = "没有收到处理结果，操作可能已经完成；正在重新读取，请核对后再操作";

/** The page's own words for a failure, followed by its reason where one is known. */
export const failureText = (words: string, error: unknown): string =>
  isOutcomeUnknown(error) ? OUTCOME_UNKNOWN : [words, errorMessageOr(error, "")].filter(Boolean).join("：");

/** The failure's own sentence, or the fallback when it has none for a seller. */
export function errorMessageOr(error: unknown, fallback: string): string {
  if (isOutcomeUnknown(error)) return OUTCOME_UNKNOWN;
  if (!(error instanceof Error) || PROGRAMMING_ERRORS.some((kind) => error instanceof kind)) return fallback;
  return error.message.trim() && !NO_REASON.test(error.message) ? error.message : fallback;
}
