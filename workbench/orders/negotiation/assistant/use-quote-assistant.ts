/*
 * Holds the state of one batch: rules by store and currency, manual bases and target quotes by
 * SKU, the reason and the acknowledgement. For a requote the stored rules are read first and give
 * the first quotes. Later changes to rules or bases mark the quotes as outdated until generate
 * computes them again, while a typed target takes effect directly. Prepare is open once the quotes
 * are current and acknowledged, and hands items, reviews and skipped orders to the caller.
 */
import { useEffect, useState } from "react";
import type { NegotiationItem, NegotiationRow, NegotiationSku } from "../../../../contracts/core/price-negotiation";
import { useGuardedOperation } from "../../../shared/requests/use-guarded-operation";
import { getQuoteRules, saveQuoteRule } from "../rules/negotiation-api";
import { generatedTargets, ruleProblem, orderReviews, ruleGroups, ruleOf, type RuleGroup, type Rules, type RuleValue } from "./negotiation-quote-rules";
import { failure } from "../rules/negotiation-texts";
import { checkRule, partitionRequotes, ruleKey, type Bases, type SkippedNegotiation, type Targets } from "../rules/price-negotiation-assistant-model";
import { capRequotePrice, skuKey } from "../rules/price-negotiation-model";
import type { OrderReviews } from "../submit/use-negotiation-writes";

export type AssistantMode = "requote" | "reject";

export interface QuoteAssistantProps {
  /** Frozen; another selection opens another assistant. */
  rows: readonly NegotiationRow[];
  mode: AssistantMode;
  /** While the prepared plans are looked at. Going back to them finds everything as it was. */
  hidden: boolean;
  onClose: () => void;
  /** Answers why the batch was refused, if it was. */
  onPrepare: (items: NegotiationItem[], reviews: OrderReviews, skipped: SkippedNegotiation[]) => Promise<string | undefined>;
}

