// Consumer orders as the local Core hands them to the page.
// Times without a zone are Beijing time; money is decimal text, empty when the amount was not returned.

export type OrderMoney = string | number;

/**
 * OrderRecord extends this pair, so an order always carries both values. The type does not promise
 * that order_no is unique by itself, so compare it together with credential_id.
 */
export interface OrderReference {
  credential_id: string;
  order_no: string;
}

export interface OrderPackage {
  carrier: string;
  waybill_no: string;
}

/**
 * Only status is required. A source may arrive with a status and nothing to link to, so check url
 * before building a link from it.
 */
export interface UpstreamSource {
  status: string;
  platform?: string;
  product_id?: string;
  url?: string;
  match_by?: string;
  message?: string;
}

export interface PublicationReference {
  status: string;
  record_id?: string;
  matched_code?: string;
  source_url?: string;
  source_currency?: string;
  /**
   * Stated in source_currency, while source_price_cny is a separate optional value; either can be
   * absent without the other.
   */
  source_price?: OrderMoney;
  source_price_cny?: OrderMoney;
}

/**
 * Only goods_id is certain. The item price, product amount and estimated income each come as an
 * amount, a currency and a CNY amount, and all nine fields are optional on their own, so an amount
 * may arrive without its currency.
 */
export interface OrderItem {
  goods_id: string;
  sku_code?: string;
  seller_sku?: string;
  source_spu?: string;
  spu_name?: string;
  skc?: string;
  display_title?: string;
  attribute_text?: string;
  quantity?: number;
  image_url?: string;
  image_path?: string;
  image_source?: string;
  warehouse_name?: string;
  warehouse_code?: string;
  order_item_price?: OrderMoney;
  order_item_price_currency?: string;
  order_item_price_cny?: OrderMoney;
  order_item_price_kind?: string;
  order_product_amount?: OrderMoney;
  order_product_currency?: string;
  order_product_amount_cny?: OrderMoney;
  estimated_income?: OrderMoney;
  estimated_income_currency?: string;
  estimated_income_cny?: OrderMoney;
  upstream_source?: UpstreamSource;
  publication_reference?: PublicationReference;
}

export interface OrderWorkspace {
  print_deadline?: string;
  printed_at?: string;
  dispatched_at?: string;
  handover_deadline?: string;
  collected_at?: string;
  sign_deadline?: string;
  shipping_mode?: string;
  shipping_fee?: OrderMoney;
  shipping_fee_cny?: OrderMoney;
  /**
   * Separate from the packages of OrderRecord; nothing in the types keeps the two lists equal.
   */
  packages?: OrderPackage[];
}

/** One purchase of goods for an order; fields that the page does not know come back unchanged. */
export interface PurchaseEntry {
  source_url?: string;
  amount?: string;
  currency?: string;
  purchase_no?: string;
  tracking_no?: string;
  status?: string;
  /**
   * Spread the old entry when changing one. Rebuilding it from the six named fields would drop
   * whatever came in under other keys.
   */
  [other: string]: unknown;
}

export interface OrderPurchases {
  entries: PurchaseEntry[];
  version: number;
  /**
   * A lookup is typed as OrderMoney even for a currency that has no key, unless the compiler
   * checks indexed access; test for undefined first.
   */
  totals: Record<string, OrderMoney>;
  totals_cny_by_currency: Record<string, OrderMoney>;
  totals_cny: OrderMoney;
  conversion_incomplete: boolean;
  missing_amount_count: number;
  /**
   * A rate may be text, so convert it before arithmetic: "1.1" + 1 gives "1.11", not 2.1.
   */
  display_rates: Record<string, number | string>;
}

export interface OrderRecord extends OrderReference {
  store_name?: string;
  market_code?: string;
  sales_site?: string;
  status_code: string;
  status_label: string;
  order_create_time?: string;
  order_time?: string;
  payment_time?: string;
  request_delivery_time?: string;
  synced_at?: string;
  note?: string;
  note_version?: number;
  note_updated_at?: string;
  order_currency?: string;
  product_total_price?: OrderMoney;
  product_total_price_cny?: OrderMoney;
  estimated_gross_income?: OrderMoney;
  estimated_gross_income_cny?: OrderMoney;
  carrier?: string;
  waybill_no?: string;
  packages?: OrderPackage[];
  recipient_region?: Record<string, string>;
  workspace?: OrderWorkspace;
  purchases?: OrderPurchases;
  items?: OrderItem[];
  project_id?: string;
}

/**
 * All fields are required, so an unused choice in the three mark, purchase and after-sale filters
 * is sent as "" and not left out. time_type has no empty member, so one of its four values must be
 * chosen even when no dates are set.
 */
export interface OrderFilters {
  credential_id: string;
  market: string;
  status: string;
  keyword: string;
  note_status: "" | "marked" | "unmarked";
  purchase_status: "" | "recorded" | "unrecorded";
  after_sale: "" | "yes" | "no";
  time_type: "created" | "paid" | "deadline" | "updated";
  start_date: string;
  end_date: string;
}

export interface OrderListPage {
  items: OrderRecord[];
  total: number;
  page: number;
  page_size: number;
}

export interface OrderSummary {
  total: number;
  /**
   * Keyed by plain text, so a status without a key reads as undefined and needs a default before
   * it is added up or shown.
   */
  counts: Record<string, number>;
}
