/*
 * Renders the trend panel with its total, chart and legend. The metric belongs to the caller and
 * changes through onMetric; it picks the total, the curve and the legend together, so that they
 * speak of the same figure.
 */
import type { DashboardSnapshot } from "../../../contracts/core/analytics";
import { countText, type TrendMetric } from "../analytics-dashboard-model";
import { Chart } from "./chart";
import { Money } from "./money";
import { Choice, PanelTitle } from "./panel";

interface Props {
  snapshot: DashboardSnapshot | undefined;
  metric: TrendMetric;
  onMetric: (metric: TrendMetric) => void;
  /** Without a frame, in the middle of the wall view. */
  wide?: boolean;
}

const METRICS = [["income", "预计收入"], ["orders", "成交订单"]] as const;
/**
 * One shared array: a literal in the render would give Chart a new reference each time while no
 * snapshot is there.
 */
const NO_ROWS: DashboardSnapshot["trend"] = [];

export function Trend({ snapshot, metric, onMetric, wide = false }: Props) {
  const isIncome = metric === "income";
  // Applies to income alone. A missing snapshot counts as incomplete too, since undefined differs
  // from "complete".
  const isIncomplete = isIncome && snapshot?.metrics.income.status !== "complete";
  return (
    <section className={wide ? "dash-trend is-wide" : "dash-panel dash-trend"}>
      <PanelTitle title="经营趋势" meta="按付款时间" />
      <div className="dash-trend-head">
        <strong>{isIncome ? <Money amount={snapshot?.metrics.income} /> : countText(snapshot?.metrics.orders)}</strong>
        <Choice label="趋势指标" options={METRICS} value={metric} onChoose={onMetric} />
      </div>
      <div className="dash-trend-chart">
        <Chart rows={snapshot?.trend ?? NO_ROWS} metric={metric} />
      </div>
      <footer className="dash-footnote">
        <span className={`dash-legend is-${metric}`}>{isIncome ? "预计收入 / CNY" : "成交订单 / 单"}</span>
        <span className={isIncomplete ? "is-warning" : undefined}>
          {isIncomplete ? "空心点：已知部分 · 缺失处断开" : "本机已同步数据"}
        </span>
      </footer>
    </section>
  );
}
