import type { NegotiationAction, NegotiationSyncState } from "../../../../contracts/core/price-negotiation";
import { errorMessageOr } from "../../../shared/requests/error-message";

export const statusNames: Readonly<Record<number, string>> = {
  1: "待商家确认",
  2: "待平台审核",
  3: "接受议价",
  4: "不接受议价",
  5: "议价终止－成功",
  6: "议价终止－失败",
};

export const typeNames: Readonly<Record<number, string>> = { 0: "新品议价", 1: "老品议价", 3: "新品核价复议" };

export const stateNames: Readonly<Record<string, string>> = {
  confirmed: "议价处理已确认",
  rejected: "平台未接受",
  not_sent: "确定未发送",
  unknown: "结果待核对",
  platform_handled_unattributed: "平台已处理，操作归属未核实",
  stale: "计划已变化，需重新审核",
};

export const actionNames: Readonly<Record<NegotiationAction, string>> = {
  accept: "同意平台建议供货价",
  reject: "拒绝并放弃上架",
  requote: "重新报价",
};

export const syncNames: Readonly<Record<NegotiationSyncState["state"], string>> = {
  never: "尚未同步",
  running: "同步中",
  complete: "已完整同步",
  incomplete: "同步不完整",
  failed: "同步失败",
};

export const failure = (cause: unknown): string => errorMessageOr(cause, "操作未完成，请查看记录后核对");

/** What a check of the model says against a value. */
export function problemOf(check: () => unknown): string | undefined {
  try {
    check();
    return undefined;
  } catch (cause) {
    return failure(cause);
  }
}

const AMOUNT = new Intl.NumberFormat("en-US", { minimumFractionDigits: 2, maximumFractionDigits: 6 });

export const isAmount = (value: unknown): value is `${number}` => typeof value === "string" && /^\d+(\.\d+)?$/.test(value);

/** Thousands grouped. The text itself is formatted, so that long amounts keep every digit. */
export const grouped = (amount: `${number}`): string => AMOUNT.format(amount);

/** "USD 1,234.50"; what is no plain amount, such as a negative difference, stays as it is. */
export function money(currency: string | undefined, value: string | null | undefined): string {
  if (!value) return "—";
  return `${currency || "币种未核实"} ${isAmount(value) ? grouped(value) : value}`;
}
