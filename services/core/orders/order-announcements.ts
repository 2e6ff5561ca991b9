import { createHash } from "node:crypto";
import type { Core } from "../core";

export interface OrderAnnouncement {
  /** The same order always has the same id. */
  id: string;
  /** When the buyer ordered: an order of a time without alerts stays silent, however late it is read. */
  ordered_at: string;
  acknowledged: boolean;
}

export const announcementsOf = (core: Core) => core.store.collection<OrderAnnouncement>("order-announcements");

/** Has the host tell the seller of a new order. Not for those that a store's first synchronisation brings. */
export function announceOrder(core: Core, credentialId: string, orderNumber: string, orderedAt: string): void {
  const id = createHash("sha256").update(JSON.stringify([credentialId, orderNumber])).digest("hex");
  if (!announcementsOf(core).get(id)) announcementsOf(core).put({ id, ordered_at: orderedAt, acknowledged: false });
}
