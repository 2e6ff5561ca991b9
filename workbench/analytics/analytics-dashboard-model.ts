/*
 * Holds the dashboard rules that need no screen: writing amounts and counts as text, working out
 * and checking date ranges, building the request path, judging a reply and ranking rows. Filters
 * become a path in `queryPath` and a comparable key in `contextKey`; `requireSnapshot` then holds
 * the reply against those same filters and throws a `SnapshotRefusal` when it does not fit.
 * Amounts stay decimal strings through text and ranking so that no digit is lost, and only
 * `chartNumber` turns them into floating point. No state is kept between calls.
 */
import type {
  DashboardAmount, DashboardFilters, DashboardProductRow, DashboardSnapshot, DashboardStoreRow,
} from "../../contracts/core/analytics";
import { beijingClock } from "../../contracts/checks/beijing-clock";

export const DASHBOARD_PATH = "/api/analytics/dashboard";

export type DatePreset = "today" | "7d" | "30d" | "custom";
export type ProductOrder = "quantity" | "income";
export type TrendMetric = "income" | "orders";

const DAY_MS = 86_400_000;
const MAX_DAYS = 366;
const RANKED = 10;
/**
 * Both the query and the check of the echoed filters run over this list, so a field added here is
 * sent and verified together.
 */
const SCOPE_FIELDS = ["start_date", "end_date", "market", "store_key"] as const;

// Texts of amounts and counts

const DECIMAL = /^(-?)(\d+)(?:\.(\d+))?$/;
const MISSING = "—";

/**
 * Puts a comma wherever a multiple of three digits remains to the end; `\B` keeps one from landing
 * before the first digit.
 */
const grouped = (digits: string) => digits.replace(/\B(?=(?:\d{3})+$)/g, ",");

/** The digits as the Core sent them, grouped; never rounded. */
export function moneyText(value: unknown): string {
  // "-1234567.50" gives "-1,234,567.50". Text that is no plain decimal, such as "1e+21" or an
  // empty value, leaves `whole` undefined and ends as the dash.
  const [, sign = "", whole, fraction] = DECIMAL.exec(String(value ?? "")) ?? [];
  if (!whole) return MISSING;
  return `${sign}${grouped(whole)}${fraction ? `.${fraction}` : ""}`;
}

export function countText(value: unknown): string {
  return typeof value === "number" && Number.isSafeInteger(value) && value >= 0 ? grouped(String(value)) : MISSING;
}

export function quantityText({ quantity, missing_quantity_count: missing }: DashboardProductRow): string {
  // A zero counts as known only when no quantity is missing behind it; otherwise it would read as
  // "nothing sold".
  return quantity === null || (quantity === 0 && missing > 0) ? "待核对" : countText(quantity);
}

/** What a chart can plot; null leaves a gap. */
export function chartNumber(value: unknown): number | null {
  // `Number(null)` and `Number("")` are both 0, so without this line a missing amount would be
  // plotted as a real zero.
  if (value === null || value === undefined || value === "") return null;
  const number = Number(value);
  return Number.isFinite(number) && number >= 0 ? number : null;
}

export function moneyNote(amount: Partial<DashboardAmount> | undefined): string {
  if ((amount?.value ?? null) === null) return "金额待返回或待换算";
  return amount?.status === "partial" ? "已知部分 · 金额不完整" : "按已配置汇率折算 CNY";
}

// Days and scope

export const chinaDate = (instant: Date | number = Date.now()) => beijingClock(Number(instant)).slice(0, 10);

/**
 * Days to go back from the end date, which is itself part of the range. "7d" has no entry and
 * takes the fallback of 6: ending on 2026-01-10 it starts on 2026-01-04.
 */
const DAYS_BEFORE: Partial<Record<DatePreset, number>> = { today: 0, "30d": 29 };

export function presetDates(preset: DatePreset, today = chinaDate()): Pick<DashboardFilters, "start_date" | "end_date"> {
  const start = new Date(Date.parse(today) - (DAYS_BEFORE[preset] ?? 6) * DAY_MS);
  return { start_date: start.toISOString().slice(0, 10), end_date: today };
}

function isCalendarDay(text: string): boolean {
  const time = Date.parse(`${text}T00:00:00Z`);
  // A date such as 2026-02-30 may parse by rolling over into March; comparing the text after the
  // round trip catches that.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(text);
}

/** The sentence to show for a range that cannot be read, or "". */
export function validDates({ start_date, end_date }: Pick<DashboardFilters, "start_date" | "end_date">): string {
  const dates = [start_date, end_date];
  if (!dates.every((date) => /^\d{4}-\d{2}-\d{2}$/.test(date))) return "请选择开始和结束日期";
  if (!dates.every(isCalendarDay)) return "日期无效";
  // Both ends count, so equal dates make 1 day. The checks above must come first, since this
  // subtraction needs two real dates.
  const days = (Date.parse(end_date) - Date.parse(start_date)) / DAY_MS + 1;
  if (days < 1) return "开始日期不能晚于结束日期";
  return days > MAX_DAYS ? "单次最多查看 366 天" : "";
}

