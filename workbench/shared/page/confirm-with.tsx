import type { App } from "antd";
import { FOCUS_CANCEL, LEAVE_FOCUS } from "./dialog-keys";

type Modals = ReturnType<typeof App.useApp>["modal"];

interface Question extends Omit<Parameters<Modals["confirm"]>[0], "onOk"> {
  onOk: () => unknown;
  /** What it acts on, by name: the list behind may have moved between aiming and clicking. */
  subject?: string | undefined;
}

/**
 * Asks first; while the action runs, and after it threw, the question stays. `modal` comes from `App.useApp()`.
 * The button of what can't be taken back is `danger`, and the question then begins on the other one.
 */
export function confirmWith(modal: Modals, { onOk, subject, content, ...question }: Question): void {
  const shown = modal.confirm({
    focusable: question.okButtonProps?.danger ? FOCUS_CANCEL : LEAVE_FOCUS,
    ...question,
    content: (
      <>
        {subject && <p className="question-subject">{subject}</p>}
        {content}
      </>
    ),
    onOk: async () => {
      shown.update({ keyboard: false, cancelButtonProps: { disabled: true } });
      try {
        await onOk();
      } finally {
        shown.update({ keyboard: true, cancelButtonProps: { disabled: false } });
      }
    },
  });
  // Whoever waits for the answer is told of a failure; without anybody the kit reports it as unhandled.
  void shown.then(() => {}, () => {});
}
