import type { ActionGate, FulfillmentCapability, LabelPackage } from "../../../contracts/core/order-fulfillment";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { storeCommand } from "../stores/credentials";

export interface OrderCapability extends FulfillmentCapability {
  label_packages: LabelPackage[];
}

const CLOSED: ActionGate = { enabled: false, reasons: ["平台没有返回该订单的履约方式"] };
/** Settled orders that SHEIN lists no longer. */
const NOTHING_TO_DO: OrderCapability = {
  route: "unconfirmed", mode: "履约方式未返回", address: CLOSED, prepare: CLOSED, place: CLOSED, eligible_goods: [], issues: [], label_packages: [],
};

export async function readCapability(core: Core, store: StoreCredential, orderNo: string): Promise<OrderCapability> {
  const { items } = await storeCommand<{ items: (OrderCapability & { order_no: string })[] }>(core, store, "query_order_fulfillment_capabilities", {});
  return items.find((entry) => entry.order_no === orderNo) ?? NOTHING_TO_DO;
}
