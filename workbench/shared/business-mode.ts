import type { BusinessMode } from "../../contracts/bridge";

export const BUSINESS_MODE_LABELS: Readonly<Record<BusinessMode, string>> = {
  SEMI_MANAGED: "半托管",
  SELF_OPERATED: "自运营",
  FULL_MANAGED: "全托管",
};

/** Screens word an unknown mode differently, so each passes its own text. */
export function businessModeText(mode: unknown, unknown: string): string {
  const key = typeof mode === "string" ? mode.trim() : "";
  return Object.hasOwn(BUSINESS_MODE_LABELS, key) ? BUSINESS_MODE_LABELS[key as BusinessMode] : unknown;
}

/** Older records name the mode by its Chinese label. */
export function businessModeLabel(mode: unknown): string {
  const text = typeof mode === "string" ? mode.trim() : "";
  return Object.values(BUSINESS_MODE_LABELS).includes(text) ? text : businessModeText(text, "未知");
}

/** A record keeps the mode under which it was published; the store's own may have changed since. */
export function storeBusinessModeLabel(
  record: { business_mode?: string | undefined },
  store?: { supplier_business_mode?: string | undefined },
): string {
  return businessModeLabel(record.business_mode || store?.supplier_business_mode);
}
