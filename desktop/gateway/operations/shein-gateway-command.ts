/*
 * Turns an unknown value into a frozen command for one operation, and checks the result that comes
 * back for it. The operation's properties name a contract, and the contract table supplies the
 * payload check and, for some operations, a result check. A command passes its key set and store
 * id first, then its payload, and for writes the request id and the records beside a publication.
 * Whatever fails on the way, by answering null or by throwing inside a contract, ends as null. The
 * result check needs the accepted command, because it reads the operation and payload from it.
 */
import { admitsRepublication, type ConfirmedRepublication, normalizeConfirmedRepublication } from "./confirmed-republication-command";
import { hasExactOwnKeys, hasOwnKeys, isOneOf, isRecord, type JsonRecord, matches, STORE_ID, UUID } from "../../../contracts/checks/contract-values";
import {
  normalizeFullManagedFulfillmentPayload,
  normalizeFullManagedFulfillmentWorkflowPayload,
  projectFullManagedFulfillmentResult,
  projectFullManagedFulfillmentWorkflowResult,
} from "../full-managed/full-managed-fulfillment-command";
import { normalizeFullManagedProcurementPayload, projectFullManagedProcurementResult } from "../full-managed/full-managed-procurement-command";
import { normalizeFulfillmentPayload } from "./order-fulfillment-command";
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
import {
  isSheinOperation,
  type OperationContract,
  operationsOf,
  propertiesOf,
  SHEIN_OPERATIONS,
  type SheinOperation,
  WRITE_SHEIN_OPERATIONS,
} from "../shein-operations";
import { normalizeStructuredOperationPayload } from "./structured-payloads";

export { SHEIN_OPERATIONS, WRITE_SHEIN_OPERATIONS };
export const P0_SHEIN_OPERATIONS = operationsOf("no_payload");
/**
 * Here and in the next four lines the first operation with the contract is taken; any further one
 * in the list would be ignored.
 */
export const [SUPPLIER_CODE_OPERATION] = operationsOf("supplier_code");
export const [SEARCH_PRODUCTS_OPERATION] = operationsOf("product_search");
export const [QUERY_ORDERS_OPERATION] = operationsOf("order_list");
export const [QUERY_ORDER_DETAIL_OPERATION] = operationsOf("order_detail");
export const [TRANSFORM_PIC_OPERATION] = operationsOf("picture");

/** One SHEIN open-API operation for a bound store. */
export interface SheinCommand {
  readonly storeId: string;
  readonly operation: SheinOperation;
  readonly payload: Readonly<JsonRecord>;
  /**
   * Present on writes only. A read that brings one is refused.
   */
  readonly requestId?: string;
  /**
   * This and the confirmation occur only with publish_or_edit, and the confirmation never without
   * the source.
   */
  readonly sourcePublication?: SourcePublication;
  readonly confirmedRepublication?: ConfirmedRepublication;
}

/** Both refuse by answering nothing or by raising. */
interface Contract {
  payload(operation: SheinOperation, payload: unknown): Readonly<JsonRecord> | null;
  /** Without it the result passes unchanged. */
  result?(operation: SheinOperation, result: unknown, payload: Readonly<JsonRecord>): unknown;
}

/** The contract of a single operation, which needs no name. */
const single = (accept: (payload: unknown) => Readonly<JsonRecord> | null): Contract => ({ payload: (_, payload) => accept(payload) });

const SUPPLIER_CODE_STATUSES = ["allocated", "existing", "imported", "reassigned", "legacy_conflict"] as const;

/**
 * Builds a new object from the three checked fields. An extra field refuses the result; it is not
 * cut off.
 */
function supplierCodeResult(result: unknown): JsonRecord | null {
  if (!isRecord(result) || !hasExactOwnKeys(result, ["supplier_code", "status", "requires_manual_resolution"])) return null;
  const { supplier_code, status, requires_manual_resolution } = result;
  if (!matches(supplier_code, /^[A-Za-z0-9._-]{1,64}$/) || !isOneOf(status, SUPPLIER_CODE_STATUSES)) return null;
  // The flag must agree with the status: true with legacy_conflict, false with the other four. The
  // strict comparison with a boolean also refuses values such as 1 or "true".
  if (requires_manual_resolution !== (status === "legacy_conflict")) return null;
  return { supplier_code, status, requires_manual_resolution };
}

/**
 * The Record type demands an entry for every contract name, so adding a name to OperationContract
 * fails to compile until its checks are added here.
 */
