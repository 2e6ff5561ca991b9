// Removal of heat images from products that are listed at SHEIN, colour by colour.

export interface HeatCleanupImage {
  key: string;
  image_url: string;
  /** 1 main, 5 square, 6 colour block; others are ordinary pictures. */
  image_type: number;
}

export interface HeatCleanupRow {
  label: string;
  skc_name: string;
  image_group_code: string;
  /** Of the pictures as they were read; a plan for changed ones is refused. */
  fingerprint: string;
  images: HeatCleanupImage[];
  state: string;
  status_label: string;
  editable: boolean;
  /** Its plan may be carried out now. */
  retryable: boolean;
  blocked: boolean;
  can_replan: boolean;
  can_retry_after_correction: boolean;
  /** Empty without a plan. */
  plan_id: string;
  delete_keys: string[];
  reason: string;
  error_code: string;
  retry_after_ms: number;
}

export interface HeatCleanupPreview {
  spu_name: string;
  title: string;
  items: HeatCleanupRow[];
}
