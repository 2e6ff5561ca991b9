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
