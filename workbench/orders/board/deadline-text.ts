/*
 * Turns the gap between a deadline and now into a short countdown or overdue text in whole
 * minutes.
 */
import { instant } from "../../shared/beijing-time";

const MINUTE = 60_000;
const DAY_MINUTES = 24 * 60;

/** "剩余1天5分", "已超时1小时30分"; empty for a time that cannot be read. */
export function deadlineText(time: string | undefined, now: number): string {
  const left = instant(time) - now;
  if (!Number.isFinite(left)) return "";
  // Rounds up to at least one minute: 61 seconds gives 2分, and no gap gives 1分.
  const total = Math.max(1, Math.ceil(Math.abs(left) / MINUTE));
  const days = Math.floor(total / DAY_MINUTES);
  const hours = Math.floor((total % DAY_MINUTES) / 60);
  const minutes = total % 60;
  return [
    left < 0 ? "已超时" : "剩余",
    days > 0 && `${days}天`,
    hours > 0 && `${hours}小时`,
    minutes > 0 && `${minutes}分`,
  ].filter(Boolean).join("");
}