const CONTRACTS: Readonly<Record<OperationContract, Contract>> = {
  no_payload: single((payload) => (isRecord(payload) && hasExactOwnKeys(payload, []) ? Object.freeze({}) : null)),
  supplier_code: { ...single(normalizeSupplierCodePayload), result: (_, result) => supplierCodeResult(result) },
  product_search: single(normalizeSearchProductsPayload),
  order_list: single(normalizeQueryOrdersPayload),
  order_detail: single(normalizeQueryOrderDetailPayload),
  attribute_template: single(normalizeAttributeTemplatePayload),
  fill_in_standard: single(normalizePublishFillStandardPayload),
  picture: single(normalizeTransformPicPayload),
  publication: single(normalizePublishPayload),
  structured: { payload: normalizeStructuredOperationPayload },
  shipping: { payload: normalizeFulfillmentPayload },
  delivery: { payload: normalizeFullManagedFulfillmentPayload, result: projectFullManagedFulfillmentResult },
  delivery_workflow: { payload: normalizeFullManagedFulfillmentWorkflowPayload, result: projectFullManagedFulfillmentWorkflowResult },
  procurement: { payload: normalizeFullManagedProcurementPayload, result: projectFullManagedProcurementResult },
};

const contractOf = (operation: SheinOperation) => CONTRACTS[propertiesOf(operation).contract];

/**
 * Tells whether null from the result check can mean a refusal. Without a result contract, a null
 * is simply what came in.
 */
export const hasResultContract = (operation: SheinOperation): boolean => contractOf(operation).result !== undefined;

/** Turns the refusals that are raised into nothing, like all others. */
function orNothing<T>(contract: () => T | null): T | null {
  try {
    return contract();
  } catch {
    return null;
  }
}

export function normalizeSheinCommand(value: unknown): SheinCommand | null {
  // The operation has to be known before anything else, since both the permitted keys and the
  // contract are looked up by it.
  if (!isRecord(value) || !isSheinOperation(value.operation)) return null;
  const { storeId, operation, requestId } = value;
  const isWrite = propertiesOf(operation).kind === "write";
  // The requestId is added for writes only, and keys outside both lists are refused. That is how a
  // read with a requestId fails.
  const required = ["storeId", "operation", "payload", ...(isWrite ? ["requestId"] : [])];
  const extras = operation === "publish_or_edit" ? ["sourcePublication", "confirmedRepublication"] : [];
  if (!hasOwnKeys(value, required, extras) || !matches(storeId, STORE_ID)) return null;
  // Contracts may throw to refuse, so the call is wrapped; an exception becomes null here and does
  // not reach the caller.
  const payload = orNothing(() => contractOf(operation).payload(operation, value.payload));
  if (!payload) return null;
  if (!isWrite) return Object.freeze({ storeId, operation, payload });
  if (!matches(requestId, UUID)) return null;
  // For other writes the key check has already refused these records, so this answers an empty
  // object. That is truthy and adds nothing to the command, whereas null stops it.
  const publication = publicationExtras(value, payload);
  return publication && Object.freeze({ storeId, operation, payload, requestId, ...publication });
}

/** The records that travel beside a publication, or nothing when one of them breaks its rules. */
function publicationExtras(
  value: JsonRecord,
  payload: Readonly<JsonRecord>,
): Pick<SheinCommand, "sourcePublication" | "confirmedRepublication"> | null {
  const hasConfirmation = Object.hasOwn(value, "confirmedRepublication");
  // A publication without a source is allowed, but a confirmation on its own is not.
  if (!Object.hasOwn(value, "sourcePublication")) return hasConfirmation ? null : {};
  const sourcePublication = normalizeSourcePublication(value.sourcePublication);
  if (!sourcePublication) return null;
  if (!hasConfirmation) return { sourcePublication };

  const confirmedRepublication = normalizeConfirmedRepublication(value.confirmedRepublication);
  // A valid confirmation is not enough: the source must admit a republication too, and one with a
  // roundId does not.
  if (!confirmedRepublication || !admitsRepublication(sourcePublication)) return null;
  // A republication makes a new product, so it names no existing one and carries the confirmed code.
  if (payload.spu_name || payload.supplier_code !== confirmedRepublication.supplierCode) return null;
  return { sourcePublication, confirmedRepublication };
}

/** The result to hand on, or nothing. The member-service client and the broker both apply it. */
export function normalizeSheinCommandResult(command: SheinCommand, result: unknown): unknown {
  const { operation, payload } = command;
  // The payload goes along so that a result can be judged against what was asked. A result check
  // that throws gives null, just as one that refuses does.
  return hasResultContract(operation) ? orNothing(() => contractOf(operation).result?.(operation, result, payload)) : result;
}
