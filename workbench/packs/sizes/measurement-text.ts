/*
 * Turns sizes, measurements and their origin into the texts of the size dialogs, with a
 * placeholder where a value is absent.
 */
import type { Measurement, SizeCoverage } from "./pack-sizes-api";

interface SizeKey {
  color: string;
  size: string;
}

/**
 * Only null and undefined become a dash: 红 without a size gives "红 / —".
 */
export const sizeText = ({ color, size }: SizeKey) => `${color ?? "—"} / ${size ?? "—"}`;
export const sizesText = (sizes: readonly SizeKey[]) => sizes.map(sizeText).join("、");

const nameOf = ({ name, attribute_id }: Measurement) => name || attribute_id;

/** "上衣 / 胸围: 88 cm" */
export const reusedText = (measurement: Measurement) =>
  `${measurement.part_name ? `${measurement.part_name} / ` : ""}${nameOf(measurement)}: ${measurement.value ?? "—"} ${measurement.unit ?? ""}`.trim();

/** "胸围：88 cm" */
export const templateText = (measurement: Measurement) =>
  `${nameOf(measurement)}：${measurement.value ?? "—"} ${measurement.unit ?? ""}`.trim();

/** A value with its unit, unless it carries the unit itself. */
export function measurementText(value: string | number | null | undefined, unit = ""): string {
  // Zero survives as "0"; only null, undefined and an empty string count as unconfirmed.
  const text = String(value ?? "");
  if (!text) return "待确认";
  // With unit "cm", "88" becomes "88 cm" while "88 CM" stays as it is.
  return !unit || text.trim().toLowerCase().endsWith(unit.toLowerCase()) ? text : `${text} ${unit}`;
}

export function provenanceText({ provenance, measured }: Pick<SizeCoverage, "provenance" | "measured">): string {
  if (!provenance) return measured ? "原始采集" : "缺少测量";
  const inherited = (provenance.inherited_fields ?? []).map((field) => field.donor_color).filter(Boolean);
  // A donor named for the whole size wins; otherwise the donors of single fields are joined
  // without repeats, so 红, 红, 蓝 gives 红、蓝.
  const colours = provenance.donor_color || [...new Set(inherited)].join("、") || "参考颜色";
  return `${provenance.policy === "same_collected_product_color_v1" ? "同款自动复填：" : "已确认共用："}${colours}`;
}
