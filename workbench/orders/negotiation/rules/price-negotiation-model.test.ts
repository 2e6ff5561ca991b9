/*
 * Pins down the money arithmetic, the selection rules, the building of quotes and the reading of
 * submission replies. Most cases are tables whose last column is either a result or the exact text
 * of a refusal, so a reworded message fails here too. The records come from the shared builders,
 * and each case changes just the fields that it is about.
 */
import { describe, expect, test } from "vitest";
import type { NegotiationRow, QuoteRule } from "../../../../contracts/core/price-negotiation";
import { plan, row, sku, source } from "./negotiation-test-rows";
import {
  checkRule,
  lowAssessment,
  partitionRequotes,
  plansMatchPrices,
  requoteItems,
  targetPrice,
} from "./price-negotiation-assistant-model";
import {
  buildRequoteItem,
  canOperate,
  capRequotePrice,
  compareSkuPrices,
  freezeAcceptSelection,
  skuKey,
  submissionRequest,
  submissionResults,
} from "./price-negotiation-model";

const ZERO_TICK = "按币种精度取整后报价为 0，请提高金额";
const NOT_DECIMAL = "金额须为最多 6 位小数的数字，不能使用科学计数";
/**
 * Turns a thrown error into its message, so that one column can hold amounts and refusals alike.
 */
const outcome = (read: () => string): string => {
  try {
    return read();
  } catch (error) {
    return (error as Error).message;
  }
};

// Half a tick is added before the division. For 1.005 USD that is 1005000 + 5000 = 1010000
// millionths, or 101 cents. 12350 VND lies midway between two steps of 100 and goes up, while
// 49.99 IDR falls just short of half a step, becomes 0 and is refused. The sixteen-digit row would
// lose its cents in floating-point numbers.
test.each<[base: string, currency: string, mode: QuoteRule["mode"], adjustment: string, result: string]>([
  ["1.005", "USD", "percent", "0", "1.01"],
  ["10.00", "USD", "percent", "15", "11.50"],
  ["9.99", "USD", "percent", "-33.333", "6.66"],
  ["19.99", "EUR", "percent", " 10 ", "21.99"],
  ["100", "USD", "percent", "10000", "10100.00"],
  ["9999999999999999.99", "USD", "percent", "0.000001", "10000000099999999.99"],
  ["10", "USD", "amount", "-5", "5.00"],
  ["10", "USD", "amount", "-10", "调整后报价必须大于 0"],
  ["1234.5", "JPY", "percent", "0", "1235"],
  ["0.5", "JPY", "percent", "-0", "1"],
  ["0.4", "JPY", "percent", "0", ZERO_TICK],
  ["12345", "VND", "percent", "0", "12300"],
  ["12350", "VND", "percent", "0", "12400"],
  ["50", "IDR", "percent", "0", "100"],
  ["49.99", "IDR", "percent", "0", ZERO_TICK],
  ["10", "usd", "percent", "0", "报价币种未核实"],
  ["0", "USD", "percent", "0", "金额必须大于 0"],
])("%s %s with %s %s is quoted as %s", (base, currency, mode, adjustment, result) => {
  expect(outcome(() => targetPrice(base, currency, { mode, adjustment }))).toBe(result);
});

// Results are in millionths, so -99.999999 reads as -99999999. It is the last step above -100,
// which is itself refused because nothing would be left of the price.
test.each<[mode: QuoteRule["mode"], adjustment: string, result: string]>([
  ["percent", "-100", "百分比须大于 -100% 且不超过 10000%"],
  ["percent", "-99.999999", "-99999999"],
  ["percent", "10000.000001", "百分比须大于 -100% 且不超过 10000%"],
  ["amount", "10000000000", "浮动金额超出范围"],
  ["amount", "-9999999999.999999", "-9999999999999999"],
  ["percent", "1e3", NOT_DECIMAL],
  ["percent", "+5", NOT_DECIMAL],
  ["percent", "05", NOT_DECIMAL],
  ["percent", "0.1234567", NOT_DECIMAL],
])("the rule %s %s gives %s", (mode, adjustment, result) => {
  expect(outcome(() => String(checkRule({ mode, adjustment })))).toBe(result);
});