export function contextKey(identity: string, { start_date, end_date, market, store_key }: DashboardFilters): string {
  // An absent market or store gives the same key as an empty one. The JSON array keeps
  // neighbouring fields from running together.
  return JSON.stringify([identity, start_date, end_date, market ?? "", store_key ?? ""]);
}

export function queryPath(filters: DashboardFilters): string {
  const query = new URLSearchParams();
  for (const field of SCOPE_FIELDS) if (filters[field]) query.set(field, filters[field]);
  return `${DASHBOARD_PATH}?${query}`;
}

// Checks

/** A snapshot that must not be shown. With `discardSnapshot` the one on screen is no longer trusted either. */
class SnapshotRefusal extends Error {
  override readonly name = "SnapshotRefusal";

  constructor(
    message: string,
    readonly discardSnapshot = false,
    readonly status?: number,
  ) {
    super(message);
  }
}

function isComplete(value: Partial<DashboardSnapshot> | null | undefined): value is DashboardSnapshot {
  const { metrics, options } = value ?? {};
  const lists = [
    value?.trend, value?.store_ranking, value?.product_ranking, value?.recent_orders, value?.markets ?? [], options?.stores, options?.markets,
  ];
  // `markets` may be absent, but the other lists must be arrays, and a null row in one of them
  // refuses the whole reply, so later code can read fields of a row directly.
  return (
    value?.schema_version === 1 &&
    value.currency === "CNY" &&
    Boolean(value.owner_token && value.scope_key) &&
    Number.isSafeInteger(metrics?.orders) &&
    Boolean(metrics?.income && metrics.refund_due) &&
    lists.every((list) => Array.isArray(list) && !list.includes(null as never))
  );
}

export function requireSnapshot(value: unknown, accounts?: readonly string[], filters?: DashboardFilters): DashboardSnapshot {
  const snapshot = value as Partial<DashboardSnapshot> | null | undefined;
  if (!isComplete(snapshot)) throw new SnapshotRefusal("数据大屏返回内容不完整，请重试或更新客户端");
  if (accounts && !accounts.includes(snapshot.account_id)) {
    throw new SnapshotRefusal("本地服务账号与当前登录账号不一致，请重新登录后进入数据大屏", true, 403);
  }
  const echoed: Partial<DashboardFilters> = snapshot.filters ?? {};
  // The reply must repeat the scope it was asked for; absent and empty count as equal on both
  // sides.
  if (filters && SCOPE_FIELDS.some((field) => String(echoed[field] ?? "") !== String(filters[field] ?? ""))) {
    throw new SnapshotRefusal("返回数据与当前筛选范围不一致，请重新读取", true);
  }
  return snapshot;
}

// Rankings

/** Larger first, exact for any number of digits; what is no amount comes last. */
export function compareAmounts(a: unknown, b: unknown): -1 | 0 | 1 {
  const [first, second] = [a, b].map((value) => DECIMAL.exec(String(value ?? "")));
  if (!first || !second) return first ? -1 : second ? 1 : 0;
  const scale = Math.max(first[3]?.length ?? 0, second[3]?.length ?? 0);
  // Pads both fractions to the longer one and compares whole units: "1.5" and "1.25" become 150
  // and 125, so the first ranks higher.
  const units = ([, sign, whole, fraction = ""]: RegExpExecArray) => BigInt(`${sign}${whole}${fraction.padEnd(scale, "0")}`);
  const [left, right] = [units(first), units(second)];
  return left > right ? -1 : left < right ? 1 : 0;
}

type Ranked = { key: string; income: DashboardAmount };

const byKey = (a: Ranked, b: Ranked) => (a.key ?? "").localeCompare(b.key ?? "");
/**
 * A comparison of 0 falls through to the key, which keeps ties in the same order however the rows
 * arrive.
 */
const byIncome = (a: Ranked, b: Ranked) => compareAmounts(a.income?.value, b.income?.value) || byKey(a, b);

export function rankProducts(rows: readonly DashboardProductRow[], order: ProductOrder): DashboardProductRow[] {
  const byQuantity = (a: DashboardProductRow, b: DashboardProductRow) => (b.quantity ?? -1) - (a.quantity ?? -1) || byKey(a, b);
  // Sorts a copy, because `sort` works in place and would reorder the snapshot's own rows. An
  // unknown quantity counts as -1 and so stands below a real zero.
  return [...rows].sort(order === "income" ? byIncome : byQuantity).slice(0, RANKED);
}

export function rankStores(rows: readonly DashboardStoreRow[], order: TrendMetric): DashboardStoreRow[] {
  const byOrders = (a: DashboardStoreRow, b: DashboardStoreRow) => b.orders - a.orders || byKey(a, b);
  return [...rows].sort(order === "orders" ? byOrders : byIncome).slice(0, RANKED);
}
