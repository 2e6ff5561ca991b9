/*
 * Renders the stores ranked by the chosen measure, or an empty text when there are no rows. The
 * order belongs to the caller: a choice in the title goes out through onSort and returns as the
 * order prop, by which the rows are ranked again on the next render. A click on a store hands its
 * whole row to onDetail.
 */
import type { DashboardSnapshot } from "../../../contracts/core/analytics";
import { countText, rankStores, type TrendMetric } from "../analytics-dashboard-model";
import type { OnDetail } from "./detail-content";
import { Money, MoneyBadge } from "./money";
import { Choice, Empty, PanelTitle, Rank } from "./panel";

interface Props {
  snapshot: DashboardSnapshot | undefined;
  order: TrendMetric;
  onSort: (order: TrendMetric) => void;
  onDetail: OnDetail;
}

/**
 * Pairs of value and label; as const keeps the values literal, so that they fit TrendMetric.
 */
const ORDERS = [["income", "预计收入"], ["orders", "订单量"]] as const;

export function StoreRanking({ snapshot, order, onSort, onDetail }: Props) {
  // Without a snapshot an empty list is ranked, so the panel shows the same text before the first
  // read as for a range without sales.
  const rows = rankStores(snapshot?.store_ranking ?? [], order);
  return (
    <section className="dash-panel dash-stores">
      <PanelTitle title="店铺贡献 TOP10">
        <Choice label="店铺排行方式" options={ORDERS} value={order} onChoose={onSort} />
      </PanelTitle>
      {rows.length === 0 && <Empty text="当前范围暂无店铺成交" />}
      {rows.length > 0 && (
        <div className="dash-scroll">
          <table>
            <thead>
              <tr><th>店铺 / 站点</th><th>成交订单</th><th>预计收入</th><th>当前售后</th></tr>
            </thead>
            <tbody>
              {rows.map((row, index) => (
                <tr key={row.key}>
                  <td>
                    <button type="button" className="dash-row-link" onClick={() => onDetail("store", row)}>
                      <Rank index={index} />
                      <span className="dash-stack">
                        <b title={row.name}>{row.name || "历史店铺"}</b>
                        <small>{row.markets?.join("/") || "—"}</small>
                      </span>
                    </button>
                  </td>
                  <td>{countText(row.orders)}</td>
                  <td><Money amount={row.income} /><MoneyBadge amount={row.income} /></td>
                  <td>{countText(row.after_sale_orders)}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
      <footer className="dash-footnote">独立店铺分别统计；同店重新授权去重。</footer>
    </section>
  );
}
