/*
 * Holds the rules for acting on negotiation orders: which may be selected, what a new quote may
 * be, what is submitted and how the reply is read. A selection or quote becomes items, the server
 * turns items into plans, submissionRequest reduces confirmed plans to their ids, and
 * submissionResults pairs the reply with the same plans. Amounts stay decimal text and are
 * compared as whole millionths. Checks throw an error whose message is meant for the screen, and
 * no state is kept between calls.
 */
import type {
  NegotiationItem,
  NegotiationPlan,
  NegotiationPrice,
  NegotiationRow,
  NegotiationSku,
  NegotiationState,
} from "../../../../contracts/core/price-negotiation";
import { isQuoteAmount, LONGEST_QUOTE_REASON, QUOTE_LIMITS } from "../../../../contracts/checks/quote";
import { isCurrency, quoteText, tickOf, toMicros, twoDecimals, UNIT } from "./micro-money";

export { safeHttpsLink as safeSourceUrl } from "../../../../contracts/checks/web-address";

/** In one selection, one preparation and one submission. */
export const MAX_ACCEPT_BATCH = 20;

/**
 * submissionResults accepts no state outside this list, so an answer that says "processing" ends
 * up as unknown.
 */
export const operationStates: readonly NegotiationState[] = [
  "confirmed",
  "rejected",
  "not_sent",
  "unknown",
  "platform_handled_unattributed",
  "stale",
];

/** Nobody knows yet what became of these: nothing more may be sent. */
const OPEN_OPERATIONS: readonly string[] = ["unknown", "platform_handled_unattributed", "processing"];
/**
 * Wider than the types that openRows lists, so an order of type 1 can be operable without
 * appearing there.
 */
const OPERABLE_TYPES = [0, 1, 3];

type Identity = Pick<NegotiationRow, "credential_id" | "discuss_sn">;

/**
 * JSON keeps the parts apart: "a" with "bc" and "ab" with "c" would be the same key if they were
 * simply joined.
 */
export const rowKey = (row: Identity): string => JSON.stringify([row.credential_id, row.discuss_sn]);
export const skuKey = (row: Identity, { sku_code }: Pick<NegotiationSku, "sku_code">): string =>
  JSON.stringify([row.credential_id, row.discuss_sn, sku_code]);

const isFilled = (value: unknown): value is string => typeof value === "string" && value.trim() !== "";
const isBatchSize = (list: unknown): boolean => Array.isArray(list) && list.length >= 1 && list.length <= MAX_ACCEPT_BATCH;

/**
 * An order without an operation is free. The status may be a number or its text, while the type
 * must be a number.
 */
export const canOperate = (row: Pick<NegotiationRow, "status" | "type" | "operation">): boolean =>
  Number(row.status) === 1 && OPERABLE_TYPES.includes(row.type) && !OPEN_OPERATIONS.includes(row.operation?.state ?? "");

/**
 * At most two decimals and more than zero: 10.12 passes, 10.125 and 0.00 do not.
 */
const isBatchPrice = (price: unknown) => typeof price === "string" && /^\d+(\.\d{1,2})?$/.test(price) && Number(price) > 0;

/**
 * The length is tested because every() is true for an empty list, which would let an order without
 * SKUs through.
 */
export const canBatchAccept = (row: NegotiationRow): boolean =>
  canOperate(row) &&
  Array.isArray(row.skus) &&
  row.skus.length > 0 &&
  row.skus.every((sku) => isBatchPrice(sku.suggest_price) && isCurrency(sku.suggest_currency));

/**
 * A missing count, or one given as text, is no integer and so counts as not verified.
 */
export const canRequote = (row: NegotiationRow): boolean => Number.isInteger(row.appeal_count) && row.appeal_count > 0;

