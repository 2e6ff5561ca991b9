/*
 * Builds the size table of a publication from the measurements of a pack's variants. Measurements
 * first become one row per colour, size and attribute; rows that agree across the colours are then
 * merged into one without a colour. Where a colour is complete, its measurements are taken for all
 * colours, and an audit lists each value that this replaces or fills in. Without a complete colour
 * the table stands only if the colours agree on the sizes they share.
 */
import type { SizeSubstitution, SizeSubstitutionAudit } from "../../../contracts/core/publish-substitutions";
import type { PackVariant } from "../../../contracts/core/packs";
import { refuse } from "../api-error";
import { groupBy } from "../group-by";
import { convertSize } from "../packs/convert-size";
import { measurementsOf } from "../packs/measurements";

/** A line of the size table as SHEIN gets it. */
export interface SizeRow {
  attribute_id: string | number;
  attribute_name: string;
  attribute_extra_value: string;
  size: string;
  /** Only where the colours differ. */
  color?: string;
}

export type ColourRow = Required<SizeRow>;

/**
 * Rows with the same key describe the same measurement of the same size, whatever their colour.
 */
const fieldOf = ({ attribute_id, attribute_name, size }: SizeRow) => [size, attribute_id, attribute_name].join("\n");

/** What holds for all of so many colours is said once. */
export const sizeTable = (rows: ColourRow[], colours: number): SizeRow[] =>
  [...groupBy(rows, fieldOf).values()].flatMap((same): SizeRow[] => {
    // Both the value and the coverage count. With two colours, a bust of 88 in both gives one row;
    // 88 and 90, or 88 in one colour only, keep their colours.
    const isCommon = new Set(same.map((row) => row.attribute_extra_value)).size === 1 && new Set(same.map((row) => row.color)).size === colours;
    if (!isCommon) return same;
    return same.slice(0, 1).map(({ color: _color, ...row }) => row);
  });

/** The measurements of a pack's SKUs in whole centimetres. What can't be read as a length stays here. */
export const measuredRows = (variants: PackVariant[]): ColourRow[] =>
  variants.flatMap((variant) => measurementsOf(variant).flatMap(({ attribute_id, part_name, name, value, unit }) => {
    const { submitted } = convertSize(value, unit);
    const attribute_name = [part_name, name].filter(Boolean).join(" ");
    return submitted === "" ? [] : [{ attribute_id, attribute_name, attribute_extra_value: String(submitted), size: variant.size, color: variant.color }];
  }));

/** The measurements of the first colour that has all of them, for every colour. */
export function shareSizes(variants: PackVariant[], rows: ColourRow[]): { rows: SizeRow[]; audit?: SizeSubstitutionAudit } {
  const colours = [...new Set(variants.map((variant) => variant.color))];
  const sizes = [...new Set(variants.map((variant) => variant.size))];
  const names = new Set(rows.map(({ attribute_id, attribute_name }) => `${attribute_id}\n${attribute_name}`));
  // Complete means a row for each pairing of size and measurement: 3 sizes and 2 measurements need
  // 6 distinct keys. The first such colour wins, so the order of the variants matters.
  const reference = colours.find((color) => new Set(rows.filter((row) => row.color === color).map(fieldOf)).size === sizes.length * names.size);
  const table = sizeTable(rows, colours.length);
  // Without measurements the product above is 0 and any colour would pass as complete, so this
  // returns before the reference is used.
  if (!names.size || colours.length < 2) return { rows: table };
  if (reference === undefined) {
    // A size that a colour doesn't sell makes no difference.
    const sellersOf = (size: string) => new Set(variants.filter((variant) => variant.size === size).map((variant) => variant.color)).size;
    // Each size is compared among the colours that sell it. If red has S and M and blue has M and
    // L, only M has to agree.
    const differs = sizes.some((size) => sizeTable(rows.filter((row) => row.size === size), sellersOf(size)).some((row) => row.color));
    return differs ? refuse(422, "各颜色的尺码测量不一致，也没有测量完整的颜色可以共用，请先在素材包中核对尺码") : { rows: table };
  }
  const shared = rows.filter((row) => row.color === reference);
  const reason = reference === colours[0] ? "first_skc" : "reference_skc";
  const fields = variants.filter((variant) => variant.color !== reference).flatMap(({ color, size }) =>
    shared.filter((row) => row.size === size).flatMap((row): SizeSubstitution[] => {
      // A measurement that the colour lacks is recorded as an empty original; equal values leave
      // no entry.
      const own = rows.find((entry) => entry.color === color && fieldOf(entry) === fieldOf(row))?.attribute_extra_value ?? "";
      const submitted = row.attribute_extra_value;
      return own === submitted ? [] : [{ color, size, label: row.attribute_name, original: own, submitted, reason, donor_color: reference }];
    }));
  const reference_mode = reference === colours[0] ? "first" : "automatic_complete";
  // Only the reference colour's rows remain, so a count of 1 makes them common and drops the
  // colour.
  return { rows: sizeTable(shared, 1), audit: { fields, reference_skc: reference, reference_mode, reference_sizes: sizes } };
}
