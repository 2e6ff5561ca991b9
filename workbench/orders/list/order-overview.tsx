/*
 * Shows the counts of an order summary twice, as figure cards and as status tabs that report the
 * chosen status. Both take their numbers from the same summary and show a dash for the total until
 * it exists.
 */
import type { Ref } from "react";
import type { OrderSummary } from "../../../contracts/core/orders";
import { countOf, orderStates } from "../shared/order-records";
import "./order-list.css";

export function OrderMetrics({ summary }: { summary: OrderSummary | undefined }) {
  // The strings given to countOf are status codes; to ship covers two of them. With ??, a total of
  // 0 is shown as 0 and only a missing one as a dash.
  const metrics = [
    { label: "全部订单", value: summary?.total ?? "—", note: "当前查询范围，不限订单状态" },
    { label: "待处理", value: countOf(summary, "1"), note: "待确认或待审核" },
    { label: "待发货", value: countOf(summary, "2", "3"), note: "待打单或待 SHEIN 发货" },
    { label: "平台售后", value: countOf(summary, "6"), note: "当前处于平台售后的订单" },
  ];
  return (
    <div className="order-metrics">
      {metrics.map(({ label, value, note }) => (
        <div key={label} className="order-metric">
          <span>{label}</span>
          <strong>{value}</strong>
          <small>{note}</small>
        </div>
      ))}
    </div>
  );
}

interface TabsProps {
  ref?: Ref<HTMLElement>;
  summary: OrderSummary | undefined;
  active: string;
  onChoose: (status: string) => void;
}

/**
 * The tab with an empty value stands for all states and takes the total instead of counting codes.
 * An inactive tab gets undefined for aria-current, which leaves the attribute out.
 */
export function OrderStatusTabs({ ref, summary, active, onChoose }: TabsProps) {
  return (
    <nav ref={ref} className="underlined-tabs order-states" aria-label="订单状态">
      {orderStates.map(({ label, value, codes }) => (
        <button key={value} type="button" aria-current={value === active || undefined} onClick={() => onChoose(value)}>
          {label} <span>{value ? countOf(summary, ...codes) : (summary?.total ?? "—")}</span>
        </button>
      ))}
    </nav>
  );
}
