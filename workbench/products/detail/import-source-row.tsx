/*
 * Shows one import source of a product as a row of tags, an identifier that can be copied, the
 * time of the last import and a link back to the source page.
 */
import { Typography } from "antd";
import { safeLink } from "../../../contracts/checks/web-address";
import type { ImportSource } from "../../../contracts/core/products";
import { formatDateTime } from "../../shared/date-time";
import { marketLabel } from "../../shared/markets";
import { TableTag } from "../../shared/table/table-tag";
import { sourcePlatformColor } from "../source-platforms";

export function ImportSourceRow({ source }: { source: ImportSource }) {
  // The link is left out when this gives nothing, while the copy button still hands over
  // source_url as it was recorded. The visible text prefers the source's product id and falls back
  // to the normalized address.
  const address = safeLink(source.source_url);
  return (
    <div className="source-info-row">
      <TableTag color={sourcePlatformColor(source.source_platform)}>{source.source_platform}</TableTag>
      {source.source_market && <TableTag>{source.source_market === "CN" ? "中国" : marketLabel(source.source_market)}</TableTag>}
      <TableTag color={source.import_status === "完成" ? "green" : "red"}>{source.import_status}</TableTag>
      <Typography.Text copyable={{ text: source.source_url, tooltips: ["复制原链接", "已复制"] }}>
        {source.source_product_id || source.normalized_url}
      </Typography.Text>
      <span className="muted-text">最近导入 {formatDateTime(source.imported_at)}</span>
      {address && (
        <a href={address} target="_blank" rel="noreferrer">
          打开原链接重采
        </a>
      )}
    </div>
  );
}
