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
  /** The seller's own code of the product. */
  supplier_code?: string;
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

/** A product-level price, for the seller to take over where no SKU's own price is known. */
export interface ProductReference {
  label: string;
  currency: string;
  price: string;
}

/** A negotiation order as the Core lists it: with its store and what its goods cost. */
export interface NegotiationRow extends SheinNegotiation {
  credential_id: string;
  store_name: string;
  title_source?: string;
  product_reference?: ProductReference;
}

export interface NegotiationStore {
  credential_id: string;
  store_name: string;
  eligible: boolean;
  business_mode: string;
  market: string;
}

export interface NegotiationStoreSync {
  credential_id: string;
  store_name: string;
  sync: NegotiationSyncState;
  /** Source prices that are still to be completed. */
  source_warning: string;
}

export interface NegotiationFailure {
  credential_id?: string;
  /** Absent when it concerns the store as a whole. */
  discuss_sn?: string;
  store_name?: string;
  message?: string;
  error?: string;
}

export interface NegotiationListPage {
  items: NegotiationRow[];
  /** null while the Core has no count. */
  total: number | null;
  page: number;
  page_size: number;
  stores: NegotiationStoreSync[];
  errors: NegotiationFailure[];
}

/** What the seller wants done with one order. */
export interface NegotiationItem {
  credential_id: string;
  discuss_sn: string;
  action: NegotiationAction;
  prices?: NegotiationPrice[];
  reason?: string;
  files?: never[];
}

export interface NegotiationPlan {
  credential_id: string;
  plan_id: string;
  discuss_sn: string;
  action: NegotiationAction;
  expires_at: string;
  summary: NegotiationSummary;
}

/** How a store's source prices become quotes in one currency. */
export interface QuoteRule {
  currency: string;
  mode: "percent" | "amount";
  /** Signed decimal text: a percentage, or an amount of the currency. */
  adjustment: string;
}

/** A negotiation about a sample, as it stood when the merchant's own pages were read. */
export interface SampleNegotiationRecord {
  discuss_sn: string;
  title: string;
  skc_name: string;
  spu_name: string;
  supplier_code: string;
  main_spec: string;
  status_label: string;
  captured_at: string;
  skus?: SampleNegotiationSku[];
}

export interface SampleNegotiationSku extends Omit<NegotiationSku, "last_price" | "last_currency"> {
  quote_price: string;
  quote_currency: string;
}
