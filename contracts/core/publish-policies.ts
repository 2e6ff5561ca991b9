// Rules for every later collection and publication.

export interface BlockedCategories {
  women_wedding: boolean;
  women_plus_wedding: boolean;
}

export interface SizePolicy {
  /** In cm; stands in for a required measurement that is missing. */
  value: number;
  fill_missing: boolean;
  /** Colours share the measurements of the first complete one. */
  first_skc: boolean;
  [further: string]: unknown;
}

export interface MaterialPolicy {
  fabric_fallback: boolean;
}
