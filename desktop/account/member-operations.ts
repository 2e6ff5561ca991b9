/*
 * Runs the member service's operations on top of the shared live session. Guarded methods note the
 * epoch, wait for a bearer and compare the session before the call, after it or both, since either
 * wait may outlast the session. Relay and account cloud commands also pass on a beforeDispatch
 * callback that asks for the bearer again and repeats the comparison. Account cloud failures
 * additionally carry the member they were meant for.
 */
import { isCoreAuthorizationRequest } from "../gateway/member/core-authorization";
import { normalizeNegotiationInput } from "../gateway/member/negotiation-command";
import { normalizePublishReviewInput, normalizePublishReviewResult } from "../gateway/member/publish-review-command";
import { normalizeStoreWriteInput } from "../gateway/member/store-write-command";
import { isUuid } from "../../contracts/checks/uuid";
import { type AccountCloudResult, CLOUD_ERRORS, normalizeCloudInput } from "../gateway/account-cloud/account-cloud-command";
import type { AccountCloudCommand } from "../gateway/account-cloud/member-message-command";
import type { CommandExecution } from "../gateway/broker-routes";
import type { CloudClient } from "./cloud-client";
import { CloudClientError } from "./cloud-client-error";
import { authenticationRequired, invalidRequest, knownError } from "./error-messages";
import type { LiveSession } from "./live-session";
import type { SessionRefresh } from "./session-refresh";
import type { MemberOperations } from "./types";

/**
 * Callers replace the sentence to say what the member should check; the code and the 409 stay the
 * same.
 */
const accountChanged = (message = CLOUD_ERRORS.ACCOUNT_CHANGED!.message) =>
  new CloudClientError("ACCOUNT_CHANGED", message, { statusCode: 409 });

const isReplaced = (error: unknown) => error instanceof CloudClientError && error.code === "SESSION_REPLACED";

