import type { MessageBox } from "./types";

/**
 * The page's `confirm`, or `alert` without a question, as a box of the host: the runtime's own has English buttons.
 * A question begins on "取消", so that an Enter which is held down or pressed twice does nothing.
 */
export function pageQuestion(isQuestion: boolean, title: string, message: string): MessageBox {
  const buttons = isQuestion ? ["确定", "取消"] : ["确定"];
  const last = buttons.length - 1;
  return { type: isQuestion ? "question" : "info", title, message, buttons, defaultId: last, cancelId: last };
}
