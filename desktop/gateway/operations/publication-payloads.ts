/*
 * Checks what callers send for publishing, fill-in standards, attribute templates, picture
 * transfer, product search and supplier codes, and builds the payload that goes on. Each
 * normalizer settles the set of keys first and the values after that, then answers a frozen
 * object, or null when a rule fails. The publication is deeply nested, so a walk with limits on
 * size, depth and content copies it after its top-level fields have passed. The others are
 * assembled field by field from checked values, with their lists copied, so a later change by the
 * caller does not reach them.
 */
import { copyWithinLimits, type WalkLimits } from "../../../contracts/checks/bounded-walk";
import {
  hasControlBeyondLayout,
  hasExactOwnKeys,
  hasOwnKeys,
  isBoundedInteger,
  isBoundedSafeString,
  isListOf,
  isOneOf,
  isRecord,
  isSafeText,
  isTrimmed,
  isValidSearchTimestamp,
  type JsonRecord,
  matches,
  UUID,
} from "../../../contracts/checks/contract-values";
import { webAddress } from "../../../contracts/checks/web-address";
import { SHEIN_IMAGE_TYPES } from "./shein-image-upload";

type Payload = Readonly<JsonRecord>;

const MAX_INT32 = 2_147_483_647;
export const MAX_PUBLICATION_BYTES = 262_144;
export const PUBLICATION_LIMITS = { codeLength: 128, textLength: 20_000, listItems: 500 } as const;

const PUBLISH_REQUIRED_KEYS = [
  "category_id", "product_type_id", "source_system", "supplier_code", "suit_flag", "is_spu_pic",
  "multi_language_name_list", "multi_language_desc_list", "skc_list",
];
const PUBLISH_OPTIONAL_KEYS = [
  "product_attribute_list", "size_attribute_list", "brand_code", "site_list", "sale_attribute_sort_list", "spu_name",
  "suggested_retail_price", "fill_configuration_info", "image_info", "sample_info", "ip_character_list",
];

/** Prices and weights travel as text, so a fractional number anywhere is a mistake of the sender. */
const PUBLISH_LIMITS: WalkLimits = {
  values: 10_000,
  depth: 10,
  items: PUBLICATION_LIMITS.listItems,
  keys: 64,
  // A key starts with a lower-case letter and has at most 64 characters. This refuses names such
  // as __proto__ and Upper, also in nested objects like image_info.
  isKey: (key) => /^[a-z][a-z0-9_]{0,63}$/.test(key),
  // The length counts UTF-16 units, so an emoji that needs a surrogate pair uses two of the
  // 20,000.
  isText: (text) => text.length <= PUBLICATION_LIMITS.textLength && isTrimmed(text) && !hasControlBeyondLayout(text),
  isNumber: Number.isSafeInteger,
  bytes: MAX_PUBLICATION_BYTES,
};

/**
 * Takes text and numbers alike by testing the decimal form: 12345 and "12345" pass, "012" and 0
 * fail. A fraction or a number that prints with an exponent fails as well, because of the point or
 * the letter.
 */
function isNumericId(value: unknown): boolean {
  return (typeof value === "string" || typeof value === "number") && /^[1-9][0-9]{0,19}$/.test(String(value));
}

/**
 * An absent list is fine and so is an empty one; the 501st item is too many.
 */
function isOptionalList(value: unknown): boolean {
  return value === undefined || isListOf(value, 0, PUBLICATION_LIMITS.listItems);
}

export function normalizePublishPayload(value: unknown): Payload | null {
  if (!isRecord(value) || !hasOwnKeys(value, PUBLISH_REQUIRED_KEYS, PUBLISH_OPTIONAL_KEYS)) return null;
  const holds =
    isNumericId(value.category_id) &&
    isNumericId(value.product_type_id) &&
    value.source_system === "OpenAPI" &&
    isBoundedSafeString(value.supplier_code, 1, PUBLICATION_LIMITS.codeLength) &&
    isOneOf(value.suit_flag, [0, 1]) &&
    typeof value.is_spu_pic === "boolean" &&
    isListOf(value.multi_language_name_list, 1, 10) &&
    isListOf(value.multi_language_desc_list, 1, 10) &&
    isListOf(value.skc_list, 1, 100) &&
    isOptionalList(value.product_attribute_list) &&
    isOptionalList(value.size_attribute_list);
  // The walk over the nested content starts only after the cheap checks have passed. The walk's
  // copy, not the caller's object, is what gets frozen and returned.
  const payload = holds ? copyWithinLimits(value, PUBLISH_LIMITS) : undefined;
  return payload ? Object.freeze(payload) : null;
}

export function normalizePublishFillStandardPayload(value: unknown): Payload | null {
  // Here the id has to be a number: the text "12345" is refused, although a publication accepts it
  // as its category_id.
  if (!isRecord(value) || !hasExactOwnKeys(value, ["category_id"]) || !isBoundedInteger(value.category_id, 1, MAX_INT32)) return null;
  return Object.freeze({ category_id: value.category_id });
}

