/*
 * Builds complete records for tests, with the given changes laid over the defaults. The defaults
 * fit together: the plan and the row made for "1" share store, order number and round, and the row
 * can be accepted, batched and requoted as it stands.
 */
import type { NegotiationPlan, NegotiationRow, NegotiationSku, SourcePriceEvidence } from "../../../../contracts/core/price-negotiation";

/** Records for tests of the negotiation screens. */
export const source = (source_price: string, changes: Partial<SourcePriceEvidence> = {}): SourcePriceEvidence => ({
  match_status: "exact",
  source_price,
  source_currency: "USD",
  source_url: "https://source.example/1",
  source_market: "US",
  captured_at: "2026-04-01 10:00",
  time_verified: true,
  evidence_basis: "collected_sku_price",
  ...changes,
});

/**
 * Changes replace top-level fields whole. By default the suggestion of 10.00 lies above the source
 * cost of 8.00.
 */
export const sku = (sku_code: string, changes: Partial<NegotiationSku> = {}): NegotiationSku => ({
  sku_code,
  label: `规格 ${sku_code}`,
  suggest_price: "10.00",
  suggest_currency: "USD",
  last_price: "12.00",
  last_currency: "USD",
  source: source("8.00"),
  ...changes,
});

export const row = (discuss_sn: string, changes: Partial<NegotiationRow> = {}): NegotiationRow => ({
  credential_id: "s1",
  store_name: "晨光",
  discuss_sn,
  status: 1,
  type: 0,
  serial_number: 1,
  appeal_count: 2,
  same_price: false,
  title: `商品 ${discuss_sn}`,
  skc_name: `skc-${discuss_sn}`,
  spu_name: `spu-${discuss_sn}`,
  skus: [sku("A")],
  ...changes,
});

/**
 * A changed summary also replaces the default one whole, so spread the old one to keep its round
 * number.
 */
export const plan = (discuss_sn: string, changes: Partial<NegotiationPlan> = {}): NegotiationPlan => ({
  credential_id: "s1",
  plan_id: `plan-${discuss_sn}`,
  discuss_sn,
  action: "accept",
  expires_at: "2026-05-01 10:10",
  summary: { title: `商品 ${discuss_sn}`, sku_count: 1, prices: [], serial_number: 1, warning: "", source_missing: false },
  ...changes,
});
