import type { StoreCredential } from "../../../contracts/core/stores";
import { beijingInstant, beijingText } from "../../shared/beijing-time";
import { ORDER_STATUS_LABELS, sampleOrders, type SheinOrder } from "../../shared/sample-orders";
import type { Core } from "../core";
import { ordersOf, storeOrder, type StoredOrder } from "../orders/order-store";
import { isRetired } from "../stores/credentials";
import { recordsOf } from "../records";

const SEEDED_ORDERS = 200;
const ROUND = 18 * 86_400_000;
const HOUR = 3_600_000;

/** What SHEIN holds now, and behind it the settled orders of the past months. */
export function seedOrders(core: Core): void {
  const now = Date.parse(core.now());
  const sellers = recordsOf(core.store).stores.all().filter((store) => store.supplier_business_mode !== "FULL_MANAGED" && store.auth_status !== "待授权" && store.auth_status !== "已停用");
  let left = SEEDED_ORDERS;
  for (let round = 0; left > 0; round += 1) {
    for (const store of sellers) {
      // An unbound store has its past orders only.
      if (round === 0 && isRetired(store)) continue;
      for (const record of ordersOfRound(store, now, round).slice(0, left)) {
        storeOrder(core, store.id, record, record.workspace?.collected_at || record.workspace?.dispatched_at || record.order_create_time || "");
        left -= 1;
      }
    }
  }
  addSellerRecords(core);
}

function ordersOfRound({ supplier_id, store_name, market_code, supplier_business_mode }: StoreCredential, now: number, round: number): SheinOrder[] {
  const sample = {
    externalStoreId: supplier_id, displayName: store_name, siteCode: market_code, status: "active" as const, configured: true,
    ...(supplier_business_mode && { businessMode: supplier_business_mode }),
  };
  const records = sampleOrders(sample, now - round * ROUND).map((order) => order.record);
  return round === 0 ? records : records.map((record, index) => settled(record, round, index));
}

/** The same sale of an earlier month, long since signed for. */
function settled(record: SheinOrder, round: number, index: number): SheinOrder {
  const created = beijingInstant(record.order_create_time ?? "");
  const status = ["6", "8", "9"].includes(record.status_code) ? record.status_code : "5";
  const parcel = { carrier: index % 2 ? "USPS" : "SpeedX", waybill_no: `92${record.order_no.replaceAll(/\D/g, "")}${round}` };
  const packages = status === "8" ? [] : [parcel];
  return {
    ...record,
    order_no: record.order_no.replace("N", String.fromCodePoint(64 + round)),
    status_code: status,
    status_label: ORDER_STATUS_LABELS[status] ?? "",
    carrier: packages[0]?.carrier ?? "",
    waybill_no: packages[0]?.waybill_no ?? "",
    packages,
    workspace: {
      ...record.workspace,
      packages,
      ...(packages.length && { dispatched_at: beijingText(created + 24 * HOUR), collected_at: beijingText(created + 36 * HOUR) }),
    },
  };
}

function addSellerRecords(core: Core): void {
  const orders = ordersOf(core);
  const notes = ["买家要求礼品包装", "颜色已与买家确认，发浅色", "补货中，周三到仓"];
  const entries = [
    { source_url: "", amount: "36.50", currency: "CNY", purchase_no: "PO20260411", tracking_no: "SF1402233518", status: "received" },
    { source_url: "", amount: "12.80", currency: "USD", purchase_no: "T-88213", tracking_no: "", status: "ordered" },
    { source_url: "", amount: "", currency: "CNY", purchase_no: "PO20260502", tracking_no: "", status: "planned" },
  ];
  for (const [index, order] of orders.all().entries()) {
    const changes: Partial<StoredOrder> = {};
    // SHEIN does not always say how many pieces were sold.
    if (order.market_code === "NZ" && order.order_no.endsWith("18")) changes.items = (order.items ?? []).map(({ quantity: _unknown, ...item }) => item);
    if (index % 9 === 1) Object.assign(changes, { note: notes[(index / 9) % 3 | 0], note_version: 1, note_updated_at: core.now() });
    if (index % 6 === 2) Object.assign(changes, { entries: entries.slice(0, (index % 4) + 1), purchases_version: 1 });
    if (Object.keys(changes).length) orders.put({ ...order, ...changes });
  }
}
