import { Alert, Button } from "antd";
import { bringIntoView } from "../document/bring-into-view";

/** What went wrong, brought into view; nothing without a message. */
export function ErrorBox({ message, onRetry }: { message: string; onRetry?: (() => void) | undefined }) {
  if (!message) return null;
  return (
    <Alert
      key={message}
      ref={bringIntoView}
      type="error"
      showIcon
      role="alert"
      title={message}
      action={onRetry && <Button size="small" onClick={onRetry}>重新读取</Button>}
    />
  );
}
