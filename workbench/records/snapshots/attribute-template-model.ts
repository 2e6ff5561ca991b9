// The attributes of a category as the viewer shows them, from the Core's index and the platform's own template.
import { isRecord, recordsIn } from "../../../contracts/checks/contract-values";
import { searchText } from "../../../contracts/checks/search-text";
import { collectLabelEntries, distinctLabels, type LabelEntry } from "./label-entries";
import { firstList, firstPrimitive, type LooseRecord } from "./loose-record";
import { normalizePermission, permissionPresentation, type Permission } from "./permission";

/**
 * One selectable value; either its id or its labels may be empty, but not both.
 */
export interface FixedValue {
  id: string;
  labels: LabelEntry[];
}

/**
 * Texts are empty when neither source has them, except the name, which gets a placeholder. The
 * permission may be undefined, which means unstated.
 */
export interface TemplateAttribute {
  id: string;
  name: string;
  type: string;
  label: string;
  mode: string;
  customHint: string;
  isColor: boolean;
  customPermission: Permission;
  fixedValues: FixedValue[];
}

/**
 * These keys mark a list of attributes at whatever level of the template they appear.
 */
const TEMPLATE_LIST_KEYS = ["attribute_infos", "attributeInfos", "attribute_info_list"];
const ATTRIBUTE_LIST_KEYS = ["attribute_index", ...TEMPLATE_LIST_KEYS];
const VALUE_LIST_KEYS = ["attribute_value_info_list", "attributeValueInfoList", "value_list"];
const COLOR_WORDS = ["color", "colour", "颜色", "顏色", "色彩", "色号", "色號"];
/**
 * Depth and number of objects bound the walk through a template. Past either limit it stops
 * quietly and keeps the rows found so far.
 */
const MAX_DEPTH = 14;
const MAX_NODES = 30_000;

/**
 * Ids come back as text, so 27 in the index equals "27" in the template.
 */
const attributeId = (row: LooseRecord) => firstPrimitive(row, ["id", "attribute_id", "attributeId"]);
const attributeName = (row: LooseRecord) =>
  firstPrimitive(row, ["name", "attribute_name", "attributeName", "attribute_en_name", "attributeEnName"]);
const fixedValueId = (value: LooseRecord) =>
  firstPrimitive(value, ["id", "attribute_value_id", "attributeValueId", "pre_attribute_value_id", "preAttributeValueId"]);

/** Its own key decides even when its value says nothing. */
const flag = (row: LooseRecord, key: string, otherKey: string): Permission =>
  normalizePermission(Object.hasOwn(row, key) ? row[key] : row[otherKey]);

/**
 * Searches the whole template for attribute lists, since their place in it is not fixed. Rows come
 * in the order of discovery, which the pairing by position in counterpartOf relies on.
 */
export function rawAttributeRows(template: unknown): LooseRecord[] {
  // A set of objects: a row reached twice counts once, but two equal rows that are separate
  // objects both stay.
  const rows = new Set<LooseRecord>();
  const visited = new Set<object>();
  let inspected = 0;

  function walk(node: unknown, depth: number): void {
    if (typeof node !== "object" || node === null || depth > MAX_DEPTH) return;
    inspected += 1;
    // The visited set keeps a template that refers to itself from being walked in circles.
    if (inspected > MAX_NODES || visited.has(node)) return;
    visited.add(node);
    if (isRecord(node)) {
      for (const key of TEMPLATE_LIST_KEYS) for (const row of recordsIn(node[key])) rows.add(row);
    }
    // Goes on into the rows just collected too, so lists nested inside them are found.
    for (const child of Object.values(node)) walk(child, depth + 1);
  }

  walk(template, 0);
  return [...rows];
}

/**
 * The index leads when it has rows, and the template then only fills gaps; with an empty or
 * missing index the template's rows become the base themselves.
 */
export function normalizeAttributes(snapshot: LooseRecord): TemplateAttribute[] {
  const indexRows = recordsIn(firstList(snapshot, ATTRIBUTE_LIST_KEYS));
  const templateRows = rawAttributeRows(snapshot["template"]);
  const baseRows = indexRows.length ? indexRows : templateRows;
  return baseRows.map((row, position) => normalizeAttribute(row, counterpartOf(row, position, templateRows)));
}

