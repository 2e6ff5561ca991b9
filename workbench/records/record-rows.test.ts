/*
 * Pins how publication records turn into table rows, cell texts, links and task steps. Small
 * partial records and drafts go through the real row builder, and the fields, ranges and columns
 * are read from what it returns, so most expectations are the strings a user sees. The pure
 * helpers for ranges, addresses, platforms and sites are checked on tables of inputs. The last
 * test renders the stacked columns to markup, to prove that no cell gets lost in the grouping.
 */
import { createElement, Fragment } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import type { DraftFormSku, PublicationRecord, PublishDraft } from "../../contracts/core/publication";
import { groupedPublicationColumns } from "./grouped-publication-columns";
import { opportunityTaskSteps } from "./opportunity-task-steps";
import { manualReference, publicationRecordFields } from "./publication-record-fields";
import { publicationRecordRows, siteLabel } from "./publication-record-model";
import { sourcePlatformOf } from "./publication-source-badge";
import { recordColumns } from "./record-columns";
import { formatRecordRange, safeRecordUrl } from "./record-values";

/**
 * The cast lets a test name only the fields it is about; changes are spread last, so they replace
 * the default id and mode.
 */
const record = (changes: object) => ({ id: "normal:a", publish_mode: "normal", ...changes }) as PublicationRecord;
const draft = (changes: object = {}) => ({ id: "a", form: {}, ...changes }) as PublishDraft;

it("gives a draft of several SKUs a child row for each, and nothing to records without their content", () => {
  // The first SKU has a key and the second has none, so their child rows end in "s" and in the
  // position 1. Slicing leaves one SKU, which is not worth a child row.
  const skus = [{ key: "s", name: "S" }, { name: "M" }];
  const rows = publicationRecordRows([
    record({ draft: draft({ sku_summaries: skus }) }),
    record({ id: "normal:b", draft: draft({ sku_summaries: skus.slice(1) }) }),
    record({ id: "normal:c" }),
    record({ id: "opportunity:d", publish_mode: "opportunity" }),
  ]);
  // A row of another kind would give false here, so undefined proves a draft row without children.
  expect(rows.map((row) => [row.key, row.kind === "draft" && row.children?.map(({ key }) => key)])).toEqual([
    ["normal:a", ["normal:a:sku:s", "normal:a:sku:1"]],
    ["normal:b", undefined],
  ]);
});

it("shows a SKU's own values, else those of its product", () => {
  // The currency stands on the product's source price alone; the publish price has none.
  const prices = { source_price_min: 3, source_price_max: 5, source_price_currency: "USD", publish_price_min: 9, publish_price_max: 9 };
  const [row] = publicationRecordRows([
    record({ draft: draft({ ...prices, sku_summaries: [{ name: "S", source_price: 4, publish_supplier_code: "A-S" }, { name: "M" }] }) }),
  ]);
  const [small, medium] = row?.kind === "draft" ? (row.children ?? []) : [];
  // The SKU's own 4 borrows the product's currency, while the publish price, 9 to 9, comes from
  // the product and shrinks to one amount.
  expect(publicationRecordFields(small!)).toMatchObject({ sourcePrice: "USD 4", sourcePriceInherited: false, publishCode: "A-S", publishPrice: "9" });
  // Without a price of its own the SKU shows the product's whole range, and the flag says that it
  // is inherited.
  expect(publicationRecordFields(medium!)).toMatchObject({ sourcePrice: "USD 3–5", sourcePriceInherited: true, title: "M", spu: "" });
});

it("sums up what a hand-made product costs", () => {
  const sku = (supplier_sku: string, price: number | string, currency: string): DraftFormSku => ({ supplier_sku, _manual_cost: { price, currency } });
  const costs = (...sku_list: DraftFormSku[]) => draft({ form: { skc_list: [{ sku_list }] } });
  const mixed = costs(sku("a", 12, "CNY"), sku("b", "9.5", "CNY"), sku("c", 2, "USD"));
  // Amounts in CNY and USD have no common range, so the text sends the reader to the single
  // specifications.
  expect(manualReference(mixed)).toBe("多币种，展开规格查看");
  // The code picks the one entry whose supplier_sku is "b", so the mixture no longer matters.
  expect(manualReference(mixed, { publish_supplier_code: "b" })).toBe("CNY 9.50");
  // The entry without a price is passed over together with its USD. The lower amount stands second
  // and is a string, so the range must be ordered by number.
  expect(manualReference(costs(sku("a", 12, "CNY"), sku("b", "9.5", "CNY"), sku("c", "", "USD")))).toBe("CNY 9.50–12");
  expect(manualReference(costs({ supplier_sku: "a" }))).toBe("未填写");
});

