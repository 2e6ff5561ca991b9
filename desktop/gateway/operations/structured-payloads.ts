/*
 * Admits or refuses the payload of a structured SHEIN operation. The unknown value is first copied
 * under fixed size limits, then the copy is judged by the rule of its operation, and the caller
 * gets the frozen copy or null. The rule table is typed over the whole operation union, so a newly
 * added structured operation does not compile until it has a rule here.
 */
import { copyWithinLimits, type WalkLimits } from "../../../contracts/checks/bounded-walk";
import {
  hasOwnKeys,
  isBoundedJsonString,
  isBoundedSafeString,
  isListOf,
  type JsonRecord,
} from "../../../contracts/checks/contract-values";
import { operationsOf, type OperationsOf } from "../shein-operations";
import { isLanguageList, MAX_PUBLICATION_BYTES } from "./publication-payloads";

export type StructuredOperation = OperationsOf<"structured">;
export const STRUCTURED_SHEIN_OPERATIONS = operationsOf("structured");

const JSON_LIMITS: WalkLimits = {
  values: 10_000,
  depth: 10,
  items: 500,
  keys: 200,
  isKey: (key) => isBoundedSafeString(key, 1, 128),
  isText: (text) => isBoundedJsonString(text, 20_000),
  bytes: MAX_PUBLICATION_BYTES,
};

const isSpuName = (value: unknown) => isBoundedSafeString(value, 1, 200);

/** What the host checks of each payload; the SHEIN lists inside are passed on as they are. */
const PAYLOAD_RULES: Readonly<Record<StructuredOperation, (payload: JsonRecord) => boolean>> = {
  query_product_detail: (payload) =>
    hasOwnKeys(payload, ["spuName", "languageList"]) && isSpuName(payload.spuName) && isLanguageList(payload.languageList),
  query_spu_info: (payload) =>
    hasOwnKeys(payload, ["spu_name"], ["version"]) &&
    isSpuName(payload.spu_name) &&
    (payload.version === undefined || isBoundedSafeString(payload.version, 1, 128)),
  query_document_state: (payload) => hasOwnKeys(payload, ["spuList"]) && isListOf(payload.spuList, 1, 20),
  suggest_category: (payload) =>
    hasOwnKeys(payload, ["url", "productInfo", "product_info"], ["category_id_list"]) &&
    (payload.category_id_list === undefined || isListOf(payload.category_id_list, 0, 500)),
  query_associated_attribute_rules: (payload) => hasOwnKeys(payload, ["get_linked_rule_req_list"]),
  // A bare spu_name would carry no edit, so a second key is required: { spu_name } has one key and
  // fails, { spu_name, skc_list } has two and passes.
  partial_edit_product: (payload) =>
    hasOwnKeys(payload, ["spu_name"], ["image_info", "skc_list"]) && isSpuName(payload.spu_name) && Object.keys(payload).length > 1,
  update_product_price: (payload) => hasOwnKeys(payload, ["productPriceList"]),
  query_cost_change_reasons: (payload) => hasOwnKeys(payload, ["list"]),
  update_product_cost: (payload) => hasOwnKeys(payload, ["spu_name", "skc_info_list"]) && isSpuName(payload.spu_name),
  // No shape is asked for here or in the next entry; the walk limits are the whole check.
  get_custom_attribute_permission_config: () => true,
  modify_skc_shelf: () => true,
};

export function normalizeStructuredOperationPayload(operation: StructuredOperation, value: unknown): Readonly<JsonRecord> | null {
  // The rule has to judge the copy, because the caller could still change its own object after the
  // check. Object.freeze itself reaches only the top level.
  const payload = copyWithinLimits(value, JSON_LIMITS);
  return payload && PAYLOAD_RULES[operation](payload) ? Object.freeze(payload) : null;
}
