/*
 * Checks the rules behind the order workbench that can be tested without rendering anything: how
 * times, money and deadlines read, which product and label links may be opened, what a purchase
 * must hold, and how a synchronisation is planned and reported. The cases hand plain values to an
 * imported function and compare what it returns. Many expected values are complete Chinese texts,
 * so rewording a message in a rule also means changing it here.
 */
import { describe, expect, it } from "vitest";
import type { OrderItem } from "../../../contracts/core/orders";
import { deadlineText } from "./deadline-text";
import { officialPdfUrl } from "../fulfillment/official-order-label";
import { money, stamp } from "../shared/order-format";
import { procurementSuggestions, upstreamLink } from "../purchases/order-procurement-source";
import { planSync, syncReport } from "../list/order-sync-rules";
import { purchaseFault } from "../../../contracts/checks/purchase-fault";
import { cnyPreview, newPurchase, refusalText, withSource } from "../purchases/purchase-check";
import { isRecipient, recipientText } from "../fulfillment/recipient-fields";

// A time without a zone is taken as Beijing time already, while 17:05 UTC on 3 March moves eight
// hours on, to 01:05 on 4 March. Text that is no time comes back unchanged, and an empty one
// becomes a dash.
it.each([
  ["2025-03-04 01:05:00", "2025/03/04 01:05"],
  ["2025-03-04T01:05:00+08:00", "2025/03/04 01:05"],
  ["2025-03-03T17:05:00Z", "2025/03/04 01:05"],
  ["明天", "明天"],
  ["", "—"],
])("shows the time %j in Beijing", (time, text) => expect(stamp(time)).toBe(text));

// An amount of 0 is still an amount; the empty string is what brings up the fallback text. A yuan
// value that is missing or 0 reads as not set yet, and an amount already in yuan gets no second
// figure, even with the code in small letters.
it.each([
  ["USD", "12.50", "90.12", "USD 12.50（¥90.12）"],
  ["MXN", 300, undefined, "MXN 300（¥待设置）"],
  ["cny", "88", "", "cny 88"],
  ["USD", 0, 0, "USD 0（¥待设置）"],
  ["USD", "", "1", "未返回"],
])("shows %s %s as money", (currency, amount, cny, text) => expect(money(currency, amount, cny, "未返回")).toBe(text));

it("counts down to a deadline in started minutes", () => {
  const now = Date.parse("2026-05-01T00:00:00Z");
  const at = (seconds: number) => deadlineText(new Date(now + seconds * 1000).toISOString(), now);
  // 86,700 seconds are one day and 300 seconds, so the zero hours between are left out. The exact
  // deadline still counts as one minute left.
  expect([30, 2 * 86_400, 86_700, 0].map(at)).toEqual(["剩余1分", "剩余2天", "剩余1天5分", "剩余1分"]);
  // Overdue time rounds up too: 3670 seconds are 61 minutes and 10 seconds, shown as 62 minutes.
  expect([-5400, -3670].map(at)).toEqual(["已超时1小时30分", "已超时1小时2分"]);
  expect(deadlineText("?", now)).toBe("");
});

