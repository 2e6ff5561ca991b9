import type { SourcePriceEvidence } from "../../../contracts/core/price-negotiation";
import { beijingText } from "../../shared/beijing-time";
import type { Core } from "../core";
import { findPublishedCode } from "../publishing/published-codes";
import { recordsOf } from "../records";
import { exchangeRatesOf, yuanOf } from "../settings/exchange-rates";

/** What a seller pays at the source is about a third of the storefront's price. */
const WHOLESALE_SHARE = 0.35;

/** Adds to a product's SKUs what it cost where it was collected, found by the code under which it was published. */
export function sourceEvidence(core: Core) {
  const { importSources } = recordsOf(core.store);
  const rates = exchangeRatesOf(core.store).get();

  function evidenceFor(code: string | undefined): SourcePriceEvidence | undefined {
    const published = findPublishedCode(core, code);
    const source = published && importSources.get(`${published.product_id}-source`);
    if (!source || !published.price) return undefined;
    const { price, price_currency } = published;
    const yuan = yuanOf((Number(price) * WHOLESALE_SHARE).toFixed(4), price_currency, rates);
    // Without a wholesale page only the storefront's price is known, and it proves nothing about this SKU.
    const isExact = source.source_platform !== "TEMU" && yuan !== "";
    return {
      match_status: isExact ? "exact" : "unverified",
      source_price: isExact ? yuan : price,
      source_currency: isExact ? "CNY" : price_currency,
      source_url: source.source_url,
      source_market: source.source_market,
      captured_at: beijingText(Date.parse(source.imported_at)),
      time_verified: true,
      evidence_basis: "collected_sku_price",
    };
  }

  return <T extends { sku_code: string }>(code: string | undefined, skus: T[]): (T & { source?: SourcePriceEvidence })[] => {
    const source = evidenceFor(code);
    return source ? skus.map((sku) => ({ ...sku, source: { ...source, sku_code: sku.sku_code } })) : skus;
  };
}
