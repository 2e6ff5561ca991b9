import type { Core, Family } from "../core";
import { announcementsOf } from "../order-announcements";
import { recordsOf } from "../records";

const MAX_EVENTS = 500;

/** New orders for the host's alert; each comes back until the host has acknowledged it. */
export function orderNotificationsFamily(core: Core): Family {
  const announcements = announcementsOf(core);
  const { stores } = recordsOf(core.store);

  return {
    routes: {
      "POST /api/shein/orders/notifications/poll": (request) => {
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
        const known = (request.json<{ event_ids: string[] }>().event_ids ?? []).filter((id) => announcements.get(id));
        for (const id of known) announcements.patch(id, { acknowledged: true });
        return { acknowledged: known.length };
      },
    },
  };
}
