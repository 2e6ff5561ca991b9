import type { Measurement } from "../../core-api/pack-sizes";

interface SizeKey {
  color: string;
  size: string;
}

export const sizeText = ({ color, size }: SizeKey) => `${color} / ${size}`;
export const sizesText = (sizes: readonly SizeKey[]) => sizes.map(sizeText).join("、");

const nameOf = ({ name, attribute_id }: Measurement) => name || attribute_id;

/** "上衣 / 胸围: 88 cm" */
export const reusedText = (measurement: Measurement) =>
  `${measurement.part_name ? `${measurement.part_name} / ` : ""}${nameOf(measurement)}: ${measurement.value} ${measurement.unit ?? ""}`.trim();

/** "胸围：88 cm" */
export const templateText = (measurement: Measurement) =>
  `${nameOf(measurement)}：${measurement.value} ${measurement.unit ?? ""}`.trim();
