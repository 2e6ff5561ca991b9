/*
 * Checks and sends the requests for login, renewal, password change, logout and core
 * authorization. Each one tests its fields first and throws the invalid-request error before
 * anything goes out. The replies to login, renewal and password change are returned as they
 * arrive, so their contents are for the caller to check. No state is kept here: tokens come in
 * with each call.
 */
import { isBoundedText, isRecord, type JsonRecord } from "../../contracts/checks/contract-values";
import { type CoreAuthorizationRequest, isCoreAuthorizationRequest } from "../gateway/member/core-authorization";
import { isAccessToken } from "../../contracts/checks/access-token";
import type { CloudRequest } from "./cloud-request";
import { invalidRequest } from "./error-messages";

interface LoginInput {
  username: string;
  password: string;
  deviceName: string;
  appVersion: string;
}

interface RefreshInput {
  refreshToken: string;
  appVersion: string;
}

interface PasswordChangeInput {
  accessToken: string;
  currentPassword: string;
  nextPassword: string;
  appVersion: string;
}

interface CoreAuthorizationInput extends CoreAuthorizationRequest {
  accessToken: string;
  appVersion: string;
}

/**
 * Anything but a string becomes empty text, which then fails the minimum length of 1. Blank names
 * are refused the same way.
 */
const trimmed = (value: unknown) => (typeof value === "string" ? value.trim() : "");

/**
 * The asserts clause lets the compiler treat the tested values as valid in the lines that follow.
 */
function demand(condition: boolean): asserts condition {
  if (!condition) throw invalidRequest();
}

/** The requests that begin, keep and end a member session. */
export function createSessionRequests(request: CloudRequest) {
  return {
    async login(input: LoginInput): Promise<JsonRecord> {
      demand(isRecord(input));
      // Taken as typed, because blanks at either end can belong to a password.
      const { password } = input;
      // The names on the left must keep the order of the list on the right. The service knows the
      // app version as pluginVersion.
      const [username, deviceName, pluginVersion] = [input.username, input.deviceName, input.appVersion].map(trimmed);
      demand(isBoundedText(username, 1, 128) && isBoundedText(password, 1, 128));
      demand(isBoundedText(deviceName, 1, 255) && isBoundedText(pluginVersion, 1, 128));
      return request("api/v1/plugin/login", { method: "POST", body: { username, password, deviceName, pluginVersion } });
    },

    async refresh(input: RefreshInput): Promise<JsonRecord> {
      demand(isRecord(input));
      // Not trimmed: the token has to go back exactly as it was issued.
      const { refreshToken } = input;
      const pluginVersion = trimmed(input.appVersion);
      demand(isBoundedText(refreshToken, 1, 128) && isBoundedText(pluginVersion, 1, 128));
      return request("api/v1/plugin/refresh", { method: "POST", body: { refreshToken, pluginVersion } });
    },

    async changePassword(input: PasswordChangeInput): Promise<JsonRecord> {
      demand(isRecord(input));
      const { accessToken, currentPassword, nextPassword } = input;
      const pluginVersion = trimmed(input.appVersion);
      demand(isAccessToken(accessToken) && isBoundedText(pluginVersion, 1, 128));
      demand(isBoundedText(currentPassword, 1, 128) && isBoundedText(nextPassword, 1, 4_096));
      const body = { currentPassword, nextPassword, pluginVersion };
      return request("api/v1/plugin/password/change", { method: "POST", accessToken, body });
    },

    async logout(input: { accessToken: string }): Promise<void> {
      demand(isRecord(input) && isAccessToken(input.accessToken));
      // The reply is ignored; a logout succeeds if the request doesn't throw.
      await request("api/v1/plugin/logout", { method: "POST", accessToken: input.accessToken, body: {} });
    },

    async getCoreAuthorization(input: CoreAuthorizationInput): Promise<{ token: string }> {
      demand(isRecord(input));
      const { accessToken, instanceNonce, requestNonce } = input;
      // Picked out so that the check sees the two nonces alone, without the bearer and version
      // that the input also holds.
      const nonces = { instanceNonce, requestNonce };
      const pluginVersion = trimmed(input.appVersion);
      demand(isAccessToken(accessToken) && isBoundedText(pluginVersion, 1, 128));
      demand(isCoreAuthorizationRequest(nonces));
      const body = { pluginVersion, ...nonces };
      // Only the token is passed on, and it must have the form of an access token; other fields of
      // the reply are dropped.
      const { token } = await request("api/v1/plugin/core-authorization", { method: "POST", accessToken, body });
      demand(isAccessToken(token));
      return { token };
    },
  };
}
