/*
 * Compares the measurements of a pack's SKUs with a reference for each size and writes what is
 * lacking into the pack. planFill changes nothing: it sorts the differences into changes,
 * conflicts and sizes without a reference. isApplicable then judges the plan, and applyFill stores
 * its changes. applyFill receives no conflicts, so that judgement has to come before it.
 */
import type { MaterialPack, PackVariant } from "../../../contracts/core/packs";
import type { Core } from "../core";
import { recordsOf, type StoredPack } from "../records";

export interface Measurement {
  part_name?: string;
  name: string;
  attribute_id: string;
  value: string;
  unit: string;
  /** Not measured on this colour: the product's template gave it, and may correct it. */
  from_template?: true;
}

export interface SizeFill {
  variant_id: string;
  color: string;
  size: string;
  measurements: Measurement[];
}

export interface FillPlan {
  changes: SizeFill[];
  /** A measured value that differs; it is never overwritten. */
  conflicts: { color: string; size: string; field: string; current: string; reference: string }[];
  /** Sizes that the reference does not know. */
  uncovered: { color: string; size: string }[];
}

export const measurementsOf = (variant: PackVariant): Measurement[] =>
  Array.isArray(variant.attributes.measurements) ? (variant.attributes.measurements as Measurement[]) : [];

export const sizesOf = (pack: MaterialPack): string[] => [...new Set(pack.variants.map((variant) => variant.size).filter(Boolean))];

/**
 * The name is not compared: the attribute and the part decide, and a missing part counts as an
 * empty one.
 */
const sameField = (a: Measurement) => (b: Measurement) =>
  a.attribute_id === b.attribute_id && (a.part_name ?? "") === (b.part_name ?? "");
/**
 * "10" and "10.0" agree when the units do, but 10 cm and 100 mm differ, since nothing is
 * converted. Texts that aren't numbers must be identical, because NaN never equals NaN.
 */
const sameValue = (a: Measurement, b: Measurement) =>
  a.unit === b.unit && (a.value === b.value || Number(a.value) === Number(b.value));

/** What the SKUs lack when compared, size by size, with the reference. */
export function planFill(variants: PackVariant[], referenceFor: (size: string) => Measurement[]): FillPlan {
  const plan: FillPlan = { changes: [], conflicts: [], uncovered: [] };
  for (const variant of variants) {
    const { id: variant_id, color, size } = variant;
    const reference = referenceFor(size);
    if (!reference.length) {
      plan.uncovered.push({ color, size });
      continue;
    }
    const own = measurementsOf(variant);
    const measurements: Measurement[] = [];
    for (const field of reference) {
      const current = own.find(sameField(field));
      if (current && sameValue(current, field)) continue;
      // With 50 cm in the reference, a SKU's 48 cm is replaced only if both come from the
      // template; otherwise it is a conflict.
      if (!current || (current.from_template && field.from_template)) measurements.push(field);
      else {
        plan.conflicts.push({
          color, size, field: field.name, current: `${current.value} ${current.unit}`, reference: `${field.value} ${field.unit}`,
        });
      }
    }
    if (measurements.length) plan.changes.push({ variant_id, color, size, measurements });
  }
  return plan;
}

/**
 * Uncovered sizes don't stand in the way: the other SKUs can still be filled.
 */
export const isApplicable = ({ changes, conflicts }: FillPlan) => changes.length > 0 && conflicts.length === 0;

export interface FillResult {
  updated_skcs: number;
  updated_skus: number;
  fields_copied: number;
}

export function applyFill(core: Core, pack: StoredPack, changes: SizeFill[], provenance: Record<string, unknown>): FillResult {
  const byVariant = new Map(changes.map((change) => [change.variant_id, change.measurements]));
  recordsOf(core.store).packs.put({
    ...pack,
    updated_at: core.now(),
    variants: pack.variants.map((variant) => {
      const added = byVariant.get(variant.id);
      if (!added) return variant;
      // Drops the SKU's entries for the added fields first, so a corrected value doesn't end up
      // beside its predecessor; other measurements stay.
      const measurements = [...measurementsOf(variant).filter((own) => !added.some(sameField(own))), ...added];
      return { ...variant, attributes: { ...variant.attributes, measurements, size_provenance: provenance } };
    }),
  });
  return {
    updated_skcs: new Set(changes.map((change) => change.color)).size,
    updated_skus: changes.length,
    fields_copied: changes.reduce((sum, change) => sum + change.measurements.length, 0),
  };
}
