/*
 * Reads and changes settings kept by the Core, runs its storage backup and cleanup, and builds the
 * download addresses of its log and browser extension archives. Reads go through get and the other
 * calls through request; most of them also pass a small sample of the answer, holding a field the
 * answer should carry. Nothing is cached here, so a caller keeps the answer it gets or reads again
 * after a change. The two address builders send nothing and only join API_BASE to a path.
 */
import type {
  ActiveMarketSetting,
  AppSettings,
  ArchiveMetadata,
  CleanupPreview,
  CleanupResult,
  CustomModelDefaults,
  ExchangeRate,
  StorageUsage,
  WritableAppSettings,
} from "../../contracts/core/settings";
import { API_BASE, get, request } from "./client";

export const getActiveMarketSetting = (signal?: AbortSignal) =>
  get<ActiveMarketSetting>("/api/settings/active-market", { market_code: "" }, signal);

export const setActiveMarketSetting = (setting: ActiveMarketSetting) =>
  request<ActiveMarketSetting>("/api/settings/active-market", "PATCH", setting, { shape: { market_code: "" } });

export const getModelSettings = () => get<AppSettings>("/api/settings/model", { model_service_options: [] });

/**
 * Takes a partial set, so a caller may send just the fields it changes, while the answer is typed
 * as the whole AppSettings.
 */
export const updateModelSettings = (changes: Partial<WritableAppSettings>) =>
  request<AppSettings>("/api/settings/model", "PATCH", changes, { shape: { model_service_options: [] } });

export const getCustomModelDefaults = () => get<CustomModelDefaults>("/api/settings/custom-models", {});

export interface ImageModelTest {
  provider_name: string;
  model_name: string;
  prompt: string;
  negative_prompt: string;
  usage: string;
  size: string;
}

export const runImageModelTest = (test: ImageModelTest) =>
  request<{ width: number; height: number }>("/api/settings/model/test-image", "POST", test, { shape: { width: 0, height: 0 } });

export const getStorageUsage = () => get<StorageUsage>("/api/settings/storage", { sections: [] });

export const backupDatabase = () =>
  request<{ size_bytes: number }>("/api/settings/storage/database-backup", "POST", undefined, { shape: { size_bytes: 0 } });

export const getCleanupPreview = () => get<CleanupPreview>("/api/settings/storage/cleanup-preview", { categories: [] });

/**
 * The keys are wrapped as category_keys; an empty array is sent as it is, without a check here.
 */
export const cleanupStorage = (categoryKeys: string[]) =>
  request<CleanupResult>("/api/settings/storage/cleanup", "POST", { category_keys: categoryKeys }, { shape: { results: [] } });

export const logArchiveUrl = () => `${API_BASE}/api/logs/export`;

const RATES = "/api/pricing-templates/exchange-rates";

export const listExchangeRates = () => get<ExchangeRate[]>(`${RATES}/all`, []);

/**
 * The currency code picks the record: a rate for USD is put to a path ending in /USD, with the
 * whole rate as the body.
 */
export const saveExchangeRate = (rate: ExchangeRate) => request(`${RATES}/${rate.currency_code}`, "PUT", rate);

export const getExtensionArchiveMetadata = () =>
  get<ArchiveMetadata>("/api/imports/browser-extension/archive/metadata", { filename: "" });

export const extensionArchiveUrl = () => `${API_BASE}/api/imports/browser-extension/archive`;
