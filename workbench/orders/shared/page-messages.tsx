import { Alert } from "antd";
import { bringIntoView } from "../../shared/document/bring-into-view";

/** What an action led to; as a warning where the seller still has something to look after. */
export type Notice = string | { warning: string };

interface Props {
  error: string;
  notice?: Notice;
  onCloseError: () => void;
  onCloseNotice?: () => void;
  /** The error is not about anything that the seller did just now, so he stays where he is. */
  isQuiet?: boolean;
}

/** What went wrong, and what came of the last action. Whatever the seller has to look after comes into view. */
export function PageMessages({ error, notice = "", onCloseError, onCloseNotice, isQuiet = false }: Props) {
  const text = noticeText(notice);
  const isWarning = typeof notice !== "string";
  return (
    <div className="order-messages">
      {error && (
        <Alert
          key={error}
          ref={isQuiet ? null : bringIntoView}
          type="error"
          showIcon
          title={error}
          closable={{ onClose: onCloseError, "aria-label": "关闭提示" }}
        />
      )}
      {text && (
        <Alert
          key={`notice ${text}`}
          ref={isWarning ? bringIntoView : null}
          type={isWarning ? "warning" : "success"}
          role="status"
          showIcon
          title={text}
          closable={{ onClose: onCloseNotice, "aria-label": "关闭提示" }}
        />
      )}
    </div>
  );
}

export const noticeText = (notice: Notice) => (typeof notice === "string" ? notice : notice.warning);
