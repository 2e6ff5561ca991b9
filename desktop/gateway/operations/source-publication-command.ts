/*
 * Checks the record that ties a publication to the product it was collected from, and answers a
 * frozen copy or null. The platform picks a rule from a table, which decides the form of the
 * product id, the permitted markets and the one address that fits both. After that come the group
 * and its parts, and last the optional round id. Addresses are compared as plain text and not
 * parsed, so another letter case, an extra query or a trailing slash is refused.
 */
import {
  AMAZON_US_HOST,
  OFFER_1688_HOST,
  SHEIN_STOREFRONT_HOSTS,
  TEMU_HOST,
  TIKTOK_SHOP_HOST,
} from "../../../contracts/marketplace-hosts";
import { hasOwnKeys, HASH, isListOf, isRecord, LOWER_CASE_UUID, matches, UUID } from "../../../contracts/checks/contract-values";

export type SourcePlatform = "SHEIN" | "TEMU" | "1688" | "AMAZON" | "TIKTOK_SHOP" | "MANUAL";

/** The collected product behind a publication, and the part of its group that the publication carries. */
export interface SourcePublication {
  readonly protocol: 1;
  readonly sourcePlatform: SourcePlatform;
  readonly sourceProductId: string;
  readonly sourceMarket: string;
  readonly sourceUrl: string;
  readonly groupId: string;
  readonly partId: string;
  readonly partIds: readonly string[];
  readonly roundId?: string;
}

/**
 * The address check may assume that id and market already match their patterns, so they can be put
 * into the expected address as they are.
 */
interface PlatformRule {
  productId: RegExp;
  market: RegExp;
  isSourceUrl(url: string, productId: string, market: string): boolean;
}

const NUMERIC_ID = /^[1-9][0-9]{0,31}$/;
const ANY_MARKET = /^[A-Z]{2}$/;

const PLATFORM_RULES: Readonly<Record<SourcePlatform, PlatformRule>> = {
  SHEIN: {
    productId: NUMERIC_ID,
    market: ANY_MARKET,
    // The own-key test keeps a market without a storefront from producing an address with
    // "undefined" as its host.
    isSourceUrl: (url, id, market) =>
      Object.hasOwn(SHEIN_STOREFRONT_HOSTS, market) && url === `https://${SHEIN_STOREFRONT_HOSTS[market]}/p-p-${id}.html`,
  },
  TEMU: {
    productId: NUMERIC_ID,
    market: ANY_MARKET,
    // Markets are upper case in the record but lower case in the path: US gives /us/goods.html.
    isSourceUrl: (url, id, market) => url === `https://${TEMU_HOST}/${market.toLowerCase()}/goods.html?goods_id=${id}`,
  },
  "1688": {
    productId: NUMERIC_ID,
    market: /^CN$/,
    isSourceUrl: (url, id) => url === `https://${OFFER_1688_HOST}/offer/${id}.html`,
  },
  AMAZON: {
    productId: /^[A-Z0-9]{10}$/,
    market: /^US$/,
    isSourceUrl: (url, id) => url === `https://${AMAZON_US_HOST}/dp/${id}`,
  },
  TIKTOK_SHOP: {
    productId: NUMERIC_ID,
    market: /^US$/,
    isSourceUrl: isTikTokShopUrl,
  },
  // A manual product is the seller's own and has no source page.
  MANUAL: { productId: LOWER_CASE_UUID, market: /^$/, isSourceUrl: (url) => url === "" },
};

/** The slug before the product id is free; everything around it is fixed. */
function isTikTokShopUrl(url: string, productId: string): boolean {
  const start = `https://${TIKTOK_SHOP_HOST}/us/pdp/`;
  const end = `/${productId}`;
  if (!url.startsWith(start) || !url.endsWith(end)) return false;
  // The slug is what remains between the fixed start and end. For cotton-shirt/1729 it is
  // "cotton-shirt"; for 1729 alone the slash belongs to both ends, the slice is empty and the
  // pattern refuses it. Slashes and dots are not allowed, so a/../b fails too.
  return /^[a-z0-9][a-z0-9-]*$/.test(url.slice(start.length, -end.length));
}

export function normalizeSourcePublication(value: unknown): SourcePublication | null {
  const required = ["protocol", "sourcePlatform", "sourceProductId", "sourceMarket", "sourceUrl", "groupId", "partId", "partIds"];
  if (!isRecord(value) || !hasOwnKeys(value, required, ["roundId"])) return null;
  const { protocol, sourcePlatform, sourceProductId, sourceMarket, sourceUrl, groupId, partId, partIds } = value;
  // Object.hasOwn keeps inherited names such as "constructor" from being taken for a platform,
  // which makes the cast below hold.
  if (protocol !== 1 || typeof sourcePlatform !== "string" || !Object.hasOwn(PLATFORM_RULES, sourcePlatform)) return null;
  const platform = sourcePlatform as SourcePlatform;
  const rule = PLATFORM_RULES[platform];
  if (!matches(sourceProductId, rule.productId) || !matches(sourceMarket, rule.market)) return null;
  if (typeof sourceUrl !== "string" || !rule.isSourceUrl(sourceUrl, sourceProductId, sourceMarket)) return null;
  if (!matches(groupId, UUID) || !matches(partId, HASH)) return null;
  if (!isListOf(partIds, 1, 100) || !partIds.every((part) => matches(part, HASH))) return null;
  // The parts must be distinct and include the one that this publication carries.
  if (new Set(partIds).size !== partIds.length || !partIds.includes(partId)) return null;

  const publication = {
    protocol,
    sourcePlatform: platform,
    sourceProductId,
    sourceMarket,
    sourceUrl,
    groupId,
    partId,
    partIds: Object.freeze([...partIds].sort()),
  } as const;
  // Without a round id the key is left out entirely and not set to undefined.
  if (!Object.hasOwn(value, "roundId")) return Object.freeze(publication);
  // A manual product may not have a round id, not even a valid one.
  if (platform === "MANUAL" || !matches(value.roundId, UUID)) return null;
  return Object.freeze({ ...publication, roundId: value.roundId });
}
