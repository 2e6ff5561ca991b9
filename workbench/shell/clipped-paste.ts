/*
 * Listens for pastes on the whole document and, before the text goes in, works out how much of its
 * end a limited field will drop.
 */
import { App } from "antd";
import { useEffect } from "react";

/** The browser cuts what is pasted into a field with a limit, and says nothing. */
export function useClippedPasteNotice(): void {
  const { message } = App.useApp();
  useEffect(() => {
    const tell = ({ target, clipboardData }: ClipboardEvent) => {
      // `maxLength` is -1 on a field without a limit.
      if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) || target.maxLength < 0) return;
      const { value, maxLength, selectionStart, selectionEnd } = target;
      const pasted = clipboardData?.getData("text").replaceAll("\r\n", "\n") ?? "";
      // A field of 8 characters with 2 selected, 6 pasted and a limit of 10 gives 8 - 2 + 6 - 10 =
      // 2 lost.
      const surplus = value.length - ((selectionEnd ?? 0) - (selectionStart ?? 0)) + pasted.length - maxLength;
      if (surplus <= 0 || target.readOnly) return;
      message.warning({ key: "clipped-paste", content: `此处最多填写 ${maxLength} 个字符，粘贴内容的最后 ${Math.min(surplus, pasted.length)} 个字符没有填入` });
    };
    document.addEventListener("paste", tell);
    return () => document.removeEventListener("paste", tell);
  }, [message]);
}