describe("links to upstream products", () => {
  const shein = "https://us.shein.com/dress-p-123456789012.html";
  // An accepted SHEIN link loses its query and fragment, and an accepted TEMU link keeps goods_id
  // alone. An empty result means refusal: another product number, a host that merely ends in
  // similar letters, a user name, a port, a trailing space, another scheme, or a goods_id that is
  // repeated or contradicts the path.
  it.each([
    ["SHEIN", "123456789012", `${shein}?token=1#top`, shein],
    ["SHEIN", "123456789012", "http://www.shein.com.mx./p-123456789012.html", "http://www.shein.com.mx./p-123456789012.html"],
    ["SHEIN", "1", shein, ""],
    ["SHEIN", "123456789012", shein.replace("us.shein", "notshein"), ""],
    ["SHEIN", "123456789012", shein.replace("//", "//me@"), ""],
    ["SHEIN", "123456789012", shein.replace(".com", ".com:8080"), ""],
    ["SHEIN", "123456789012", `${shein} `, ""],
    ["SHEIN", "123456789012", "javascript:alert(1)//us.shein.com/-p-123456789012.html", ""],
    ["TEMU", "77", "https://www.temu.com/us-en/goods.html?a=b&goods_id=77", "https://www.temu.com/us-en/goods.html?goods_id=77"],
    ["TEMU", "77", "https://www.temu.com/goods.html?goods_id=77&goods_id=77", ""],
    ["TEMU", "77", "https://www.temu.com/cup-g-77.html?goods_id=78", ""],
    ["1688", "77", "https://detail.1688.com/g-77.html", ""],
  ])("%s product %s behind %s", (platform, product_id, url, link) => expect(upstreamLink({ platform, product_id, url })).toBe(link));

  // One matched order line; each case changes just the fields it is about.
  const line = (changes: Partial<OrderItem>): OrderItem => ({
    goods_id: "1",
    seller_sku: "A-1",
    attribute_text: "红 / M",
    quantity: 2,
    upstream_source: { status: "matched", platform: "SHEIN", product_id: "123456789012", url: shein },
    ...changes,
  });

  it("joins the pieces of one SKU, and keeps specifications apart", () => {
    // The first two lines share SKU and specification, so 2 + 3 gives 5. The third has the same
    // SKU in another colour and stays apart, and its quantity of 0 comes out as null.
    const items = [line({}), line({ quantity: 3 }), line({ attribute_text: "蓝 / M", quantity: 0 })];
    expect(procurementSuggestions({ items })).toMatchObject([
      { order_spec: "红 / M", quantity: 5 },
      { order_spec: "蓝 / M", quantity: null },
    ]);
  });

  it("takes a price only from the same product page", () => {
    const price = { status: "matched", source_price: "9.90", source_currency: "USD" };
    const priceBeside = (source_url: string) =>
      procurementSuggestions({ items: [line({ publication_reference: { ...price, source_url } })] })[0]?.source_price;
    // The first address differs from the source in its query alone and still counts as the same
    // page; the second names product 1, so its price is left out.
    expect([priceBeside(`${shein}?from=app`), priceBeside("https://us.shein.com/dress-p-1.html")]).toEqual(["9.90", undefined]);
  });
});

describe("purchases", () => {
  // The purchase number is the content that makes this entry acceptable; blanking it brings up the
  // missing content fault.
  const entry = { ...newPurchase(), purchase_no: "PO1" };
  const WITHOUT_CONTENT = "请至少填写货源、金额、采购单号或物流单号之一，或移除此笔。";
  const WRONG_AMOUNT = "金额须为非负数字，最多两位小数。";
  const WRONG_CURRENCY = "币种请填写三个大写字母，例如 CNY、USD、MXN。";
  const WRONG_LINK = "货源链接请填写完整的 http/https 网页地址，不要包含账号密码。";
  // The refused amounts cover a leading zero, three decimals, a minus sign, eleven digits and an
  // exponent.
  it.each([
    { changes: { purchase_no: " " }, fault: WITHOUT_CONTENT },
    ...["01", "1.234", "-1", "12345678901", "1e3"].map((amount) => ({ changes: { amount }, fault: WRONG_AMOUNT })),
    { changes: { currency: "cny" }, fault: WRONG_CURRENCY },
    { changes: { status: "lost" }, fault: "采购状态无效。" },
    ...["example.com", "ftp://example.com", "https://me:x@example.com", "https://example.com/a b", `https://example.com/${"a".repeat(2000)}`].map((source_url) => ({
      changes: { source_url },
      fault: WRONG_LINK,
    })),
  ])("refuses $changes", ({ changes, fault }) => {
    // The unchanged entry stands first, so the message must count to the second purchase.
    expect(purchaseFault([entry, { ...entry, ...changes }], [entry])).toBe(`采购 2：${fault}`);
  });

  it("accepts whole and decimal amounts", () => {
    // Ten digits before the point are accepted, and so are spaces around the number.
    expect(purchaseFault(["0", "0.5", "9999999999.99", " 3 "].map((amount) => ({ ...entry, amount })), [])).toBe("");
  });

  it("lets what was stored and left alone pass", () => {
    // Neither value would pass as a new entry. Adding a tracking number leaves them alone and
    // passes; replacing the link has the new one checked, while the untouched currency is not
    // reported.
    const old = { ...entry, currency: "元", source_url: "淘宝" };
    expect(purchaseFault([{ ...old, tracking_no: "SF1" }], [old])).toBe("");
    expect(purchaseFault([{ ...old, source_url: "拼多多" }], [old])).toBe(`采购 1：${WRONG_LINK}`);
  });

  it("takes a source over once", () => {
    // A blank purchase is filled in place, and the same link a second time changes nothing. An
    // entry that already has a purchase number is kept, and the source goes into a second one.
    const once = withSource([newPurchase()], "https://a.example/", "USD");
    expect(once).toMatchObject([{ source_url: "https://a.example/", currency: "USD" }]);
    expect(withSource(once, "https://a.example/")).toEqual(once);
    expect(withSource([entry], "https://a.example/")).toHaveLength(2);
  });

  it("previews yuan where a rate is set, and reads a refused field", () => {
    const rates = { USD: "7.12", EUR: 0 };
    // 10 × 7.12 gives 71.20; a rate of 0 and a missing rate read alike.
    expect(["USD", "EUR", "GBP"].map((currency) => cnyPreview({ amount: "10", currency }, rates))).toEqual(["（¥71.20）", "（¥待设置）", "（¥待设置）"]);
    expect(refusalText('{"msg":"Value error, 金额有误"}')).toBe("金额有误");
    expect(refusalText("采购记录已在别处修改")).toBe("采购记录已在别处修改");
  });
});