/** The items of a selection, fixed: what the list shows later does not change them. */
export function freezeAcceptSelection(rows: readonly NegotiationRow[]): readonly Readonly<NegotiationItem>[] {
  if (!isBatchSize(rows)) throw new Error("一次请选择 1 到 20 个议价单");
  const seen = new Set<string>();
  const items = rows.map((row) => {
    // One unusable row refuses the whole selection; nothing is dropped silently.
    if (!row || !isFilled(row.credential_id) || !isFilled(row.discuss_sn) || !canOperate(row)) {
      throw new Error("议价单身份或待商家确认状态已变化，请刷新核对未决结果");
    }
    // A single order is exempt, so one suggested at 10.125 can be accepted alone but not together
    // with others.
    if (rows.length > 1 && !canBatchAccept(row)) throw new Error("批量同意须有完整的平台建议价及币种，请先核对该单");
    if (seen.has(rowKey(row))) throw new Error("不能重复选择同一店铺的议价单");
    seen.add(rowKey(row));
    return Object.freeze({ credential_id: row.credential_id, discuss_sn: row.discuss_sn, action: "accept" as const });
  });
  // Freezing the array does not reach its elements, which is why each item is frozen above as
  // well.
  return Object.freeze(items);
}

/**
 * Keyed by the SKU code alone, since the values belong to one order.
 */
export type QuoteValues = Readonly<Record<string, { cost: string; currency: string }>>;

/** A new quote for the whole order: every SKU, in its own currency, at most at the suggested price. */
export function buildRequoteItem(row: NegotiationRow, values: QuoteValues, reason: string): NegotiationItem {
  // Called for its checks alone; the accept item that it returns is not used.
  freezeAcceptSelection([row]);
  if (!canRequote(row)) throw new Error("剩余议价次数不足或尚未核实，不能重新报价");
  const incomplete = "须核对并填写全部规格，不能提交部分 SKU";
  const codes = new Set(Array.isArray(row.skus) ? row.skus.map((sku) => sku.sku_code) : []);
  // Equal sizes rule out a code that occurs twice in the order. With the number of values equal
  // too and each code looked up below, neither a missing nor a surplus value gets through.
  if (codes.size === 0 || codes.size !== row.skus.length || Object.keys(values).length !== codes.size) throw new Error(incomplete);

  const prices = row.skus.map((sku): NegotiationPrice => {
    // Without the own-property test, a code such as "constructor" would find a member that plain
    // objects inherit.
    const value = Object.hasOwn(values, sku.sku_code) ? values[sku.sku_code] : undefined;
    if (!value) throw new Error(incomplete);
    const currency = String(value.currency ?? "").trim().toUpperCase();
    if (!isCurrency(currency) || currency !== String(sku.suggest_currency ?? "").toUpperCase()) {
      throw new Error("报价币种须与该规格确认的币种一致，不能自动换汇");
    }
    return { sku_code: sku.sku_code, cost: quotedPrice(value.cost, sku), currency };
  });
  // The currency is part of the text, so equal figures in two currencies count as different
  // prices.
  const amounts = new Set(prices.map(({ currency, cost }) => `${currency} ${decimalIdentity(cost)}`));
  if (row.same_price && amounts.size > 1) throw new Error("该 SKC 全尺码要求同价，请填写相同金额及币种");

  // SHEIN takes one line.
  const words = reason.replace(/[\s\p{Cc}]+/gu, " ").trim();
  // Spreading counts code points, so a character made of two UTF-16 units counts once.
  if ([...words].length > LONGEST_QUOTE_REASON) throw new Error(`议价理由最多 ${LONGEST_QUOTE_REASON} 个字符`);
  return { credential_id: row.credential_id, discuss_sn: row.discuss_sn, action: "requote", prices, reason: words, files: [] };
}

/** A target as it can be sent. */
export function quotedPrice(value: unknown, sku: NegotiationSku): string {
  const cost = positiveDecimal(value);
  // The cap returns the very text it was given unless the quote is too high, and then an amount no
  // higher than the suggestion. Comparing texts is therefore enough: 20.01 against 20 gives 20.00
  // and is refused.
  if (capRequotePrice(cost, sku) !== cost) throw new Error("目标报价不能高于平台建议价，请按上限调整后重新核对");
  const { min, max, decimals } = QUOTE_LIMITS;
  if (!isQuoteAmount(cost)) throw new Error(`目标报价须在 ${min} 至 ${max} 之间，最多 ${decimals} 位小数`);
  return cost;
}

