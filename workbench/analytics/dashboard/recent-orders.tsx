/*
 * Shows the snapshot's recent orders as a table in the order they arrive, with no sorting or
 * cutting here. Each order number is a button that hands its row to `onDetail`, where the key is
 * enough to find the order again. Incomes and times go through the shared helpers, so gaps read
 * the same as in the detail dialog.
 */
import type { DashboardSnapshot } from "../../../contracts/core/analytics";
import type { OnDetail } from "./detail-content";
import { stamp } from "./display-text";
import { Money, MoneyBadge } from "./money";
import { Empty, PanelTitle } from "./panel";

/** The dashboard's own colours: what matters here is only whether an order is on its way. */
const STATUS_TONES: Readonly<Record<string, string>> = {
  "2": "amber", "3": "amber", "7": "amber", "4": "green", "5": "green", "6": "rose",
};

export function RecentOrders({ snapshot, onDetail }: { snapshot: DashboardSnapshot | undefined; onDetail: OnDetail }) {
  // A snapshot not yet loaded and one without orders both give an empty list, and so the same
  // empty text.
  const rows = snapshot?.recent_orders ?? [];
  // The colour comes from `status_code` and the wording from `status_label`, independently: code
  // "4" gives the class "is-green", and a code outside `STATUS_TONES` gives "is-neutral" while its
  // label is still shown.
  return (
    <section className="dash-panel dash-orders">
      <PanelTitle title="最新成交订单" meta="本地最近 20 单" />
      {rows.length === 0 && <Empty text="当前范围暂无已同步成交订单" />}
      {rows.length > 0 && (
        <div className="dash-scroll">
          <table>
            <thead>
              <tr><th>订单 / 店铺</th><th>站点</th><th>预计收入</th><th>付款时间</th><th>状态</th></tr>
            </thead>
            <tbody>
              {rows.map((row) => (
                <tr key={row.key}>
                  <td>
                    <button type="button" className="dash-row-link" onClick={() => onDetail("order", row)}>
                      <span className="dash-stack">
                        <b title={row.order_no}>{row.order_no}</b>
                        <small>{row.store_name || "历史店铺"}</small>
                      </span>
                    </button>
                  </td>
                  <td>{row.market || "—"}</td>
                  <td><Money amount={row.income} /><MoneyBadge amount={row.income} /></td>
                  <td>{stamp(row.paid_at)}</td>
                  <td><span className={`dash-status is-${STATUS_TONES[row.status_code] ?? "neutral"}`}>{row.status_label || "待核对"}</span></td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
      <footer className="dash-footnote">付款时间按北京时间展示，不显示买家个人信息。</footer>
    </section>
  );
}
