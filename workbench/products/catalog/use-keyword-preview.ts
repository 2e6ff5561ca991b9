/*
 * Turns products and phrase into one question, asks it after a pause and returns only the answer
 * that belongs to the current question.
 */
import { useEffect, useState } from "react";
import type { HotKeywordPreview } from "../../../contracts/core/products";
import { previewHotKeyword } from "./catalog-api";
import { errorMessageOr } from "../../shared/requests/error-message";

const TYPING_PAUSE_MS = 300;

/**
 * The question is kept with its answer, so an outdated one is recognized during rendering.
 */
interface Answer {
  question: string;
  preview?: HotKeywordPreview;
  error?: string;
}

/** What the phrase would make of the products' titles, asked when the typing pauses and after each application. */
export function useKeywordPreview(productIds: readonly string[], keyword: string, applications: number) {
  const [answer, setAnswer] = useState<Answer>();
  // A text compares by value: a new array with the same ids does not restart the timer.
  const ids = productIds.join("|");
  // Products a and b with "abc" give "0 a|b abc", and "1 a|b abc" after one application. Without
  // products or phrase it is empty and nothing is asked.
  const question = ids && keyword ? `${applications} ${ids} ${keyword}` : "";

  useEffect(() => {
    if (!question) return undefined;
    let current = true;
    const timer = setTimeout(() => {
      previewHotKeyword(ids.split("|"), keyword).then(
        (preview) => current && setAnswer({ question, preview }),
        (error: unknown) =>
          current && setAnswer({ question, error: errorMessageOr(error, "预览读取失败，请重新输入后重试") }),
      );
    }, TYPING_PAUSE_MS);
    // Stops a waiting request, and makes one already sent ignore its answer.
    return () => {
      current = false;
      clearTimeout(timer);
    };
  }, [ids, keyword, question]);

  // An answer to an earlier question is none.
  const fitting = question && answer?.question === question ? answer : undefined;
  return { preview: fitting?.preview, previewError: fitting?.error, previewing: question !== "" && !fitting };
}
