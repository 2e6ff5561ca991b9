// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { App } from "antd";
import { afterEach, expect, it, vi } from "vitest";
import type { PublishDraft } from "../../../contracts/core/publication";
import { optionSummary } from "./draft-fields";
import { FieldEditor } from "./field-editor";

/**
 * Each odd value here is tested below. The title ends in a space to show the trimming, `_kept` has
 * no input and must still be sent, and the text entry in `skc_list` has to be dropped, so that "A"
 * ends up first. `sku` is spread after `price: 9`, so a test can replace the first SKU's price.
 */
const draftWith = (sku: object) => ({
  id: "a",
  category_id: 1734,
  form: {
    title: "毛衣 ", description: "针织", _kept: 1, site_list: [{ main_site: "shein" }],
    skc_list: ["坏数据", { supplier_code: "A", sku_list: [{ supplier_sku: "A-S", price: 9, ...sku }, { supplier_sku: "A-M", price: 9 }] }],
  },
}) as unknown as PublishDraft;

const core = vi.fn<typeof fetch>();
const onSaved = vi.fn();
const onClose = vi.fn();
/**
 * Waits 20 ms of real time inside `act`, so that state set by promises and short timers is drawn
 * before the next assertion reads the page.
 */
const settled = (change: () => unknown) =>
  act(async () => {
    change();
    await new Promise((resolve) => setTimeout(resolve, 20));
  });
/**
 * Where a label occurs once per table row, this types into the first one, which is SKU A-S.
 */
const type = (label: string, value: string) => settled(() => fireEvent.change(screen.getAllByLabelText(label)[0]!, { target: { value } }));
/**
 * Ant Design puts a space between the two characters of a short Chinese button text, hence the
 * optional `\s`.
 */
const save = () => settled(() => fireEvent.click(screen.getByText(/^保\s?存$/)));
/**
 * Reads the body of the latest request. If none was sent, `JSON.parse` gets "undefined" and
 * throws, so the test fails here.
 */
const sentForm = () => (JSON.parse(String(core.mock.lastCall?.[1]?.body)) as { form: Record<string, unknown> }).form;

async function open(sku = {}) {
  const draft = draftWith(sku);
  // Builds a new response for each request, because a response body can be read only once. The
  // reset also clears the calls counted by an earlier test.
  core.mockReset().mockImplementation(async () => Response.json(draft));
  vi.stubGlobal("fetch", core);
  await settled(() => render(<App><FieldEditor draft={draft} onSaved={onSaved} onClose={onClose} /></App>));
}
afterEach(cleanup);

it("saves the whole form, with what was typed into the table as text", async () => {
  await open();
  await type("价格", "12.5");
  const details = document.querySelector("details")!;
  // Opening the details fires the toggle event, on which the editor writes the table into the JSON
  // field, including the 12.5 typed before.
  await settled(() => (details.open = true));
  expect((screen.getByLabelText("SKC / SKU JSON") as HTMLTextAreaElement).value).toContain('"price": "12.5"');
  await save();
  expect(sentForm()).toMatchObject({
    category_id: "1734", title: "毛衣", _kept: 1, site_list: [{ main_site: "shein" }], suggested_retail_price: {},
    skc_list: [{ supplier_code: "A", sku_list: [{ supplier_sku: "A-S", price: "12.5" }, { supplier_sku: "A-M", price: 9 }] }],
  });
  expect(onSaved).toHaveBeenCalledTimes(1);
});

// Opening the JSON fills in a field, and that must not count as a change, or cancelling would ask
// first.
it("closes without a question when the JSON was only read", async () => {
  await open();
  await settled(() => (document.querySelector("details")!.open = true));
  expect((screen.getByLabelText("SKC / SKU JSON") as HTMLTextAreaElement).value).toContain("A-S");
  await settled(() => fireEvent.click(screen.getByText(/^取\s?消$/)));
  expect(onClose).toHaveBeenCalledTimes(1);
});

// "面议" is no number but equals the opened draft's price, so only the changed stock is judged and 7
// passes. "另议" differs from the opened price and is refused.
it("never refuses a number that was collected so and left alone", async () => {
  await open({ price: "面议", stock: 3.5 });
  await type("库存", "7");
  await save();
  expect(sentForm()).toMatchObject({ skc_list: [{ sku_list: [{ price: "面议", stock: "7" }, {}] }] });
  await type("价格", "另议");
  await save();
  expect(screen.getByText(/^SKU A-S 的价格、库存/)).toBeTruthy();
});

// Compares the DOM node itself: a row key made from the code would replace the input while typing,
// and the second lookup would return another element.
it("lets a SKU's own code be typed to its end", async () => {
  await open();
  const field = screen.getAllByLabelText("商家 SKU")[0]!;
  await type("商家 SKU", "A-S2");
  expect(screen.getAllByLabelText("商家 SKU")[0]).toBe(field);
});

// The wrong price stays in place throughout, yet the later messages differ: blank required fields
// stop the submit first, then unreadable JSON is reported, and SKU numbers come last.
it("sends nothing while a field is missing or unreadable", async () => {
  await open();
  await type("价格", "9元");
  await save();
  expect(screen.getByText("SKU A-S 的价格、库存、尺寸和重量须为有效数字，请修正后再保存")).toBeTruthy();
  await type("商品属性 JSON", "[1,");
  await save();
  expect(screen.getByText("JSON 字段格式无效")).toBeTruthy();
  await type("商品属性 JSON", "[]");
  await waitFor(() => expect(screen.getByLabelText("商品属性 JSON").getAttribute("aria-invalid")).toBeNull());
  await type("SKC / SKU JSON", "[1,");
  await save();
  expect(screen.getByLabelText("SKC / SKU JSON").closest("details")?.open).toBe(true);
  await type("商品标题", " ");
  await save();
  expect(await screen.findByText("请填写商品标题")).toBeTruthy();
  expect(core).not.toHaveBeenCalled();
});

// `{}` is readable JSON but not a list, so the table must keep its old rows. Only the second text
// replaces them.
it("takes a structure written as JSON into the table only when it is a list", async () => {
  await open();
  const apply = () => settled(() => fireEvent.click(screen.getByText("从 JSON 更新分组表单")));
  await type("SKC / SKU JSON", "{}");
  await apply();
  expect(screen.getByText("SKC / SKU JSON 格式无效")).toBeTruthy();
  expect(screen.getByDisplayValue("A-M")).toBeTruthy();
  await type("SKC / SKU JSON", '[{"sku_list":[{"supplier_sku":"B-S"}]}]');
  await apply();
  expect([screen.queryByDisplayValue("A-M"), screen.getByDisplayValue("B-S") !== null]).toEqual([null, true]);
});

// Five values with one repeated leave four: two are shown and "+2" stands for the others. A blank
// value is dropped, and no options give "-".
it("names long options by their first two", () => {
  const options = (...values: string[]) => optionSummary({ source_options: values.map((value) => ({ value })) });
  expect([options("红", "S", "红", "长", "棉"), options("红", " "), optionSummary({})]).toEqual(["红 / S +2", "红", "-"]);
});
