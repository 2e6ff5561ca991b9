import { App } from "antd";

export interface CloseGuard {
  /** While true nothing closes it. */
  busy?: boolean;
  /** Asked on closing: whether something was entered that would be lost. The seller is then asked first. */
  hasChanges?: () => boolean;
}

/** The way out of a dialog or drawer, whichever mark, button or key is used. `deed` names another action that gives the input up. */
export function useCloseGuard<Event>({ busy, hasChanges }: CloseGuard, close: ((event: Event) => void) | undefined, deed = "关闭") {
  const { modal } = App.useApp();
  return (event: Event) => {
    if (busy) return;
    if (!hasChanges?.()) return close?.(event);
    modal.confirm({
      title: "放弃未保存的修改？",
      content: "刚才填写的内容不会保留。",
      okText: `放弃并${deed}`,
      okButtonProps: { danger: true },
      cancelText: "继续填写",
      focusable: { autoFocusButton: "cancel" },
      onOk: () => close?.(event),
    });
  };
}
