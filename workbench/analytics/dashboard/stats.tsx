/*
 * Shows the key figures as a row of buttons, each opening its own detail. `figures` turns the
 * snapshot into a list of plain descriptions, and `Stats` renders them all with one template, so a
 * further figure needs just another entry there. Without a snapshot the same tiles appear,
 * disabled and with placeholder values, which keeps the layout steady while loading.
 */
import type { ReactNode } from "react";
import type { DashboardSnapshot } from "../../../contracts/core/analytics";
import { countText } from "../analytics-dashboard-model";
import type { DetailKind, OnDetail } from "./detail-content";
import { percent } from "./display-text";
import { Icon, type IconName } from "./icon";
import { Money, MoneyBadge } from "./money";

interface Props {
  snapshot: DashboardSnapshot | undefined;
  onDetail: OnDetail;
  /** The wall view shows the income in its middle instead. */
  withIncome?: boolean;
}

/**
 * `kind` serves three purposes: the React key, the CSS class and the detail to open, so it must be
 * unique within the list.
 */
interface Figure {
  kind: DetailKind;
  icon: IconName;
  caption: string;
  value: ReactNode;
  note: string;
  /**
   * A percentage and not a fraction: 12.5 is shown as "+12.5%".
   */
  change?: number | null | undefined;
  badge?: ReactNode;
}

function figures(snapshot: DashboardSnapshot | undefined): Figure[] {
  // The empty object makes both parts undefined before loading, which is why the reads below use
  // `?.`.
  const { metrics, comparison } = snapshot ?? {};
  // An absent or empty refund value is shown as a waiting text, not as an amount.
  const refund = metrics?.refund_due;
  return [
    {
      kind: "orders", icon: "orders", caption: "成交订单数", value: countText(metrics?.orders),
      note: "按已支付订单去重", change: comparison?.orders_change_percent,
    },
    {
      kind: "income", icon: "wallet", caption: "预计收入", value: <Money amount={metrics?.income} />,
      note: incomeNote(snapshot), change: comparison?.income_change_percent, badge: metrics && <MoneyBadge amount={metrics.income} />,
    },
    {
      kind: "aftersale", icon: "returns", caption: "售后订单数", value: countText(metrics?.after_sale_orders), note: "当前平台售后",
    },
    {
      kind: "refund", icon: "clock", caption: "应退金额", value: refund?.value ? <Money amount={refund} /> : "待回传",
      note: "未取得可核实退款明细",
    },
  ];
}

/**
 * Chooses the line under the income: waiting without a snapshot, a hint at partial coverage for
 * status "partial", and otherwise that it is an estimate.
 */
function incomeNote(snapshot: DashboardSnapshot | undefined): string {
  if (!snapshot) return "等待订单数据";
  return snapshot.metrics.income.status === "partial" ? "仅包含可换算部分" : "平台预计 · 非实收";
}

export function Stats({ snapshot, onDetail, withIncome = true }: Props) {
  // `percent` gives "" for a missing or non-numeric change, which drops the coloured mark
  // entirely. A change of -3 reads "-3.0%" with "is-down"; 0 reads "0.0%" and takes "is-up", as
  // only values below zero count as down.
  return (
    <div className="dash-stats" role="group" aria-label="核心经营指标">
      {figures(snapshot).filter(({ kind }) => withIncome || kind !== "income").map(({ kind, icon, caption, value, note, change, badge }) => (
        <button key={kind} type="button" className={`dash-panel dash-figure is-${kind}`} disabled={!snapshot} onClick={() => onDetail(kind)}>
          <span className="dash-figure-caption"><Icon name={icon} />{caption}</span>
          <strong>{value}</strong>
          <span className="dash-figure-note">
            {percent(change) && <em className={Number(change) < 0 ? "is-down" : "is-up"}>{percent(change)}</em>}
            <span>{note}</span>
            {badge}
          </span>
        </button>
      ))}
    </div>
  );
}
