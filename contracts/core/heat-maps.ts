// The library of heat images that fills the heat slots of material packs.

export type HeatMapStatus = "启用" | "禁用";

export interface HeatMapItem {
  id: string;
  target_market: string;
  tag: string;
  status: HeatMapStatus;
  usage_count: number;
  /** Empty when never used. */
  last_used_at: string;
  updated_at: string;
  images: { id: string }[];
}

export interface HeatMapBatchResult {
  success_count: number;
  failure_count: number;
  failures: { source: string; error_message: string }[];
}
