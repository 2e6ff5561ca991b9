import type { Platform } from "../../platform/types";
import { BASE64URL_43, matches } from "../../../contracts/checks/contract-values";
import { authorizationParameters, isFixedAuthorizationUrl, MAX_AUTHORIZATION_URL_LENGTH } from "./shein-oauth";

/** Only a checked authorization URL reaches the clipboard; anything else fails and leaves it as it was. */
export async function copySheinAuthorizationUrl(clipboard: Platform["clipboard"], value: unknown): Promise<true> {
  const state = typeof value === "string" ? authorizationParameters(value)?.get("state") : undefined;
  if (
    typeof value !== "string" ||
    value.length > MAX_AUTHORIZATION_URL_LENGTH ||
    !matches(state, BASE64URL_43) ||
    !isFixedAuthorizationUrl(value, state)
  ) {
    throw new Error("Invalid SHEIN authorization URL.");
  }
  await clipboard.writeText(value);
  return true;
}