/** The member service's operations for whoever is signed in: each with a fresh bearer, none for an account that has changed. */
export function createMemberOperations(live: LiveSession, refresh: SessionRefresh): MemberOperations {
  const { ensureOnlineAccessToken, onlineAccessIsUsable, rejectRuntimeAuthorization } = refresh;

  /** The client and the bearer; a bearer is only ever had where there is a client. */
  async function open(): Promise<{ client: CloudClient; accessToken: string }> {
    const accessToken = await ensureOnlineAccessToken();
    if (!live.client) throw authenticationRequired();
    return { client: live.client, accessToken };
  }

  // Stricter than the epoch alone: a session that has not changed but has lost its usable online
  // access fails as well.
  const isCurrent = (epoch: number) => live.epoch === epoch && onlineAccessIsUsable();
  const memberId = () => live.authorized?.account.dataId;

  // Answered from the live session without a request, so it also succeeds while online access is
  // unusable and then reports online as false.
  function identity(): AccountCloudResult {
    const dataId = memberId();
    if (live.disposed || live.state.phase !== "authorized" || !isUuid(dataId)) {
      throw concerning(authenticationRequired(), null);
    }
    const username = live.authorized?.account.username ?? "";
    return { dataId, data: { dataId, accountId: dataId, authorized: true, online: onlineAccessIsUsable(), username } };
  }

  async function remoteAccountCloud(command: AccountCloudCommand, execution: CommandExecution): Promise<AccountCloudResult> {
    let member: string | undefined;
    let { epoch } = live;
    // Reads epoch and member when it is called, not when it is defined, so after open it compares
    // with the values taken there.
    const isSameMember = () => live.epoch === epoch && memberId() === member;
    try {
      const { client, accessToken } = await open();
      member = memberId();
      // Member and epoch are read with no wait between them, so they describe one session. The
      // epoch may have moved during open; the comparison with expectedDataId then decides whether
      // this is still the member the caller meant.
      ({ epoch } = live);
      if (!isUuid(member)) throw authenticationRequired();
      if (member !== command.expectedDataId) throw accountChanged();
      const beforeDispatch = async () => {
        // The bearer is fetched first and the member compared afterwards, because the fetch is
        // itself a wait. In the other order, the bearer of a new member could be returned for the
        // old member's command.
        const token = await ensureOnlineAccessToken();
        if (!isSameMember()) throw accountChanged();
        return token;
      };
      const data = await client.executeAccountCloud({ accessToken, command }, { ...execution, beforeDispatch });
      if (!isSameMember()) throw accountChanged();
      return { dataId: member, data };
    } catch (error) {
      // Until the member is known, the error names the one the caller expected, or null without
      // one.
      const fallback = member ?? command.expectedDataId ?? null;
      // A SESSION_REPLACED that concerns a member who has already left must not end the session
      // now running. It becomes ACCOUNT_CHANGED and names the current member where there is one;
      // only for the same member is the runtime authorization rejected.
      if (isReplaced(error) && !isSameMember()) throw concerning(accountChanged(), memberId() ?? fallback);
      if (isReplaced(error)) await rejectRuntimeAuthorization(error);
      throw concerning(error, fallback);
    }
  }

  return {
    async executeSheinCommand(command, execution) {
      const { epoch } = live;
      const { client, accessToken } = await open();
      // Compares the epoch alone and runs after both waits for a bearer, so that no command goes
      // out under a session other than the one that asked for it.
      const requireSameSession = () => {
        if (live.epoch !== epoch) throw authenticationRequired();
      };
      requireSameSession();
      const beforeDispatch = async () => {
        const token = await ensureOnlineAccessToken();
        requireSameSession();
        return token;
      };
      return client.executeSheinCommand({ accessToken, command }, { ...execution, beforeDispatch });
    },

    async authorizeCore(request) {
      if (!isCoreAuthorizationRequest(request)) throw invalidRequest(400);
      const { epoch } = live;
      const { client, accessToken } = await open();
      if (live.epoch !== epoch) throw authenticationRequired();
      const result = await client.getCoreAuthorization({ accessToken, appVersion: live.appVersion, ...request });
      // An authorization that arrives after its session ended is not handed on; the caller gets
      // AUTHENTICATION_REQUIRED in its place.
      if (!isCurrent(epoch)) throw authenticationRequired();
      return result;
    },

    async storeWrite(input) {
      const command = normalizeStoreWriteInput(input);
      if (!command) throw invalidRequest(400);
      const { epoch } = live;
      const requireSameAccount = () => {
        // hasMoved also counts a disposed host, which the epoch alone would not show.
        if (live.hasMoved(epoch)) throw accountChanged("账号已变化，请核对原任务回执。");
      };
      const { client, accessToken } = await open();
      requireSameAccount();
      const result = await client.storeWrite({ accessToken, command });
      // The write may have taken effect by now, so this error does not mean that nothing happened.
      // Its sentence sends the member to the receipt of the original task.
      requireSameAccount();
      return result;
    },

    async negotiation(input) {
      const command = normalizeNegotiationInput(input);
      if (!command) throw invalidRequest(400);
      const { epoch } = live;
      const { client, accessToken } = await open();
      if (!isCurrent(epoch)) throw authenticationRequired();
      const result = await client.negotiation({ accessToken, command });
      // Before the call a changed session is a plain AUTHENTICATION_REQUIRED, as nothing was sent.
      // Here the outcome is open, and the sentence says that it must be checked and is not sent
      // again automatically.
      if (!isCurrent(epoch)) throw accountChanged("账号已变化，核价结果待核对，不自动重发");
      return result;
    },

    async publishReview(input) {
      const command = normalizePublishReviewInput(input);
      if (!command) throw new CloudClientError("INVALID_REQUEST", "原发布核对参数无效。", { statusCode: 400 });
      const { epoch } = live;
      const requireSameAccount = () => {
        // The command names its member, so an unchanged epoch is not enough: the caller may have
        // prepared it under another account before this method began.
        if (!isCurrent(epoch) || memberId() !== command.expectedDataId) {
          throw accountChanged("账号已变化，请回到原账号重新读取核对资料。");
        }
      };
      const { client, accessToken } = await open();
      requireSameAccount();
      const reply = await client.publishReview({ accessToken, command });
      requireSameAccount();
      // The reply is checked together with the command that asked for it, and one that does not
      // pass is reported as an invalid reply with a 502.
      const result = normalizePublishReviewResult(reply, command);
      if (!result) throw knownError("RESPONSE_INVALID", { statusCode: 502 });
      return result;
    },

    async uploadSheinImage(upload) {
      const { client, accessToken } = await open();
      return client.uploadSheinImage({ accessToken, upload });
    },

    async syncSheinStoreBindings(bindings) {
      const { client, accessToken } = await open();
      try {
        return await client.syncSheinStoreBindings({ accessToken, bindings });
      } catch (error) {
        // The runtime authorization is rejected before the error goes on to the caller; other
        // errors leave it alone.
        if (isReplaced(error)) await rejectRuntimeAuthorization(error);
        throw error;
      }
    },

    async executeAccountCloud(input, execution = {}) {
      const command = normalizeCloudInput(input);
      if (!command) throw concerning(invalidRequest(400), null);
      // identity throws synchronously, but inside an async method that reaches the caller as a
      // rejection, just as a remote failure does.
      return command.operation === "identity" ? identity() : remoteAccountCloud(command, execution);
    },

    async migrateSheinStoreCredentials(migration) {
      const { client, accessToken } = await open();
      return client.migrateSheinStoreCredentials({ accessToken, migration });
    },

    async unbindSheinStore(unbind) {
      const { client, accessToken } = await open();
      return client.unbindSheinStore({ accessToken, unbind });
    },

    async createSheinOAuthAuthorization({ businessMode }) {
      const { client, accessToken } = await open();
      return client.createSheinOAuthAuthorization({ accessToken, businessMode });
    },

    async getSheinOAuthCapabilities() {
      const { epoch } = live;
      const { client, accessToken } = await open();
      const result = await client.getSheinOAuthCapabilities({ accessToken });
      // The epoch was noted before the bearer was requested, so this one comparison covers both
      // waits.
      if (!isCurrent(epoch)) throw authenticationRequired();
      return result;
    },

    async exchangeSheinOAuth(exchange) {
      const { epoch } = live;
      const { client, accessToken } = await open();
      if (!isCurrent(epoch)) throw accountChanged("账号已变化，请核对授权结果。");
      const result = await client.exchangeSheinOAuth({ accessToken, exchange });
      // The exchange may already have gone through for the earlier account, so the sentence points
      // back to that account, while the check before the call stops the exchange from being sent.
      if (!isCurrent(epoch)) throw accountChanged("账号已变化，请在原账号核对授权结果。");
      return result;
    },
  };
}

/** Names the member that a failed account cloud command was meant for. */
function concerning(error: unknown, dataId: string | null): unknown {
  // Marks the error object itself, so its code and stack are kept; errors of other kinds pass
  // through unmarked.
  if (error instanceof CloudClientError) error.dataId = dataId;
  return error;
}