export function normalizeAttributeTemplatePayload(value: unknown): Payload | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["product_type_id_list"])) return null;
  const { product_type_id_list: ids } = value;
  if (!isListOf(ids, 1, 10) || !ids.every((id) => isBoundedInteger(id, 1, MAX_INT32))) return null;
  // The freeze is shallow and covers the object, not the list inside it. The spread is what
  // separates that list from the caller's.
  return Object.freeze({ product_type_id_list: [...ids] });
}

export function normalizeTransformPicPayload(value: unknown): Payload | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["image_type", "original_url"])) return null;
  const { image_type, original_url } = value;
  if (!isOneOf(image_type, SHEIN_IMAGE_TYPES) || typeof original_url !== "string") return null;
  // The length is tested before the address is parsed. Relative paths, schemes like ftp and
  // addresses with a user name or password do not pass as a web address.
  if (original_url.length > 2_000 || !isTrimmed(original_url) || !webAddress(original_url)) return null;
  return Object.freeze({ image_type, original_url });
}

/**
 * One to five tags, each with two or three letters and at most one suffix after a hyphen or
 * underscore: "en", "zh-CN" and "pt_BR" pass, while "e" and "zh-Hans-CN" do not.
 */
export function isLanguageList(value: unknown): boolean {
  return isListOf(value, 1, 5) && value.every((tag) => matches(tag, /^[A-Za-z]{2,3}(?:[-_][A-Za-z0-9]{2,8})?$/));
}

function isNameList(value: unknown): boolean {
  return isListOf(value, 1, 10) && value.every((name) => isBoundedSafeString(name, 1, 128));
}

/**
 * The table is both the list of permitted search keys and the check for each of them, so a new
 * filter needs just one entry here. Its order is also the order of keys in the resulting payload.
 */
const SEARCH_RULES: Readonly<Record<string, (value: unknown) => boolean>> = {
  pageNum: (value) => isBoundedInteger(value, 1, MAX_INT32),
  pageSize: (value) => isBoundedInteger(value, 1, 10),
  spuNameList: isNameList,
  skcNameList: isNameList,
  skuCodeList: isNameList,
  skcSupplierCodeList: isNameList,
  supplierSkuList: isNameList,
  // The typeof test is needed because isNumericId on its own would let numbers through.
  categoryIds: (value) => isListOf(value, 1, 10) && value.every((id) => typeof id === "string" && isNumericId(id)),
  languageList: isLanguageList,
  skcShelfStatus: (value) => isOneOf(value, [0, 1]),
  createTimeStart: isValidSearchTimestamp,
  createTimeEnd: isValidSearchTimestamp,
  updateTimeStart: isValidSearchTimestamp,
  updateTimeEnd: isValidSearchTimestamp,
};

export function normalizeSearchProductsPayload(value: unknown): Payload | null {
  if (!isRecord(value) || !hasOwnKeys(value, ["pageNum", "pageSize"], Object.keys(SEARCH_RULES))) return null;
  const payload: JsonRecord = {};
  for (const [key, holds] of Object.entries(SEARCH_RULES)) {
    // An absent filter stays absent in the result. Without this step its rule would run on
    // undefined and refuse the search.
    if (!Object.hasOwn(value, key)) continue;
    const entry = value[key];
    if (!holds(entry)) return null;
    payload[key] = Array.isArray(entry) ? [...entry] : entry;
  }
  return Object.freeze(payload);
}

/**
 * Null here makes the whole supplier code request fail. Both markets share one pattern of 2 to 16
 * characters, while the platform may be a single character.
 */
function sourceIdentity(value: unknown): Payload | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["source_platform", "source_market", "target_market", "source_product_id"])) return null;
  const { source_platform, source_market, target_market, source_product_id } = value;
  const market = /^[A-Z0-9_-]{2,16}$/;
  if (!matches(source_platform, /^[A-Z0-9_-]{1,32}$/) || !matches(source_market, market) || !matches(target_market, market)) return null;
  if (!isSafeText(source_product_id, 1, 255)) return null;
  return Object.freeze({ source_platform, source_market, target_market, source_product_id });
}

export function normalizeSupplierCodePayload(value: unknown): Payload | null {
  const required = ["request_id", "identity", "preferred_supplier_code", "has_successful_publish"];
  if (!isRecord(value) || !hasOwnKeys(value, required, ["supplier_code_prefix"])) return null;
  const { request_id, preferred_supplier_code, has_successful_publish } = value;
  const identity = sourceIdentity(value.identity);
  // The default applies only when the key is absent. A prefix sent as "" is kept, and the pattern
  // below, which wants at least one character, then refuses it.
  const supplier_code_prefix = Object.hasOwn(value, "supplier_code_prefix") ? value.supplier_code_prefix : "S";
  // The preferred code may be empty, as its pattern starts at zero characters, but the key itself
  // must be there.
  if (!identity || !matches(request_id, UUID) || !matches(preferred_supplier_code, /^[A-Za-z0-9._-]{0,64}$/)) return null;
  if (!matches(supplier_code_prefix, /^[A-Za-z0-9]{1,24}$/) || typeof has_successful_publish !== "boolean") return null;
  return Object.freeze({ request_id, identity, preferred_supplier_code, supplier_code_prefix, has_successful_publish });
}
