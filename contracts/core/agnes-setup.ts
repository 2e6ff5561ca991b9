// One Agnes key for texts, product images and image redesign.

export type AgnesRegion = "cn" | "global";
export type AgnesMode = "free" | "tokenplan" | "agentplan";
export type AgnesTier = "lite" | "plus" | "pro" | "max";
export type AgnesSize = "1K" | "2K" | "3K" | "4K";

export interface AgnesSelection {
  region: AgnesRegion;
  mode: AgnesMode;
  tier: AgnesTier;
  text_model: string;
  image_model: string;
  size: AgnesSize;
  /** Images per day on this computer; null for no limit. */
  daily_budget: number | null;
  timeout_seconds: number;
  max_concurrency: number;
}

/** What choosing a quota type presets. */
export type AgnesProfile = Pick<AgnesSelection, "size" | "daily_budget" | "timeout_seconds" | "max_concurrency"> & {
  tier?: AgnesTier;
  vision_model: string;
  model: string;
};

/** Requests per minute. */
type SizeRates = Partial<Record<AgnesSize, number>>;

export interface AgnesSetup {
  selected: AgnesSelection;
  revision: number;
  key_states: Record<AgnesRegion, Record<AgnesMode, { configured: boolean }>>;
  /** Texts, product images and image redesign all use this setup. */
  recommended_active: boolean;
  is_new: boolean;
  summary: { image_workspace_provider: string };
  regions: Record<AgnesRegion, string>;
  profiles: Record<AgnesMode, AgnesProfile> & { rates: Record<AgnesMode, SizeRates> };
  agent_tiers: Record<AgnesTier, SizeRates & { text: number }>;
}

export interface AgnesSetupOrder extends AgnesSelection {
  revision: number;
  /** Null keeps the stored key. */
  api_key: string | null;
  confirmed: true;
  validate_text: boolean;
}