// A quote within the suggestion keeps its own text apart from outer blanks, so 12.3 does not
// become 12.30. A higher one falls to the suggestion cut down to the tick: 15.678 USD gives 15.67,
// and 99.5 VND gives 0, which is refused.
test.each([
  ["20", "15.678", "USD", "15.67"],
  ["1500.9", "1234.5", "JPY", "1234"],
  ["20000", "12399", "IDR", "12300"],
  ["150", "99.5", "VND", "平台建议价低于该币种可提交的最小金额，请核对"],
  [" 12.3 ", "12.30", "USD", "12.3"],
  ["12.301", "12.30", "USD", "12.30"],
  ["1e1", "12.30", "USD", "全部规格须填写有效正数报价，不能使用科学计数或零价"],
  ["5", "", "USD", "平台建议价或目标金额无效，请刷新核对"],
  ["5", "0", "USD", "平台建议价和目标金额必须大于 0"],
])("a quote of %s against a suggestion of %s %s becomes %s", (quote, suggest_price, suggest_currency, result) => {
  expect(outcome(() => capRequotePrice(quote, sku("A", { suggest_price, suggest_currency })))).toBe(result);
});

// The percentage is taken of the source cost: 5 against 3 is 2 / 3, or 66.67. A difference of one
// millionth shows as 0.00 without a minus sign. The number 10 in place of the text "10" is
// invalid.
test.each([
  [source("10"), "8.5", "comparable", "-1.50", "-15.00"],
  [source("3"), "4", "comparable", "1.00", "33.33"],
  [source("3"), "5", "comparable", "2.00", "66.67"],
  [source("10.000001"), "10", "comparable", "0.00", "0.00"],
  [source("10", { sku_code: "B" }), "10", "missing", null, null],
  [undefined, "10", "missing", null, null],
  [source(10 as never), "10", "invalid", null, null],
  [source("10", { source_currency: "EUR" }), "10", "currency_mismatch", null, null],
])("source prices are compared exactly, or not at all (%#)", (evidence, suggest_price, status, delta, percent) => {
  // The property is taken out altogether, so the record looks like one that came without a source.
  const { source: _none, ...bare } = sku("A", { suggest_price });
  expect(compareSkuPrices(evidence ? { ...bare, source: evidence } : bare)).toMatchObject({ status, delta, percent });
});

describe("selection", () => {
  // Three decimals break the price rule for batches, yet the same order may be accepted alone.
  const odd = row("1", { skus: [sku("A", { suggest_price: "10.125" })] });

  // The order with three decimals stands beside a sound one because the batch rule applies from
  // two orders on.
  test.each<[string, NegotiationRow[], string]>([
    ["none", [], "一次请选择 1 到 20 个议价单"],
    ["21 orders", Array.from({ length: 21 }, (_, index) => row(String(index))), "一次请选择 1 到 20 个议价单"],
    ["one twice", [row("1"), row("1")], "不能重复选择同一店铺的议价单"],
    ["three decimals in a batch", [row("2"), odd], "批量同意须有完整的平台建议价及币种，请先核对该单"],
    ["an answered order", [row("1", { status: 2 })], "议价单身份或待商家确认状态已变化，请刷新核对未决结果"],
  ])("refuses %s", (_name, rows, message) => expect(() => freezeAcceptSelection(rows)).toThrow(message));

  test("accepts one order whatever the decimals of its price", () => {
    expect(freezeAcceptSelection([odd])).toEqual([{ credential_id: "s1", discuss_sn: "1", action: "accept" }]);
  });

  test("leaves orders alone whose type or last operation is not settled", () => {
    const operation = (state: "processing" | "rejected") => ({ operation: { state, attempt_id: "a", message: "" } });
    // The status is converted before it is compared, so the text "1" passes, but the type is
    // compared strictly and the text "0" does not. A rejected attempt leaves the order free for
    // another; one still processing blocks it.
    const rows = [row("1"), row("1", { status: "1" as never }), row("1", operation("rejected")), row("1", operation("processing")), row("1", { type: "0" as never })];
    expect(rows.map(canOperate)).toEqual([true, true, true, false, false]);
  });
});