it("plans a synchronisation for the chosen or every ready store of the market", () => {
  const stores = [{ id: "a", market_code: "MX" }, { id: "b", market_code: "US" }];
  const choice = { store: "", start: "", end: "" };
  expect(planSync(choice, stores, "MX")).toEqual({ store_credential_ids: ["a"], start_time: "", end_time: "" });
  // A chosen store wins over the market filter: b belongs to US although MX is applied. The two
  // dates widen to cover both days whole.
  expect(planSync({ store: "b", start: "2026-05-01", end: "2026-05-02" }, stores, "MX")).toEqual({
    store_credential_ids: ["b"],
    start_time: "2026-05-01 00:00:00",
    end_time: "2026-05-02 23:59:59",
  });
  // A refusal is a plain string instead of a plan, which callers tell apart by type.
  expect(planSync(choice, stores, "FR")).toBe("没有可同步的已授权店铺");
  for (const [start, end] of [["2026-05-01", ""], ["", "2026-05-01"], ["2026-05-02", "2026-05-01"]] as const) {
    expect(planSync({ store: "", start, end }, stores, "")).toBe("请填写完整且有效的同步日期范围");
  }
});

it("names the first three stores that failed to synchronise; one that is still read has not failed", () => {
  // Only the first store carries an error text, so the others get the general one. The third has
  // no name and is shown by its credential id; the fourth is counted but not named.
  const failed = ["甲", "乙", "", "丁"].map((store_name, index) => ({ credential_id: `s${index}`, store_name, status: "failed", error: index ? "" : "授权过期" }));
  expect(syncReport({ synced_order_count: 7, stores: failed })).toEqual({
    warning: "已同步 7 个订单，4 个店铺失败：甲：授权过期；乙：同步失败；s2：同步失败",
  });
  // A store still being read gives plain text and not a warning object.
  const waiting = { credential_id: "s5", store_name: "戊", status: "running", error: "" };
  expect(syncReport({ synced_order_count: 7, stores: [waiting] })).toBe("已同步 7 个订单，1 个店铺订单较多，仍在后台读取，请稍后刷新列表");
});

it("copies only what is known of a recipient", () => {
  const recipient = { firstName: " Ana ", middleName: "", lastName: "Ruiz", city: "León", address: "Calle 1" };
  // Names are trimmed, the empty middle name leaves no gap, and fields that are absent produce no
  // line.
  expect(recipientText(recipient)).toBe("收件人：Ana Ruiz\n详细地址：León, Calle 1");
  expect([isRecipient({ phone: " " }), isRecipient(null), isRecipient(recipient)]).toEqual([false, false, true]);
});

it("opens label files over https only", () => {
  expect(["https://a.example/1.pdf", "http://a.example/1.pdf", "https://me@a.example/1.pdf", undefined].map(officialPdfUrl)).toEqual(["https://a.example/1.pdf", "", "", ""]);
});
