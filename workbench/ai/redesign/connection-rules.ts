/*
 * Holds the rules of the image connection form as pure functions. An edited connection first
 * passes withSupportedOutput, so that its output values fit the chosen model; canSaveConnection
 * then decides whether it may be saved, and connectionOrder builds the body to send. The model is
 * always looked up by id in the catalogue that the connection itself carries. What was typed for
 * the key travels separately as a KeyChange.
 */
import { plainCode } from "../../../contracts/checks/plain-code";
import type { GrsaiModel, ImageConnection } from "../../../contracts/core/redesign";
import type { ImageConnectionOrder } from "../../core-api/redesign";
import { numberProblem } from "../../shared/fields/number-limits";

const PROVIDERS: Readonly<Record<string, string>> = {
  agnes: "Agnes",
  grsai: "Grsai 中转",
  google: "历史 Google（已停用）",
};

/**
 * Undefined for an absent or unlisted provider, so that callers can choose their own words for it.
 */
export const providerName = (provider: string | undefined): string | undefined => PROVIDERS[provider ?? ""];

/**
 * Undefined when the catalogue is absent or does not list the chosen id; callers must handle both.
 */
export const chosenModel = (connection: ImageConnection): GrsaiModel | undefined =>
  connection.grsai_models?.find((model) => model.id === connection.grsai_image_model);

/**
 * Keeps the current value if it is listed, else takes the preferred one if that is listed, else
 * the first. With "4K" current, ["1K", "2K"] listed and "2K" preferred the result is "2K".
 */
function supported(current: string, listed: string[] | undefined, preferred: string, fallback: string): string {
  // With nothing listed even the preferred value is ignored.
  if (!listed?.length) return fallback;
  return [current, preferred].find((value) => listed.includes(value)) ?? listed[0] ?? fallback;
}

/** Moves size, quality and ratio to values that the chosen model supports. */
export function withSupportedOutput(connection: ImageConnection): ImageConnection {
  const model = chosenModel(connection);
  // Without a catalogue entry there is nothing to judge by, so the stored values stay as they are.
  if (!model) return connection;
  return {
    ...connection,
    grsai_image_size: supported(connection.grsai_image_size, model.image_sizes, model.default_image_size, "1K"),
    grsai_quality: supported(connection.grsai_quality, model.qualities, model.default_quality, "auto"),
    grsai_aspect_ratio: supported(connection.grsai_aspect_ratio, model.aspect_ratios, model.default_aspect_ratio, "auto"),
  };
}

/**
 * Whole seconds from 30 to 600, shared by the input field and the check before saving, so both
 * accept the same numbers.
 */
export const WAIT_LIMITS = { min: 30, max: 600, decimals: 0, missing: "请输入请求等待时间" };

const isWaitValid = ({ grsai_timeout_seconds }: ImageConnection) => !numberProblem(grsai_timeout_seconds, WAIT_LIMITS);

/** What the member typed or ticked for the stored key, which itself never comes back to the page. */
export interface KeyChange {
  typed: string;
  clearing: boolean;
}

export function canSaveConnection(connection: ImageConnection, { typed, clearing }: KeyChange): boolean {
  if (connection.provider !== "grsai") return true;
  // A stored key that this save deletes cannot serve as the key, so then one must be typed.
  const stored = connection.grsai_api_key_configured && !clearing;
  return chosenModel(connection) !== undefined && isWaitValid(connection) && (stored || plainCode(typed) !== "");
}

/** What the Core may add to a connection for reading never goes back. */
export function connectionOrder(connection: ImageConnection, { typed, clearing }: KeyChange): ImageConnectionOrder {
  // The fields are named one by one instead of spreading the connection, which keeps the catalogue
  // and the key flags out. A new setting has to be added here to be saved. Spreading a false or
  // empty condition adds no property, so an untouched key is not mentioned at all.
  return {
    revision: connection.revision,
    provider: connection.provider,
    reference_understanding_enabled: connection.reference_understanding_enabled,
    agnes_image_model: connection.agnes_image_model,
    agnes_vision_model: connection.agnes_vision_model,
    grsai_base_url: connection.grsai_base_url,
    grsai_image_model: connection.grsai_image_model,
    grsai_vision_model: connection.grsai_vision_model,
    grsai_image_size: connection.grsai_image_size,
    grsai_quality: connection.grsai_quality,
    grsai_aspect_ratio: connection.grsai_aspect_ratio,
    // The other provider doesn't show it, so there it must not hold up the save.
    ...(isWaitValid(connection) && { grsai_timeout_seconds: connection.grsai_timeout_seconds }),
    ...(plainCode(typed) && { grsai_api_key: plainCode(typed) }),
    ...(clearing && { clear_grsai_key: true }),
  };
}
