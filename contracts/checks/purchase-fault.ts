/*
 * Checks the purchases registered with an order and answers with a Chinese sentence about the
 * first fault, or an empty text. `purchaseFault` tests the number of entries and then has
 * `entryFault` test each one's fields in a fixed order. Both take the stored entries along, so old
 * values don't block saving an order.
 */
import type { PurchaseEntry } from "../core/orders";
import { webAddress } from "./web-address";

export const MOST_PURCHASES = 20;

/**
 * Currency and status don't count as content: an entry with nothing but "CNY" is still empty.
 */
const CONTENT = ["source_url", "amount", "purchase_no", "tracking_no"] as const;
/**
 * "0" and "12.50" pass; "012" and "1.234" don't.
 */
const AMOUNT = /^(?:0|[1-9]\d{0,9})(?:\.\d{1,2})?$/;
const CURRENCY = /^[A-Z]{3}$/;
const STATES = ["planned", "ordered", "received"];
const LONGEST_LINK = 2000;

const text = (entry: PurchaseEntry, name: string) => String(entry[name] ?? "").trim();

export const isEmptyPurchase = (entry: PurchaseEntry): boolean => CONTENT.every((name) => !text(entry, name));

/** The first thing wrong with an order's purchases, or "". A value that stands in the stored record and was left alone passes as it is. */
export function purchaseFault(entries: readonly PurchaseEntry[], stored: readonly PurchaseEntry[]): string {
  if (entries.length > MOST_PURCHASES) return `每个订单最多登记 ${MOST_PURCHASES} 笔采购`;
  const faults = entries.map((entry) => entryFault(entry, stored));
  const first = faults.findIndex(Boolean);
  return first < 0 ? "" : `采购 ${first + 1}：${faults[first]}`;
}

function entryFault(entry: PurchaseEntry, stored: readonly PurchaseEntry[]): string {
  // Compares with any stored entry, not the one at the same position, so removing or reordering
  // purchases doesn't bring up old faults.
  const isWrong = (name: string, isSound: (value: string) => boolean) => {
    const value = text(entry, name);
    return !isSound(value) && stored.every((known) => text(known, name) !== value);
  };
  if (isEmptyPurchase(entry) && !stored.some(isEmptyPurchase)) return "请至少填写货源、金额、采购单号或物流单号之一，或移除此笔。";
  if (isWrong("amount", (amount) => !amount || AMOUNT.test(amount))) return "金额须为非负数字，最多两位小数。";
  if (isWrong("currency", (currency) => CURRENCY.test(currency))) return "币种请填写三个大写字母，例如 CNY、USD、MXN。";
  if (isWrong("status", (status) => STATES.includes(status))) return "采购状态无效。";
  return isWrong("source_url", (url) => !url || isWebPage(url)) ? "货源链接请填写完整的 http/https 网页地址，不要包含账号密码。" : "";
}

const isWebPage = (url: string): boolean => url.length <= LONGEST_LINK && !/[\s\\]/.test(url) && webAddress(url) !== undefined;
