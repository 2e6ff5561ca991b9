/*
 * Wraps the Core's full-managed endpoints: listing the stores, running a procurement query, and
 * the delivery operations of one store. The delivery functions come from a factory that closes
 * over the credential id, so every call made through it carries the same store. Each function also
 * hands the client a shape that goes with the expected answer.
 */
import type {
  FullManagedDeliveryHistory,
  FullManagedDeliveryInput,
  FullManagedDeliveryOptions,
  FullManagedDeliveryPreview,
  FullManagedDeliveryReceipt,
  FullManagedStoreOption,
  ProcurementKind,
  ProcurementResult,
} from "../../../contracts/core/full-managed";
import { ask, get, request, type Shape } from "../../core-api/client";

export const listFullManagedStores = () => get<{ items: FullManagedStoreOption[] }>("/api/full-managed/procurement/stores", { items: [] });

export const queryProcurement = (credential_id: string, kind: ProcurementKind, payload: object) =>
  ask<ProcurementResult>("/api/full-managed/procurement/query", { credential_id, kind, payload }, {});

/** What the Core answers for the delivery orders of one store. */
export function fullManagedDeliveries(credential_id: string) {
  const path = (operation: string) => `/api/full-managed/fulfillment/${operation}`;
  const query = <T>(operation: string, body: object, shape: Shape<T>) => ask<T>(path(operation), { credential_id, ...body }, shape);
  return {
    // The address is compared with undefined, not tested for truth, so an id of 0 would still be
    // sent. Without an address the key is left out of the body.
    options: (order_no: string, address_id: number | undefined) =>
      query<FullManagedDeliveryOptions>("options", { order_no, ...(address_id !== undefined && { address_id }) }, { order: {}, basic: {} }),
    preview: (input: FullManagedDeliveryInput) =>
      query<FullManagedDeliveryPreview | FullManagedDeliveryReceipt>("preview", { input }, {}),
    confirm: (preview_id: string) =>
      request<FullManagedDeliveryReceipt>(path("confirm"), "POST", { credential_id, preview_id, confirmed: true }, { shape: {} }),
    attempt: (attempt_id: string) => query<FullManagedDeliveryReceipt>("attempt", { attempt_id }, {}),
    label: (delivery_no: string) => query<{ url: string }>("label", { delivery_no }, { url: "" }),
    // An empty cursor is left out just like a missing one, which asks for the start of the
    // history.
    history: (order_no: string, before_attempt_id?: string) =>
      query<FullManagedDeliveryHistory>("history", { order_no, ...(before_attempt_id && { before_attempt_id }) }, { items: [] }),
  };
}
