// Quotas as SHEIN reports them: numbers, numeric texts, or nothing at all.
import type { StoreCredential } from "../../../contracts/core/stores";

/** A whole number of 0 or above, or null when the value tells none. */
export function quotaInteger(value: unknown): number | null {
  if (typeof value !== "number" && (typeof value !== "string" || !value.trim())) return null;
  const number = Number(value);
  return Number.isSafeInteger(number) && number >= 0 ? number : null;
}

const BOOLEAN_TEXTS = new Map([["true", true], ["1", true], ["false", false], ["0", false]]);

export function optionalBoolean(value: unknown): boolean | null {
  return BOOLEAN_TEXTS.get(String(value).trim().toLowerCase()) ?? null;
}

export function quotaLabel<Quota extends object>(
  quota: Quota | null | undefined,
  remainingField: keyof Quota,
  totalField: keyof Quota,
): string {
  const remaining = quotaInteger(quota?.[remainingField]);
  const total = quotaInteger(quota?.[totalField]);
  if (remaining === null) return "-";
  return total === null ? `剩余 ${remaining}` : `${remaining} / ${total}`;
}

/** Why the store cannot take so many products, or "". The shelf quota never stands in the way. */
export function publishBlockReason(store: Pick<StoreCredential, "product_quota">, productCount = 1): string {
  const required = Math.max(1, Math.trunc(productCount) || 1);
  const remaining = quotaInteger(store.product_quota?.availableLimit);
  return remaining !== null && remaining < required ? `发品额度不足（需要 ${required}，剩余 ${remaining}）` : "";
}
