import { inYuan } from "../../../contracts/checks/yuan";
import type { Store } from "../store";

/** Yuan for one unit of a currency, as decimal text. */
export const exchangeRatesOf = (store: Store) =>
  store.value<Record<string, string>>("exchange-rates", { USD: "7.12", GBP: "9.05", CAD: "5.18", MXN: "0.38", EUR: "7.75" });

export type Rates = Record<string, string>;

/** The amount in yuan with two decimals; empty without an amount or a rate. */
export function yuanOf(amount: unknown, currency: string | undefined, rates: Rates): string {
  if (amount === undefined || amount === null || amount === "" || !currency) return "";
  const rate = currency === "CNY" ? "1" : rates[currency];
  return inYuan(amount, rate) ?? "";
}