describe("new quotes", () => {
  const two = row("1", { same_price: true, skus: [sku("A", { suggest_price: "20" }), sku("B", { suggest_price: "20" })] });
  // A has its currency in lower case; buildRequoteItem raises it before comparing, so both prices
  // come out in USD.
  const quote = (a: string, b: string, reason = "") =>
    buildRequoteItem(two, { A: { cost: a, currency: "usd" }, B: { cost: b, currency: "USD" } }, reason);

  // Both texts reduce to the identity 12.5 and count as the same price, though each is sent as it
  // was typed.
  test("keep one price for all sizes, however it is written", () => {
    expect(quote("12.5", "12.50").prices).toEqual([
      { sku_code: "A", cost: "12.5", currency: "USD" },
      { sku_code: "B", cost: "12.50", currency: "USD" },
    ]);
    expect(() => quote("12.5", "12.6")).toThrow("该 SKC 全尺码要求同价，请填写相同金额及币种");
  });

  // This character takes two UTF-16 units, so 255 of them have a length of 510 and still fit. A
  // limit on the plain string length would refuse them.
  test("count the reason in characters, without its outer blanks", () => {
    expect(quote("1", "1", ` ${"𠮷".repeat(255)} `).reason).toBe("𠮷".repeat(255));
    expect(() => quote("1", "1", "价".repeat(256))).toThrow("议价理由最多 255 个字符");
  });

  // A run of line breaks or tabs becomes one blank, and the one at the end is trimmed. 12.345 is
  // below the suggestion of 20, so it is the limit on decimals that stops it.
  test("go out as SHEIN takes them: one line of reason, cents at most", () => {
    expect(quote("1", "1", "面料涨价\r\n人工\t上升\n").reason).toBe("面料涨价 人工 上升");
    expect(() => quote("12.345", "12.345")).toThrow("最多 2 位小数");
  });

  test("cover every SKU, in its currency, within the suggestion, while rounds are left", () => {
    expect(() => buildRequoteItem(two, { A: { cost: "1", currency: "USD" } }, "")).toThrow("不能提交部分 SKU");
    expect(() => buildRequoteItem(row("1"), { A: { cost: "1", currency: "EUR" } }, "")).toThrow("不能自动换汇");
    // One cent above 20 is enough: the cap answers 20.00, which differs from the typed 20.01.
    expect(() => quote("20.01", "20.01")).toThrow("目标报价不能高于平台建议价");
    expect(() => buildRequoteItem(row("1", { appeal_count: 0 }), { A: { cost: "1", currency: "USD" } }, "")).toThrow("剩余议价次数不足");
  });

  // Order 2 has no basis for B and is stopped there, before its missing target is looked at. Order
  // 3 has an empty target, and order 4 has no rounds left.
  test("leave out whole orders, each with its reason, and never stop the others", () => {
    const { source: _none, ...unsourced } = sku("B");
    const rows = [row("1"), row("2", { skus: [sku("A"), unsourced] }), row("3"), row("4", { appeal_count: 0 })];
    const targets = Object.fromEntries(rows.map((order) => [skuKey(order, sku("A")), order.discuss_sn === "3" ? "" : "9"]));
    const { items, skipped } = partitionRequotes(rows, targets, {}, "");
    expect(items.map((item) => item.discuss_sn)).toEqual(["1"]);
    expect(skipped.map((order) => [order.discuss_sn, order.reason])).toEqual([
      ["2", "部分规格缺少原采集价，整单跳过"],
      ["3", "全部规格须填写有效正数报价，不能使用科学计数或零价"],
      ["4", "剩余议价次数不足或尚未核实，不能重新报价"],
    ]);
  });

  // Amounts are matched by SKU and value, so another order of the SKUs and 9.30 for 9.3 are fine.
  // With A listed twice the count is right but B is absent, which the check for distinct codes
  // catches.
  test("must come back from the preparation with the amounts that were shown", () => {
    const rows = [row("1", { skus: [sku("A"), sku("B")] })];
    const items = requoteItems(rows, { [skuKey(rows[0]!, sku("A"))]: "9.3", [skuKey(rows[0]!, sku("B"))]: "8" }, "");
    const prepared = (...prices: [string, string][]) => {
      const { summary, ...rest } = plan("1", { action: "requote" });
      return [{ ...rest, summary: { ...summary, prices: prices.map(([sku_code, cost]) => ({ sku_code, cost, currency: "USD" })) } }];
    };
    expect(plansMatchPrices(items, prepared(["B", "8.00"], ["A", "9.30"]))).toBe(true);
    expect(plansMatchPrices(items, prepared(["A", "9.31"], ["B", "8"]))).toBe(false);
    expect(plansMatchPrices(items, prepared(["A", "9.3"], ["A", "9.3"]))).toBe(false);
    expect(plansMatchPrices(items, prepared(["A", "9.3"]))).toBe(false);
    expect(plansMatchPrices(items, [plan("1")])).toBe(false);
  });
});

