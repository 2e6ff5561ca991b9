/*
 * Ties each delivery operation to its endpoint, its payload check and its reply projection, and
 * offers them to callers by operation name. Plain operations match an open-API endpoint; workflow
 * operations have contracts but no endpoint here. A call looks up the contract for its operation,
 * which refuses unknown names, and then runs the accepting or projecting half. Requests are built
 * from the accepted payload, and query texts are parsed into one before the same check.
 */
import { isOneOf, type JsonRecord } from "../../../contracts/checks/contract-values";
import { operationsOf, type OperationsOf } from "../shein-operations";
import { projectHistory, projectPreview, projectReceipt } from "./full-managed-delivery-attempts";
import {
  acceptAttemptPayload,
  acceptConfirmationPayload,
  acceptCreationPayload,
  acceptHistoryPayload,
  acceptLabelPayload,
  acceptPreviewPayload,
  acceptReceivingWarehousePayload,
  acceptShippingBasicPayload,
  FULFILLMENT_REFUSAL,
} from "./full-managed-delivery-payloads";
import { projectCreation, projectDeliveryLabel, projectReceivingWarehouse, projectShippingBasics } from "./full-managed-delivery-results";
import { openApiRequest, operationOfPath, queryRecord, type OpenApiEndpoint, type OpenApiRequest } from "./full-managed-request";
import { demand, succeeds } from "./full-managed-rules";

export { beijingTimestamp } from "../../../contracts/checks/contract-values";
export { normalizeFullManagedDeliveryInput } from "./full-managed-delivery-payloads";
export {
  fulfillmentDigest,
  fullManagedQuantityState,
  prepareFullManagedDelivery,
  verifyFullManagedContinuation,
} from "./full-managed-delivery-preparation";

/**
 * The raw creation is added by name, so the endpoint and contract tables must both have an entry
 * for it, although isPublicFullManagedFulfillmentOperation turns it away.
 */
type PlainOperation = OperationsOf<"delivery"> | "create_full_managed_delivery";

/**
 * The method decides where the payload travels: GET puts it in the query string, POST in the body.
 * The Record type makes a missing operation a type error.
 */
export const fullManagedFulfillmentOperations: Readonly<Record<PlainOperation, OpenApiEndpoint>> = Object.freeze({
  query_full_managed_shipping_basic: { method: "GET", path: "/open-api/shipping/basic" },
  query_full_managed_receiving_warehouse: { method: "GET", path: "/open-api/shipping/warehouse" },
  create_full_managed_delivery: { method: "POST", path: "/open-api/shipping/orderToShipping" },
  print_full_managed_delivery_label: { method: "POST", path: "/open-api/shipping/delivery/print-package" },
});

export const fullManagedFulfillmentWorkflowOperations = operationsOf("delivery_workflow");

type WorkflowOperation = OperationsOf<"delivery_workflow">;

interface Contract {
  /**
   * Returns the checked payload, or throws the refusal.
   */
  accept(payload: unknown): JsonRecord;
  /**
   * Returns a new object with the known fields, or throws the refusal.
   */
  project(reply: unknown): object;
}

const PLAIN_CONTRACTS: Record<PlainOperation, Contract> = {
  query_full_managed_shipping_basic: { accept: acceptShippingBasicPayload, project: projectShippingBasics },
  query_full_managed_receiving_warehouse: { accept: acceptReceivingWarehousePayload, project: projectReceivingWarehouse },
  create_full_managed_delivery: { accept: acceptCreationPayload, project: projectCreation },
  print_full_managed_delivery_label: { accept: acceptLabelPayload, project: projectDeliveryLabel },
};

/**
 * Confirming and querying an attempt share projectReceipt, so a change to the receipt rules
 * affects both.
 */
const WORKFLOW_CONTRACTS: Record<WorkflowOperation, Contract> = {
  preview_full_managed_delivery: { accept: acceptPreviewPayload, project: projectPreview },
  confirm_full_managed_delivery: { accept: acceptConfirmationPayload, project: projectReceipt },
  query_full_managed_delivery_attempt: { accept: acceptAttemptPayload, project: projectReceipt },
  list_full_managed_delivery_attempts: { accept: acceptHistoryPayload, project: projectHistory },
};

