import type { ActionGate, FulfillmentAction, FulfillmentCapability, LabelPackage } from "../../../contracts/core/order-fulfillment";
import type { StoreCredential } from "../../../contracts/core/stores";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { storeCommand } from "../stores/credentials";
import { findOrder, isAbnormal } from "./order-store";
import { refreshOrders } from "./sync-orders";

export interface OrderCapability extends FulfillmentCapability {
  label_packages: LabelPackage[];
}

export const ABNORMAL = "订单已取消或异常，请先在平台核对";

const closed = (reason: string): ActionGate => ({ enabled: false, reasons: [reason] });
const UNKNOWN = closed("平台没有返回该订单的履约方式");
/** Settled orders that SHEIN lists no longer. */
const NOTHING_TO_DO: OrderCapability = {
  route: "unconfirmed", mode: "履约方式未返回", address: UNKNOWN, prepare: UNKNOWN, place: UNKNOWN, eligible_goods: [], issues: [], label_packages: [],
};

/** What SHEIN allows for the order now. It still offers labels of a cancelled one: whoever prints them ships the goods. */
export async function readCapability(core: Core, store: StoreCredential, order_no: string): Promise<OrderCapability> {
  const known = findOrder(core, { credential_id: store.id, order_no });
  const [{ items }] = await Promise.all([
    storeCommand<{ items: (OrderCapability & { order_no: string })[] }>(core, store, "query_order_fulfillment_capabilities", {}),
    refreshOrders(core, store, [known]).catch((error: unknown) => {
      // Any other state may have changed meanwhile.
      if (!isAbnormal(known)) throw error;
    }),
  ]);
  const capability = items.find((entry) => entry.order_no === order_no) ?? NOTHING_TO_DO;
  if (!isAbnormal(findOrder(core, { credential_id: store.id, order_no }))) return capability;
  const gate = closed(ABNORMAL);
  return { ...capability, prepare: gate, place: gate, switch: gate, tracking: gate, label: gate, self_entry: gate };
}

/** The same, or the refusal of an action that isn't open. */
export async function requireOpen(core: Core, store: StoreCredential, order_no: string, action: FulfillmentAction): Promise<OrderCapability> {
  const capability = await readCapability(core, store, order_no);
  const gate = capability[action];
  return gate?.enabled ? capability : refuse(409, gate?.reasons[0] ?? "当前订单不支持这个操作");
}
