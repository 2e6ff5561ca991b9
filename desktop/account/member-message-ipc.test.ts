/*
 * Drives the installed channel handlers through a fake registrar that keeps them in a map, so that
 * calls run without a window. The fake session answers or fails as a case demands, and its spy
 * shows whether a refusal came before or after the service was asked. The cases cover a good page,
 * refusals returned as values, and the checks of sender and member around the call.
 */
import { expect, it, vi } from "vitest";
import type { ChannelHandler, ChannelSender } from "../platform/types";
import { CloudClientError } from "./cloud-client-error";
import { installMemberMessageIpc } from "./member-message-ipc";

const MEMBER = "6f9619ff-8b86-4d01-b42d-00cf4fc964ff";
/**
 * Differs from MEMBER in the first digit alone, so it is well formed and is refused for its
 * identity and not for its shape.
 */
const OTHER = "7f9619ff-8b86-4d01-b42d-00cf4fc964ff";
const page = { items: [], urgent: [], unreadCount: 0, nextCursor: "0", hasMore: false };
const call = { payload: { before: "0", limit: 20 }, expectedDataId: MEMBER };

function install(executeAccountCloud: () => Promise<{ dataId: string; data: Record<string, unknown> }>) {
  const handlers = new Map<string, ChannelHandler>();
  // The handler gets this very object, so a test that changes it during a call is noticed when the
  // handler reads the profile again.
  const profile = { authorized: true, dataId: MEMBER };
  const execute = vi.fn(executeAccountCloud);
  const assertTrustedIpcSender = vi.fn();
  installMemberMessageIpc({
    channels: { handle: (name, handler) => void handlers.set(name, handler), remove: () => undefined },
    assertTrustedIpcSender,
    getAccountSession: () => ({ executeAccountCloud: execute }),
    getAuthorizationProfile: () => profile,
  });
  const list = (input: unknown) => handlers.get("app:list-member-messages")!({} as ChannelSender, input);
  return { list, execute, profile, assertTrustedIpcSender };
}

const answered = async () => ({ dataId: MEMBER, data: page });
const failing = (code: string) => () => Promise.reject(new CloudClientError(code, "x"));

it("lists the signed-in member's messages", async () => {
  const { list, execute } = install(answered);
  expect(await list(call)).toEqual({ ok: true, dataId: MEMBER, data: page });
  expect(execute).toHaveBeenCalledWith({ operation: "get_messages", ...call });
});

// The last number is how often the service was asked: 0 when the input or the member was refused
// beforehand, 1 when the answer or failure itself led to the refusal.
it.each<[string, unknown, () => Promise<{ dataId: string; data: Record<string, unknown> }>, string, number]>([
  ["operation named by the page", { ...call, operation: "get_messages" }, answered, "MESSAGE_INVALID_REQUEST", 0],
  ["no argument", undefined, answered, "MESSAGE_INVALID_REQUEST", 0],
  ["another member", { ...call, expectedDataId: OTHER }, answered, "ACCOUNT_CHANGED", 0],
  ["member changed at the service", call, failing("ACCOUNT_CHANGED"), "ACCOUNT_CHANGED", 1],
  ["message withdrawn", call, failing("MESSAGE_NOT_FOUND"), "MESSAGE_NOT_FOUND", 1],
  ["any other failure", call, failing("RESPONSE_INVALID"), "MESSAGE_SERVICE_UNAVAILABLE", 1],
  ["malformed page", call, async () => ({ dataId: MEMBER, data: {} }), "MESSAGE_SERVICE_UNAVAILABLE", 1],
])("answers with a value: %s", async (_name, input, execute, code, calls) => {
  const host = install(execute);
  expect(await host.list(input)).toMatchObject({ ok: false, error: { code } });
  expect(host.execute).toHaveBeenCalledTimes(calls);
});

it("delivers nothing once the member has left, and nothing to strangers", async () => {
  // The member leaves after the command was sent and before its answer, so a valid page comes back
  // and must still be withheld.
  const host = install(async () => {
    host.profile.authorized = false;
    return answered();
  });
  expect(await host.list(call)).toMatchObject({ error: { code: "ACCOUNT_CHANGED", message: "当前会员已变化，请重新打开消息中心。" } });
  host.assertTrustedIpcSender.mockImplementation(() => {
    throw new Error("untrusted");
  });
  // The sender check throws straight out of the handler and gives no refusal value, so the call is
  // wrapped in a function and not awaited.
  expect(() => host.list(call)).toThrow("untrusted");
});
