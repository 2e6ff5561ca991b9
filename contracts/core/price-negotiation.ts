// Price negotiations with SHEIN. Money is decimal text in the unit of its currency.

export type NegotiationAction = "accept" | "reject" | "requote";

/** Outcomes of a submitted operation; "processing" is none yet. */
export type NegotiationState = "confirmed" | "rejected" | "not_sent" | "unknown" | "platform_handled_unattributed" | "stale";

export interface NegotiationPrice {
  sku_code: string;
  cost: string;
  currency: string;
}

export interface SourcePriceEvidence {
  match_status: string;
  sku_code?: string;
  source_price: string;
  source_currency: string;
  source_url: string;
  source_market: string;
  captured_at: string;
  time_verified: boolean;
  evidence_basis: string;
}

export interface NegotiationSku {
  sku_code: string;
  label: string;
  suggest_price: string;
  suggest_currency: string;
  last_price: string;
  last_currency: string;
  source?: SourcePriceEvidence;
}

/** One negotiation order as SHEIN holds it; the Core adds the store. */
export interface SheinNegotiation {
  discuss_sn: string;
  /** 1 waits for the seller, 2 for the platform, 3 accepted, 4 not accepted, 5 and 6 ended with and without success. */
  status: number;
  /** 0 new product, 1 old product, 3 new-product price review. */
  type: number;
  serial_number: number;
  appeal_count: number;
  same_price: boolean;
  title: string;
  skc_name: string;
  spu_name: string;
  image_url?: string;
  operation?: { state: NegotiationState | "processing"; attempt_id: string; message: string };
  skus: NegotiationSku[];
}

export interface NegotiationSummary {
  title: string;
  sku_count: number;
  prices: NegotiationPrice[];
  serial_number: number;
  warning: string;
  source_missing: boolean;
}

export interface NegotiationSyncState {
  state: "never" | "running" | "complete" | "incomplete" | "failed";
  complete: boolean;
  scanned: number;
  error: string;
  status_filter?: number;
}
