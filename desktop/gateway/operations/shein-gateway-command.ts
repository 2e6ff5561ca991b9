import { admitsRepublication, type ConfirmedRepublication, normalizeConfirmedRepublication } from "./confirmed-republication-command";
import { hasExactOwnKeys, hasOwnKeys, isOneOf, isRecord, type JsonRecord, matches, STORE_ID, UUID } from "../../../contracts/checks/contract-values";
import {
  fullManagedFulfillmentOperations,
  fullManagedFulfillmentWorkflowOperations,
  isPublicFullManagedFulfillmentOperation,
  normalizeFullManagedFulfillmentPayload,
  normalizeFullManagedFulfillmentWorkflowPayload,
  projectFullManagedFulfillmentResult,
  projectFullManagedFulfillmentWorkflowResult,
} from "../full-managed/full-managed-fulfillment-command";
import {
  fullManagedProcurementNames,
  normalizeFullManagedProcurementPayload,
  projectFullManagedProcurementResult,
} from "../full-managed/full-managed-procurement-command";
import { FULFILLMENT_OPERATIONS, FULFILLMENT_WRITES, normalizeFulfillmentPayload } from "./order-fulfillment-command";
import { normalizeQueryOrderDetailPayload, normalizeQueryOrdersPayload } from "./order-query-payloads";
import {
  normalizeAttributeTemplatePayload,
  normalizePublishFillStandardPayload,
  normalizePublishPayload,
  normalizeSearchProductsPayload,
  normalizeSupplierCodePayload,
  normalizeTransformPicPayload,
} from "./publication-payloads";
import { normalizeSourcePublication, type SourcePublication } from "./source-publication-command";
import { normalizeStructuredOperationPayload, STRUCTURED_SHEIN_OPERATIONS } from "./structured-payloads";

export const P0_SHEIN_OPERATIONS = [
  "query_store_info",
  "query_site_list",
  "check_publish_permission",
  "query_category_tree",
  "query_brand_list",
  "warehouse_list",
  "query_shelf_quota",
] as const;
export const SUPPLIER_CODE_OPERATION = "allocate_supplier_code";
export const SEARCH_PRODUCTS_OPERATION = "search_products";
export const QUERY_ORDERS_OPERATION = "query_orders";
export const QUERY_ORDER_DETAIL_OPERATION = "query_order_detail";
export const TRANSFORM_PIC_OPERATION = "transform_pic";

/** The operations that carry a request id, by which the member service knows a repeated write. */
export const WRITE_SHEIN_OPERATIONS: readonly string[] = [
  ...FULFILLMENT_WRITES,
  "publish_or_edit",
  "partial_edit_product",
  "update_product_price",
  "update_product_cost",
  "modify_skc_shelf",
];

/** One SHEIN open-API operation for a bound store. */
export interface SheinCommand {
  readonly storeId: string;
  readonly operation: string;
  readonly payload: Readonly<JsonRecord>;
  readonly requestId?: string;
  readonly sourcePublication?: SourcePublication;
  readonly confirmedRepublication?: ConfirmedRepublication;
}

type PayloadContract = (payload: unknown) => Readonly<JsonRecord> | null;
type ResultContract = (result: unknown, payload: Readonly<JsonRecord>) => unknown;

const emptyPayload: PayloadContract = (payload) => (isRecord(payload) && hasExactOwnKeys(payload, []) ? Object.freeze({}) : null);

/** Creating a delivery order is missing on purpose: the member service does it on confirmation of a preview. */
const FULL_MANAGED_DELIVERY_READS = Object.keys(fullManagedFulfillmentOperations).filter(isPublicFullManagedFulfillmentOperation);

/** Of every full-managed operation the payload contract and the projection of its result; both refuse by raising. */
const FULL_MANAGED_CONTRACTS: readonly (readonly [operation: string, PayloadContract, ResultContract])[] = [
  ...FULL_MANAGED_DELIVERY_READS.map(
    (operation) =>
      [
        operation,
        (payload: unknown) => normalizeFullManagedFulfillmentPayload(operation, payload),
        (result: unknown, payload: unknown) => projectFullManagedFulfillmentResult(operation, result, payload),
      ] as const,
  ),
  ...fullManagedFulfillmentWorkflowOperations.map(
    (operation) =>
      [
        operation,
        (payload: unknown) => normalizeFullManagedFulfillmentWorkflowPayload(operation, payload),
        (result: unknown) => projectFullManagedFulfillmentWorkflowResult(operation, result),
      ] as const,
  ),
  ...fullManagedProcurementNames.map(
    (operation) =>
      [
        operation,
        (payload: unknown) => normalizeFullManagedProcurementPayload(operation, payload),
        (result: unknown, payload: unknown) => projectFullManagedProcurementResult(operation, result, payload),
      ] as const,
  ),
];

