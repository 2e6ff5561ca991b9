// Material packs exported as files.

export type CheckStatus = "pass" | "warn" | "fail";

export interface ExportCheck {
  status: CheckStatus;
  title: string;
  message: string;
}

export interface ExportCandidate {
  pack_id: string;
  title: string;
  product_id: string;
  image_count: number;
  checks: ExportCheck[];
  status: string;
  /** No check failed. */
  ready: boolean;
}

export type ExportFormat = "zip" | "json" | "xlsx" | "csv" | "markdown";

export interface ExportRecord {
  id: string;
  export_name: string;
  formats: ExportFormat[];
  status: string;
  created_at: string;
  /** Present once the archive exists. */
  file_path?: string;
}
