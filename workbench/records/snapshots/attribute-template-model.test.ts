/*
 * Covers the path of a snapshot from received JSON to what the viewer shows: cleaning, attributes,
 * labels, permissions, metadata and category paths. The inputs mix spellings, types and wrappers
 * on purpose, because the readers must accept each of them. Expectations name exact results, so a
 * change in the order of preference shows up here.
 */
import { expect, it } from "vitest";
import { attributeSearchText, normalizeAttributes } from "./attribute-template-model";
import { contextOf, safeFileName, snapshotListFrom, validSnapshotMetadata } from "./attribute-template-snapshot";
import { flattenCategoryPaths } from "./category-paths";
import { sanitizeForDisplay } from "./display-sanitizer";
import { normalizePermission, permissionSourceText } from "./permission";

it("leaves secrets out at every depth, and keeps odd keys as plain ones", () => {
  // JSON.parse makes "__proto__" an own key, which an object literal would not. "tokenizer"
  // contains "token" and goes as well: key parts are matched anywhere.
  const received = JSON.parse('{"a":[{"apiKey":1,"x-csrf-token":2,"tokenizer":3,"kept":{"__proto__":{"polluted":1}}}],"store_credential_id":"s"}') as unknown;
  const shown = sanitizeForDisplay(received);
  expect(JSON.stringify(shown)).toBe('{"a":[{"kept":{"__proto__":{"polluted":1}}}]}');
  // A new object would show the value here if copying had written to the shared prototype.
  expect(({} as { polluted?: number }).polluted).toBeUndefined();
});

it("refuses what is too large to show", () => {
  // The array counts as a value too, so 300,000 items make 300,001.
  expect(() => sanitizeForDisplay(Array.from({ length: 300_000 }, () => 1))).toThrow("超过安全显示限制");
  // The outermost array has depth 0, so the innermost of 66 has depth 65, one over the limit.
  const deep = JSON.parse("[".repeat(66) + "]".repeat(66)) as unknown;
  expect(() => sanitizeForDisplay(deep)).toThrow("层级超过安全显示限制");
});

it("takes attributes from the template when there is no index, without its own-value entries", () => {
  const value = (id: number, changes = {}) => ({ attribute_value_id: id, attribute_value: `v${id}`, ...changes });
  const template = {
    data: [{
      attribute_infos: [{
        attribute_id: 27, attribute_name: "Main Colour", attribute_mode: 3,
        attribute_value_info_list: [value(1, { is_custom_attribute_value: true }), value(2, { is_show: 0 }), value(3, { is_black: "1" }), value(4, { name_en: "Red" })],
      }],
    }],
  };
  const [colour] = normalizeAttributes({ template });
  // No colour flag is given; the name alone makes it a colour. An unstated permission stays
  // undefined and does not become a refusal.
  expect(colour).toMatchObject({ id: "27", name: "Main Colour", mode: "3", isColor: true, customPermission: undefined });
  // Values 1, 2 and 3 drop out as custom, hidden and blacked, the last by the string "1".
  expect(colour?.fixedValues).toEqual([{ id: "4", labels: [{ language: "默认", text: "v4" }, { language: "name_en", text: "Red" }] }]);
  expect(attributeSearchText(colour!)).toContain("name_en red");

  const index = (changes: object) => normalizeAttributes({ attribute_index: [{ id: 27, ...changes }], template })[0];
  // An empty list in the index is an answer and is not filled from the template, though the
  // missing name is.
  expect(index({ fixed_values: [], custom_permission: "Allowed" })).toMatchObject({ name: "Main Colour", customPermission: true, fixedValues: [] });
  expect(index({})?.fixedValues.map(({ id }) => id)).toEqual(["4"]);
});

it("collects each label once, by language", () => {
  // English "Red" arrives through both labels and translations but is kept once; the default "Red"
  // stays because its language differs.
  const value = { id: 1, name: "Red", labels: [{ lang: "en", name: "Red" }], translations: { en: "Red", zh: "红" } };
  expect(normalizeAttributes({ attribute_index: [{ fixed_values: [value] }] })[0]?.fixedValues[0]?.labels).toEqual([
    { language: "默认", text: "Red" }, { language: "en", text: "Red" }, { language: "zh", text: "红" },
  ]);
});

it("reads permissions, lists, contexts and file names as they come", () => {
  expect([" Allowed ", 1, 0, "maybe", 2, undefined].map(normalizePermission)).toEqual([true, true, false, undefined, undefined, undefined]);
  expect(["Permission-Config", "", " Hand "].map(permissionSourceText)).toEqual(["权限配置", "未知", "Hand"]);
  const id = "20260101T010203000000Z-0a1b2c3d";
  // "items" is no list, so "data" is read. The upper-case id fails because the pattern wants
  // lower-case hexadecimal digits.
  expect(snapshotListFrom({ items: "x", data: [{ id }, { id: id.toUpperCase() }, 5] }).filter(validSnapshotMetadata)).toEqual([{ id }]);
  // The nested context wins over the 9 outside it, and its text is trimmed.
  expect(contextOf({ store_id: 9, context: { storeId: " 7 ", cate_id: 3 } })).toMatchObject({ store: "7", categoryId: "3", market: "" });
  expect(safeFileName({ export_file_name: "a/b" })).toBe("a-b.json");
  expect(safeFileName({ export_file_name: "A.JSON" })).toBe("A.JSON");
  // The name is cut to 180 characters before the five of ".json" are added.
  expect(safeFileName({ export_file_name: "x".repeat(200) })).toHaveLength(185);
});

it("lists the complete paths of a category tree", () => {
  // A null child list makes a leaf, but an empty one gives no path at all, so the second root is
  // missing from the result.
  const tree = [
    { category_id: 1, category_name: "女装", children: [{ category_id: 2, child_list: [{ name: "T恤" }, { cate_id: 4, name: "衬衫", children: null }] }] },
    { category_id: 5, name: "空", children: [] },
  ];
  const paths = ["女装 [1] > 未命名 [2] > T恤 [无ID]", "女装 [1] > 未命名 [2] > 衬衫 [4]"];
  expect(flattenCategoryPaths(tree)).toEqual(paths);
  // "info" and "reply" are passed through as plain wrappers and leave no trace in the paths.
  expect(flattenCategoryPaths({ info: { reply: { data: tree } } })).toEqual(paths);
});
