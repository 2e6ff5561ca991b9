import { beijingText } from "../../../shared/beijing-time";
import { ApiError, found } from "../../api-error";
import type { Core, Family } from "../../core";
import { announcementsOf, announceOrder } from "../../orders/order-announcements";
import { ordersOf, storeOrder } from "../../orders/order-store";
import { syncOrders } from "../../orders/sync-orders";
import { recordsOf } from "../../records";

const MAX_EVENTS = 500;
const DAY = 86_400_000;

/** New orders for the host's alert; each comes back until the host has acknowledged it. */
export function orderNotificationsFamily(core: Core): Family {
  const announcements = announcementsOf(core);
  const { stores } = recordsOf(core.store);

  /** Stands in for a buyer: the next poll of the host has something to tell. */
  function addOrder() {
    const sample = found(ordersOf(core).all().find((order) => order.status_code === "1"), "没有可复制的示例订单");
    const order_no = `GSO${Date.parse(core.now())}11`;
    const at = beijingText(Date.parse(core.now()));
    const { id: _id, credential_id, entries: _entries, purchases_version: _version, note: _note, note_version: _noted, ...record } = sample;
    storeOrder(core, credential_id, { ...record, order_no, order_create_time: at, payment_time: at }, at);
    announceOrder(core, credential_id, order_no, core.now());
    return { credential_id, order_no };
  }

  let reading: ReturnType<typeof readStores> | undefined;
  /** The host gives up on a long one, and then asks again: it goes on meanwhile, and isn't begun twice. */
  const syncStores = () => (reading ??= readStores().finally(() => (reading = undefined)));

  async function readStores() {
    const sellers = stores.all().filter((store) => store.available && store.supplier_business_mode !== "FULL_MANAGED");
    let failed_stores = 0;
    for (const store of sellers) {
      try {
        // Taken before: what is ordered during the reading belongs to the next.
        const last_synced_at = core.now();
        const now = Date.parse(last_synced_at);
        // All that was ordered while the application was closed, too.
        const from = Math.max(now - 31 * DAY, Math.min(now - 2 * DAY, Date.parse(store.last_synced_at ?? last_synced_at)));
        await syncOrders(core, store, { from, to: Infinity });
        stores.patch(store.id, { last_synced_at });
      } catch (error) {
        if (!(error instanceof ApiError)) throw error;
        failed_stores += 1;
      }
    }
    return { store_count: sellers.length, failed_stores, synced_stores: sellers.length - failed_stores };
  }

  return {
    routes: {
      "POST /dev/orders": addOrder,
      "POST /api/shein/orders/notifications/poll": async (request) => {
        const since = Date.parse(request.json<{ not_before: string }>().not_before ?? "") || 0;
        const sync = await syncStores();
        const events = announcements.all().filter((entry) => !entry.acknowledged && Date.parse(entry.ordered_at) >= since);
        return { events: events.slice(0, MAX_EVENTS).map(({ id }) => ({ id })), busy: false, checked_at: core.now(), ...sync };
      },
      "POST /api/shein/orders/notifications/ack": (request) => {
        const known = (request.json<{ event_ids: string[] }>().event_ids ?? []).filter((id) => announcements.get(id));
        for (const id of known) announcements.patch(id, { acknowledged: true });
        return { acknowledged: known.length };
      },
    },
  };
}
