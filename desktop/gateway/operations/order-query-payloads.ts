/*
 * Checks the payloads of the order list and order detail reads and answers a frozen copy, or null
 * once a rule fails. Unknown keys and missing required keys refuse the whole payload; nothing is
 * dropped or filled in.
 */
import {
  beijingTimestamp,
  hasExactOwnKeys,
  hasOwnKeys,
  isBoundedInteger,
  isBoundedSafeString,
  isListOf,
  isOneOf,
  isRecord,
  isValidSearchTimestamp,
  type JsonRecord,
} from "../../../contracts/checks/contract-values";

const MAX_WINDOW_MS = 48 * 3_600_000;

export function normalizeQueryOrdersPayload(value: unknown): Readonly<JsonRecord> | null {
  if (!isRecord(value) || !hasOwnKeys(value, ["queryType", "startTime", "endTime", "page", "pageSize"], ["orderStatus"])) return null;
  const { queryType, startTime, endTime, page, pageSize, orderStatus } = value;
  if (!isOneOf(queryType, [1, 2]) || !isBoundedInteger(page, 1, 2_147_483_647) || !isBoundedInteger(pageSize, 1, 30)) return null;
  if (Object.hasOwn(value, "orderStatus") && !isBoundedInteger(orderStatus, 1, 9)) return null;
  if (!isValidSearchTimestamp(startTime) || !isValidSearchTimestamp(endTime)) return null;
  // Both stamps must be valid before they are subtracted. From 2026-01-01 00:00:00 to 2026-01-03
  // 00:00:00 is 172,800,000 ms, exactly the limit, and passes; one second more is refused, and so
  // is an end before the start.
  const span = beijingTimestamp(endTime) - beijingTimestamp(startTime);
  return span >= 0 && span <= MAX_WINDOW_MS ? Object.freeze({ ...value }) : null;
}

export function normalizeQueryOrderDetailPayload(value: unknown): Readonly<JsonRecord> | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["orderNoList"])) return null;
  const { orderNoList } = value;
  if (!isListOf(orderNoList, 1, 30) || !orderNoList.every((number) => isBoundedSafeString(number, 1, 64))) return null;
  return Object.freeze({ orderNoList: [...orderNoList] });
}
