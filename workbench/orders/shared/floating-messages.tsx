import { Alert } from "antd";
import type { ReactNode } from "react";

/** What an action led to; as a warning where the seller still has something to look after. */
export type Notice = string | { warning: string };

interface Props {
  error: string;
  notice?: Notice;
  onCloseError: () => void;
  onCloseNotice?: () => void;
  /** Further messages, above these. */
  children?: ReactNode;
}

/** Last on its page: it stays at the window's foot, where it is read at any scroll position, and has a place of its own at the page's end. */
export function FloatingMessages({ error, notice = "", onCloseError, onCloseNotice, children }: Props) {
  const text = noticeText(notice);
  return (
    <div className="order-messages">
      {children}
      {error && <Alert type="error" showIcon title={error} closable={{ onClose: onCloseError, "aria-label": "关闭提示" }} />}
      {text && (
        <Alert
          type={typeof notice === "string" ? "success" : "warning"}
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
