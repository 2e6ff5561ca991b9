import { createHash } from "node:crypto";
import type { Core } from "./core";

export interface OrderAnnouncement {
  /** The same order always has the same id. */
  id: string;
  created_at: string;
  acknowledged: boolean;
}

export const announcementsOf = (core: Core) => core.store.collection<OrderAnnouncement>("order-announcements");

/** Has the host tell the seller of a new order. Not for those that a store's first synchronisation brings. */
export function announceOrder(core: Core, credentialId: string, orderNumber: string): void {
  const id = createHash("sha256").update(JSON.stringify([credentialId, orderNumber])).digest("hex");
  if (!announcementsOf(core).get(id)) announcementsOf(core).put({ id, created_at: core.now(), acknowledged: false });
}
