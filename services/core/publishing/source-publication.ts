/*
 * Works out the origin that is sent along with a publication. The product is looked up among the
 * seller's own products first, then among the import sources, and its platform, market, id and
 * part are normalized into one description. If the draft bears the pack's republication code, a
 * confirmation is added. An empty result means that no origin could be told.
 */
import { randomUUID } from "node:crypto";
import { normalizeSourcePublication } from "../../../desktop/gateway/operations/source-publication-command";
import { AMAZON_US_HOST, OFFER_1688_HOST, SHEIN_STOREFRONT_HOSTS, TEMU_HOST, TIKTOK_SHOP_HOST } from "../../../contracts/marketplace-hosts";
import type { Core } from "../core";
import type { PublicationOrigin } from "../gateway";
import { wholeProduct } from "../packs/source-parts";
import { republicationCode } from "../packs/supplier-codes";
import { recordsOf } from "../records";
import { findOwnProduct } from "./own-products";
import type { StoredDraft } from "./publication-store";

/**
 * Rebuilds a product page from its id. A platform without an entry, such as MANUAL, gets an empty
 * address.
 */
const PAGES: Record<string, (id: string, market: string) => string> = {
  SHEIN: (id, market) => `https://${SHEIN_STOREFRONT_HOSTS[market]}/p-p-${id}.html`,
  TEMU: (id, market) => `https://${TEMU_HOST}/${market.toLowerCase()}/goods.html?goods_id=${id}`,
  1688: (id) => `https://${OFFER_1688_HOST}/offer/${id}.html`,
  AMAZON: (id) => `https://${AMAZON_US_HOST}/dp/${id}`,
  // Its host accepts any name before the id.
  TIKTOK_SHOP: (id) => `https://${TIKTOK_SHOP_HOST}/us/pdp/item/${id}`,
};

/** What the account knows a product by, so that it goes to a store once, whichever computer publishes it. */
export function originOf(core: Core, { product_id, pack_id, form }: Pick<StoredDraft, "product_id" | "pack_id" | "form">): PublicationOrigin {
  const own = findOwnProduct(core, product_id);
  // An own product is identified by its own id and has no part, so it counts as a whole product
  // below.
  const source = own
    ? { source_platform: "MANUAL", source_market: "", source_product_id: own.id, part: undefined }
    : recordsOf(core.store).importSources.get(`${product_id}-source`);
  if (!source) return {};
  const { source_platform, source_market, source_product_id } = source;
  const { groupId, partId, partIds } = source.part ?? wholeProduct(product_id);
  const sourcePublication = normalizeSourcePublication({
    protocol: 1, sourcePlatform: source_platform, sourceProductId: source_product_id, sourceMarket: source_market,
    sourceUrl: PAGES[source_platform]?.(source_product_id, source_market) ?? "", groupId, partId, partIds,
  });
  if (!sourcePublication) return {};
  // The confirmation applies only if the codes are equal: with republication code A2, a draft that
  // bears A1 returns the origin alone.
  const supplierCode = republicationCode(core, pack_id);
  // An older publication keeps its code: the seller's leave is for those that bear the new one.
  if (!supplierCode || supplierCode !== form.supplier_code) return { sourcePublication };
  // The confirmation id is new on each call, so two calls for the same draft don't return equal
  // results.
  return { sourcePublication, confirmedRepublication: { confirmed: true, confirmationId: randomUUID(), supplierCode } };
}
