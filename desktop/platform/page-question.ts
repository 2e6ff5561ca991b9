import type { MessageBox } from "./types";

/** The page's `confirm`, or `alert` without a question, as a box of the host: the runtime's own has English buttons. */
export function pageQuestion(isQuestion: boolean, title: string, message: string): MessageBox {
  const buttons = isQuestion ? ["确定", "取消"] : ["确定"];
  return { type: isQuestion ? "question" : "info", title, message, buttons, defaultId: 0, cancelId: buttons.length - 1 };
}
