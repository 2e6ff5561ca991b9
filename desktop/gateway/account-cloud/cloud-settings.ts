/*
 * Decides which settings may travel through the account cloud, and strips retired Google
 * connections from them. settingsShape is the gate: it joins a size limit, a search for refused
 * keys and the exact shape built from the section checks above it. retireGoogleSettings relies on
 * that gate having passed, because it reads each connection's provider without testing it.
 */
import { GRSAI_BASE_URLS } from "../../../contracts/grsai-routes";
import { isRecord, type JsonRecord } from "../../../contracts/checks/contract-values";
import { noInjectedIdentity } from "./cloud-identity-guard";
import { lineText, pageAddress, text } from "./cloud-values";
import { anything, type Check, copyJson, integer, isBoolean, jsonBytes, listOf, matching, oneOf, record } from "../../../contracts/checks/record-checks";

const MAX_SETTINGS_BYTES = 65_536;

const baseUrl: Check = (value) => lineText(2_048)(value) && (value === "" || pageAddress(value)?.search === "");

/**
 * Google is still accepted as a provider, or settings that hold one would be refused whole before
 * they could be retired.
 */
const model = record(
  { provider: oneOf("agnes", "google", "custom"), model: lineText(160), baseUrl },
  {
    apiKey: lineText(4_096),
    connectTimeoutSeconds: integer(1, 120),
    readTimeoutSeconds: integer(10, 1_800),
    maxRetries: integer(0, 5),
  },
);

const aiRedesign = record(
  { instruction: text(4_000), mode: oneOf("background", "model", "custom") },
  {
    negativeInstruction: text(4_000),
    customInstruction: text(4_000),
    customNegativeInstruction: text(4_000),
    referenceUnderstandingEnabled: isBoolean,
    provider: oneOf("agnes", "grsai", "google"),
    agnesImageModel: lineText(160),
    agnesVisionModel: lineText(160),
    grsaiImageModel: lineText(160),
    grsaiVisionModel: lineText(160),
    googleImageModel: lineText(160),
    googleVisionModel: lineText(160),
    grsaiApiKey: lineText(4_096),
    googleApiKey: lineText(4_096),
    grsaiBaseUrl: oneOf(...GRSAI_BASE_URLS),
    grsaiImageSize: oneOf("1K", "2K", "4K"),
    grsaiQuality: oneOf("auto", "low", "medium", "high", "xhigh", "max"),
    grsaiAspectRatio: lineText(32),
    grsaiTimeoutSeconds: integer(30, 600),
    googleTimeoutSeconds: integer(10, 1_800),
  },
);

/**
 * Only the names are fixed. Their values may be anything that the size limit and the search for
 * refused keys in settingsShape let through.
 */
const PREFERENCES = [
  "activeMarket", "importConcurrency", "imageConcurrency", "publishConcurrency", "publishInventoryRule", "publishInventory",
  "publishPriceMultiplier", "exchangeRateEnabled", "heatMapEnabled", "heatMapAssignmentRule", "autoRewritePackCopyEnabled",
  "autoRewritePackCopySources", "supplierCodeRule", "supplierCodePrefix",
];

/**
 * Number.isFinite does not convert, so the string "1" is refused like NaN or infinity. An empty
 * record passes.
 */
const currencyRates: Check = (value) =>
  isRecord(value) &&
  Object.keys(value).length <= 50 &&
  Object.entries(value).every(([code, rate]) => /^[A-Z]{3}$/.test(code) && Number.isFinite(rate) && (rate as number) > 0);

/**
 * Forbids control characters, tabs and line breaks included, but lets an empty word through. The
 * backslashes are doubled because the pattern is built from a string.
 */
const word = (most: number) => matching(new RegExp(`^[^\\u0000-\\u001f\\u007f]{0,${most}}$`));
const words = listOf(word(80), 0, 500);

const titleSettings = record(
  {},
  {
    brandWords: words,
    sensitiveWords: words,
    excludedBrandWords: words,
    extraKeywords: listOf(word(100), 0, 100),
    keywordSuggestions: isBoolean,
  },
);

/**
 * Each section may be missing; only the schema version is required.
 */
const settings = record(
  { schemaVersion: oneOf(1) },
  {
    models: record({}, { text: model, image: model }),
    aiRedesign,
    preferences: record({}, Object.fromEntries(PREFERENCES.map((name) => [name, anything]))),
    currencyRates,
    titleSettings,
  },
);

/**
 * The search for refused keys cannot be left to the shape, since preferences take any value.
 */
export const settingsShape: Check = (value) =>
  jsonBytes(value) <= MAX_SETTINGS_BYTES && noInjectedIdentity(value) && settings(value);

const GOOGLE_FIELDS = ["googleImageModel", "googleVisionModel", "googleApiKey", "googleTimeoutSeconds"];

/** Google connections are no longer offered: they pass the check, but travel in neither direction. */
export function retireGoogleSettings(value: JsonRecord): JsonRecord {
  // Works on a copy, so the value passed in stays unchanged.
  const copy = copyJson(value) as { models?: Record<string, { provider: string }>; aiRedesign?: JsonRecord };
  if (copy.models) {
    // With a Google text model and a custom image model, only the image model is kept. If none is
    // left, the section is removed.
    const kept = Object.entries(copy.models).filter(([, connection]) => connection.provider !== "google");
    if (kept.length > 0) copy.models = Object.fromEntries(kept);
    else delete copy.models;
  }
  if (copy.aiRedesign) {
    for (const field of GOOGLE_FIELDS) delete copy.aiRedesign[field];
    // Only a Google provider is replaced; a missing one stays missing.
    if (copy.aiRedesign.provider === "google") copy.aiRedesign.provider = "agnes";
  }
  return copy;
}
