/*
 * Finds the first fault in an order's purchase entries and names its position, counted from one.
 * An entry for which isChanged finds no difference from some stored entry skips the checks, so
 * only new or edited entries can fail.
 */
import type { PurchaseEntry } from "../../../contracts/core/orders";
import { isChanged } from "../is-changed";

const MOST_ENTRIES = 20;

/** What is wrong with the entries, as a sentence; empty when they can be kept. */
export function checkPurchases(entries: PurchaseEntry[], stored: PurchaseEntry[]): string {
  if (entries.length > MOST_ENTRIES) return `每个订单最多登记 ${MOST_ENTRIES} 笔采购`;
  // `every` holds for an empty list, so with nothing stored each entry is checked.
  const faults = entries.map((entry) => (stored.every((known) => isChanged(entry, known)) ? entryFault(entry) : ""));
  const first = faults.findIndex(Boolean);
  return first < 0 ? "" : `采购 ${first + 1}：${faults[first]}`;
}

function entryFault(entry: PurchaseEntry): string {
  const text = (name: string) => String(entry[name] ?? "");
  const [url, amount] = [text("source_url"), text("amount")];
  if (!url && !amount && !text("purchase_no") && !text("tracking_no")) return "请至少填写货源、金额、采购单号或物流单号之一";
  if (amount && !/^(?:0|[1-9]\d{0,9})(?:\.\d{1,2})?$/.test(amount)) return "金额须为非负数字，最多两位小数";
  if (!/^[A-Z]{3}$/.test(text("currency"))) return "币种须为三个大写字母";
  if (!["planned", "ordered", "received"].includes(text("status"))) return "采购状态无效";
  return url && !isWebPage(url) ? "货源链接须为完整的 http/https 网页地址，不能包含账号密码" : "";
}

function isWebPage(text: string): boolean {
  // The raw text is tested because the URL parser itself drops tabs and line breaks and turns
  // backslashes into slashes; canParse comes first because the constructor throws.
  if (text.length > 2000 || /[\s\\]/.test(text) || !URL.canParse(text)) return false;
  const { protocol, username, password } = new URL(text);
  return /^https?:$/.test(protocol) && !username && !password;
}