/**
 * Finds the template row that belongs to an index row: by id if there is one, by name only if
 * there is none, and otherwise by position. The empty object at the end lets callers read keys
 * without a check.
 */
function counterpartOf(row: LooseRecord, position: number, templateRows: readonly LooseRecord[]): LooseRecord {
  const id = attributeId(row);
  const name = attributeName(row);
  const same = id
    ? templateRows.find((candidate) => attributeId(candidate) === id)
    : name && templateRows.find((candidate) => attributeName(candidate) === name);
  return same || templateRows[position] || {};
}

function normalizeAttribute(row: LooseRecord, counterpart: LooseRecord): TemplateAttribute {
  // Tries all spellings on the row before any on its counterpart, so the row's own fact wins under
  // whichever key it stands.
  const either = (...keys: string[]) => firstPrimitive(row, keys) || firstPrimitive(counterpart, keys);
  const name = attributeName(row) || attributeName(counterpart) || "未命名属性";
  // Separators are removed so that they cannot split a colour word: "Main_Col-our" becomes
  // "maincolour".
  const plainName = name.toLowerCase().replace(/[\s_-]/g, "");
  return {
    id: attributeId(row) || attributeId(counterpart),
    name,
    type: either("type", "attribute_type", "attributeType"),
    label: either("label", "attribute_label", "attributeLabel"),
    mode: either("mode", "attribute_mode", "attributeMode"),
    customHint: either("template_custom_hint", "templateCustomHint"),
    isColor: flag(row, "is_color", "isColor") === true || COLOR_WORDS.some((word) => plainName.includes(word)),
    // Only the attribute's own word counts: what its template looks like settles nothing.
    customPermission: flag(row, "custom_permission", "customPermission"),
    fixedValues: fixedValuesOf(row, counterpart),
  };
}

/**
 * Chooses the values to show and completes each from the template. A list in the row, even an
 * empty one, is taken as it stands; only values drawn from the template pass through isOffered.
 */
function fixedValuesOf(row: LooseRecord, counterpart: LooseRecord): FixedValue[] {
  const templateValues = recordsIn(firstList(counterpart, VALUE_LIST_KEYS));
  const own = row["fixed_values"];
  const values = Array.isArray(own) ? recordsIn(own) : templateValues.filter(isOffered);
  return values.flatMap((value, position) => {
    const id = fixedValueId(value);
    // Looks among all template values, offered or not, so a value listed by the row still finds
    // its labels when the template hides it.
    const same = (id && templateValues.find((candidate) => fixedValueId(candidate) === id)) || templateValues[position] || {};
    // A value drawn from the template can be its own match, and its labels are then collected
    // twice; distinctLabels leaves one of each.
    const labels = distinctLabels([...collectLabelEntries(same), ...collectLabelEntries(value)]);
    const shownId = id || fixedValueId(same);
    // An empty array makes flatMap drop a value that has neither id nor label.
    return shownId || labels.length ? [{ id: shownId, labels }] : [];
  });
}

/**
 * Only a clear statement excludes a value: custom, not shown or blacked. A missing or unreadable
 * flag leaves it in.
 */
function isOffered(value: LooseRecord): boolean {
  const read = (key: string, otherKey: string) => normalizePermission(value[key] ?? value[otherKey]);
  return (
    read("is_custom_attribute_value", "isCustomAttributeValue") !== true &&
    read("is_show", "isShow") !== false &&
    read("is_black", "isBlack") !== true
  );
}

/**
 * Includes the permission's wording and the language names, so whatever a card says about these
 * can be searched for, such as "name_en red".
 */
export function attributeSearchText(attribute: TemplateAttribute): string {
  const { id, name, type, label, mode, customHint, customPermission, fixedValues } = attribute;
  const values = fixedValues.flatMap((value) => [value.id, ...value.labels.flatMap(({ language, text }) => [language, text])]);
  return searchText(id, name, type, label, mode, customHint, permissionPresentation(customPermission).text, ...values);
}
