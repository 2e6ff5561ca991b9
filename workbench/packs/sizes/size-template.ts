// Editing the measurements that a product's packs are filled from.
import { numberProblem, type NumberLimits } from "../../shared/fields/number-limits";
import type { SizeTemplateRow } from "./pack-sizes-api";

/**
 * The table's field and isCompleteTemplate use the same limits, so typing and saving agree on what
 * is valid.
 */
export const MEASURED_VALUE: NumberLimits = { min: 0.01, decimals: 2, missing: "请输入测量值" };
export const ATTRIBUTE_ID: NumberLimits = { min: 1, decimals: 0, missing: "请输入属性 ID" };

export const COMMON_MEASUREMENTS = [
  { attribute_id: "20", name: "Bust", caption: "胸围 Bust" },
  { attribute_id: "114", name: "Waist Size", caption: "腰围 Waist" },
  { attribute_id: "55", name: "Length", caption: "衣长 Length" },
] as const;

/**
 * Only for new rows; existing rows keep the unit they came with.
 */
const UNIT = "cm";

type Common = (typeof COMMON_MEASUREMENTS)[number];

export const blankRow = (size: string): SizeTemplateRow => ({ size, attribute_id: "", name: "", value: "", unit: UNIT });

/** One row for every size that has none of this measurement yet; those of a garment part are apart. */
export function withMeasurement(rows: readonly SizeTemplateRow[], sizes: readonly string[], { attribute_id, name }: Common): SizeTemplateRow[] {
  // Rows with a part name are left out, so a Bust row for the top in size M does not stop a plain
  // Bust row for M from being added.
  const present = new Set(rows.filter((row) => row.attribute_id === attribute_id && !row.part_name).map((row) => row.size));
  const missing = sizes.filter((size) => !present.has(size));
  // Existing rows stay in place and the new ones follow with an empty value, so the template
  // cannot be saved until they are filled in.
  return [...rows, ...missing.map((size) => ({ ...blankRow(size), attribute_id, name }))];
}

/**
 * The length check is needed because every() is true for an empty list.
 */
export const isCompleteTemplate = (source: string, rows: readonly SizeTemplateRow[]): boolean =>
  source !== "" &&
  rows.length > 0 &&
  rows.every(
    (row) =>
      row.size && row.name.trim() && row.unit && !numberProblem(row.attribute_id, ATTRIBUTE_ID) && !numberProblem(row.value, MEASURED_VALUE),
  );

/**
 * A blank part name is left out altogether, so a cleared part equals one that was never set. The
 * fixed key order is what lets isSameTemplate compare rows as JSON.
 */
export const trimmedRow = ({ size, attribute_id, name, value, unit, part_name }: SizeTemplateRow): SizeTemplateRow => ({
  size: String(size).trim(),
  attribute_id: String(attribute_id).trim(),
  name: String(name).trim(),
  value: String(value).trim(),
  unit,
  ...(part_name?.trim() && { part_name: part_name.trim() }),
});

interface Template {
  source: string;
  rows: readonly SizeTemplateRow[];
}

/**
 * No saved template compares as an empty source with no rows. Row order counts as a difference,
 * surrounding spaces do not.
 */
export const isSameTemplate = (saved: Template | null, { source, rows }: Template): boolean =>
  source === (saved?.source ?? "") && JSON.stringify(rows.map(trimmedRow)) === JSON.stringify((saved?.rows ?? []).map(trimmedRow));
