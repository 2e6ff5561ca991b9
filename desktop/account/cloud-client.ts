/*
 * Checks the configuration once, builds a single request function from it and hands that function
 * to the session, member and relay factories, whose methods are merged into one frozen object. A
 * bad configuration therefore throws here, before any request. Only the relay also receives the
 * timeout and a sleep function.
 */
import { normalizeCloudConfig } from "./cloud-config";
import { createCloudRequest } from "./cloud-request";
import { createMemberRequests } from "./member-requests";
import { createSessionRequests } from "./session-requests";
import { createSheinRelay } from "./shein-relay";
import type { AccountFetch } from "./types";

export interface CloudClientOptions {
  config: unknown;
  fetchImpl?: AccountFetch | undefined;
  /** Waits before a repeated read. */
  sleepImpl?(milliseconds: number): Promise<void>;
}

const sleep = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/** The one client of the member service: every call of the host goes through it. */
export function createCloudClient({ config, fetchImpl = fetch, sleepImpl = sleep }: CloudClientOptions) {
  const checked = normalizeCloudConfig(config);
  if (typeof fetchImpl !== "function") throw new TypeError("A main-process fetch implementation is required.");
  const request = createCloudRequest(checked, fetchImpl);
  // The spreads run in order, so a member request would replace a session request of the same
  // name.
  return Object.freeze({
    ...createSessionRequests(request),
    ...createMemberRequests(request),
    executeSheinCommand: createSheinRelay({ request, requestTimeoutMs: checked.requestTimeoutMs, sleep: sleepImpl }),
  });
}

export type CloudClient = ReturnType<typeof createCloudClient>;
