import { webAddress } from "../../../contracts/checks/web-address";
import { SHEIN_STOREFRONT_DOMAINS, TEMU_STOREFRONT_DOMAINS } from "../../../contracts/marketplace-hosts";
import type { OrderItem, OrderRecord, PublicationReference, UpstreamSource } from "../../../contracts/core/orders";

// Product pages of upstream sellers. A saved link is offered only when it leads to the very product that the order line came from.

interface Marketplace {
  domains: readonly string[];
  productPath: RegExp;
  /** The address form that names the product in its query. */
  queryPath?: RegExp;
}

const MARKETPLACES: Readonly<Record<string, Marketplace>> = {
  SHEIN: { domains: SHEIN_STOREFRONT_DOMAINS, productPath: /(?:^|[-/])p-(\d{1,32})\.html$/i },
  TEMU: {
    domains: TEMU_STOREFRONT_DOMAINS,
    productPath: /(?:^|[-/])g-(\d{1,32})\.html$/i,
    queryPath: /^(?:\/[a-z]{2}(?:-[a-z0-9]+)*)?\/goods\.html$/i,
  },
};

const PRODUCT_ID = /^\d{1,32}$/;
const UNSAFE_CHARACTER = /[\s\\\u0000-\u001f\u007f]/;

export function isProductId(value: unknown): boolean {
  return PRODUCT_ID.test(String(value ?? ""));
}

/** The link without its fragment and tracking parameters; empty when it may not be offered. */
export function upstreamLink({ url = "", platform = "", product_id }: Pick<UpstreamSource, "url" | "platform" | "product_id">): string {
  const marketplace = Object.hasOwn(MARKETPLACES, platform) ? MARKETPLACES[platform] : undefined;
  const link = UNSAFE_CHARACTER.test(url) ? undefined : webAddress(url);
  if (!marketplace || !link) return "";
  const host = link.hostname.toLowerCase().replace(/\.$/, "");
  if (!marketplace.domains.some((domain) => host === domain || host.endsWith(`.${domain}`))) return "";
  if (!["", "80", "443"].includes(link.port)) return "";

  const named = link.searchParams.getAll("goods_id");
  const inPath = marketplace.productPath.exec(link.pathname)?.[1];
  const inQuery = marketplace.queryPath?.test(link.pathname) && named.length === 1 ? named[0] : undefined;
  const id = inPath ?? inQuery;
  if (!isProductId(id) || id !== String(product_id ?? "")) return "";
  if (inPath && marketplace.queryPath && named.some((other) => other !== id)) return "";

  link.hash = "";
  link.search = inPath ? "" : `goods_id=${id}`;
  return link.href;
}

/** The collection price and its record; only when they belong to the same product page as the link. */
type ReferencePrice = Partial<Pick<PublicationReference, "source_currency" | "source_price" | "source_price_cny" | "record_id" | "status">>;

export interface ProcurementSuggestion extends ReferencePrice {
  key: string;
  source_url: string;
  source_platform: string;
  source_product_id: string;
  matched_code: string;
  order_spec: string;
  title: string;
  /** Null when the quantity of any of its lines is unknown. */
  quantity: number | null;
  match_by: string;
  source_label: string;
}

const SOURCE_LABELS: Readonly<Record<string, string>> = {
  legacy_varno_code: "历史货号识别的采购链接",
  traceable_supplier_code: "追溯货号识别的采购链接",
};

const countOf = ({ quantity }: OrderItem) =>
  typeof quantity === "number" && Number.isInteger(quantity) && quantity > 0 ? quantity : null;

/** The distinct upstream products behind an order's lines; pieces of one SKU are counted together. */
export function procurementSuggestions({ items }: Pick<OrderRecord, "items">): ProcurementSuggestion[] {
  const suggestions = new Map<string, ProcurementSuggestion>();
  for (const item of items ?? []) {
    const source = item.upstream_source;
    const source_url = source?.status === "matched" ? upstreamLink(source) : "";
    if (!source || !source_url) continue;
    const { platform = "", product_id = "", match_by = "" } = source;
    const { seller_sku = "", sku_code = "", spu_name = "", attribute_text = "" } = item;
    const key = JSON.stringify([platform, product_id, source_url, seller_sku, sku_code, spu_name, attribute_text]);
    const quantity = countOf(item);
    const known = suggestions.get(key);
    if (known) {
      known.quantity = known.quantity === null || quantity === null ? null : known.quantity + quantity;
      continue;
    }
    suggestions.set(key, {
      key,
      source_url,
      source_platform: platform,
      source_product_id: product_id,
      matched_code: seller_sku || sku_code,
      order_spec: attribute_text,
      title: item.display_title ?? "",
      quantity,
      match_by,
      source_label: SOURCE_LABELS[match_by] ?? "已关联原采集链接",
      ...referencePrice(item.publication_reference, source, source_url),
    });
  }
  return [...suggestions.values()];
}

function referencePrice(reference: PublicationReference | undefined, source: UpstreamSource, link: string): ReferencePrice {
  if (reference?.status !== "matched" || upstreamLink({ ...source, url: reference.source_url ?? "" }) !== link) return {};
  const { source_url: _page, matched_code: _code, ...price } = reference;
  return price;
}