/** A text that is more than zero without an exponent, as it was typed. */
export function positiveDecimal(value: unknown): string {
  const text = String(value ?? "").trim();
  // The search for a digit from 1 to 9 rejects 0 and 0.00 without converting the text to a number,
  // which could round it.
  if (text.length > 32 || !/^\d+(\.\d+)?$/.test(text) || !/[1-9]/.test(text)) {
    throw new Error("全部规格须填写有效正数报价，不能使用科学计数或零价");
  }
  return text;
}

/** One text for all ways to write an amount: 012.50 and 12.5 are the same. */
export function decimalIdentity(text: string): string {
  const [whole = "", fraction = ""] = text.split(".");
  // The lookahead keeps the last digit, so 0.50 becomes 0.5 and not .5. A whole 12 becomes "12."
  // with its point, so the result serves as a key for comparison and not as an amount to send.
  return `${whole.replace(/^0+(?=\d)/, "")}.${fraction.replace(/0+$/, "")}`;
}

/** Amounts of the platform and of sources; undefined for anything but plain decimal text. */
const strictAmount = (value: unknown): bigint | undefined =>
  typeof value === "string" && /^\d{1,24}(\.\d{1,6})?$/.test(value) ? toMicros(value) : undefined;

/** The quote, or the highest amount that the suggested price allows. Rounded down, so that it never exceeds the suggestion. */
export function capRequotePrice(value: unknown, sku: NegotiationSku): string {
  const text = positiveDecimal(value);
  const currency = sku.suggest_currency;
  if (!isCurrency(currency)) throw new Error("平台建议价币种未核实");
  const quote = strictAmount(text);
  const suggested = strictAmount(sku.suggest_price);
  if (quote === undefined || suggested === undefined) throw new Error("平台建议价或目标金额无效，请刷新核对");
  if (quote === 0n || suggested === 0n) throw new Error("平台建议价和目标金额必须大于 0");
  // Returning the text untouched matters to quotedPrice, which takes any change as a sign that the
  // quote was too high.
  if (quote <= suggested) return text;
  // The remainder over the tick is taken off: 15.678 USD loses 0.008 and gives 15.67, and 1234.5
  // JPY gives 1234.
  const ceiling = suggested - (suggested % tickOf(currency));
  // A suggestion below one tick leaves nothing, as 99.5 VND does with its tick of 100.
  if (ceiling === 0n) throw new Error("平台建议价低于该币种可提交的最小金额，请核对");
  return quoteText(ceiling, currency);
}

/**
 * The status tells the two shapes apart, so delta and percent can be read as text only after
 * checking for "comparable".
 */
export type SkuComparison =
  | { status: "missing" | "invalid" | "currency_mismatch"; delta: null; percent: null; message: string }
  | { status: "comparable"; delta: string; percent: string; message: string };

type ComparedSku = Pick<NegotiationSku, "sku_code" | "suggest_price" | "suggest_currency" | "source">;

/** The suggested price against what the same SKU cost at its source. */
export function compareSkuPrices({ sku_code, suggest_price, suggest_currency, source }: ComparedSku): SkuComparison {
  const none = { delta: null, percent: null };
  // A source that names another SKU is treated as missing even when marked exact; one that names
  // none is accepted.
  if (source?.match_status !== "exact" || (source.sku_code && source.sku_code !== sku_code)) {
    return { status: "missing", ...none, message: "未找到对应的来源规格单价" };
  }
  const cost = strictAmount(source.source_price);
  const suggested = strictAmount(suggest_price);
  // A zero amount is falsy as well, so the division by cost below cannot meet zero.
  if (!cost || !suggested || !isCurrency(source.source_currency) || !isCurrency(suggest_currency)) {
    return { status: "invalid", ...none, message: "来源或平台金额币种无效" };
  }
  if (source.source_currency !== suggest_currency) {
    return { status: "currency_mismatch", ...none, message: "币种不同，仅并排对照，不直接相减" };
  }
  const delta = suggested - cost;
  // Both amounts are in millionths, which cancel out in the percentage. For 8.5 against 10 the
  // delta is -1500000, shown as -1.50, and -150000000 / 10000000 gives -15.00.
  return {
    status: "comparable",
    delta: twoDecimals(delta, UNIT),
    percent: twoDecimals(delta * 100n, cost),
    message: "建议供货价减来源规格单价",
  };
}

