/*
 * Renders the text around the dashboard's figures: how the last read went, a closable notice, a
 * warning about partial figures and a hint. It keeps no state of its own; two pure functions turn
 * the read state into words, and closing the notice or opening the coverage goes back to the
 * caller through callbacks.
 */
import type { DashboardState } from "../dashboard-controller";
import { stamp } from "./display-text";
import { Icon } from "./icon";

type ReadState = Pick<DashboardState, "data" | "loading" | "error" | "stale">;

/**
 * The order decides: an error wins over loading, and loading over data. With stale set, this line
 * speaks of the kept figures and StatusLines shows the error itself beside it.
 */
function readStatus({ data, loading, error, stale }: ReadState): string {
  if (error) return stale ? "刷新失败，显示上次成功读取的数据。" : error;
  if (loading) return data ? "正在读取最新本地数据…" : "正在读取经营数据…";
  return data ? `最近订单入库：${stamp(data.last_order_synced_at)}（北京）` : "尚未读取订单数据";
}

/**
 * An empty string means no hint. Mixed identities win even when figures are present.
 */
function info({ data, loading, error }: ReadState, mixed: boolean): string {
  if (mixed) return "当前账号身份信息不一致，请重新登录后查看。";
  if (data?.data_status === "empty") return "当前范围暂无已同步的成交订单。可在订单管理中同步后刷新。";
  return data || loading || error ? "" : "请登录后查看经营数据。";
}

interface Props {
  state: ReadState;
  mixed: boolean;
  notice: string;
  onCloseNotice: () => void;
  onCoverage: () => void;
}

export function StatusLines({ state, mixed, notice, onCloseNotice, onCoverage }: Props) {
  const { data, loading, error, stale } = state;
  // A missing warnings list compares undefined > 0, which is false, so the income status alone
  // decides then.
  const isIncomplete = data !== null && (data.warnings?.length > 0 || data.metrics.income.status !== "complete");
  const hint = info(state, mixed);
  return (
    <>
      <div className={`dash-read-status ${error ? "is-failed" : ""} ${loading ? "is-loading" : ""}`} role={error ? "alert" : "status"}>
        <span><i aria-hidden="true" />{readStatus(state)}</span>
        {stale && error ? <span>{error}</span> : <span className="dash-read-scope">统计仅涵盖本机已同步订单，不代表全量云端账单。</span>}
      </div>
      {notice && (
        <div className="dash-notice" role="status">
          {notice}
          <button type="button" className="dash-icon-button" aria-label="关闭提示" onClick={onCloseNotice}><Icon name="close" /></button>
        </div>
      )}
      {isIncomplete && (
        <button type="button" className="dash-banner is-warning" onClick={onCoverage}>
          <Icon name="info" />
          <span>{data.warnings?.[0] ?? "部分预计收入尚不能换算，当前显示已知部分。"}</span>
          <b>查看覆盖情况 ›</b>
        </button>
      )}
      {hint && <p className="dash-banner"><Icon name="info" /><span>{hint}</span></p>}
    </>
  );
}
