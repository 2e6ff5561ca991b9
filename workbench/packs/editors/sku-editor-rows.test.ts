/*
 * Checks the SKU editor's rows from opening to saving without rendering anything. Packs built with
 * the test helpers go through openSkuRows, and the resulting rows are then displayed, turned into
 * an update or searched for a reason to refuse the save. The cases centre on which colour owns a
 * SKU, since that decides the name it is saved under.
 */
import { expect, it } from "vitest";
import { pack, sku, slot } from "../test-packs";
import { buildSkuEditorRows, openSkuRows, skuRowsProblem, variantUpdate } from "./sku-editor-rows";

const option = (value: string, extra = {}) => ({ group: "颜色", value, ...extra });

it("never saves a SKU under a colour that only lists it", () => {
  const { rows, groups } = openSkuRows(
    pack({
      variants: [sku("1"), sku("2")],
      images: [
        slot("a", { scope_key: "red", scope_label: "红", source_variant_snapshot_ids: ["1", "2"] }),
        slot("b", { scope_key: "blue", scope_label: "蓝" }),
      ],
    }),
  );
  // Red links SKUs 1 and 2 by id and blue links none, so red owns both although blue comes later.
  expect(rows.map((row) => variantUpdate(row).main_option_value)).toEqual(["红", "红"]);
  // Both SKUs are still shown under both colours, and an edit reaches the one row behind them.
  const shown = buildSkuEditorRows(rows, groups);
  // A span of 2 followed by 0 lets the first row's SKC cell cover both rows of its colour.
  expect(shown.map(({ key, span }) => [key, span])).toEqual([["red|1", 2], ["red|2", 0], ["blue|1", 2], ["blue|2", 0]]);
  // toBe compares identity: a copy for each colour would let the two places drift apart during
  // editing.
  expect(shown[2]?.row).toBe(shown[0]?.row);
});

it("shows a SKU that no colour lists alone, under its own option", () => {
  const { rows, groups } = openSkuRows(
    pack({
      variants: [
        sku("1"),
        sku("2", {
          main_option: option("green", { display_value: " 绿 ", source_group_id: "g", source_value_id: "v" }),
          secondary_options: [option("S"), option("长款")],
          attributes: { pack_snapshot_auto_defaults: { supplier_code_status: "pending" } },
        }),
      ],
      images: [slot("a", { scope_key: "red", scope_label: "红", source_variant_snapshot_ids: ["1"] })],
    }),
  );
  // The key joins the source ids in preference to group and value, and the label is the trimmed
  // display value.
  expect(rows[1]).toMatchObject({ main_key: "g:v", main_label: "绿", sku_spec: "S-长款", supplier_code_pending: true });
  expect(buildSkuEditorRows(rows, groups).at(-1)).toMatchObject({ key: "2", label: "绿", span: 1, row: { sku_spec: "单规格" } });
});

it.each([
  [{}, undefined],
  [{ main_label: " 红" }, "两个主规格不能使用同一个名称「红」"],
  [{ main_label: " " }, "请填写主规格名称"],
  [{ price: "abc" }, "蓝 · 单规格：请输入数字，例如 12.5"],
  [{ price: "12.345" }, "蓝 · 单规格：最多保留 2 位小数"],
])("tells why SKUs with %o can't be saved", (changes, problem) => {
  const { rows: opened } = openSkuRows(
    pack({
      // The last ones were collected so: without a price, and under one name.
      variants: [sku("1"), sku("2"), sku("3"), sku("4", { price: "" }), sku("5", { price: "8.125", stock_quantity: -1 })],
      images: [
        slot("a", { scope_key: "red", scope_label: "红", source_variant_snapshot_ids: ["1", "2"] }),
        slot("b", { scope_key: "blue", scope_label: "蓝", source_variant_snapshot_ids: ["3"] }),
        slot("c", { scope_key: "x", scope_label: "混色", source_variant_snapshot_ids: ["4"] }),
        slot("d", { scope_key: "y", scope_label: "混色", source_variant_snapshot_ids: ["5"] }),
      ],
    }),
  );
  // Just SKU 3 becomes a new object; the others stay exactly as opened, so their missing price,
  // third decimal, negative stock and shared name must not block the save.
  const rows = opened.map((row) => (row.id === "3" ? { ...row, ...changes } : row));
  expect(skuRowsProblem(rows, new Map(opened.map((row) => [row.id, row])))).toBe(problem);
});