export interface SubmissionRequest {
  plans: Pick<NegotiationPlan, "credential_id" | "plan_id">[];
  confirmed: true;
  source_acknowledged?: true;
}

export function submissionRequest(
  plans: readonly NegotiationPlan[],
  { confirmed = false, rejectAcknowledged = false } = {},
): SubmissionRequest {
  if (!confirmed) throw new Error("请核对并明确确认这份操作计划");
  if (!isBatchSize(plans)) throw new Error("操作计划无效，请重新准备");
  // A single rejection among the plans is enough to require the second confirmation.
  if (plans.some((plan) => plan.action === "reject") && !rejectAcknowledged) {
    throw new Error("拒绝会结束议价并放弃上架，须再次确认后果");
  }
  if (plans.some((plan) => !isFilled(plan.credential_id) || !isFilled(plan.plan_id))) {
    throw new Error("操作计划身份缺失，请重新准备");
  }
  // The action and the prices are not sent again, so the amounts shown must be compared with the
  // plans beforehand, as plansMatchPrices does.
  const chosen = plans.map(({ credential_id, plan_id }) => ({ credential_id, plan_id }));
  if (new Set(chosen.map((plan) => JSON.stringify(plan))).size !== plans.length) throw new Error("操作计划重复");
  return { plans: chosen, confirmed: true };
}

export interface NegotiationResult {
  credential_id: string;
  plan_id: string;
  discuss_sn: string;
  /** The round that the plan was made for; absent when the reply did not match it. */
  serial_number?: number;
  /** Empty when nothing was attempted, or nobody knows. */
  attempt_id: string;
  /** What the order showed before this submission: never its outcome. */
  earlier_attempt?: string | undefined;
  state: NegotiationState;
  message: string;
}

/**
 * These states may come with an empty attempt id. Any other state without one is not accepted as
 * an answer.
 */
const WITHOUT_ATTEMPT: readonly NegotiationState[] = ["stale", "not_sent", "unknown"];

/** One result for each submitted plan. A plan without exactly one sound answer counts as unknown, never as sent or not sent. */
export function submissionResults(
  plans: readonly NegotiationPlan[],
  reply: { results?: Partial<NegotiationResult>[] } | undefined,
): NegotiationResult[] {
  // A malformed reply counts as having no answers, so the plans become unknown and no exception
  // hides that something may have been sent.
  const answers = Array.isArray(reply?.results) ? reply.results : [];
  return plans.map(({ credential_id, plan_id, discuss_sn, summary }) => {
    // Answers are matched by store and plan id, not by position, so their order does not matter
    // and answers to other plans are ignored.
    const matches = answers.filter((answer) => answer?.credential_id === credential_id && answer.plan_id === plan_id);
    const { state, attempt_id, message } = matches[0] ?? {};
    const isSound =
      matches.length === 1 &&
      state !== undefined &&
      operationStates.includes(state) &&
      typeof attempt_id === "string" &&
      (attempt_id !== "" || WITHOUT_ATTEMPT.includes(state));
    if (!isSound) {
      const lost = "返回未能唯一对应本计划及操作记录；请刷新平台记录核对，不要重发";
      // The unknown state makes unresolvedStores include this store, which holds back further
      // operations there until the outcome is settled.
      return { credential_id, plan_id, discuss_sn, attempt_id: "", state: "unknown", message: lost };
    }
    // The round comes from the plan and not from the reply; once confirmed, openRows uses it to
    // keep that round out of the list.
    return {
      credential_id,
      plan_id,
      discuss_sn,
      serial_number: summary.serial_number,
      attempt_id,
      state,
      message: message || "请核对平台操作记录",
    };
  });
}
