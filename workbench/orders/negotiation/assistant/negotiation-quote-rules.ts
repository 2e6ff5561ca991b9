import type { NegotiationRow, QuoteRule } from "../../../../contracts/core/price-negotiation";
import { isCurrency } from "../rules/micro-money";
import { problemOf } from "../rules/negotiation-texts";
import { basisOf, checkRule, lowAssessment, ruleKey, targetPriceForSku, type Bases, type Targets } from "../rules/price-negotiation-assistant-model";
import { rowKey, skuKey } from "../rules/price-negotiation-model";
import type { OrderReviews } from "../submit/use-negotiation-writes";

export type RuleValue = Pick<QuoteRule, "mode" | "adjustment">;
/** By `ruleKey`. */
export type Rules = Readonly<Record<string, RuleValue>>;

const DEFAULT_RULE: RuleValue = { mode: "percent", adjustment: "0" };
export const ruleOf = (rules: Rules, key: string): RuleValue => rules[key] ?? DEFAULT_RULE;

export interface RuleGroup {
  key: string;
  credential_id: string;
  store: string;
  currency: string;
}

/** One rule for each store and currency of the orders. */
export function ruleGroups(rows: readonly NegotiationRow[]): RuleGroup[] {
  const groups = new Map<string, RuleGroup>();
  for (const row of rows) {
    for (const { suggest_currency: currency } of row.skus ?? []) {
      const key = ruleKey(row, currency);
      if (groups.has(key)) continue;
      groups.set(key, { key, credential_id: row.credential_id, store: row.store_name || row.credential_id, currency });
    }
  }
  return [...groups.values()];
}

/** Quotes for every SKU whose cost is known in the currency of its suggestion; the others stay empty. */
export function generatedTargets(rows: readonly NegotiationRow[], rules: Rules, bases: Bases): Targets {
  const targets: Record<string, string> = {};
  for (const row of rows) {
    for (const sku of row.skus ?? []) {
      const basis = basisOf(row, sku, bases);
      if (basis?.currency !== sku.suggest_currency) continue;
      try {
        targets[skuKey(row, sku)] = targetPriceForSku(basis.price, sku, ruleOf(rules, ruleKey(row, sku.suggest_currency)));
      } catch {
        // Without a quote the order is left out, and the preview says why.
      }
    }
  }
  return targets;
}

/** Why a rule can be neither used nor saved. */
export function ruleProblem(group: RuleGroup, rule: RuleValue): string | undefined {
  if (!isCurrency(group.currency)) return "报价币种未核实";
  return problemOf(() => checkRule(rule));
}

export function orderReviews(rows: readonly NegotiationRow[], groups: readonly RuleGroup[], rules: Rules, bases: Bases): OrderReviews {
  return Object.fromEntries(
    rows.map((row) => {
      const own = groups.filter((group) => group.credential_id === row.credential_id);
      const review = {
        assessment: lowAssessment(row, bases),
        rules: own.map(({ key, currency }) => ({ currency, ...ruleOf(rules, key) })),
      };
      return [rowKey(row), review];
    }),
  );
}