/** Composes the answer to a batch of orders. Any change takes the seller's acknowledgement back. */
export function useQuoteAssistant({ rows, mode, onPrepare }: Pick<QuoteAssistantProps, "rows" | "mode" | "onPrepare">) {
  const isRequote = mode === "requote";
  const [rules, setRules] = useState<Rules>({});
  const [bases, setBases] = useState<Bases>({});
  const [targets, setTargets] = useState<Targets>({});
  const [reason, setReason] = useState("");
  const [acknowledged, setAcknowledged] = useState(false);
  /** By the seller, who would have to do it again. */
  const [edited, setEdited] = useState(false);
  /** Rules or bases changed since the quotes were computed. */
  const [dirty, setDirty] = useState(false);
  const [error, setError] = useState("");
  const [notice, setNotice] = useState("");
  // Rejections use no rules, so they start ready.
  const [loading, setLoading] = useState(isRequote);
  const { busy, run } = useGuardedOperation();
  // Derived from the rows on each render; a group's key is what ties it to its entry in the rules.
  const groups = ruleGroups(rows);

  useEffect(() => {
    if (!isRequote) return undefined;
    let isOpen = true;
    storedRules(rows)
      .then((stored) => {
        // The dialog may have closed, or the rows changed, before the answer came; a late answer
        // must not overwrite newer state.
        if (!isOpen) return;
        setRules(stored);
        // The bases are empty here because the inputs are disabled during loading, so the quotes
        // rest on the prices that come with the rows.
        setTargets(generatedTargets(rows, stored, {}));
      })
      .catch((cause: unknown) => {
        // The rules stay empty after a failure, which means 0 percent for each group until the
        // seller fills them in.
        if (!isOpen) return;
        setError(`未能读取或应用已保存规则：${failure(cause)}`);
        setNotice("可填写规则后点击“按规则生成报价”。");
      })
      .finally(() => {
        if (isOpen) setLoading(false);
      });
    return () => {
      isOpen = false;
    };
  }, [rows, isRequote]);

  // A rejection skips nothing, since it needs no prices.
  const preview = isRequote ? partitionRequotes(rows, targets, bases, reason) : { items: rejections(rows), skipped: [] };
  // Outdated quotes block a requote only. After a rule is changed, for example, ticking the box is
  // not enough: generate must clear the dirty flag first.
  const canPrepare = !busy && !loading && acknowledged && !(isRequote && (dirty || preview.items.length === 0));

  const changeAnything = () => {
    setEdited(true);
    setAcknowledged(false);
  };
  // For changes that quotes are computed from. The notice is set here so that the seller learns
  // why confirming is closed.
  const changeGrounds = (text: string) => {
    setDirty(true);
    changeAnything();
    setNotice(text);
  };

  /** Answers why some were left out. */
  const saveRules = async (): Promise<string> => {
    // A refused rule does not stop the others. With three groups and the second refused, the first
    // and third are still saved, one after the other. A request that fails does throw, and leaves
    // the earlier ones saved.
    const refused: string[] = [];
    for (const group of groups) {
      const rule = ruleOf(rules, group.key);
      const problem = ruleProblem(group, rule);
      if (problem) refused.push(`${group.store} · ${group.currency || "币种未核实"}：${problem}`);
      else await saveQuoteRule(group.credential_id, { currency: group.currency, ...rule });
    }
    return refused.length ? `以下规则无法使用，未保存，也未生成报价。${refused.join("；")}` : "";
  };

  return {
    rules, bases, targets, reason, acknowledged, edited, error, notice, loading, busy, groups, preview, canPrepare, setAcknowledged,

    changeRule(group: RuleGroup, change: Partial<RuleValue>) {
      setRules({ ...rules, [group.key]: { ...ruleOf(rules, group.key), ...change } });
      changeGrounds("规则已修改，请点击“按规则生成报价”。");
    },
    changeBasis(row: NegotiationRow, sku: NegotiationSku, price: string) {
      const basis = { price, currency: sku.suggest_currency, kind: "manual", label: "人工采购基准" } as const;
      setBases({ ...bases, [skuKey(row, sku)]: basis });
      changeGrounds("采购基准已修改，重报价请重新生成目标金额。");
    },
    // Gives one basis to the SKUs in the reference's own currency, as nothing is converted. With a
    // reference in USD and SKUs in USD, USD and CNY, two get it and the third keeps what it had.
    applyReference(row: NegotiationRow) {
      const reference = row.product_reference;
      if (!reference) return;
      const { price, currency } = reference;
      const basis = { price, currency, kind: "manual_product_reference", label: "人工采用商品参考价" } as const;
      const own = (row.skus ?? []).filter((sku) => sku.suggest_currency === currency);
      setBases({ ...bases, ...Object.fromEntries(own.map((sku) => [skuKey(row, sku), basis])) });
      changeGrounds("已由你将商品参考价用于同币种规格；请核对各规格是否确实同价。");
    },
    changeTarget(row: NegotiationRow, sku: NegotiationSku, target: string) {
      setTargets({ ...targets, [skuKey(row, sku)]: target });
      changeAnything();
      setError("");
    },
    changeReason(text: string) {
      setReason(text);
      changeAnything();
    },

    /** A typed quote never stays above the suggested price. */
    capManual(row: NegotiationRow, sku: NegotiationSku) {
      const key = skuKey(row, sku);
      const typed = targets[key];
      if (!typed) return;
      try {
        // Unchanged text leaves the acknowledgement alone. A changed amount is no longer the one
        // that the seller confirmed, so the box has to be ticked again.
        const capped = capRequotePrice(typed, sku);
        if (capped === typed) return;
        setTargets({ ...targets, [key]: capped });
        setAcknowledged(false);
        setNotice(`目标报价超过平台建议价，已调整为 ${sku.suggest_currency} ${capped}，请核对。`);
      } catch {
        // The field says what is wrong with it.
      }
    },

    generate: () =>
      run(async (isCurrent) => {
        setError("");
        setNotice("");
        // Builds a new map, so targets typed by hand are replaced, and SKUs without a usable basis
        // end up with none.
        setTargets(generatedTargets(rows, rules, bases));
        setDirty(false);
        try {
          const refused = await saveRules();
          // The wait may outlast the dialog or this operation, so state is touched only while it
          // is current.
          if (!isCurrent()) return;
          if (refused) setError(refused);
          else setNotice("已按原采集价生成报价，以各规格平台建议价为上限；规则已按店铺和币种保存。");
        } catch (cause) {
          if (isCurrent()) setError(failure(cause));
        }
      }),

    prepare: () =>
      run(async (isCurrent) => {
        if (!canPrepare) return;
        setError("");
        setNotice("");
        try {
          if (preview.items.length === 0) throw new Error("本批商品均需补齐，未准备或发送任何报价，请查看逐单跳过原因");
          if (isRequote) await saveRules();
          // The reviews carry the assessment and the rules as they stand at this moment, so the
          // plans can be checked against them.
          const refusal = await onPrepare(preview.items, orderReviews(rows, groups, rules, bases), preview.skipped);
          if (refusal && isCurrent()) setError(refusal);
        } catch (cause) {
          if (isCurrent()) setError(failure(cause));
        }
      }),
  };
}

export type QuoteAssistantState = ReturnType<typeof useQuoteAssistant>;

/** The rules that the stores used last. */
async function storedRules(rows: readonly NegotiationRow[]): Promise<Rules> {
  // Five orders of two stores make two requests. The answers come back in the order of the stores,
  // which is what pairs them by index below, and one failed request fails the whole read.
  const stores = [...new Set(rows.map((row) => row.credential_id))];
  const lists = await Promise.all(stores.map(getQuoteRules));
  const entries = stores.flatMap((credential_id, index) =>
    (lists[index] ?? []).map((rule) => {
      // Throws on an unusable stored rule, so then none of the stored rules is applied and the
      // seller sees the reason.
      checkRule(rule);
      // Built with ruleKey, as the groups are, or the lookup by group key would miss it.
      return [ruleKey({ credential_id }, rule.currency), { mode: rule.mode, adjustment: rule.adjustment }];
    }),
  );
  return Object.fromEntries(entries) as Rules;
}

const rejections = (rows: readonly NegotiationRow[]): NegotiationItem[] =>
  rows.map(({ credential_id, discuss_sn }) => ({ credential_id, discuss_sn, action: "reject" }));