export function isFullManagedFulfillmentOperation(operation: unknown): operation is PlainOperation {
  // Object.hasOwn ignores inherited names; with the "in" operator, "toString" would count as an
  // operation.
  return typeof operation === "string" && Object.hasOwn(fullManagedFulfillmentOperations, operation);
}

function isFullManagedFulfillmentWorkflowOperation(operation: unknown): operation is WorkflowOperation {
  return isOneOf(operation, fullManagedFulfillmentWorkflowOperations);
}

/** A delivery order comes into being by confirming a preview, so its raw creation is not for the Core. */
export function isPublicFullManagedFulfillmentOperation(operation: unknown): operation is WorkflowOperation | Exclude<PlainOperation, "create_full_managed_delivery"> {
  return (
    isFullManagedFulfillmentWorkflowOperation(operation) ||
    (isFullManagedFulfillmentOperation(operation) && operation !== "create_full_managed_delivery")
  );
}

function plainContract(operation: unknown): Contract {
  // The check also narrows the type from unknown, which the table lookup after it needs.
  demand(isFullManagedFulfillmentOperation(operation), FULFILLMENT_REFUSAL);
  return PLAIN_CONTRACTS[operation];
}

function workflowContract(operation: unknown): Contract {
  demand(isFullManagedFulfillmentWorkflowOperation(operation), FULFILLMENT_REFUSAL);
  return WORKFLOW_CONTRACTS[operation];
}

export function normalizeFullManagedFulfillmentPayload(operation: unknown, payload: unknown): JsonRecord {
  return plainContract(operation).accept(payload);
}

export function projectFullManagedFulfillmentResult(operation: unknown, reply: unknown, payload: unknown): object {
  const contract = plainContract(operation);
  // The accepted payload is dropped. It must be valid for the reply to be read at all, but the
  // projection does not compare the reply with it.
  contract.accept(payload);
  return contract.project(reply);
}

export function normalizeFullManagedFulfillmentWorkflowPayload(operation: unknown, payload: unknown): JsonRecord {
  return workflowContract(operation).accept(payload);
}

/**
 * Takes no payload, unlike the plain version: a workflow reply is judged by its own fields alone.
 */
export function projectFullManagedFulfillmentWorkflowResult(operation: unknown, reply: unknown): object {
  return workflowContract(operation).project(reply);
}

export function isFullManagedFulfillmentPayload(operation: unknown, payload: unknown): boolean {
  // The refusal is thrown inside the callback and comes back as false.
  return succeeds(() => normalizeFullManagedFulfillmentPayload(operation, payload));
}

export function isFullManagedFulfillmentResult(operation: unknown, reply: unknown, payload: unknown): boolean {
  return succeeds(() => projectFullManagedFulfillmentResult(operation, reply, payload));
}

export function buildFullManagedFulfillmentRequest(operation: PlainOperation, payload: unknown): OpenApiRequest {
  // The operation is checked again at run time despite its type, and what is sent is the accepted
  // copy, not the caller's object.
  const accepted = normalizeFullManagedFulfillmentPayload(operation, payload);
  return openApiRequest(fullManagedFulfillmentOperations[operation], accepted);
}

/**
 * A query holds nothing but text, so these keys are turned into numbers before the payload check
 * sees them. A new numeric field sent by GET has to be added here. Order numbers stay out: "12"
 * must remain text.
 */
const NUMERIC_QUERY_KEYS = ["orderType", "addressId", "includeSharedAddr", "sendType", "shippingRoute"];

export function parseFullManagedFulfillmentQuery(operation: unknown, query: string): JsonRecord {
  return normalizeFullManagedFulfillmentPayload(operation, queryRecord(query, NUMERIC_QUERY_KEYS, FULFILLMENT_REFUSAL));
}

/**
 * The reverse lookup works because the four paths differ; two operations on one path could not be
 * told apart. Undefined means that the path belongs to none of them.
 */
export function fullManagedFulfillmentPathOperation(path: unknown): PlainOperation | undefined {
  return operationOfPath(fullManagedFulfillmentOperations, path);
}
