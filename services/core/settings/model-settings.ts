/*
 * Keeps the app's settings, checks changes and returns them with the keys masked. Three stored
 * values work together: the settings, the keys by model type and service, and the name and address
 * of the seller's own service. A write drops unknown names and checks the rest before it stores
 * anything, so that a refusal can stop it in time. The settings are stored with empty key fields;
 * `read` fills these with echoes from the separate keys.
 */
import { PRICE_MULTIPLIER, PUBLISHED_STOCK } from "../../../contracts/checks/publication-limits";
import type { AppSettings, CustomModelDefaults, ModelServiceOption, ModelType, WritableAppSettings } from "../../../contracts/core/settings";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { checkNumber, type Limits, whole } from "../number-rules";

/**
 * The ids also name the stored keys and are the accepted providers. A key stored under an id that
 * changes here would no longer be found.
 */
export const MODEL_SERVICES: ModelServiceOption[] = [
  {
    id: "agnes", display_name: "Agnes AI", text_models: ["agnes-3.0-flash", "agnes-2.5-flash"], image_models: ["agnes-image-2.5-flash", "agnes-image-2.1-flash"],
    default_text_model: "agnes-3.0-flash", default_image_model: "agnes-image-2.5-flash", base_url: "https://agnes.example/v1",
  },
  {
    id: "doubao", display_name: "火山方舟", text_models: [],
    image_models: ["doubao-seedream-5-0-260128", "doubao-seedream-5-0-lite-260128", "doubao-seedream-4-5-251128"],
    default_text_model: "", default_image_model: "doubao-seedream-5-0-260128", base_url: "https://ark.example/v3",
  },
  {
    id: "custom", display_name: "自定义服务", text_models: ["custom"], image_models: ["custom"],
    default_text_model: "", default_image_model: "", base_url: "",
  },
];

/**
 * Also the measure for changes: `write` drops a setting that has no entry here, and `checkChanges`
 * compares types with these values. A new setting therefore needs a default.
 */
const DEFAULTS: WritableAppSettings = {
  import_concurrency: 2, image_concurrency: 3, publish_concurrency: 2,
  publish_inventory_rule: "custom", publish_inventory: 100, publish_price_multiplier: 1,
  exchange_rate_enabled: true, supplier_code_rule: "custom", supplier_code_prefix: "CM",
  heat_map_enabled: true, heat_map_assignment_rule: "different",
  auto_rewrite_pack_copy_enabled: false, auto_rewrite_pack_copy_sources: ["SHEIN"],
  shein_import_proxy_enabled: false, shein_import_proxy_url: "",
  text_model_provider: "agnes", text_model_name: "agnes-3.0-flash", text_model_api_key: "", text_model_base_url: "https://agnes.example/v1",
  text_model_connect_timeout_seconds: 10, text_model_read_timeout_seconds: 120, text_model_max_retries: 2,
  image_model_provider: "agnes", image_model_name: "agnes-image-2.5-flash", image_model_api_key: "", image_model_base_url: "https://agnes.example/v1",
  image_model_connect_timeout_seconds: 10, image_model_read_timeout_seconds: 300, image_model_max_retries: 1,
};

/**
 * The limits and label that `checkNumber` receives. A setting listed here is checked by its range
 * alone; one in neither this table nor `CHOICES` is checked only for its type.
 */
const RANGES: Partial<Record<keyof WritableAppSettings, [Limits, string]>> = {
  import_concurrency: [whole(1, 10), "采集并发数"], image_concurrency: [whole(1, 10), "图片并发数"], publish_concurrency: [whole(1, 10), "发布并发数"],
  publish_inventory: [PUBLISHED_STOCK, "发布库存"], publish_price_multiplier: [PRICE_MULTIPLIER, "价格倍率"],
  text_model_connect_timeout_seconds: [whole(1, 120), "文案模型连接超时"], text_model_read_timeout_seconds: [whole(10, 600), "文案模型读取超时"],
  text_model_max_retries: [whole(0, 10), "文案模型重试次数"],
  image_model_connect_timeout_seconds: [whole(1, 120), "图片模型连接超时"], image_model_read_timeout_seconds: [whole(10, 600), "图片模型读取超时"],
  image_model_max_retries: [whole(0, 10), "图片模型重试次数"],
};

const SERVICES = MODEL_SERVICES.map(({ id }) => id);
const CHOICES: Partial<Record<keyof WritableAppSettings, string[]>> = {
  publish_inventory_rule: ["custom", "source"], supplier_code_rule: ["custom", "source"], heat_map_assignment_rule: ["same", "different"],
  text_model_provider: SERVICES, image_model_provider: SERVICES,
};

/**
 * Kept apart from the settings, whose model fields hold the service in use and are overwritten
 * when the seller changes to another.
 */
interface CustomService {
  name: string;
  base_url: string;
}

/**
 * By model type, then by service id: the same service can have one key for text and another for
 * images.
 */
type Keys = Record<ModelType, Record<string, string>>;

