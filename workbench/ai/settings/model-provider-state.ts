// The model settings are kept once for texts and once for images, under the same names with another prefix.
import { plainCode } from "../../../contracts/checks/plain-code";
import type { AppSettings, CustomModelDefaults, ModelServiceOption, ModelSettings, ModelType } from "../../../contracts/core/settings";
import { agnesModelLabel } from "../agnes/agnes-models";

export interface ModelChoice {
  provider: string;
  name: string;
  api_key: string;
  base_url: string;
  connect_timeout_seconds: number | null;
  read_timeout_seconds: number | null;
  max_retries: number | null;
}

const FIELDS = [
  "provider",
  "name",
  "api_key",
  "base_url",
  "connect_timeout_seconds",
  "read_timeout_seconds",
  "max_retries",
] as const satisfies (keyof ModelChoice)[];

export const modelField = <Field extends keyof ModelChoice>(type: ModelType, field: Field) => `${type}_model_${field}` as const;

export const modelFields = (type: ModelType) => FIELDS.map((field) => modelField(type, field));

export function modelChoiceOf(type: ModelType, settings: ModelSettings): ModelChoice {
  return Object.fromEntries(FIELDS.map((field) => [field, settings[modelField(type, field)]])) as unknown as ModelChoice;
}

export const isSameChoice = (one: ModelChoice, other: ModelChoice) => JSON.stringify(one) === JSON.stringify(other);

export function modelFormValues(type: ModelType, choice: Partial<ModelChoice>): Partial<ModelSettings> {
  return Object.fromEntries(Object.entries(choice).map(([field, value]) => [`${type}_model_${field}`, value]));
}

/** Without a key in the request the stored one stays; an empty one clears it. */
export function buildModelPayload(type: ModelType, choice: ModelChoice, emptyKey: "keeps" | "clears"): Partial<ModelSettings> {
  const { api_key, ...rest } = choice;
  const key = plainCode(api_key ?? "");
  return modelFormValues(type, {
    ...rest,
    base_url: choice.base_url?.trim() ?? "",
    ...((key || emptyKey === "clears") && { api_key: key }),
  });
}

/** A test runs with what the form shows, so the empty key of a custom service is tested as empty. */
export const buildTestPayload = (type: ModelType, choice: ModelChoice) =>
  buildModelPayload(type, choice, choice.provider === "custom" ? "clears" : "keeps");

export function isKeyConfigured(settings: AppSettings | undefined, type: ModelType, provider: string | undefined): boolean {
  if (!settings || !provider) return false;
  const known = settings[`${type}_model_api_key_configured_by_provider`]?.[provider];
  return known ?? (provider === settings[`${type}_model_provider`] && Boolean(settings[`${type}_model_api_key_configured`]));
}

function keyEchoOf(settings: AppSettings | undefined, type: ModelType, provider: string): string {
  const saved = provider === settings?.[`${type}_model_provider`] ? settings[`${type}_model_api_key`] : "";
  return settings?.[`${type}_model_api_keys_by_provider`]?.[provider] ?? saved;
}

export type ModelDraft = Pick<ModelChoice, "name" | "base_url" | "api_key">;

/** Per model type and provider: what the form held when the provider was left. */
export type ModelDrafts = Record<ModelType, Record<string, ModelDraft>>;

interface SwitchContext {
  settings: AppSettings | undefined;
  customDefaults: CustomModelDefaults;
  drafts: ModelDrafts;
}

/** What the form shows for a provider that has just been chosen. An empty text is a value; only a missing one falls back. */
export function startingChoice(type: ModelType, option: ModelServiceOption, { settings, customDefaults, drafts }: SwitchContext) {
  const saved = settings?.[`${type}_model_provider`] === option.id ? modelChoiceOf(type, settings) : undefined;
  const start: Partial<ModelDraft> | undefined =
    drafts[type][option.id] ?? saved ?? (option.id === "custom" ? customDefaults[type] : undefined);
  return {
    provider: option.id,
    name: start?.name ?? option[`default_${type}_model`],
    base_url: start?.base_url ?? option.base_url,
    api_key: start?.api_key ?? keyEchoOf(settings, type, option.id),
  };
}

const MODEL_DISPLAY_NAMES: Readonly<Record<string, string>> = {
  "doubao-seedream-5-0-260128": "Doubao-Seedream-5.0-pro",
  "doubao-seedream-5-0-lite-260128": "Doubao-Seedream-5.0-lite",
  "doubao-seedream-4-5-251128": "Doubao-Seedream-4.5",
};

export const modelChoiceOptions = (models: readonly string[]) =>
  models.map((id) => ({ value: id, label: MODEL_DISPLAY_NAMES[id] ?? agnesModelLabel(id) }));
