import type { NegotiationItem, NegotiationPlan, NegotiationRow, NegotiationSku, QuoteRule } from "../../../../contracts/core/price-negotiation";
import { isCurrency, quoteText, tickOf, toMicros, UNIT } from "./micro-money";
import { buildRequoteItem, canOperate, capRequotePrice, MAX_ACCEPT_BATCH, rowKey, skuKey } from "./price-negotiation-model";

const HUNDRED_PERCENT = 100n * UNIT;
const MOST_PERCENT = 10_000n * UNIT;
const MOST_AMOUNT = 10n ** 10n * UNIT;

/** What a SKU costs the seller: its suggested price is judged by it, and new quotes are computed from it. */
export interface PurchaseBasis {
  price: string;
  currency: string;
  kind: "exact" | "manual" | "manual_product_reference";
  label: string;
}

/** By `skuKey`. What the seller set takes the place of the collected price. */
export type Bases = Readonly<Record<string, PurchaseBasis>>;
/** Quotes by `skuKey`. */
export type Targets = Readonly<Record<string, string>>;

export const ruleKey = (row: Pick<NegotiationRow, "credential_id">, currency: string): string =>
  JSON.stringify([row.credential_id, currency]);

/** An amount that a person or a rule wrote, in millionths. */
export function decimal(value: unknown, { signed = false, zero = false } = {}): bigint {
  const text = String(value ?? "").trim();
  const grammar = signed ? /^-?(0|[1-9]\d{0,15})(\.\d{1,6})?$/ : /^(0|[1-9]\d{0,15})(\.\d{1,6})?$/;
  if (text.length > 30 || !grammar.test(text)) throw new Error("金额须为最多 6 位小数的数字，不能使用科学计数");
  const amount = toMicros(text);
  if (amount === 0n && !signed && !zero) throw new Error("金额必须大于 0");
  return amount;
}

/** For amounts that may be unusable: undefined in place of a failure. */
function usableAmount(value: unknown): bigint | undefined {
  try {
    return decimal(value);
  } catch {
    return undefined;
  }
}

/** The rule's adjustment in millionths of a percent or of the currency. */
export function checkRule(rule: Pick<QuoteRule, "mode" | "adjustment"> | undefined): bigint {
  if (!rule || !["percent", "amount"].includes(rule.mode) || typeof rule.adjustment !== "string") throw new Error("请填写有效报价规则");
  const adjustment = decimal(rule.adjustment, { signed: true });
  if (rule.mode === "percent" && (adjustment <= -HUNDRED_PERCENT || adjustment > MOST_PERCENT)) {
    throw new Error("百分比须大于 -100% 且不超过 10000%");
  }
  if (rule.mode === "amount" && (adjustment <= -MOST_AMOUNT || adjustment >= MOST_AMOUNT)) throw new Error("浮动金额超出范围");
  return adjustment;
}

/** The rule applied to what the goods cost, rounded half up to what the currency can carry. */
export function targetPrice(base: unknown, currency: string, rule: Pick<QuoteRule, "mode" | "adjustment">): string {
  if (!isCurrency(currency)) throw new Error("报价币种未核实");
  const cost = decimal(base);
  const adjustment = checkRule(rule);
  const isPercent = rule.mode === "percent";
  const numerator = isPercent ? cost * (HUNDRED_PERCENT + adjustment) : cost + adjustment;
  const denominator = isPercent ? HUNDRED_PERCENT : 1n;
  if (numerator <= 0n) throw new Error("调整后报价必须大于 0");
  const tick = tickOf(currency);
  const rounded = ((numerator + (denominator * tick) / 2n) / (denominator * tick)) * tick;
  if (rounded === 0n) throw new Error("按币种精度取整后报价为 0，请提高金额");
  return quoteText(rounded, currency);
}

export const targetPriceForSku = (base: unknown, sku: NegotiationSku, rule: Pick<QuoteRule, "mode" | "adjustment">): string =>
  capRequotePrice(targetPrice(base, sku.suggest_currency, rule), sku);

export function purchaseBasis({ source, suggest_currency }: NegotiationSku): PurchaseBasis | undefined {
  if (source?.match_status !== "exact" || source.source_currency !== suggest_currency || usableAmount(source.source_price) === undefined) {
    return undefined;
  }
  return { price: source.source_price, currency: source.source_currency, kind: "exact", label: "原采集规格价" };
}

export const basisOf = (row: NegotiationRow, sku: NegotiationSku, bases: Bases = {}): PurchaseBasis | undefined =>
  bases[skuKey(row, sku)] ?? purchaseBasis(sku);

