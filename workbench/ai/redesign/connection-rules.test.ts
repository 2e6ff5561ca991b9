/*
 * Checks the rules for editing an image connection: which output values survive a change of model,
 * when saving is allowed and what is sent. All cases start from one valid grsai connection and
 * override single fields, so a row shows exactly what makes the difference.
 */
import { expect, it } from "vitest";
import type { ImageConnection } from "../../../contracts/core/redesign";
import { canSaveConnection, connectionOrder, withSupportedOutput } from "./connection-rules";

/**
 * Every model has no qualities and a default ratio "9:9" that its own list lacks, so quality must
 * end at the fallback "auto" and ratio at the first listed value.
 */
const model = (id: string, image_sizes: string[], default_image_size: string) => ({
  id, label: id, image_sizes, default_image_size, qualities: [], aspect_ratios: ["1:1"], default_quality: "high", default_aspect_ratio: "9:9",
});
/**
 * The stored size "4K" is offered by B but not by A, and "max" and "3:4" by none of the three
 * models. The cast allows leaving out fields that these rules do not need here.
 */
const connection = {
  revision: 3, provider: "grsai", grsai_image_model: "A", grsai_image_size: "4K", grsai_quality: "max", grsai_aspect_ratio: "3:4", grsai_timeout_seconds: 120,
  grsai_api_key_configured: true, grsai_key_unavailable: false,
  grsai_models: [model("A", ["1K", "2K"], "2K"), model("B", ["1K", "4K"], "1K"), model("C", [], "2K")],
} as unknown as ImageConnection;

// A lacks "4K" and takes its default "2K"; B keeps "4K" although its default is "1K"; C lists no
// sizes, so its default "2K" is passed over for "1K"; an unknown model leaves everything
// untouched.
it.each([
  ["A", "2K", "auto", "1:1"],
  ["B", "4K", "auto", "1:1"],
  ["C", "1K", "auto", "1:1"],
  ["unknown", "4K", "max", "3:4"],
])("output of model %s: %s, %s, %s", (grsai_image_model, ...expected) => {
  const { grsai_image_size, grsai_quality, grsai_aspect_ratio } = withSupportedOutput({ ...connection, grsai_image_model });
  expect([grsai_image_size, grsai_quality, grsai_aspect_ratio]).toEqual(expected);
});

// The last row has neither key nor valid wait and may still be saved, because those checks apply
// to grsai alone.
it.each([
  ["a stored key", {}, { typed: "", clearing: false }, true],
  ["a stored key that this save deletes", {}, { typed: "", clearing: true }, false],
  ["no key but blanks", { grsai_api_key_configured: false }, { typed: "  ", clearing: false }, false],
  ["a typed key", { grsai_api_key_configured: false }, { typed: " k ", clearing: false }, true],
  ["a model that the catalogue lacks", { grsai_image_model: "X" }, { typed: "k", clearing: false }, false],
  ["a wait that is no number", { grsai_timeout_seconds: NaN }, { typed: "", clearing: false }, false],
  ["the other provider, without any key or wait", { provider: "agnes", grsai_api_key_configured: false, grsai_timeout_seconds: NaN }, { typed: "", clearing: false }, true],
] as const)("saving with %s", (_name, changes, key, expected) => {
  expect(canSaveConnection({ ...connection, ...changes }, key)).toBe(expected);
});

it("sends neither the catalogue nor an untouched key", () => {
  // Filtering the property names proves absence, which is stricter than a value of undefined:
  // blanks must not add a key at all.
  expect(Object.keys(connectionOrder(connection, { typed: " ", clearing: false })).filter((key) => /models|key/.test(key))).toEqual([]);
  expect(connectionOrder(connection, { typed: " new ", clearing: false }).grsai_api_key).toBe("new");
});
