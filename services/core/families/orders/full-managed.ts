/*
 * Serves the purchase order, stock and delivery routes for full-managed stores by passing each
 * request to the member service as a named operation. Every operation goes through one helper,
 * which checks the store first and can look for a reason when the service refuses. A delivery runs
 * from options to preview to confirm, where confirm needs the preview's id, and the attempt and
 * history routes tell afterwards what became of it. Nothing is stored here.
 */
import type { FullManagedDeliveryHistory, FullManagedDeliveryInput, FullManagedDeliveryReceipt, FullManagedPurchaseOrder, FullManagedShippingBasics } from "../../../../contracts/core/full-managed";
import type { StoreCredential } from "../../../../contracts/core/stores";
import { prepareFullManagedDelivery, shippableOrder } from "../../../../desktop/gateway/full-managed/full-managed-delivery-preparation";
import type { SheinOperation } from "../../../../desktop/gateway/shein-operations";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { GatewayError, writeFailure } from "../../gateway";
import { recordsOf } from "../../records";
import type { CoreRequest } from "../../router";
import { findStore, storeCommand } from "../../stores/credentials";

const PROCUREMENT = "/api/full-managed/procurement";
const DELIVERIES = "/api/full-managed/fulfillment";

/**
 * Doubles as the list of allowed kinds: a kind without an entry is refused with 422 before
 * anything is sent.
 */
const QUERIES: Record<string, SheinOperation> = {
  purchase_orders: "query_full_managed_purchase_orders",
  deliveries: "query_full_managed_deliveries",
  stock: "query_full_managed_stock",
};

interface Inventory {
  goodsInventory: { skuList: { skuCode: string }[] }[];
}

/** The platform's rules for deliveries throw finished sentences. */
function byRules(check: () => unknown): void {
  // Turns a thrown rule sentence into a 409 with the same text, so the seller reads the rule's own
  // words. A check that passes has no effect, and its result is dropped.
  try {
    check();
  } catch (error) {
    refuse(409, (error as Error).message);
  }
}

