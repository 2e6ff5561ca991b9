// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { SizeReusePreview, SizeTemplateRow } from "./pack-sizes-api";
import { measurementText, provenanceText } from "./measurement-text";
import { PackSizeReuseButton } from "./size-reuse-button";
import { COMMON_MEASUREMENTS, isCompleteTemplate, trimmedRow, withMeasurement } from "./size-template";

// Null and the empty string count as not measured, while 0 is a real value. A text that already
// ends in its unit, whatever the case, comes back untouched, trailing space included.
it.each([
  [null, "cm", "待确认"],
  ["", "", "待确认"],
  [60, "cm", "60 cm"],
  ["60cm ", "CM", "60cm "],
  [0, "cm", "0 cm"],
  [88, "", "88"],
])("writes %j with unit %j as %j", (value, unit, text) => expect(measurementText(value, unit)).toBe(text));

it("names where filled measurements came from", () => {
  // 红 appears twice and one entry has no colour, so the expected text names each colour once, in
  // order of first appearance.
  const inherited_fields = [{ donor_color: "红" }, { donor_color: "蓝" }, { donor_color: "红" }, {}];
  expect([
    provenanceText({ measured: 2, provenance: { policy: "same_collected_product_color_v1", inherited_fields } }),
    provenanceText({ measured: 2, provenance: { policy: "confirmed", donor_color: "绿" } }),
    provenanceText({ measured: 0 }),
  ]).toEqual(["同款自动复填：红、蓝", "已确认共用：绿", "缺少测量"]);
});

it("adds a measurement to each size once, apart from those of a garment part", () => {
  const [bust] = COMMON_MEASUREMENTS;
  // The foreign unit and the padded part name are there for the last check: trimming must clean
  // the name and leave the unit as it is.
  const ofPart: SizeTemplateRow = { size: "M", attribute_id: "20", name: "Bust", value: "1", unit: "in", part_name: " 上衣 " };
  const rows = withMeasurement([ofPart], ["S", "M"], bust);
  // M comes out twice, because the row for 上衣 does not count as the plain measurement of M.
  expect(rows.map(({ size, unit }) => [size, unit])).toEqual([["M", "in"], ["S", "cm"], ["M", "cm"]]);
  // Both sizes now have a plain row, so a second call adds nothing.
  expect(withMeasurement(rows, ["S", "M"], bust)).toHaveLength(3);
  // The two added rows still have empty values; giving every row 88 makes the template complete.
  expect(isCompleteTemplate("实测", rows)).toBe(false);
  expect(isCompleteTemplate("实测", rows.map((row) => ({ ...row, value: "88" })))).toBe(true);
  expect(rows.map(trimmedRow).map((row) => [row.unit, row.part_name])).toEqual([["in", "上衣"], ["cm", undefined], ["cm", undefined]]);
});

/**
 * The hash is the same for every preview the stub returns. The request id is kept per product and
 * hash, so this is what makes both attempts in the test below the same request.
 */
const preview: SizeReusePreview = {
  pack_id: "pack-9", donor_key: "red", preview_hash: "h1", can_apply: true, skc_count: 2, sku_count: 4,
  donors: [{ key: "red", color: "红", sizes: ["S"], fields: [1, 2] }],
  coverage: [], conflicts: [], uncovered: [],
  changes: [{ variant_id: "v", color: "蓝", size: "S", donor_color: "红", measurements: [{ name: "Bust", attribute_id: "20", value: "88", unit: "cm" }] }],
};
/**
 * Shared by the fetch stub and the checks, hence emptied in place before each test.
 */
const posted: { path: string; body: Record<string, unknown> }[] = [];
let applyFails: boolean;

beforeEach(() => {
  posted.length = 0;
  applyFails = true;
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    // The last part of the path tells the requests apart: "preview" gets the fixed answer, and
    // others are treated as an apply, which fails until the test clears applyFails.
    const path = url.split("/").at(-1) ?? "";
    posted.push({ path, body: JSON.parse(String(init.body)) as Record<string, unknown> });
    if (path === "preview") return Response.json(preview);
    return applyFails ? Response.json({ detail: "忙" }, { status: 500 }) : Response.json({ updated_skcs: 1, updated_skus: 1, donor_color: "红" });
  });
});
afterEach(cleanup);

it("sends a retried fill under the same request id and leaves the row around it alone", async () => {
  // React events from a dialog bubble to its React parents even though its DOM sits elsewhere, so
  // a row's click handler would hear clicks made inside the dialog unless they are stopped.
  const onRow = vi.fn();
  render(<App><div onClick={onRow}><PackSizeReuseButton productId="product-1" /></div></App>);
  fireEvent.click(screen.getByText("尺码检查/补齐"));
  await screen.findByText("素材包编号：pack-9");
  // No reference colour has been asked for yet, so the body carries no donor_key.
  expect(posted[0]?.body).toEqual({ product_id: "product-1" });

  // Ticks the box each time, because each new preview takes the confirmation away.
  const apply = async () => {
    fireEvent.click(screen.getByRole("checkbox"));
    await act(async () => fireEvent.click(screen.getByText("确认同款并补齐素材包")));
  };
  await apply();
  // A 500 is a known outcome, so the server's detail is followed by the advice to refresh and
  // retry.
  await screen.findByText("忙；请刷新核对后重试。");
  await act(async () => fireEvent.click(screen.getByText("刷新核对")));
  // The pattern allows a space because antd puts one between the characters of a button with two
  // Chinese characters.
  fireEvent.click(screen.getByText(/^关 ?闭$/));
  fireEvent.click(screen.getByText("尺码检查/补齐"));
  await screen.findByText("素材包编号：pack-9");
  applyFails = false;
  await apply();
  await screen.findByText("已为 1 个颜色、1 个 SKU 补齐测量，参考颜色：红。");
  // The dialog was refreshed, closed and reopened between the two attempts, so the id must outlive
  // the component.
  const ids = posted.filter(({ path }) => path === "apply").map(({ body }) => body.request_id);
  expect(ids).toHaveLength(2);
  expect(ids[0]).toBe(ids[1]);
  // A successful fill reads the preview again, now for the colour that was used as reference.
  expect(posted.at(-1)).toEqual({ path: "preview", body: { product_id: "product-1", donor_key: "red" } });
  expect(onRow).not.toHaveBeenCalled();
});
