/*
 * Drives the gateway wiring with a fake broker and a fake account session. The fake createBroker
 * records the executors it is given, so a test can call them as the broker would and watch what
 * reaches the session. The session sits in a mutable host object, which lets a test sign the
 * member out midway.
 */
import { expect, it, vi } from "vitest";
import type { AccountSession } from "../account/types";
import type { SheinCommand } from "../gateway/operations/shein-gateway-command";
import type { GatewayBrokerOptions } from "../gateway/shein-gateway-broker";
import { createGatewayWiring } from "./gateway-wiring";

function wiring() {
  const session = {
    exchangeSheinOAuth: vi.fn(async () => ({
      externalStoreId: "12345", displayName: "店", siteCode: "US", configured: true, businessMode: "SEMI_MANAGED", openKey: "private",
    })),
    executeSheinCommand: vi.fn(async () => "answer"),
  };
  const host = { session: session as unknown as AccountSession | undefined };
  const brokers: Required<GatewayBrokerOptions>[] = [];
  const announce = vi.fn();
  const log = { info: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const stop = vi.fn(async () => {});
  const gateway = createGatewayWiring({
    log,
    createBroker(executors) {
      brokers.push(executors as Required<GatewayBrokerOptions>);
      // The port is the number of brokers made so far, so a second broker shows itself by the
      // origin ending in :2.
      return { start: async () => ({ origin: `http://127.0.0.1:${brokers.length}`, capability: "secret" }), stop, address: () => null };
    },
    signedInSession: () => host.session,
    watchWorkbench: () => announce,
  });
  return { gateway, host, session, brokers, announce, log, stop };
}

it("starts one broker, keeps its capability out of the log, and makes a new one after a stop", async () => {
  const { gateway, brokers, log, stop } = wiring();
  // toBe compares identity: the second start hands back the stored endpoint object and makes no
  // further broker.
  expect(await gateway.start()).toBe(await gateway.start());
  expect(brokers).toHaveLength(1);
  expect(JSON.stringify(log.info.mock.calls)).not.toContain("secret");
  await gateway.stop();
  expect(stop).toHaveBeenCalledTimes(1);
  expect(gateway.endpoint()).toBeUndefined();
  expect((await gateway.start()).origin).toBe("http://127.0.0.1:2");
});

it("gives the Core five fields of a store authorization, and nothing without a member", async () => {
  const { gateway, host, session, brokers, announce } = wiring();
  await gateway.start();
  const execution = { deadline: 5 };
  const command = { operation: "query_store_info" } as SheinCommand;
  await brokers[0]!.authorizeRequest(command, execution);
  expect(session.executeSheinCommand).toHaveBeenCalledWith(command, execution);
  const result = await brokers[0]!.authorizeOAuthExchange({ state: "", tempToken: "" });
  // Comparing the JSON text fixes the exact set of fields and their order, so the openKey in the
  // session's answer would fail the test if it were passed on.
  expect(JSON.stringify(result)).toBe(
    '{"externalStoreId":"12345","displayName":"店","siteCode":"US","configured":true,"businessMode":"SEMI_MANAGED"}',
  );
  expect(announce).toHaveBeenCalledWith("12345");
  // Signing out takes effect on the broker that is already running, since the executors ask for
  // the session at each request.
  host.session = undefined;
  await expect(brokers[0]!.authorizeCore({})).rejects.toThrow("SHEIN gateway authorization is unavailable.");
  // The stop has to come first: while an endpoint is stored, start returns it without looking at
  // the session.
  await gateway.stop();
  await expect(gateway.start()).rejects.toThrow("SHEIN gateway authorization is unavailable.");
});
