import { BASE64URL_43, hasExactOwnKeys, isRecord, matches } from "../../../contracts/checks/contract-values";

/** What the Core shows for a token of its own: the nonce of its run and one of the request. */
export interface CoreAuthorizationRequest {
  readonly instanceNonce: string;
  readonly requestNonce: string;
}

export const isCoreAuthorizationRequest = (value: unknown): value is CoreAuthorizationRequest =>
  isRecord(value) &&
  hasExactOwnKeys(value, ["instanceNonce", "requestNonce"]) &&
  matches(value.instanceNonce, BASE64URL_43) &&
  matches(value.requestNonce, BASE64URL_43);
