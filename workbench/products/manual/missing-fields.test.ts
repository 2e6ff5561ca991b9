/*
 * Checks the list of missing fields against a sample draft that is complete, and the attribute
 * helpers that decide whether a composition is filled in. Most cases spoil one thing in a fresh
 * sample and compare the messages that come back.
 */
import { expect, it } from "vitest";
import type { ManualProductData } from "../../../contracts/core/manual-products";
import { attrFilled, chooseValues } from "./attribute-rules";
import { missingFields } from "./missing-fields";
import { sampleDraft, sampleRules } from "./sample-draft";

/**
 * Without rules the rule list is empty too, as before a category's template is loaded.
 */
const messages = (change: (data: ManualProductData) => void, hasRules = true) => {
  const { data } = sampleDraft();
  change(data);
  return missingFields(data, hasRules ? sampleRules : [], hasRules).map(({ message }) => message);
};
const sku = (data: ManualProductData) => data.skcs[0]!.skus[0]!;

// The first row proves that the sample lacks nothing, so the messages in the others come from
// their change alone.
it.each<[string, (data: ManualProductData) => void, string[]]>([
  ["nothing", () => {}, []],
  ["blank texts", (data) => Object.assign(data, { title: " ", description: "\n" }), ["填写商品标题", "填写商品描述"]],
  ["no styles", (data) => void (data.skcs = []), ["添加颜色 / 款式"]],
  ["an unnamed style", ({ skcs }) => void (skcs[0]!.name = ""), ["款式 1：填写名称"]],
  ["a second square picture", ({ skcs }) => void skcs[0]!.pictures.push({ asset_id: "b", role: "square" }), ["Red：指定一张方形图"]],
  ["no colour value", ({ skcs }) => void (skcs[0]!.sale_attribute = {}), ["Red：选择颜色"]],
  ["the same colour and size in other letters", (data) => {
    // " red" with "m " must equal "Red" with "M" once trimmed and in lower case, while the message
    // keeps the names as typed.
    const [skc] = structuredClone(data.skcs);
    data.skcs.push({ ...skc!, id: "other", name: " red", skus: [{ ...sku(data), name: "m " }] });
  }, [" red / m ：颜色与规格组合重复"]],
  ["no price, half a piece", (data) => Object.assign(sku(data), { price: "0", stock: 1.5 }), ["Red / M：填写发布价格", "Red / M：填写有效库存"]],
  ["amounts that are none", (data) => Object.assign(sku(data), { price: "=1+1", cost: "-5", cost_currency: "USD", weight: "1千克" }),
    ["Red / M：填写发布价格", "Red / M：核对成本和币种", "Red / M：填写重量和包装尺寸"]],
  ["a cost without currency", (data) => void (sku(data).cost = "5"), ["Red / M：核对成本和币种"]],
  ["a measurement of zero", (data) => void (sku(data).measurements[0]!.value = "0"), ["Red / M：填写衣长"]],
])("finds what is missing: %s", (_case, change, expected) => {
  expect(messages(change)).toEqual(expected);
});

it("asks for the template of a category before its attributes", () => {
  expect(messages(() => {}, false)).toEqual(["加载当前类目的属性模板"]);
});

it("wants the shares of a composition to make a whole", () => {
  const composition = sampleRules[2]!;
  // The attribute id is text here and a number in the next test; both have to match the rule.
  const rows = (...shares: string[]) =>
    shares.map((attribute_extra_value, index) => ({ attribute_id: "3", attribute_value_id: 31 + index, attribute_extra_value }));
  // 33.33 + 33.33 + 33.34 makes 100, but three times 33.33 only 99.99. A share that is empty or no
  // number fails even beside a full 100.
  expect([rows("33.33", "33.33", "33.34"), rows("33.33", "33.33", "33.33"), rows("100", ""), rows("100", "无"), []].map((own) => attrFilled(composition, own)))
    .toEqual([true, false, false, false, false]);
});

it("keeps the share of a fibre when another one is added", () => {
  // The row of attribute 5 belongs to another rule and must survive the choice.
  const rows = [{ attribute_id: 5, attribute_extra_value: "纯色" }, { attribute_id: 3, attribute_value_id: 31, attribute_extra_value: "60" }];
  expect(chooseValues(sampleRules[2]!, rows, ["31", "33"])).toEqual([...rows, { attribute_id: 3, attribute_value_id: 33 }]);
});
