/*
 * Tests two exchanges with the outside: handing order notifications to the host, and binding a
 * store through a broker. The first drives poll and acknowledge through the API; the second runs a
 * small local HTTP server as the broker and records the headers it receives.
 */
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { announceOrder } from "../orders/order-announcements";
import { recordsOf } from "../records";
import { openTestCore } from "../test-core";
import { orderNotificationsFamily } from "./orders/order-notifications";
import { storeAuthorizationFamily } from "./stores/store-authorization";

test("a new order is told until the host has heard it, and once only", async () => {
  const { call, core, pass } = openTestCore({ notifications: orderNotificationsFamily });
  const poll = async (not_before: string) =>
    (await call<{ events: { id: string }[] }>("POST", "/api/shein/orders/notifications/poll", { not_before })).events;
  announceOrder(core, "store-1", "GSU1", core.now());
  const since = core.now();
  const [event] = await poll(since);
  expect(event?.id).toMatch(/^[0-9a-f]{64}$/);
  // Polling alone does not use up an event; the same one comes back until it is acknowledged.
  expect(await poll(since)).toEqual([event]);
  // An unknown id among the acknowledged ones must not make the call fail.
  await call("POST", "/api/shein/orders/notifications/ack", { event_ids: [event?.id, "unknown"] });
  announceOrder(core, "store-1", "GSU1", core.now());
  // Announcing the same order again after the acknowledgement does not bring it back.
  expect(await poll(since)).toEqual([]);
  pass(1);
  announceOrder(core, "store-1", "GSU2", core.now());
  expect(await poll(core.now())).toHaveLength(1);
  pass(1);
  // GSU2 was not acknowledged, so it is the later not_before that keeps it out.
  expect(await poll(core.now())).toEqual([]);
});

test("only a state that this Core asked for binds a store, once", async () => {
  const replies: Record<string, object> = {
    "/v1/oauth/authorization": { authorizationUrl: "https://auth.example/#/empower", state: "s1", expiresAt: "2026-05-01T08:10:00.000Z" },
    "/v1/oauth/exchange": { externalStoreId: "7100001", displayName: "晨光家居美国店", siteCode: "US", configured: true, businessMode: "SEMI_MANAGED" },
    "/v1/stores/shein/bindings": { stores: [{ externalStoreId: "7100001", displayName: "晨光家居美国店", siteCode: "US", status: "active", configured: true, businessMode: "SEMI_MANAGED" }] },
  };
  const headers: IncomingMessage["headers"][] = [];
  const broker = createServer((request, response) => {
    headers.push(request.headers);
    response.end(JSON.stringify({ ok: true, data: replies[request.url ?? ""] }));
  });
  // Port 0 lets the system pick a free port, which is known once listening has begun; the address
  // is read further down.
  await new Promise<void>((done) => broker.listen(0, "127.0.0.1", done));
  onTestFinished(() => {
    // Connections kept alive would hold the server open after close.
    broker.closeAllConnections();
    broker.close();
  });

  const { call, core } = openTestCore({ authorization: storeAuthorizationFamily });
  core.environment.brokerUrl = `http://127.0.0.1:${(broker.address() as AddressInfo).port}`;
  core.environment.brokerCapability = "capability";
  const callback = "/api/shein/auth/callback?tempToken=t&state=";
  // The broker would accept "s1", but no authorization has been asked for yet, so the Core has to
  // refuse by itself.
  await call("GET", `${callback}s1`, undefined, 400);
  expect(await call("POST", "/api/shein/auth/url", { app_profile_id: "semi-managed" })).toMatchObject({ app_profile_id: "semi-managed", state: "s1" });
  await call("GET", `${callback}s1`);
  // The same state worked one line earlier and is now spent.
  await call("GET", `${callback}s1`, undefined, 400);
  // The array must match in length too, so exactly one store was bound. The broker sends no
  // currency; USD has to be derived for the US site.
  expect(recordsOf(core.store).stores.all()).toMatchObject([{ supplier_id: "7100001", auth_status: "已授权", site_currency: "USD" }]);
  expect(headers.every((sent) => sent["content-type"] === "application/json" && !("origin" in sent))).toBe(true);
});
