import type { Measurement } from "../packs/measurements";
import type { ShapeKey } from "../../shared/pictures/shapes";

type Field = [name: string, attributeId: string, smallest: number, step: number];

const FIELDS: Partial<Record<ShapeKey, Field[]>> = {
  tee: [["Bust", "20", 96, 4], ["Length", "55", 64, 1.5]],
  sweater: [["Bust", "20", 104, 4], ["Length", "55", 58, 1.5]],
  shirt: [["Bust", "20", 100, 4], ["Length", "55", 70, 1.5]],
  dress: [["Bust", "20", 82, 4], ["Waist Size", "114", 64, 4], ["Length", "55", 108, 1]],
  trousers: [["Waist Size", "114", 66, 4], ["Length", "55", 101, 1]],
};

/**
 * The size table as the source page gave it. Often only the first colour is measured; one product in eight
 * has a second colour that was measured differently, and lengths of dresses come as a range.
 */
export function sampleMeasurements(shape: ShapeKey, number: number, colourIndex: number, sizeIndex: number): Measurement[] {
  const fields = FIELDS[shape] ?? [];
  if (colourIndex > 0 && number % 3 !== 0) return colourIndex === 1 ? fields.slice(0, number % 2).map(toMeasurement) : [];
  return fields.map(toMeasurement);

  function toMeasurement([name, attribute_id, smallest, step]: Field): Measurement {
    const value = smallest + step * sizeIndex + (colourIndex === 1 && number % 8 === 1 && number > 8 ? 2 : 0);
    const isRange = shape === "dress" && name === "Length";
    return { name, attribute_id, value: isRange ? `${value}-${value + 3}` : String(value), unit: "cm" };
  }
}