export interface LowAssessment {
  kind: "all_low" | "mixed" | "none" | "unknown";
  below: number;
  total: number;
  /** SKUs without a usable basis. */
  missing: number;
  details: { sku_code: string; below: boolean; basis: PurchaseBasis; suggest: string; currency: string }[];
}

/** Which SKUs of an order the platform suggests below what they cost. */
export function lowAssessment(row: NegotiationRow, bases: Bases = {}): LowAssessment {
  const skus = row.skus ?? [];
  const details = skus.flatMap((sku) => {
    const basis = basisOf(row, sku, bases);
    const suggested = usableAmount(sku.suggest_price);
    const cost = usableAmount(basis?.price);
    if (!basis || basis.currency !== sku.suggest_currency || suggested === undefined || cost === undefined) return [];
    return [{ sku_code: sku.sku_code, below: suggested < cost, basis: { ...basis }, suggest: sku.suggest_price, currency: sku.suggest_currency }];
  });
  const total = skus.length;
  const missing = total - details.length;
  const below = details.filter((detail) => detail.below).length;
  const judged = below === total ? "all_low" : below > 0 ? "mixed" : "none";
  return { kind: total === 0 || missing > 0 ? "unknown" : judged, below, total, missing, details };
}

/** A copy of its own: later changes of the list do not reach an open assistant. */
export function freezeRows(rows: readonly NegotiationRow[]): NegotiationRow[] {
  const isSound =
    rows.length >= 1 &&
    rows.length <= MAX_ACCEPT_BATCH &&
    rows.every((row) => canOperate(row) && row.credential_id && row.discuss_sn) &&
    new Set(rows.map(rowKey)).size === rows.length;
  if (!isSound) throw new Error("请选择 1 到 20 个不同的待确认议价单");
  return structuredClone([...rows]);
}

export function requoteItems(rows: readonly NegotiationRow[], targets: Targets, reason: string): NegotiationItem[] {
  return freezeRows(rows).map((row) => {
    const values = (row.skus ?? []).map((sku) => [
      sku.sku_code,
      { cost: targets[skuKey(row, sku)] ?? "", currency: sku.suggest_currency },
    ]);
    return buildRequoteItem(row, Object.fromEntries(values), reason);
  });
}

export interface SkippedNegotiation {
  credential_id: string;
  store_name: string;
  discuss_sn: string;
  title?: string;
  reason: string;
}

export const skippedRow = (row: NegotiationRow, reason: string): SkippedNegotiation => ({
  credential_id: row.credential_id,
  store_name: row.store_name || row.credential_id,
  discuss_sn: row.discuss_sn,
  title: row.title || row.skc_name || "",
  reason,
});

/** Orders that can be quoted, and those left out whole, each with its reason: one bad order never stops the others. */
export function partitionRequotes(rows: readonly NegotiationRow[], targets: Targets, bases: Bases, reason: string) {
  const items: NegotiationItem[] = [];
  const skipped: SkippedNegotiation[] = [];
  for (const row of freezeRows(rows)) {
    try {
      for (const sku of row.skus ?? []) requireBasis(basisOf(row, sku, bases), sku);
      items.push(...requoteItems([row], targets, reason));
    } catch (error) {
      skipped.push(skippedRow(row, (error as Error).message));
    }
  }
  return { items, skipped };
}

function requireBasis(basis: PurchaseBasis | undefined, sku: NegotiationSku): void {
  if (!basis) throw new Error("部分规格缺少原采集价，整单跳过");
  if (basis.currency !== sku.suggest_currency) throw new Error("采购基准与平台币种不一致，整单跳过");
  if (usableAmount(basis.price) === undefined) throw new Error("部分规格采购基准无效，整单跳过");
}

/** Whether the prepared plans will send exactly the amounts that the seller was shown. */
export function plansMatchPrices(items: readonly NegotiationItem[], plans: readonly NegotiationPlan[]): boolean {
  return items.every((item) => {
    const plan = plans.find((candidate) => rowKey(candidate) === rowKey(item) && candidate.action === item.action);
    if (!plan || item.action !== "requote") return Boolean(plan);
    const planned = plan.summary?.prices;
    const shown = item.prices ?? [];
    if (!Array.isArray(planned) || planned.length !== shown.length) return false;
    const bySku = new Map(planned.map((price) => [price.sku_code, price]));
    return (
      bySku.size === planned.length &&
      shown.every(({ sku_code, currency, cost }) => {
        const price = bySku.get(sku_code);
        const amount = usableAmount(cost);
        return price?.currency === currency && amount !== undefined && usableAmount(price.cost) === amount;
      })
    );
  });
}
