import { App } from "antd";
import { useCallback, useEffect } from "react";
import { LEAVE_FOCUS } from "./dialog-keys";

const forms = new Set<() => boolean>();

/** For a form that stands in a screen itself: whoever leaves the screen, in whatever way, is asked first. Dialogs and drawers do so with their `hasChanges`. */
export function useUnsavedInput(hasChanges: () => boolean): void {
  useEffect(() => {
    forms.add(hasChanges);
    return () => void forms.delete(hasChanges);
  });
}

export const hasUnsavedInput = () => [...forms].some((hasChanges) => hasChanges());

/** The question before typed input is given up; `deed` names what gives it up. */
export function useLossQuestion() {
  const { modal } = App.useApp();
  return useCallback(
    (deed: string, giveUp: () => unknown, keep?: () => void) =>
      modal.confirm({
        title: "放弃未保存的修改？",
        content: "刚才填写的内容不会保留。",
        okText: `放弃并${deed}`,
        okButtonProps: { danger: true },
        cancelText: "接着填写",
        focusable: { ...LEAVE_FOCUS, autoFocusButton: "cancel" },
        onOk: () => void giveUp(),
        onCancel: () => keep?.(),
      }),
    [modal],
  );
}

/** For what takes the forms of the screen away without leaving its route. The router asks by itself. */
export function useLeaveGuard<Target>(leave: (target: Target) => unknown, deed: string) {
  const ask = useLossQuestion();
  return (target: Target) => void (hasUnsavedInput() ? ask(deed, () => leave(target)) : leave(target));
}
