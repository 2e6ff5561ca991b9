/*
 * Lets the host poll for announced orders and acknowledge them, and offers a development route
 * that makes up an order. Both the made-up order and its announcement go through the shared order
 * store, so the next poll finds them like others. A poll changes nothing; only an acknowledgement
 * takes an entry out of later polls.
 */
import { beijingText } from "../../shared/beijing-time";
import { found } from "../api-error";
import type { Core, Family } from "../core";
import { announcementsOf, announceOrder } from "../order-announcements";
import { ordersOf, storeOrder } from "../orders/order-store";
import { recordsOf } from "../records";

const MAX_EVENTS = 500;

/** New orders for the host's alert; each comes back until the host has acknowledged it. */
export function orderNotificationsFamily(core: Core): Family {
  const announcements = announcementsOf(core);
  const { stores } = recordsOf(core.store);

  /** Stands in for a buyer: the next poll of the host has something to tell. */
  function addOrder() {
    const sample = found(ordersOf(core).all().find((order) => order.status_code === "1"), "没有可复制的示例订单");
    const order_no = `GSO${Date.parse(core.now())}11`;
    const at = beijingText(Date.parse(core.now()));
    // The sample's own id, entries, purchases version and notes are dropped, so the copy starts
    // without them; everything else is kept except the number and both times.
    const { id: _id, credential_id, entries: _entries, purchases_version: _version, note: _note, note_version: _noted, ...record } = sample;
    storeOrder(core, credential_id, { ...record, order_no, order_create_time: at, payment_time: at }, at);
    announceOrder(core, credential_id, order_no);
    return { credential_id, order_no };
  }

  return {
    routes: {
      "POST /dev/orders": addOrder,
      "POST /api/shein/orders/notifications/poll": (request) => {
        // A missing or unreadable not_before parses to NaN and becomes 0, which lets entries of
        // every age through.
        const since = Date.parse(request.json<{ not_before: string }>().not_before ?? "") || 0;
        const events = announcements.all().filter((entry) => !entry.acknowledged && Date.parse(entry.created_at) >= since);
        const store_count = stores.all().filter((store) => store.available).length;
        return {
          events: events.slice(0, MAX_EVENTS).map(({ id }) => ({ id })),
          failed_stores: 0,
          busy: false,
          checked_at: core.now(),
          store_count,
          synced_stores: store_count,
        };
      },
      "POST /api/shein/orders/notifications/ack": (request) => {
        // Ids without an announcement are skipped and not counted, so stale ids do no harm.
        const known = (request.json<{ event_ids: string[] }>().event_ids ?? []).filter((id) => announcements.get(id));
        for (const id of known) announcements.patch(id, { acknowledged: true });
        return { acknowledged: known.length };
      },
    },
  };
}
