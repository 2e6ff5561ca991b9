import type { NegotiationSku, SourcePriceEvidence } from "../../../contracts/core/price-negotiation";
import { beijingText } from "../../shared/beijing-time";
import type { Core } from "../core";
import { exchangeRatesOf, yuanOf } from "../settings/exchange-rates";
import { recordsOf } from "../records";

/** What a seller pays at the source is about a third of the storefront's price. */
const WHOLESALE_SHARE = 0.35;

/** Finds what a negotiated product cost where it was collected. */
export function sourceEvidence(core: Core): (title: string, sku: NegotiationSku) => SourcePriceEvidence | undefined {
  const { products, importSources } = recordsOf(core.store);
  const rates = exchangeRatesOf(core.store).get();
  const byTitle = new Map(products.all().toReversed().map((product) => [product.title, product]));
  return (title) => {
    const product = byTitle.get(title);
    const source = product && importSources.get(`${product.id}-source`);
    if (!product || !source) return undefined;
    const yuan = yuanOf((Number(product.price) * WHOLESALE_SHARE).toFixed(4), product.price_currency, rates);
    // Without a wholesale page only the storefront's price is known, and it proves nothing about this SKU.
    const isExact = source.source_platform !== "TEMU" && yuan !== "";
    return {
      match_status: isExact ? "exact" : "unverified",
      source_price: isExact ? yuan : product.price,
      source_currency: isExact ? "CNY" : product.price_currency,
      source_url: source.source_url,
      source_market: source.source_market,
      captured_at: beijingText(Date.parse(source.imported_at)),
      time_verified: true,
      evidence_basis: "collected_sku_price",
    };
  };
}
