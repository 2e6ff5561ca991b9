import { Alert, Button, type FormInstance } from "antd";
import { useState } from "react";
import type { PackCopy } from "./pack-copy-fields";

const isSame = <Copy extends PackCopy>(left: Copy, right: Copy) =>
  (Object.keys(left) as (keyof Copy)[]).every((field) => left[field] === right[field]);

/** `currentOf` gives the copy as the pack holds it now; the Core may write it anew while the dialog is open. */
export function useCopyEditing<Copy extends PackCopy>(form: FormInstance<Copy>, initial: Copy, currentOf: (opened: Copy) => Copy) {
  const [opened, setOpened] = useState(initial);
  const current = currentOf(opened);

  const load = (copy: Copy) => {
    form.setFieldsValue(copy as Parameters<typeof form.setFieldsValue>[0]);
    setOpened(copy);
  };
  return {
    opened,
    load,
    hasChanges: () => !isSame(opened, form.getFieldsValue()),
    // The seller's own save whose answer was lost is no news.
    notice: !isSame(opened, current) && !isSame(current, form.getFieldsValue()) && (
      <Alert
        type="warning"
        showIcon
        title="这份文案刚在后台更新过，保存会覆盖新文案。"
        action={<Button size="small" onClick={() => load(current)}>载入新文案</Button>}
      />
    ),
  };
}
