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
import { get, request, type Shape } from "../../core-api/client";

export const listFullManagedStores = () => get<{ items: FullManagedStoreOption[] }>("/api/full-managed/procurement/stores", { items: [] });

export const queryProcurement = (credential_id: string, kind: ProcurementKind, payload: object) =>
  request<ProcurementResult>("/api/full-managed/procurement/query", "POST", { credential_id, kind, payload });

/** What the Core answers for the delivery orders of one store. */
export function fullManagedDeliveries(credential_id: string) {
  const post = <T>(operation: string, body: object, shape?: Shape<T>) =>
    request<T>(`/api/full-managed/fulfillment/${operation}`, "POST", { credential_id, ...body }, { shape });
  return {
    options: (order_no: string, address_id: number | undefined) =>
      post<FullManagedDeliveryOptions>("options", { order_no, ...(address_id !== undefined && { address_id }) }, { order: {}, basic: {} }),
    preview: (input: FullManagedDeliveryInput) =>
      post<FullManagedDeliveryPreview | FullManagedDeliveryReceipt>("preview", { input }),
    confirm: (preview_id: string) => post<FullManagedDeliveryReceipt>("confirm", { preview_id, confirmed: true }),
    attempt: (attempt_id: string) => post<FullManagedDeliveryReceipt>("attempt", { attempt_id }),
    label: (delivery_no: string) => post<{ url: string }>("label", { delivery_no }),
    history: (order_no: string, before_attempt_id?: string) =>
      post<FullManagedDeliveryHistory>("history", { order_no, ...(before_attempt_id && { before_attempt_id }) }, { items: [] }),
  };
}
