/*
 * Checks the rules behind the settings pages with plain values: which tab an address opens, what
 * the payloads carry, what a provider's form starts with, which clean-up keys stay ticked and
 * which exchange rates are filled in. Each case calls a function and compares what it returns,
 * without rendering a page. The larger fixtures are partial objects cast to their types, so a rule
 * that begins to read another field meets undefined here, not a compile error.
 */
import { describe, expect, it } from "vitest";
import type { AppSettings, CleanupCategory, ModelServiceOption } from "../../../contracts/core/settings";
import { toggleCleanupKey } from "./cleanup-selection";
import { buildCollectionSettingsPayload } from "./collection-payload";
import { exchangeRateValues } from "./exchange-rates";
import { buildModelPayload, buildTestPayload, isKeyConfigured, startingChoice, type ModelChoice } from "./model-provider-state";
import { firstSettingsTab } from "./settings-tabs";

// Of two section parameters the first one counts, as URLSearchParams.get returns the first match.
it.each([
  ["#/settings?section=models", "models"],
  ["#/settings?section=store&section=models", "store"],
  ["#/settings?section=unknown", "system"],
  ["#/settings?section=", "system"],
  ["#/settings", "system"],
])("%s opens the tab %s", (hash, tab) => expect(firstSettingsTab(hash)).toBe(tab));

describe("collection settings", () => {
  // A typed prefix is trimmed and wins, so " AB " over "OLD" gives "AB"; without one the stored
  // prefix is trimmed and used, and if that is empty too, "XX" is sent.
  it.each([
    [{ supplier_code_prefix: " AB " }, "OLD", "AB"],
    [{}, " OLD ", "OLD"],
    [{}, "", "XX"],
  ])("never sends an empty prefix: %o over %o", (values, stored, prefix) =>
    expect(buildCollectionSettingsPayload(values, stored).supplier_code_prefix).toBe(prefix));

  it("leaves a hidden stock as it is stored, and clears a hidden proxy address", () => {
    const sent = buildCollectionSettingsPayload({ publish_inventory_rule: "source" });
    expect(sent).not.toHaveProperty("publish_inventory");
    expect(sent).toMatchObject({ heat_map_assignment_rule: "same", shein_import_proxy_url: "", auto_rewrite_pack_copy_enabled: false });
  });
});

describe("model settings", () => {
  // The blank key and the padded address show the trimming; the null timeout and the zero retries
  // must come through as they are, not be dropped as falsy.
  const choice: ModelChoice = {
    provider: "custom", name: "m", api_key: "  ", base_url: " https://a.example/v1 ",
    connect_timeout_seconds: null, read_timeout_seconds: 60, max_retries: 0,
  };

  it("an empty key keeps the stored one, except when a custom service is tested or the key is cleared", () => {
    // toEqual ignores properties that are undefined, so this case proves that no key value is
    // passed on.
    expect(buildModelPayload("text", choice, "keeps")).toEqual({
      text_model_provider: "custom", text_model_name: "m", text_model_base_url: "https://a.example/v1",
      text_model_connect_timeout_seconds: null, text_model_read_timeout_seconds: 60, text_model_max_retries: 0,
    });
    expect(buildTestPayload("text", choice).text_model_api_key).toBe("");
    expect(buildTestPayload("image", { ...choice, provider: "agnes" })).not.toHaveProperty("image_model_api_key");
    expect(buildTestPayload("image", { ...choice, api_key: " k " }).image_model_api_key).toBe("k");
  });

  // The key of each provider is recorded in another place: the saved provider has the general
  // fields, custom has a flag of its own, and other has only a masked key.
  const settings = {
    text_model_provider: "agnes", text_model_name: "saved", text_model_base_url: "https://saved.example", text_model_api_key: "••••1",
    text_model_api_key_configured: true,
    text_model_api_key_configured_by_provider: { custom: false },
    text_model_api_keys_by_provider: { other: "••••2" },
  } as unknown as AppSettings;
  const option = (id: string) =>
    ({ id, base_url: `https://${id}.example`, default_text_model: `${id}-model` }) as unknown as ModelServiceOption;
  const customDefaults = { text: { name: "", base_url: "https://mine.example", api_key: "••••3" } };
  const drafts = { text: { drafted: { name: "typed", base_url: "", api_key: "" } }, image: {} };

  // One row for each source: a draft wins even with its empty address, the saved provider takes
  // the saved values, custom takes its defaults, and other combines the option's model and address
  // with its own masked key.
  it.each([
    ["drafted", { name: "typed", base_url: "", api_key: "" }],
    ["agnes", { name: "saved", base_url: "https://saved.example", api_key: "••••1" }],
    ["custom", { name: "", base_url: "https://mine.example", api_key: "••••3" }],
    ["other", { name: "other-model", base_url: "https://other.example", api_key: "••••2" }],
  ])("the provider %s starts with %o", (id, start) =>
    expect(startingChoice("text", option(id), { settings, customDefaults, drafts })).toEqual({ provider: id, ...start }));

  // The saved provider has no flag of its own and still counts as configured; a masked key without
  // a flag, as for other, does not.
  it.each([
    ["agnes", true],
    ["custom", false],
    ["other", false],
    [undefined, false],
  ])("a key is configured for %s: %s", (provider, configured) =>
    expect(isKeyConfigured(settings, "text", provider)).toBe(configured));
});

it("a clean-up category gives up those in conflict with it, not those that conflict the other way", () => {
  const category = (key: string, conflicts_with: string[]) => ({ key, conflicts_with }) as CleanupCategory;
  // Only a names b as a conflict, so ticking a removes b, while ticking b leaves a in place.
  const [a, b] = [category("a", ["b"]), category("b", [])];
  expect(toggleCleanupKey(["b", "c"], a, true)).toEqual(["c", "a"]);
  expect(toggleCleanupKey(["c", "a"], b, true)).toEqual(["c", "a", "b"]);
  expect(toggleCleanupKey(["a", "b"], a, false)).toEqual(["b"]);
});

it("proposes an exchange rate only where the Core has none", () => {
  // USD keeps its stored 7.2, the blank EUR rate becomes 7.7613, and the currencies without a row
  // come back empty.
  const stored = [{ currency_code: "USD", cny_per_unit: "7.2", status: "启用" }, { currency_code: "EUR", cny_per_unit: "", status: "启用" }];
  expect(exchangeRateValues(stored)).toEqual({ USD: "7.2", GBP: "", CAD: "", MXN: "", EUR: "7.7613" });
});
