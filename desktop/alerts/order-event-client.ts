/*
 * Polls the local Core for events of new orders and acknowledges those received. Both calls share
 * one POST helper that sends the local token, and a poll's reply is checked before its ids are
 * handed on. A reply with bad events is refused as a whole, so callers never get part of a list.
 */
import { isEventId } from "./order-alert-preferences";

export interface OrderPoll {
  /** Ids of the new orders' events, each once. */
  eventIds: string[];
  failedStores: number;
  /** The Core still synchronises. */
  busy: boolean;
  checkedAt: string;
  storeCount: number;
  syncedStores: number;
}

export interface OrderEventClientOptions {
  baseUrl: string;
  localToken: string;
  fetchImpl: typeof fetch;
}

interface PollReply {
  events?: unknown;
  failed_stores?: number;
  busy?: boolean;
  checked_at?: string;
  store_count?: number;
  synced_stores?: number;
}

const MAX_EVENTS = 500;

/** Asks the local Core for events of new orders. */
export function createOrderEventClient({ baseUrl, localToken, fetchImpl }: OrderEventClientOptions) {
  async function post(operation: "poll" | "ack", body: object, signal: AbortSignal): Promise<unknown> {
    const response = await fetchImpl(`${baseUrl}/api/shein/orders/notifications/${operation}`, {
      method: "POST",
      headers: { "Content-Type": "application/json", "X-Shein-Local-Token": localToken },
      body: JSON.stringify(body),
      cache: "no-store",
      redirect: "error",
      signal,
    });
    // Thrown before the body is read, so an error page is never parsed as a reply.
    if (!response.ok) throw new Error("订单提醒同步暂不可用");
    return response.json();
  }

  return {
    async poll(notBefore: string, signal: AbortSignal): Promise<OrderPoll> {
      const reply = (await post("poll", { not_before: notBefore }, signal)) as PollReply | null;
      // Missing counters fall back to neutral values, but missing events do not: a `null` reply
      // ends in the format error of `eventIds`.
      return {
        eventIds: eventIds(reply?.events),
        failedStores: reply?.failed_stores ?? 0,
        busy: reply?.busy ?? false,
        checkedAt: reply?.checked_at ?? "",
        storeCount: reply?.store_count ?? 0,
        syncedStores: reply?.synced_stores ?? 0,
      };
    },
    acknowledge: (ids: string[], signal: AbortSignal) => post("ack", { event_ids: ids }, signal),
  };
}

function eventIds(events: unknown): string[] {
  const ids = Array.isArray(events) ? events.map((event: { id?: unknown } | null) => event?.id) : undefined;
  // The limit counts entries before duplicates are removed, so 501 copies of one id are refused
  // too.
  if (!ids || ids.length > MAX_EVENTS || !ids.every(isEventId)) throw new Error("订单提醒返回格式错误");
  // Keeps the first occurrence and the order: a, b, a becomes a, b.
  return [...new Set(ids)];
}