test("an order is low only when every price of it could be judged", () => {
  // Each SKU costs 8.00 at its source, so 7.99 is low and 8.00 is not. One unreadable suggestion
  // makes the whole order unknown, even with another price below cost, and an order without SKUs
  // is unknown too.
  const priced = (...prices: string[]) => row("1", { skus: prices.map((price, index) => sku(String(index), { suggest_price: price })) });
  const kinds = [priced("7.99", "7"), priced("7.99", "8"), priced("8.00", "9"), priced("7", "?"), priced()].map((order) => lowAssessment(order));
  expect(kinds.map(({ kind, below, missing }) => [kind, below, missing])).toEqual([
    ["all_low", 2, 0],
    ["mixed", 1, 0],
    ["none", 0, 0],
    ["unknown", 1, 1],
    ["unknown", 0, 0],
  ]);
});

test("a submission names each plan once, and a rejection asks for a second word", () => {
  const reject = plan("1", { action: "reject" });
  // The second word on a rejection is checked before sending and does not appear in the request.
  expect(submissionRequest([reject], { confirmed: true, rejectAcknowledged: true })).toEqual({
    plans: [{ credential_id: "s1", plan_id: "plan-1" }],
    confirmed: true,
  });
  expect(() => submissionRequest([plan("1")])).toThrow("请核对并明确确认这份操作计划");
  expect(() => submissionRequest([reject], { confirmed: true })).toThrow("拒绝会结束议价并放弃上架，须再次确认后果");
  expect(() => submissionRequest([plan("1"), plan("1")], { confirmed: true })).toThrow("操作计划重复");
});

test("only exactly one sound answer settles a plan", () => {
  const answer = (discuss_sn: string, state: string, attempt_id = "") =>
    ({ credential_id: "s1", plan_id: `plan-${discuss_sn}`, state, attempt_id, message: "平台答复" }) as never;
  // The answer for 9 belongs to no plan and is dropped. Plan 2 may lack an attempt id because
  // nothing was sent; 3 is confirmed without one, 4 is answered twice and 5 not at all, so these
  // three stay unknown.
  const results = submissionResults(
    ["1", "2", "3", "4", "5"].map((discuss_sn) => plan(discuss_sn)),
    { results: [answer("9", "confirmed", "x"), answer("1", "confirmed", "a1"), answer("2", "not_sent"), answer("3", "confirmed"), answer("4", "rejected", "a"), answer("4", "rejected", "a")] },
  );
  expect(results.map(({ discuss_sn, state, serial_number }) => [discuss_sn, state, serial_number])).toEqual([
    ["1", "confirmed", 1],
    ["2", "not_sent", 1],
    ["3", "unknown", undefined],
    ["4", "unknown", undefined],
    ["5", "unknown", undefined],
  ]);
  // A reply that is missing altogether still yields one result for the plan.
  expect(submissionResults([plan("1")], undefined)).toMatchObject([{ state: "unknown", attempt_id: "" }]);
});
