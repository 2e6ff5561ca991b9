/*
 * Turns an order's raw times, amounts and failures into the text shown to the seller.
 */
import type { OrderMoney } from "../../../contracts/core/orders";
import { formatBeijingTime, instant } from "../../shared/beijing-time";
import { errorMessageOr } from "../../shared/requests/error-message";

export function stamp(time: string | undefined): string {
  if (!time) return "—";
  // A time that cannot be parsed is shown as it came, not as a dash.
  const parsed = instant(time);
  return Number.isNaN(parsed) ? time : formatBeijingTime(parsed);
}

const isMissing = (amount: OrderMoney | undefined | null): amount is "" | undefined | null =>
  amount === undefined || amount === null || amount === "";

/** "USD 12.50（¥90.12）"; an amount that was not returned reads as `missing`. */
export function money(
  currency: string | undefined,
  amount: OrderMoney | undefined,
  cny: OrderMoney | undefined,
  missing = "—",
): string {
  if (isMissing(amount)) return missing;
  // Without a currency the trim leaves the bare amount, "12.50" for instance.
  const original = `${currency ?? ""} ${amount}`.trim();
  if (cny) return `${original}（¥${cny}）`;
  // Yuan amounts need no conversion: "cny" with 12.50 gives "cny 12.50", whereas "USD" without a
  // yuan value is marked as not yet set.
  return currency?.toUpperCase() === "CNY" ? original : `${original}（¥待设置）`;
}

export const failure = (cause: unknown): string => errorMessageOr(cause, "操作失败，请重试");