/** One service's; empty where none is stored. */
export type ServiceKeys = Record<ModelType, string>;

/** Shows that a key is there; the key itself never leaves the Core. */
const keyEcho = (key = "") => (key ? `••••••••${key.slice(-4)}` : "");
/**
 * A form sends back the echo it was shown. For a key that ends in 1234 that is eight dots and
 * 1234, and storing it would destroy the real key.
 */
const isEcho = (key: string) => key.includes("•");

export function createModelSettings(core: Core) {
  const stored = core.store.value<WritableAppSettings>("app-settings", DEFAULTS);
  const keys = core.store.value<Keys>("model-keys", { text: {}, image: {} });
  const custom = core.store.value<Record<ModelType, CustomService>>("custom-models", { text: { name: "", base_url: "" }, image: { name: "", base_url: "" } });

  function keyState(type: ModelType, provider: string) {
    const own = keys.get()[type];
    // Goes through the offered services, not the stored keys, so one without a key is listed too,
    // as false.
    const entries = MODEL_SERVICES.map(({ id }) => [id, own[id] ?? ""] as const);
    return {
      [`${type}_model_api_key`]: keyEcho(own[provider]),
      [`${type}_model_api_key_configured`]: Boolean(own[provider]),
      [`${type}_model_api_key_configured_by_provider`]: Object.fromEntries(entries.map(([id, key]) => [id, Boolean(key)])),
      [`${type}_model_api_keys_by_provider`]: Object.fromEntries(entries.map(([id, key]) => [id, keyEcho(key)])),
    };
  }

  function read(): AppSettings {
    // The key states are spread after the settings, so the echoes replace the empty key fields.
    const settings = stored.get();
    return {
      ...settings,
      ...keyState("text", settings.text_model_provider),
      ...keyState("image", settings.image_model_provider),
      model_service_options: MODEL_SERVICES,
    } as AppSettings;
  }

  function write(changes: Partial<WritableAppSettings>): AppSettings {
    // Drops what `read` adds, such as `model_service_options`, so a page may send back the whole
    // object it received.
    const known = Object.fromEntries(Object.entries(changes).filter(([name]) => name in DEFAULTS)) as Partial<WritableAppSettings>;
    checkChanges(known);
    const next = { ...stored.get(), ...known, text_model_api_key: "", image_model_api_key: "" };
    const nextKeys = keys.get();
    for (const type of ["text", "image"] as const) {
      // An absent key or an echo leaves the stored one alone. An emptied field overwrites it with
      // an empty key, which counts as none.
      const key = known[`${type}_model_api_key`]?.trim();
      // The provider comes from `next`, so a key sent together with a change to `doubao` is stored
      // for `doubao`, not for the service used before.
      if (key !== undefined && !isEcho(key)) nextKeys[type][next[`${type}_model_provider`]] = key;
    }
    keys.set(nextKeys);
    for (const type of ["text", "image"] as const) {
      // With another service in use, the last name and address of the seller's own stay as they
      // were, for `customServices` to offer again.
      if (next[`${type}_model_provider`] !== "custom") continue;
      custom.set({ ...custom.get(), [type]: { name: next[`${type}_model_name`], base_url: next[`${type}_model_base_url`] } });
    }
    stored.set(next);
    return read();
  }

  /** What the seller last entered for a service of their own, whichever is in use now. */
  function customServices(): CustomModelDefaults {
    const withKey = (type: ModelType) => ({ ...custom.get()[type], api_key: keyEcho(keys.get()[type].custom) });
    return { text: withKey("text"), image: withKey("image") };
  }

  return {
    read, write, customServices,
    // These are the whole keys, not echoes, so they must not go into an answer to the page.
    keysOf: (provider: string): ServiceKeys => ({ text: keys.get().text[provider] ?? "", image: keys.get().image[provider] ?? "" }),
    hasKey: (type: ModelType) => Boolean(keys.get()[type][stored.get()[`${type}_model_provider`]]),
  };
}

function checkChanges(changes: Partial<WritableAppSettings>): void {
  for (const [key, value] of Object.entries(changes)) {
    const name = key as keyof WritableAppSettings;
    const range = RANGES[name];
    const choices = CHOICES[name];
    // An emptied time-out or number of tries leaves the service its own.
    if (value === null && /_(seconds|retries)$/.test(name)) continue;
    // `null` needs its own test, because its type is "object", the same as that of the list of
    // sources.
    if (range) checkNumber(value, ...range);
    else if (value === null || typeof value !== typeof DEFAULTS[name] || (choices && !choices.includes(String(value)))) refuse(422, "设置内容无效，请重新选择或填写");
  }
  const prefix = changes.supplier_code_prefix;
  // "CM" passes; "CM-1" doesn't, nor does an empty prefix.
  if (prefix !== undefined && !/^[A-Za-z0-9]{1,24}$/.test(prefix)) refuse(422, "货号前缀只能包含英文字母和数字，最多 24 个字符");
}
