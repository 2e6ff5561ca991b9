import { isEmptyPurchase } from "../../../contracts/checks/purchase-fault";
import { inYuan } from "../../../contracts/checks/yuan";
import type { PurchaseEntry } from "../../../contracts/core/orders";
import type { NumberLimits } from "../../shared/fields/number-limits";

export const AMOUNT_LIMITS: NumberLimits = { min: 0, max: 9_999_999_999.99, decimals: 2 };
const FIELDS = ["source_url", "amount", "purchase_no", "tracking_no", "currency", "status"] as const;

/** Whether the stored entries are those that were sent; the Core trims them. */
export function samePurchases(stored: readonly PurchaseEntry[], sent: readonly PurchaseEntry[]): boolean {
  return stored.length === sent.length && stored.every((entry, index) => FIELDS.every((name) => trimmed(entry[name]) === trimmed(sent[index]?.[name])));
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
