// Values that the Core put into a publish form because the collected ones did not serve.

export interface MaterialMapping {
  reason: string;
  /** The collected materials. */
  original_values?: string[];
  submitted?: string;
  submitted_en?: string;
  /** One row per part of the product: fibre to percentage. */
  composition_evidence?: { percentages?: Record<string, number | string> }[];
}

export interface MaterialFallbackAudit {
  requires_manual_review: boolean;
  reason: string;
  original_values?: string[];
}

export interface SizeSubstitution {
  color: string;
  size: string;
  label: string;
  /** The collected value; empty when it was missing. */
  original: string;
  /** In cm. */
  submitted: number | string;
  reason: string;
  donor_color?: string;
}

export interface SizeConversion {
  color: string;
  size: string;
  part: string;
  label: string;
  original: string;
  unit: string;
  /** In cm. */
  submitted: number | string;
}

export interface SizeSubstitutionAudit {
  fields?: SizeSubstitution[];
  /** The colour whose measurements served for the others. */
  reference_skc?: string;
  reference_mode?: string;
  reference_sizes?: string[];
  source_conversions?: SizeConversion[];
}
