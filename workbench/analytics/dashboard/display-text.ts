import type { DashboardAmount } from "../../../contracts/core/analytics";
import { beijingClock } from "../../../contracts/checks/beijing-clock";
import { webAddress } from "../../../contracts/checks/web-address";
import { instant } from "../../shared/beijing-time";
import { moneyText } from "../analytics-dashboard-model";

/** "03/01 08:30" in Beijing. */
export function stamp(value: string | undefined): string {
  if (!value) return "暂无入库记录";
  const time = instant(value);
  if (Number.isNaN(time)) return "时间待核对";
  const clock = beijingClock(time);
  return `${clock.slice(5, 7)}/${clock.slice(8, 10)} ${clock.slice(11, 16)}`;
}

/** "+12.5%", or "" for what is no number. */
export function percent(value: unknown): string {
  if (value === null || value === undefined || value === "") return "";
  const number = Number(value);
  return Number.isFinite(number) ? `${number > 0 ? "+" : ""}${number.toFixed(1)}%` : "";
}

export const yuan = (value: unknown) => `¥${moneyText(value)}`;

export const incomeText = (income: DashboardAmount | undefined) =>
  (income?.value ?? null) === null ? "待返回/换算" : yuan(income?.value);

const PRIVATE_HOST = /^(?:localhost$|127\.|10\.|192\.168\.|169\.254\.|0\.|172\.(?:1[6-9]|2\d|3[01])\.)|\.local$|:/;

/** The address when a picture may be loaded from it; what marketplaces send must not reach into the local network. */
export function safeImage(value: unknown): string {
  const url = webAddress(value);
  return url?.protocol === "https:" && !PRIVATE_HOST.test(url.hostname) ? url.href : "";
}
