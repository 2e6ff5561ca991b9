/*
 * Turns stored orders into the records that the page shows. Making a presenter reads the exchange
 * rates and store names once, and each order it is given then shares them. An order's lines are
 * traced through the seller's SKU to the published code, and from there to the product's source
 * and picture. Purchases are summed per currency first and converted to yuan afterwards.
 */
import { SHEIN_STOREFRONT_HOSTS, TEMU_HOST } from "../../../contracts/marketplace-hosts";
import type { OrderItem, OrderPurchases, OrderRecord, PurchaseEntry, UpstreamSource } from "../../../contracts/core/orders";
import type { ImportSource } from "../../../contracts/core/products";
import type { Core } from "../core";
import { exchangeRatesOf, type Rates, yuanOf } from "../settings/exchange-rates";
import { findPublishedCode } from "../publishing/published-codes";
import { recordsOf } from "../records";
import type { StoredOrder } from "./order-store";

const NOT_LINKED = "没有找到对应的发布记录，可同步发布历史后再试";
const NOT_COLLECTED = "这件商品没有采集来源";

/** Gives orders as the page reads them: amounts in yuan as well, purchases summed, lines led back to their products. */
export function orderPresenter(core: Core): (order: StoredOrder) => OrderRecord {
  // Make a new presenter for each request: one that is kept would go on using the rates and store
  // names read here.
  const rates = exchangeRatesOf(core.store).get();
  const records = recordsOf(core.store);
  const stores = new Map(records.stores.all().map((store) => [store.id, store.store_name]));

  function presentItem(item: OrderItem): OrderItem {
    // The rest of the line hangs on this code. Without it there is no source, no local picture and
    // no publication reference, though the amounts are still converted.
    const code = findPublishedCode(core, item.seller_sku);
    const source = code && records.importSources.get(`${code.product_id}-source`);
    // The product's own picture stands in only where SHEIN sent none.
    const image = code && !item.image_url ? records.assets.get(`${code.product_id}-a1`) : undefined;
    // The message tells two gaps apart: no published code for the SKU, or a code whose product has
    // no collected source.
    const upstream_source = source ? upstreamOf(source) : { status: "none", message: code ? NOT_COLLECTED : NOT_LINKED };
    return {
      ...item,
      ...(image && { image_path: `/api/products/${image.product_id}/assets/${image.id}/thumbnail`, image_source: "local" }),
      order_item_price_cny: yuanOf(item.order_item_price, item.order_item_price_currency, rates),
      order_product_amount_cny: yuanOf(item.order_product_amount, item.order_product_currency, rates),
      estimated_income_cny: yuanOf(item.estimated_income, item.estimated_income_currency, rates),
      upstream_source,
      publication_reference: code?.price
        ? {
          status: "matched", record_id: code.record_id, matched_code: item.seller_sku ?? "", source_url: upstream_source.url ?? "",
          source_currency: code.price_currency, source_price: code.price, source_price_cny: yuanOf(code.price, code.price_currency, rates),
        }
        : { status: "none" },
    };
  }

  // `id` and `updated_at` are taken off so that they don't reach the page; `entries` and their
  // version go out as `purchases`.
  return ({ id: _id, updated_at: _updated, entries, purchases_version, ...order }) => ({
    ...order,
    store_name: stores.get(order.credential_id) ?? order.store_name ?? "",
    product_total_price_cny: yuanOf(order.product_total_price, order.order_currency, rates),
    estimated_gross_income_cny: yuanOf(order.estimated_gross_income, order.order_currency, rates),
    ...(order.workspace && {
      workspace: { ...order.workspace, shipping_fee_cny: yuanOf(order.workspace.shipping_fee, order.order_currency, rates) },
    }),
    purchases: summarise(entries, purchases_version, rates),
    items: (order.items ?? []).map(presentItem),
  });
}

/** Only the marketplaces whose pages a purchase may lead to. */
function upstreamOf({ source_platform: platform, source_market, source_product_id: product_id }: ImportSource): UpstreamSource {
  // A market without a host of its own falls back to the US storefront.
  const host = SHEIN_STOREFRONT_HOSTS[source_market] ?? SHEIN_STOREFRONT_HOSTS.US;
  const addresses: Record<string, string> = {
    SHEIN: `https://${host}/p-p-${product_id}.html`,
    TEMU: `https://${TEMU_HOST}/goods.html?goods_id=${product_id}`,
  };
  // A platform other than these two finds no address and is answered with "none" and a message
  // naming it.
  const url = addresses[platform];
  return url
    ? { status: "matched", platform, product_id, url, match_by: "traceable_supplier_code" }
    : { status: "none", message: `来源平台 ${platform} 暂不支持直接采购` };
}

function summarise(entries: PurchaseEntry[], version: number, rates: Rates): OrderPurchases {
  // Sums are kept in whole cents, since decimal fractions drift: 0.1 + 0.2 is added as 10 + 20 and
  // comes out as "0.30".
  const cents: Record<string, number> = {};
  let missing = 0;
  for (const { amount, currency } of entries) {
    // A purchase without an amount adds nothing to the totals, so it is counted for the page to
    // report.
    if (!amount) missing += 1;
    else cents[String(currency)] = (cents[String(currency)] ?? 0) + Math.round(Number(amount) * 100);
  }
  const totals = Object.fromEntries(Object.entries(cents).map(([currency, sum]) => [currency, (sum / 100).toFixed(2)]));
  const converted = Object.entries(totals).map(([currency, sum]) => [currency, yuanOf(sum, currency, rates)] as const);
  // A currency that couldn't be converted is left out of the yuan sum. With two currencies and one
  // converted, 1 < 2 marks the conversion as incomplete. Without purchases the sum is "0.00" and
  // counts as complete.
  const known = converted.filter(([, yuan]) => yuan);
  return {
    entries,
    version,
    totals,
    totals_cny_by_currency: Object.fromEntries(known),
    totals_cny: known.reduce((sum, [, yuan]) => sum + Number(yuan), 0).toFixed(2),
    conversion_incomplete: known.length < converted.length,
    missing_amount_count: missing,
    display_rates: { ...rates, CNY: "1" },
  };
}
