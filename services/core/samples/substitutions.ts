/*
 * Sample audits of what was submitted in place of missing or unclear source data: two fixed ones
 * for materials, and one for sizes built from a pack's own variants.
 */
import type { MaterialFallbackAudit, MaterialMapping, SizeSubstitutionAudit } from "../../../contracts/core/publish-substitutions";
import type { StoredPack } from "../records";

export const MATERIAL_FALLBACK: MaterialFallbackAudit = {
  requires_manual_review: true, reason: "confirmed_apparel_fabric_fallback", original_values: ["混纺面料"],
};

/**
 * Cotton is submitted because it has the larger share, 95 against 5.
 */
export const MATERIAL_MAPPING: MaterialMapping = {
  reason: "source_composition_majority", original_values: ["95% 棉，5% 氨纶"], submitted: "棉", submitted_en: "Cotton",
  composition_evidence: [{ percentages: { cotton: 95, elastane: 5 } }],
};

/** The first colour's measurements served for the second; one size had none at all. */
export function sizeSubstitutions({ variants }: StoredPack): SizeSubstitutionAudit {
  // Without variants the sizes and fields come out empty, but the one source conversion is still
  // there.
  const donor_color = variants[0]?.color ?? "";
  // Three are enough for each case below: the first submits 58 for a missing value, the second 59
  // for the range 58–60, the third 60 with the default as its reason.
  const others = variants.filter((variant) => variant.color !== donor_color).slice(0, 3);
  return {
    reference_skc: donor_color,
    reference_mode: "automatic_complete",
    reference_sizes: variants.filter((variant) => variant.color === donor_color).map((variant) => variant.size),
    fields: others.map(({ color, size }, index) => ({
      color, size, label: "长度", original: index === 1 ? "58–60" : "", submitted: 58 + index,
      reason: index === 2 ? "reference_skc_default" : "reference_skc", donor_color,
    })),
    source_conversions: [{ color: donor_color, size: variants[0]?.size ?? "", part: "商品", label: "长度", original: "60.0/56.1", unit: "cm", submitted: 60 }],
  };
}
