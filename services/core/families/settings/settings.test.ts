/*
 * Checks the settings routes from outside: how model keys are masked, kept and cleared per
 * provider, and which values of settings and exchange rates are refused with 422.
 */
import { expect, test } from "vitest";
import type { AppSettings } from "../../../../contracts/core/settings";
import { openTestCore } from "../../test-core";
import { settingsFamily } from "./settings";

test("model keys are kept per provider and never leave the Core", async () => {
  const { call } = openTestCore({ settings: settingsFamily });
  const save = (changes: object) => call<AppSettings>("PATCH", "/api/settings/model", changes);
  // The spaces around the key are there to be trimmed: the mask below ends in the key's last four
  // characters, a1b2, not in a space.
  const saved = await save({ text_model_provider: "agnes", text_model_api_key: " sk-secret-a1b2 " });
  expect(JSON.stringify(saved)).not.toContain("secret");
  expect(saved.text_model_api_key).toBe("••••••••a1b2");
  // A page that saves its form unchanged sends the mask back. That must keep the stored key, not
  // store the dots as a new one.
  expect((await save({ text_model_api_key: saved.text_model_api_key })).text_model_api_key).toBe("••••••••a1b2");
  // The configured flag follows the chosen provider, so it turns false for custom, while the key
  // of agnes is still held.
  expect(await save({ text_model_provider: "custom" })).toMatchObject({
    text_model_api_key_configured: false, text_model_api_key_configured_by_provider: { agnes: true, custom: false },
  });
  await save({ text_model_provider: "custom", text_model_name: "own-1", text_model_base_url: "https://own.example/v1", text_model_api_key: "sk-own-secret-c3d4" });
  // An empty string, unlike the mask, clears the key, and just for the provider being saved:
  // custom still has its own below.
  expect((await save({ text_model_provider: "agnes", text_model_api_key: "" })).text_model_api_key_configured).toBe(false);
  expect(await call("GET", "/api/settings/custom-models")).toMatchObject({ text: { name: "own-1", base_url: "https://own.example/v1", api_key: "••••••••c3d4" } });
});

test.each<[keyof AppSettings, unknown]>([
  ["import_concurrency", 11], ["import_concurrency", 2.5], ["publish_inventory", -1], ["publish_price_multiplier", 0],
  ["supplier_code_prefix", "a-b"], ["supplier_code_prefix", ""], ["text_model_provider", "unknown"],
  ["publish_concurrency", null], ["publish_inventory_rule", "unknown"], ["exchange_rate_enabled", "yes"],
])("the setting %s refuses %j", async (name, value) => {
  const { call } = openTestCore({ settings: settingsFamily });
  await call("PATCH", "/api/settings/model", { [name]: value }, 422);
});

// "Infinity" is greater than zero as a number, so a check of the size alone would let it through.
test.each(["abc", "0", "-3", "Infinity", ""])("the exchange rate %j is refused", async (cny_per_unit) => {
  const { call } = openTestCore({ settings: settingsFamily });
  await call("PUT", "/api/pricing-templates/exchange-rates/USD", { cny_per_unit }, 422);
});
