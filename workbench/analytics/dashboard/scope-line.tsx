/*
 * Sums up in one line what the figures cover, and offers the actions on them: definitions, two
 * exports and a refresh. Nothing is carried out here; clicks go to the callbacks, and the progress
 * texts follow `exporting` and `loading`.
 */
import type { DashboardFilters, DashboardSnapshot } from "../../../contracts/core/analytics";
import { Icon } from "./icon";
import type { ExportKind } from "./use-export";

interface Props {
  filters: DashboardFilters;
  snapshot: DashboardSnapshot | undefined;
  /**
   * The kind now being exported. While it is set both export buttons are disabled, but only the
   * matching one changes its caption.
   */
  exporting: ExportKind | undefined;
  loading: boolean;
  canRead: boolean;
  onDefinitions: () => void;
  onExport: (kind: ExportKind) => void;
  onRefresh: () => void;
}

const EXPORTS = [["summary", "导出汇总"], ["orders", "订单明细"]] as const;

/**
 * The store's name wins over the market's, being the narrower choice. Until the options arrive no
 * name can be found and the general caption is used.
 */
function scopeName({ store_key, market }: DashboardFilters, options: DashboardSnapshot["options"] | undefined): string {
  const store = options?.stores.find(({ key }) => key === store_key);
  // An empty market stands for all, so it is not looked up; it could otherwise match an entry
  // whose code is empty.
  const site = market ? options?.markets.find(({ code }) => code === market) : undefined;
  return store?.name ?? site?.name ?? "全部站点 / 全部店铺";
}

export function ScopeLine({ filters, snapshot, exporting, loading, canRead, onDefinitions, onExport, onRefresh }: Props) {
  return (
    <div className="dash-scope">
      <p>
        <b>SHEIN</b>
        <span>{filters.start_date} — {filters.end_date}</span>
        <span>{scopeName(filters, snapshot?.options)}</span>
        <span>CNY</span>
      </p>
      <div className="dash-scope-actions">
        <button type="button" disabled={!snapshot} onClick={onDefinitions}><Icon name="help" />统计口径</button>
        {EXPORTS.map(([kind, caption]) => (
          <button key={kind} type="button" disabled={!snapshot || exporting !== undefined} onClick={() => onExport(kind)}>
            <Icon name="download" />
            {exporting === kind ? "正在导出…" : caption}
          </button>
        ))}
        <button type="button" disabled={!canRead || loading} onClick={onRefresh}>
          <Icon name="refresh" />
          {loading ? "刷新中…" : "刷新数据"}
        </button>
      </div>
    </div>
  );
}