const PAYLOAD_CONTRACTS: ReadonlyMap<string, PayloadContract> = new Map<string, PayloadContract>([
  ...P0_SHEIN_OPERATIONS.map((operation) => [operation, emptyPayload] as const),
  [SUPPLIER_CODE_OPERATION, normalizeSupplierCodePayload],
  [SEARCH_PRODUCTS_OPERATION, normalizeSearchProductsPayload],
  [QUERY_ORDERS_OPERATION, normalizeQueryOrdersPayload],
  [QUERY_ORDER_DETAIL_OPERATION, normalizeQueryOrderDetailPayload],
  ["query_attribute_template", normalizeAttributeTemplatePayload],
  ["query_publish_fill_in_standard", normalizePublishFillStandardPayload],
  [TRANSFORM_PIC_OPERATION, normalizeTransformPicPayload],
  ["publish_or_edit", normalizePublishPayload],
  ...STRUCTURED_SHEIN_OPERATIONS.map(
    (operation) => [operation, (payload: unknown) => normalizeStructuredOperationPayload(operation, payload)] as const,
  ),
  ...FULFILLMENT_OPERATIONS.map(
    (operation) => [operation, (payload: unknown) => normalizeFulfillmentPayload(operation, payload)] as const,
  ),
  ...FULL_MANAGED_CONTRACTS.map(([operation, payloadContract]) => [operation, payloadContract] as const),
]);

const SUPPLIER_CODE_STATUSES = ["allocated", "existing", "imported", "reassigned", "legacy_conflict"] as const;

const supplierCodeResult: ResultContract = (result) => {
  if (!isRecord(result) || !hasExactOwnKeys(result, ["supplier_code", "status", "requires_manual_resolution"])) return null;
  const { supplier_code, status, requires_manual_resolution } = result;
  if (!matches(supplier_code, /^[A-Za-z0-9._-]{1,64}$/) || !isOneOf(status, SUPPLIER_CODE_STATUSES)) return null;
  if (requires_manual_resolution !== (status === "legacy_conflict")) return null;
  return { supplier_code, status, requires_manual_resolution };
};

/** Results of operations without an entry pass unchanged. */
const RESULT_CONTRACTS: ReadonlyMap<string, ResultContract> = new Map<string, ResultContract>([
  [SUPPLIER_CODE_OPERATION, supplierCodeResult],
  ...FULL_MANAGED_CONTRACTS.map(([operation, , resultContract]) => [operation, resultContract] as const),
]);

export const hasResultContract = (operation: string): boolean => RESULT_CONTRACTS.has(operation);

/** All operations that may be relayed at all. */
export const SHEIN_OPERATIONS: readonly string[] = [...PAYLOAD_CONTRACTS.keys()];

/** Turns the refusals that are raised into nothing, like all others. */
function orNothing<T>(contract: () => T | null): T | null {
  try {
    return contract();
  } catch {
    return null;
  }
}

export function normalizeSheinCommand(value: unknown): SheinCommand | null {
  if (!isRecord(value) || typeof value.operation !== "string") return null;
  const { storeId, operation, requestId } = value;
  const contract = PAYLOAD_CONTRACTS.get(operation);
  const isWrite = WRITE_SHEIN_OPERATIONS.includes(operation);
  const required = ["storeId", "operation", "payload", ...(isWrite ? ["requestId"] : [])];
  const extras = operation === "publish_or_edit" ? ["sourcePublication", "confirmedRepublication"] : [];
  if (!contract || !hasOwnKeys(value, required, extras) || !matches(storeId, STORE_ID)) return null;
  const payload = orNothing(() => contract(value.payload));
  if (!payload) return null;
  if (!isWrite) return Object.freeze({ storeId, operation, payload });
  if (!matches(requestId, UUID)) return null;
  const publication = publicationExtras(value, payload);
  return publication && Object.freeze({ storeId, operation, payload, requestId, ...publication });
}

/** The records that travel beside a publication, or nothing when one of them breaks its rules. */
function publicationExtras(
  value: JsonRecord,
  payload: Readonly<JsonRecord>,
): Pick<SheinCommand, "sourcePublication" | "confirmedRepublication"> | null {
  const hasConfirmation = Object.hasOwn(value, "confirmedRepublication");
  if (!Object.hasOwn(value, "sourcePublication")) return hasConfirmation ? null : {};
  const sourcePublication = normalizeSourcePublication(value.sourcePublication);
  if (!sourcePublication) return null;
  if (!hasConfirmation) return { sourcePublication };

  const confirmedRepublication = normalizeConfirmedRepublication(value.confirmedRepublication);
  if (!confirmedRepublication || !admitsRepublication(sourcePublication)) return null;
  // A republication makes a new product, so it names no existing one and carries the confirmed code.
  if (payload.spu_name || payload.supplier_code !== confirmedRepublication.supplierCode) return null;
  return { sourcePublication, confirmedRepublication };
}

/** The result to hand on, or nothing. The member-service client and the broker both apply it. */
export function normalizeSheinCommandResult(command: SheinCommand, result: unknown): unknown {
  const contract = RESULT_CONTRACTS.get(command.operation);
  return contract ? orNothing(() => contract(result, command.payload)) : result;
}
