import { inYuan } from "../../../contracts/checks/yuan";
import type { PurchaseEntry } from "../../../contracts/core/orders";
import type { NumberLimits } from "../../shared/number-limits";
import { safeLink } from "../shared/safe-link";

export const MOST_PURCHASES = 20;

const AMOUNT = /^(?:0|[1-9]\d{0,9})(?:\.\d{1,2})?$/;
export const AMOUNT_LIMITS: NumberLimits = { min: 0, max: 9_999_999_999.99, decimals: 2 };
const CURRENCY = /^[A-Z]{3}$/;
const CONTENT = ["source_url", "amount", "purchase_no", "tracking_no"] as const;

/** Whether the stored entries are those that were sent; the Core trims them. */
export function samePurchases(stored: readonly PurchaseEntry[], sent: readonly PurchaseEntry[]): boolean {
  const names = [...CONTENT, "currency", "status"] as const;
  return stored.length === sent.length && stored.every((entry, index) => names.every((name) => trimmed(entry[name]) === trimmed(sent[index]?.[name])));
}

export const newPurchase = (): PurchaseEntry => ({
  source_url: "",
  amount: "",
  currency: "CNY",
  purchase_no: "",
  tracking_no: "",
  status: "planned",
});

const trimmed = (text: string | undefined) => (text ?? "").trim();

const isEmptyPurchase = (entry: PurchaseEntry): boolean => CONTENT.every((name) => !trimmed(entry[name]));

const isWebPage = (text: string): boolean => !/[\s\\]/.test(text) && safeLink(text) !== "";

function entryFault(entry: PurchaseEntry): string {
  const amount = trimmed(entry.amount);
  const url = trimmed(entry.source_url);
  if (isEmptyPurchase(entry)) return "请至少填写货源、金额、采购单号或物流单号之一，或移除此笔。";
  if (amount && !AMOUNT.test(amount)) return "金额须为非负数字，最多两位小数。";
  if (!CURRENCY.test(trimmed(entry.currency))) return "币种请填写三个大写字母，例如 CNY、USD、MXN。";
  if (url && !isWebPage(url)) return "货源链接请填写完整的 http/https 网页地址，不要包含账号密码。";
  return "";
}

/** The first thing wrong, or an empty text. */
export function purchaseFault(entries: readonly PurchaseEntry[]): string {
  for (const [index, entry] of entries.entries()) {
    const fault = entryFault(entry);
    if (fault) return `采购 ${index + 1}：${fault}`;
  }
  return "";
}

/** Takes a source's link over: into the one empty entry, or as a further one unless it is there already. */
export function withSource(entries: readonly PurchaseEntry[], source_url: string, currency = ""): PurchaseEntry[] {
  const entry = { ...newPurchase(), source_url, currency: currency || "CNY" };
  const [first] = entries;
  if (entries.length === 1 && first && isEmptyPurchase(first)) return [entry];
  return entries.some((known) => known.source_url === source_url) ? [...entries] : [...entries, entry];
}

export function cnyPreview({ amount, currency = "" }: PurchaseEntry, rates: Record<string, number | string> | null | undefined): string {
  if (!amount) return "";
  const rate = rates && Object.hasOwn(rates, currency) ? rates[currency] : undefined;
  const value = Number(rate) > 0 ? inYuan(amount, rate) : undefined;
  return value === undefined ? "（¥待设置）" : `（¥${value}）`;
}

/** A single refused field of the Core arrives as the JSON text of its record. */
export function refusalText(message: string): string {
  try {
    const refusal = JSON.parse(message) as { msg?: unknown } | null;
    if (typeof refusal?.msg === "string") return refusal.msg.replace(/^Value error, /, "");
  } catch {
    // An ordinary sentence.
  }
  return message;
}
