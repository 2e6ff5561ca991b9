import { CloseOutlined } from "@ant-design/icons";
import { Button } from "antd";
import { useEffect } from "react";

const NOTICE_MS = 8000;

interface MessagesProps {
  error: string;
  notice: string;
  onCloseError: () => void;
  onCloseNotice: () => void;
}

interface Props extends MessagesProps {
  /** Orders changed in the background, but the list was left as it is. */
  hasUpdate: boolean;
  canRefresh: boolean;
  onRefresh: () => void;
}

/** What the page has to say, above its content so that nothing moves and it is read wherever the seller has scrolled to. */
export function OrderMessages({ hasUpdate, canRefresh, onRefresh, ...messages }: Props) {
  return (
    <>
      {hasUpdate && (
        <div className="order-messages is-update">
          <div className="order-message">
            <span>后台订单同步已更新，不会打断当前选择或编辑。</span>
            <Button size="small" type="primary" disabled={!canRefresh} onClick={onRefresh}>
              刷新订单列表
            </Button>
          </div>
        </div>
      )}
      <FloatingMessages {...messages} />
    </>
  );
}

export function FloatingMessages({ error, notice, onCloseError, onCloseNotice }: MessagesProps) {
  useEffect(() => {
    if (!notice) return undefined;
    const timer = setTimeout(onCloseNotice, NOTICE_MS);
    return () => clearTimeout(timer);
  }, [notice, onCloseNotice]);

  return (
    <div className="order-messages">
      {error && (
        <div className="order-message is-error">
          <span role="alert">{error}</span>
          <CloseButton onClick={onCloseError} />
        </div>
      )}
      {notice && (
        <div className="order-message is-notice">
          <span role="status">{notice}</span>
          <CloseButton onClick={onCloseNotice} />
        </div>
      )}
    </div>
  );
}

function CloseButton({ onClick }: { onClick: () => void }) {
  return <Button size="small" type="text" aria-label="关闭提示" icon={<CloseOutlined />} onClick={onClick} />;
}
