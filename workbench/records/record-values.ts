// How single values of a publication record read on the screen.
import { webAddress } from "../../contracts/checks/web-address";
import { BUSINESS_MODE_LABELS } from "../shared/business-mode";
import { formatDateTime } from "../shared/date-time";

/** Amounts that never arrived, were left empty or could not be computed. */
export function isAbsent(value: unknown): value is null | undefined | "" {
  return value === null || value === undefined || value === "" || (typeof value === "number" && !Number.isFinite(value));
}

export const fieldText = (value: unknown): string => (isAbsent(value) ? "—" : String(value));

/** An amount sent as a number has lost its last zero: 20.7 stands beside 18.49 as 20.70. */
const written = (amount: unknown): string => String(amount).replace(/^\d+\.\d$/, "$&0");

/** "USD 12–15"; one amount when only one is known or both are the same. */
export function formatRecordRange(low: unknown, high: unknown, currency: unknown = ""): string {
  if (isAbsent(low) && isAbsent(high)) return "—";
  const [first, last] = [written(low), written(high)];
  const amount = isAbsent(high) || low === high ? first : isAbsent(low) ? last : `${first}–${last}`;
  return isAbsent(currency) ? amount : `${String(currency)} ${amount}`;
}

export const recordTime = (value: unknown): string => formatDateTime(isAbsent(value) ? "" : String(value), "—", String(value));

const MODES: Readonly<Record<string, string>> = {
  normal: "普通发布",
  opportunity: "机会商品发布",
  ...BUSINESS_MODE_LABELS,
};

export const historyMode = (mode: unknown): string =>
  typeof mode === "string" && Object.hasOwn(MODES, mode) ? MODES[mode]! : fieldText(mode);

/** Addresses come from collected pages: only plain web addresses without hidden parts become links. */
export function safeRecordUrl(value: unknown): string {
  if (typeof value !== "string" || value.length > 2000 || /[\u0000-\u0020\u007f\\]/.test(value)) return "";
  return webAddress(value) ? value : "";
}
