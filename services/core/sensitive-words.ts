/*
 * Gives the stored settings for sensitive title words, with defaults until some are saved.
 */
import type { TitleSensitiveSettings } from "../../contracts/core/title-sensitive";
import type { Core } from "./core";

export const sensitiveSettingsOf = (core: Core) =>
  core.store.value<TitleSensitiveSettings>("title-sensitive-settings", { words: ["最好", "第一", "free shipping"], store_credential_id: null });
