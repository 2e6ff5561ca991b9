// Removal of brand and sensitive words from the copy of material packs.

export interface TitleSensitiveSettings {
  words: string[];
  store_credential_id: string | null;
}

export type TitleCleaningState = "queued" | "running" | "cancelled" | "stale" | "failed" | "partial" | "done";

export interface TitleLengthField {
  id: string;
  label: string;
  before_length: number;
  after_length: number;
  /**
   * Test for null before comparing: JavaScript reads null as 0 in `after_length > limit`, which
   * would make every title that is not empty look too long.
   */
  limit: number | null;
  source: string;
  store_name?: string;
  language?: string;
  error?: string;
  /**
   * Free text, not a TitleCleaningState.
   */
  state: string;
  before: string;
  after: string;
}

export interface TitleCleaningResult {
  removed: string[];
  brands: string[];
  sensitive_words: string[];
  title_removed: string[];
  description_removed: string[];
  original_titles: { id: string; title: string }[];
  title_length?: { complete: boolean; changed_fields?: number; fields: TitleLengthField[] };
}

/**
 * Neither error nor result is tied to state by the type, so check that they are present even after
 * testing the state.
 */
export interface TitleSensitiveStatus {
  product_id: string;
  state: TitleCleaningState;
  error?: string;
  result?: TitleCleaningResult;
}

export interface TitleSensitiveJob {
  id: string;
  active: boolean;
  total: number;
  items: { id: string; product_title: string; state: TitleCleaningState; result?: TitleCleaningResult; error?: string }[];
  /**
   * Separate from active, so a job can be asked to stop and still be active with calls in flight.
   */
  stop_requested: boolean;
  in_flight: number;
  model_calls: number;
  stop_message?: string;
}
