/*
 * Answers two page channels, one that lists messages and one that marks a message as read, by
 * running a fixed operation of the account cloud. A call is checked for its exact shape, then for
 * the member it names; after sending, the answer is checked for the member again and for its data.
 * Failures of the service come back as refusal values and not as rejections.
 */
import type { AuthorizationProfile, MemberMessageReply } from "../../contracts/bridge";
import { hasExactOwnKeys, isRecord } from "../../contracts/checks/contract-values";
import { registerHandlers, type SenderCheck } from "../channels/channel-registry";
import type { ChannelRegistrar } from "../platform/types";
import { ERRORS, normalizeData, normalizeInput } from "../gateway/account-cloud/member-message-command";
import type { AccountSession } from "./types";

export interface MemberMessageIpcOptions {
  channels: ChannelRegistrar;
  assertTrustedIpcSender: SenderCheck;
  getAccountSession(): Pick<AccountSession, "executeAccountCloud"> | undefined;
  getAuthorizationProfile(): Pick<AuthorizationProfile, "authorized" | "dataId">;
}

/** Also for the account cloud's own code of this name, whose sentence speaks of a synchronisation. */
const ACCOUNT_CHANGED = "当前会员已变化，请重新打开消息中心。";

/**
 * The local sentence comes last, so it replaces one that ERRORS may hold for the same code.
 */
const MESSAGES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(Object.entries(ERRORS).map(([code, { message }]) => [code, message])),
  ACCOUNT_CHANGED,
};

const refusal = (code: string): MemberMessageReply<never> => ({ ok: false, error: { code, message: MESSAGES[code] as string } });

/** Serves the message centre of the page. The operation belongs to the channel, never to the page. */
export function installMemberMessageIpc(options: MemberMessageIpcOptions) {
  const { channels, assertTrustedIpcSender, getAccountSession, getAuthorizationProfile } = options;

  const isSignedIn = (dataId: unknown) => {
    const profile = getAuthorizationProfile();
    return profile.authorized && profile.dataId === dataId;
  };

  async function run<T>(operation: string, call: unknown): Promise<MemberMessageReply<T>> {
    // Exactly two own keys are allowed, because an operation named by the page would overwrite the
    // channel's own in the spread that follows.
    const command = isRecord(call) && hasExactOwnKeys(call, ["payload", "expectedDataId"]) && normalizeInput({ operation, ...call });
    if (!command) return refusal("MESSAGE_INVALID_REQUEST");
    const session = getAccountSession();
    if (!session || !isSignedIn(command.expectedDataId)) return refusal("ACCOUNT_CHANGED");
    try {
      const result = await session.executeAccountCloud(command);
      // The profile is read a second time because the member may have changed during the call. The
      // result must name the same member too, or one member's messages could reach another's page.
      if (!isSignedIn(command.expectedDataId) || result.dataId !== command.expectedDataId) return refusal("ACCOUNT_CHANGED");
      const data = normalizeData(operation, result.data);
      return data ? { ok: true, dataId: result.dataId, data: data as T } : refusal("MESSAGE_SERVICE_UNAVAILABLE");
    } catch (error) {
      const code = (error as { code?: unknown } | undefined)?.code;
      // Two codes reach the page as they are; others, such as RESPONSE_INVALID, are folded into
      // MESSAGE_SERVICE_UNAVAILABLE.
      return refusal(code === "ACCOUNT_CHANGED" || code === "MESSAGE_NOT_FOUND" ? code : "MESSAGE_SERVICE_UNAVAILABLE");
    }
  }

  return registerHandlers(channels, assertTrustedIpcSender, {
    "app:list-member-messages": (call) => run("get_messages", call),
    "app:read-member-message": (call) => run("mark_message_read", call),
  });
}
