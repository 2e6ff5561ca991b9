/*
 * Checks the purchase price snapshot of a publication. The field checks build a row, rows build
 * the snapshot, and the exported function then adds the rules that span several rows: the count
 * against the total, and uniqueness.
 */
import { isRecord } from "../../../contracts/checks/contract-values";
import { type Check, integer, isBoolean, listOf, matching, oneOf, record } from "../../../contracts/checks/record-checks";

const name = matching(/^[^\u0000-\u001f\u007f]{1,160}$/);

/**
 * The offset is required because Date.parse would read a date and time without one in the local
 * zone of the machine.
 */
const capturedAt: Check = (value) =>
  typeof value === "string" &&
  value.length <= 50 &&
  /(Z|[+-]\d\d:\d\d)$/.test(value) &&
  Number.isFinite(Date.parse(value));

/**
 * The lookahead in the amount demands a digit other than zero: "0.50" passes, while "0.00" and
 * "01" fail.
 */
const row = record(
  {
    sourceSnapshotId: matching(/^source-price-[0-9a-f]{64}$/),
    supplierSku: name,
    sourceVariantId: name,
    amount: matching(/^(?=.*[1-9])(0|[1-9]\d{0,15})(\.\d{1,6})?$/),
    currency: matching(/^[A-Z]{3}$/),
  },
  { platformSku: name, platformSkc: name, capturedAt, unit: oneOf("piece", "pair", "set", "pack") },
);

const snapshot = record({
  schemaVersion: oneOf(1),
  basis: oneOf("frozen_capture", "manual_cost"),
  totalSkuCount: integer(1, 5_000),
  complete: isBoolean,
  items: listOf(row, 1, 1_000),
});

const distinct = (items: Record<string, unknown>[], key: string) =>
  new Set(items.map((item) => item[key])).size === items.length;

/** The purchase prices recorded with a publication: one row for each seller SKU. */
export function purchaseShape(value: unknown): boolean {
  if (!snapshot(value) || !isRecord(value)) return false;
  const items = value.items as Record<string, unknown>[];
  const total = value.totalSkuCount as number;
  // With a total of 5, a complete snapshot needs exactly 5 rows; an incomplete one may hold 3 but
  // not 6.
  return (
    (value.complete === true ? items.length === total : items.length <= total) &&
    distinct(items, "sourceSnapshotId") &&
    distinct(items, "supplierSku")
  );
}
