/*
 * Renders a review status as a coloured tag; one that COLORS doesn't list is shown as processing,
 * and an empty one as a dash.
 */
import { Tag } from "antd";

const COLORS: Readonly<Record<string, string>> = { 审核通过: "success", 审核失败: "error", 已撤回: "default" };

export function reviewStatusTag(status: string | undefined) {
  if (!status) return <span className="muted-text">-</span>;
  return <Tag color={COLORS[status] ?? "processing"}>{status}</Tag>;
}