// Equal ends give one amount, and 20.7 gains a zero. Zero is a known amount, whereas an empty
// string and NaN are not, and with both ends unknown the currency goes too.
it.each([
  [5, 5, "USD", "USD 5"],
  [12, 15, "USD", "USD 12–15"],
  [20.7, "22.95", "USD", "USD 20.70–22.95"],
  [undefined, 7, "", "7"],
  [0, null, "", "0"],
  ["", Number.NaN, "EUR", "—"],
])("writes the range %s to %s %s", (low, high, currency, text) => expect(formatRecordRange(low, high, currency)).toBe(text));

it("links only to plain web addresses", () => {
  const plain = "https://example.com/p?id=1";
  expect(safeRecordUrl(plain)).toBe(plain);
  // The script address and the one with a user name pass the character test and fall to
  // webAddress; the space, the backslashes, the length and the number are stopped before it.
  for (const url of ["javascript:alert(1)", "https://a@example.com/", "https://example.com/a b", "https:\\\\example.com", `https://example.com/${"a".repeat(2000)}`, 5]) {
    expect(safeRecordUrl(url)).toBe("");
  }
});

// A stated platform is trimmed and put in capitals. Otherwise the host decides, with country
// endings such as .com.mx accepted, but "nottemu.com" must not pass for "temu.com".
it.each([
  [{ source_platform: " temu " }, "TEMU"],
  [{ source_url: "https://us.shein.com/x.html" }, "SHEIN"],
  [{ source_url: "https://www.shein.com.mx/x.html" }, "SHEIN"],
  [{ source_url: "https://www.temu.com/x.html" }, "TEMU"],
  [{ source_url: "https://nottemu.com/x.html" }, ""],
  [{ source_url: "商品页" }, ""],
])("tells the source platform of %j", (source, platform) => {
  expect(sourcePlatformOf({ key: "", kind: "draft", record: record(source), draft: draft() })).toBe(platform);
});

it("names publication sites", () => {
  // A site with a known name gets it, another keeps its code, an empty first argument gives way to
  // the second, and two empty ones give a dash.
  expect([siteLabel("US", "US"), siteLabel("BR", "BR"), siteLabel("", "ZZ"), siteLabel("", "")]).toEqual(["美国站", "BR", "ZZ", "-"]);
});

it("places the failure of an opportunity task at its first open step", () => {
  const states = (task: object) => opportunityTaskSteps(task as never).map(({ state }) => state);
  // The fourth step is done through its validation, although the failure sits at the second: a
  // failure does not reset later steps.
  expect(states({ status: "失败", validation: { ready: true } })).toEqual(["done", "failed", "waiting", "done", "waiting"]);
  expect(states({ status: "准备中", category_match: {}, opportunity: {} })).toEqual(["done", "done", "running", "waiting", "waiting"]);
  // The set makes this hold for however many steps there are.
  expect(new Set(states({ status: "成功" }))).toEqual(new Set(["done"]));
});

it("needs the column of actions", () => {
  expect(() => groupedPublicationColumns([{ title: "商品" }])).toThrow("Publication action column missing");
});

it("shows every cell of a record in one of the stacked columns", () => {
  const cells = recordColumns({ storeOf: () => undefined, renderActions: () => null });
  // Each cell draws its own title in brackets, so a title that is merely part of a longer one does
  // not count as shown.
  const columns = groupedPublicationColumns(cells.map((cell) => ({ ...cell, render: () => `[${cell.title}]` })));
  const [row] = publicationRecordRows([record({ draft: draft() })]);
  const shown = renderToStaticMarkup(createElement(Fragment, null, ...columns.map(({ render }) => render?.(undefined, row!, 0) as string)));
  expect(cells.filter(({ title }) => !shown.includes(`[${title}]`))).toEqual([]);
});
