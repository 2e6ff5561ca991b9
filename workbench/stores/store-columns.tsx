/*
 * Builds the columns of the stores table and renders their cells. The factory takes what a row
 * does not hold, its actions and the two maps of browser bindings, and the render functions close
 * over it. Local rows and placeholders of the account run through the same columns; a placeholder
 * gets hints in place of its environment and its quotas. A quota cell first asks whether something
 * stands in its way and mounts the real cell when nothing does.
 */
import { Tag } from "antd";
import type { ColumnsType } from "antd/es/table";
import type { ReactNode } from "react";
import type { StoreHubBinding } from "../../contracts/core/stores";
import { businessModeLabel } from "../shared/business-mode";
import { marketLabel } from "../shared/markets";
import { BitBrowserBindingCell, type BitBrowserBinding } from "./bitbrowser-ui";
import { browserDescription } from "./hub-environment-model";
import { StoreAuthorizationCell, StoreDetails } from "./store-facts";
import { externalStoreId, isFullManagedRow, type StoreRow } from "./store-management-model";
import { StoreQuotaCell } from "./store-quota-ui";

interface ColumnSources {
  /** What can be done with a row, below its name. */
  renderActions: (row: StoreRow) => ReactNode;
  /**
   * Both maps are looked up by the row's `id`, not by the store's SHEIN id; an entry under any
   * other key leaves the row looking unbound.
   */
  hubBindings: ReadonlyMap<string, StoreHubBinding>;
  bitBrowserBindings: ReadonlyMap<string, BitBrowserBinding>;
  /**
   * Matters just for a row with neither binding: it then reads as waiting for a refresh instead of
   * as unbound.
   */
  bitBrowserFailed: boolean;
}

/**
 * The widths add up to 360 + 84 + 164 + 200 + 146 + 146 = 1100 pixels, so widening one column
 * means narrowing another.
 */
export function storeColumns({ renderActions, hubBindings, bitBrowserBindings, bitBrowserFailed }: ColumnSources) {
  // Together they fit the default window beside the open side bar.
  return [
    { title: "店铺", key: "store", fixed: "left", width: 360, render: (_, row) => <StoreIdentity row={row}>{renderActions(row)}</StoreIdentity> },
    { title: "站点", key: "site", width: 84, render: (_, row) => <Tag color="blue">{siteLabel(row)}</Tag> },
    { title: "SHEIN平台授权", key: "authorization", width: 164, render: (_, row) => <StoreAuthorizationCell store={row} /> },
    {
      title: "本机浏览器环境",
      key: "environment",
      width: 200,
      // A placeholder's `id` is made up for the list, such as `cloud:73:US:0`, so it is not looked
      // up in the maps at all.
      render: (_, row) =>
        row._cloudOnly ? (
          <span className="muted-text">接入后设置本机环境</span>
        ) : (
          <Environments hub={hubBindings.get(row.id)} bitBrowser={bitBrowserBindings.get(row.id)} bitBrowserFailed={bitBrowserFailed} />
        ),
    },
    { title: <QuotaTitle caption="SHEIN发品额度" />, key: "product-quota", width: 146, render: (_, row) => <Quota row={row} kind="product" /> },
    { title: <QuotaTitle caption="SHEIN在架额度" />, key: "shelf-quota", width: 146, render: (_, row) => <Quota row={row} kind="shelf" /> },
  ] satisfies ColumnsType<StoreRow>;
}

function StoreIdentity({ row, children }: { row: StoreRow; children: ReactNode }) {
  const name = row.store_name || "未命名店铺";
  return (
    <div className="store-identity">
      <strong className="table-ellipsis-line" title={name}>{name}</strong>
      <div className="store-identity-facts">
        <span>ID: {externalStoreId(row) || "待核对"}</span>
        <Tag color="purple">{businessModeLabel(row.supplier_business_mode)}</Tag>
      </div>
      {children}
      {!row._cloudOnly && row._identityReason && <p className="store-pending-note">{row._identityReason}</p>}
      {row._crossSite && <small className="store-cross-site">切换至 {row.market_code} 站点后操作商品与本机环境</small>}
      <StoreDetails store={row} />
    </div>
  );
}

/**
 * Full-managed is asked first, so such a row reads "平台供货" whether its market code is GLOBAL, a
 * country or empty.
 */
function siteLabel(row: StoreRow): string {
  if (isFullManagedRow(row)) return "平台供货";
  return row.market_code ? marketLabel(row.market_code) : "待确认";
}

interface EnvironmentsProps {
  hub: StoreHubBinding | undefined;
  bitBrowser: BitBrowserBinding | undefined;
  bitBrowserFailed: boolean;
}

function Environments({ hub, bitBrowser, bitBrowserFailed }: EnvironmentsProps) {
  if (!hub && !bitBrowser) {
    return (
      <div className="table-text-stack muted-text">
        {bitBrowserFailed ? "比特绑定状态待刷新" : "本机未绑定"}
        <small>仅影响需要浏览器环境的操作</small>
      </div>
    );
  }
  // With a hub binding alone, the BitBrowser cell is still rendered and receives `undefined`.
  return (
    <div className="store-environments">
      {hub && <HubEnvironment binding={hub} />}
      <BitBrowserBindingCell binding={bitBrowser} />
    </div>
  );
}

function HubEnvironment({ binding }: { binding: StoreHubBinding }) {
  const { provider, name, detail, color } = browserDescription(binding);
  return (
    <div className="table-text-stack">
      <Tag color={color} className="store-environment-tag" title={`${provider} · ${name}`}>{provider} · {name}</Tag>
      {detail && <span className="table-secondary-line" title={detail}>{detail}</span>}
    </div>
  );
}

const QuotaTitle = ({ caption }: { caption: string }) => (
  <span className="store-quota-title">
    {caption}
    <small>剩余 / 总额</small>
  </span>
);

function Quota({ row, kind }: { row: StoreRow; kind: "product" | "shelf" }) {
  const obstacle = quotaObstacle(row);
  return obstacle ? <span className="muted-text">{obstacle}</span> : <StoreQuotaCell store={row} kind={kind} />;
}

/**
 * The first obstacle wins, and "" lets the quota cell appear. A placeholder of another site is
 * told to switch sites before it is told to connect, and a full-managed store without
 * authorization is sent to authorize first.
 */
function quotaObstacle(row: StoreRow): string {
  if (row._crossSite) return "切换站点后查看";
  if (row._cloudOnly) return "接入后查看";
  if (row.auth_status !== "已授权") return "授权后查看";
  return isFullManagedRow(row) ? "按全托管发品资格核对" : "";
}