/** Purchase and delivery orders of full-managed stores. The member service keeps the deliveries and their attempts. */
export function fullManagedFamily(core: Core): Family {
  const { stores } = recordsOf(core.store);

  // Runs for every operation, before the command is sent, so a store of another business mode is
  // refused with 422 whichever route was called.
  const storeOf = (request: CoreRequest): StoreCredential => {
    const store = findStore(core, request.json<{ credential_id: string }>().credential_id ?? "");
    return store.supplier_business_mode === "FULL_MANAGED" ? store : refuse(422, "只有全托管店铺可以使用采购与备货");
  };

  /** `onRefusal` finds the reason, which the member service keeps to itself. */
  async function ask<T>(request: CoreRequest, operation: SheinOperation, payload: object, onRefusal?: () => void | Promise<void>): Promise<T> {
    try {
      return await storeCommand<T>(core, storeOf(request), operation, payload);
    } catch (error) {
      // Only INVALID_REQUEST starts the search for a reason. If onRefusal throws, its error
      // replaces this one; if it returns, the original error goes on. It has to be awaited,
      // because the preview's search asks the service again.
      if (error instanceof GatewayError && error.code === "INVALID_REQUEST") await onRefusal?.();
      throw error;
    }
  }

  async function query(request: CoreRequest) {
    const { credential_id, kind = "", payload = {} } = request.json<{ credential_id: string; kind: string; payload: Record<string, unknown> }>();
    const data = await ask<object>(request, QUERIES[kind] ?? refuse(422, "不支持这类查询"), payload);
    // Stock answers are compared with the codes asked for. Asked for A and B with only A in the
    // groups, known is [A] and missing is [B], returned as missingSkuCodes; when nothing is
    // missing, that key is left out.
    const known = kind === "stock" ? (data as Inventory).goodsInventory.flatMap((group) => group.skuList.map((sku) => sku.skuCode)) : [];
    const missing = kind === "stock" ? (payload.skuCodeList as string[]).filter((code) => !known.includes(code)) : [];
    return {
      credential_id, kind, read_only: true, queried_at: core.now(), source: "SHEIN 开放平台", data: { ...data, ...(missing.length && { missingSkuCodes: missing }) },
    };
  }

  async function readOptions(request: CoreRequest, order_no: string, address_id?: number) {
    const { list } = await ask<{ list: FullManagedPurchaseOrder[] }>(request, "query_full_managed_purchase_orders", { pageNumber: 1, pageSize: 20, orderNos: order_no });
    const order = found(list[0], "采购单不存在或不属于当前店铺");
    // The order's own rules are checked before the shipping basics are asked for, so an order that
    // cannot ship is refused with a sentence rather than by the service.
    byRules(() => shippableOrder(order));
    const basic = await ask<FullManagedShippingBasics>(request, "query_full_managed_shipping_basic", {
      orderType: order.type, orderNoList: order_no, ...(address_id !== undefined && { addressId: address_id }),
    });
    return { order, basic };
  }

  async function options(request: CoreRequest) {
    const { credential_id, order_no = "", address_id } = request.json<{ credential_id: string; order_no: string; address_id?: number }>();
    return { credential_id, ...(address_id !== undefined && { address_id }), ...(await readOptions(request, order_no, address_id)) };
  }

  function preview(request: CoreRequest) {
    const { input = {} as FullManagedDeliveryInput } = request.json<{ input: FullManagedDeliveryInput }>();
    // The preview is tried first, and the extra reads happen only after a refusal. They fetch the
    // order, basics and warehouse afresh and run the local rules over them to find which one was
    // broken.
    return ask(request, "preview_full_managed_delivery", { input }, async () => {
      const { orderNo, addressId, expressId, previousAttemptId } = input;
      const { order, basic } = await readOptions(request, orderNo, addressId);
      const warehouse = await ask(request, "query_full_managed_receiving_warehouse", {
        addressId, expressMode: expressId, orderType: order.type, sendType: 1, orderNoList: orderNo, shippingRoute: 0,
      });
      byRules(() => prepareFullManagedDelivery({ order, basic, warehouse, input, now: Date.parse(core.now()) }));
      // Reached only when the rules find no fault. With a previous attempt named, the refusal is
      // put down to a changed order; without one, the service's own error goes on.
      if (previousAttemptId) refuse(409, "采购单在上一批之后已有变化，请点“处理另一张采购单”重新读取后发货");
    });
  }

  return {
    routes: {
      [`GET ${PROCUREMENT}/stores`]: () => ({
        items: stores.all().filter((store) => store.supplier_business_mode === "FULL_MANAGED").map((store) => ({
          credential_id: store.id, store_name: store.store_name, supplier_id: store.supplier_id, eligible: store.available, reason: store.available ? "" : "店铺未授权或授权已失效",
        })),
      }),
      [`POST ${PROCUREMENT}/query`]: query,

      [`POST ${DELIVERIES}/options`]: options,
      [`POST ${DELIVERIES}/preview`]: preview,
      [`POST ${DELIVERIES}/confirm`]: async (request) => {
        const { preview_id, confirmed } = request.json<{ preview_id: string; confirmed: boolean }>();
        if (confirmed !== true) refuse(422, "请先确认发货信息");
        try {
          // An INVALID_REQUEST here is reported as an expired preview, which the seller can solve
          // by making a new one.
          return await ask<FullManagedDeliveryReceipt>(request, "confirm_full_managed_delivery", { previewId: preview_id, confirmed: true }, () =>
            refuse(409, "发货预览已失效，请重新生成"),
          );
        } catch (error) {
          // When it is unknown whether the write took effect, the seller is told that the delivery
          // may already exist, since a plain failure would invite a second one. Other errors go on
          // unchanged.
          if (error instanceof GatewayError && writeFailure(error) === "unknown") refuse(409, "没有收到平台的明确结果，发货单可能已创建");
          throw error;
        }
      },
      [`POST ${DELIVERIES}/attempt`]: (request) =>
        ask<FullManagedDeliveryReceipt>(request, "query_full_managed_delivery_attempt", { attemptId: request.json<{ attempt_id: string }>().attempt_id }, () =>
          refuse(404, "没有找到这个核对编号，请核对店铺和编号"),
        ),
      [`POST ${DELIVERIES}/label`]: async (request) => {
        const { url } = await ask<{ url: string }>(request, "print_full_managed_delivery_label", { deliveryNo: request.json<{ delivery_no: string }>().delivery_no });
        return { url };
      },
      [`POST ${DELIVERIES}/history`]: (request) => {
        const { order_no, before_attempt_id } = request.json<{ order_no: string; before_attempt_id: string }>();
        // An empty or absent before_attempt_id is left out, so the history is then asked for
        // without a starting point.
        return ask<FullManagedDeliveryHistory>(request, "list_full_managed_delivery_attempts", {
          orderNo: order_no, ...(before_attempt_id && { beforeAttemptId: before_attempt_id }),
        });
      },
    },
  };
}
