/*
 * Shows one saved profile binding with its identity check and extension connection, and renders
 * nothing without a binding, so callers can pass an empty value.
 */
import { Tag } from "antd";
import type { BitBrowserBinding } from "./bitbrowser-records";
import "../bitbrowser-ui.css";

export function BitBrowserBindingCell({ binding }: { binding: BitBrowserBinding | null | undefined }) {
  if (!binding) return null;
  const isVerified = binding.state === "verified";
  return (
    <div className="bit-binding">
      <Tag color="geekblue">比特浏览器</Tag>
      <strong className="table-ellipsis-line">{binding.profile_name || binding.profile_id}</strong>
      <small>环境 ID：{binding.profile_id}</small>
      <small className={isVerified ? "" : "bit-warning"}>{isVerified ? "店铺身份已核对" : "连接配置已变化，需重新核对环境"}</small>
      <small>{extensionText(binding.extension_connected)}</small>
    </div>
  );
}

/**
 * Undefined means that the connection has not been checked, which is kept apart from false, a
 * known missing connection.
 */
function extensionText(isConnected: boolean | undefined): string {
  if (isConnected === undefined) return "采集插件连接状态待检查";
  return isConnected ? "采集插件已连接" : "采集插件尚未连接";
}
