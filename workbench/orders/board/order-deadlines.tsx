/*
 * Lists the deadlines an order has, with a countdown beside those still open. deadlinesOf pairs
 * each time with the moment it was met and the states in which it counts down, and OrderDeadlines
 * renders the result against the now it is given.
 */
import type { OrderRecord } from "../../../contracts/core/orders";
import { deadlineText } from "./deadline-text";
import { instant } from "../../shared/beijing-time";
import { stamp } from "../shared/order-format";

interface Deadline {
  label: string;
  time: string | undefined;
  /** When the demand was met; until then the countdown runs in the given states. */
  metAt?: string | undefined;
  /**
   * Values of the order's status_code; an empty list, as for 要求签收, shows the time without a
   * countdown.
   */
  states: readonly string[];
}

function deadlinesOf({ request_delivery_time, ...order }: OrderRecord): Deadline[] {
  const workspace = order.workspace ?? {};
  return [
    { label: "要求打单", time: workspace.print_deadline, metAt: workspace.printed_at, states: ["1", "2"] },
    { label: "要求发货", time: request_delivery_time, metAt: workspace.dispatched_at, states: ["1", "2", "3"] },
    { label: "要求揽收", time: workspace.handover_deadline, metAt: workspace.collected_at, states: ["1", "2", "3", "7"] },
    { label: "要求签收", time: workspace.sign_deadline, states: [] },
  ];
}

export function OrderDeadlines({ order, now }: { order: OrderRecord; now: number }) {
  return deadlinesOf(order).map(({ label, time, metAt, states }) => {
    if (!time) return null;
    // A time that deadlineText cannot read also leaves the countdown out.
    const countdown = !metAt && states.includes(order.status_code) ? deadlineText(time, now) : "";
    return (
      <span key={label} className="order-deadline">
        {label}：{stamp(time)}
        {countdown && <b className={instant(time) <= now ? "is-overdue" : undefined}>{countdown}</b>}
      </span>
    );
  });
}
