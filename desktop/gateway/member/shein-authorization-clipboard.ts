import type { Platform } from "../../platform/types";
import { BASE64URL_43, matches } from "../../../contracts/checks/contract-values";
import { authorizationParameters, isFixedAuthorizationUrl, MAX_AUTHORIZATION_URL_LENGTH } from "./shein-oauth";

const REFUSAL = "Invalid SHEIN authorization URL.";

/** Only a checked authorization URL reaches the clipboard. Every failure has the same text, which names nothing of the system. */
export async function copySheinAuthorizationUrl(clipboard: Platform["clipboard"], value: unknown): Promise<true> {
  const state = typeof value === "string" ? authorizationParameters(value)?.get("state") : undefined;
  if (
    typeof value !== "string" ||
    value.length > MAX_AUTHORIZATION_URL_LENGTH ||
    !matches(state, BASE64URL_43) ||
    !isFixedAuthorizationUrl(value, state)
  ) {
    throw new Error(REFUSAL);
  }
  try {
    await clipboard.writeText(value);
  } catch (error) {
    throw new Error(REFUSAL, { cause: error });
  }
  return true;
}
