import { ExclamationCircleOutlined, InboxOutlined } from "@ant-design/icons";
import { Button, Spin } from "antd";
import type { ReactNode } from "react";

export function LoadingState({ text }: { text?: string }) {
  return (
    <div className="state-view" role="status">
      <Spin />
      {text && <p>{text}</p>}
    </div>
  );
}

/** `text` says what to do next; `action` is the button that does it. */
export function EmptyState({ title = "暂无数据", text, action }: { title?: string; text?: string; action?: ReactNode }) {
  return (
    <div className="state-view">
      <InboxOutlined className="state-view-mark" />
      <strong>{title}</strong>
      {text && <p>{text}</p>}
      {action}
    </div>
  );
}

export function ErrorState({ message, onRetry }: { message: string; onRetry?: (() => void) | undefined }) {
  return (
    <div className="state-view is-error" role="alert">
      <ExclamationCircleOutlined className="state-view-mark" />
      <strong>加载失败</strong>
      <p>{message}</p>
      {onRetry && <Button onClick={onRetry}>重试</Button>}
    </div>
  );
}

/** In place of content that could not be put together. */
export const UnshownState = () => <ErrorState message="部分数据不完整，暂时无法显示。请关闭后重试，其他内容不受影响。" />;
