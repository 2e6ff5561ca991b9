/*
 * Holds the rules of a procurement query apart from any component: reading numbers and days from
 * the form, building the payload, checking the answer and deriving table values. The problem
 * functions return a message or undefined so that fields can show it, and buildPayload throws the
 * same message on submitting. assertResult has to pass before an answer is used, since stockRows
 * and numberTotal rely on the lists it has checked.
 */
import { type FullManagedPurchaseOrder, type FullManagedSkuStock, PROCUREMENT_LIMITS, type ProcurementKind, type ProcurementResult } from "../../../contracts/core/full-managed";
import { beijingClock } from "../../../contracts/checks/beijing-clock";
import { dayProblem } from "../../shared/fields/date-text";

export interface ProcurementForm {
  /** Order numbers, one delivery number or SKU codes. */
  text: string;
  purchaseType: "" | "1" | "2";
  start: string;
  end: string;
  stockType: "PI" | "JI";
}

export type ProcurementPayload = Record<string, unknown>;

export interface StockRow extends FullManagedSkuStock {
  skcName?: string | undefined;
  spuName?: string | undefined;
}

export const PAGE_SIZE = 20;

const PURCHASE_STATES: Record<number, string> = {
  2: "已下单", 3: "发货中", 4: "已送货", 5: "已收货", 7: "已退货", 8: "已完成", 10: "已作废",
};

export const purchaseState = (status: number) => PURCHASE_STATES[status] ?? "状态待核对";
export const purchaseTypeName = (type: number) => (type === 1 ? "急采" : "普通备货");

/** Today and the day a week ago, in Beijing. */
export function lastWeek(now = Date.now()): Pick<ProcurementForm, "start" | "end"> {
  const day = (instant: number) => beijingClock(instant).slice(0, 10);
  // Seven full days back from now, so the period spans eight calendar days with both ends counted,
  // such as 2026-05-01 to 2026-05-08.
  return { start: day(now - 7 * 86_400_000), end: day(now) };
}

/** Tables with a row for each SKU repeat the order's number. */
const splitNumbers = (text: string) => [...new Set(text.split(/[\s,，]+/).filter(Boolean))];

/**
 * Serves both the hint beside the field and the check in buildPayload, so the two cannot drift
 * apart.
 */
export const MOST_NUMBERS: Record<ProcurementKind, number> = {
  purchase_orders: PROCUREMENT_LIMITS.orderNumbers, deliveries: 1, stock: PROCUREMENT_LIMITS.skuCodes,
};

/** What is wrong with a field for numbers. */
export function numbersProblem(text: string, most = 1): string | undefined {
  const count = splitNumbers(text).length;
  return count > most ? `一次最多填 ${most} 个编号，已填 ${count} 个` : undefined;
}

/** The number in a field that takes one. */
export function onlyNumber(text: string): string {
  const problem = numbersProblem(text);
  if (problem) throw new Error(problem);
  // Empty text is not an error here and gives ""; callers must handle that themselves.
  return splitNumbers(text)[0] ?? "";
}

/** What is wrong with the days between which orders were issued. */
export function periodProblem({ start, end }: Pick<ProcurementForm, "start" | "end">): string | undefined {
  if (!start || !end) return "请选择下发日期的开始和结束";
  // Has to come before the subtraction. An unparsable day would give NaN, for which both
  // comparisons below are false, and the period would pass as valid.
  const unreadable = dayProblem(start) ?? dayProblem(end);
  if (unreadable) return unreadable;
  // The added 1 counts both end days: the same day twice gives 1, and 2026-05-01 to 2026-05-08
  // gives 7 + 1 = 8. Plain dates parse as midnight UTC, so the difference is a whole number of
  // days.
  const days = (Date.parse(end) - Date.parse(start)) / 86_400_000 + 1;
  if (days < 1) return "开始日期不能晚于结束日期";
  return days > PROCUREMENT_LIMITS.days ? `一次最多查询 ${PROCUREMENT_LIMITS.days} 天` : undefined;
}

/** Throws with what the seller has to fill in. */
export function buildPayload(kind: ProcurementKind, form: ProcurementForm): ProcurementPayload {
  const numbers = splitNumbers(form.text);
  // The count limit applies to every kind. The period matters only for purchase orders without
  // numbers, so its fields may hold anything once a number is given.
  const problem = numbersProblem(form.text, MOST_NUMBERS[kind]) ?? (kind === "purchase_orders" && !numbers.length ? periodProblem(form) : undefined);
  if (problem) throw new Error(problem);
  if (kind === "deliveries") {
    if (numbers.length === 0) throw new Error("请填写发货单号");
    // The limit of one number for deliveries was enforced above, so nothing is dropped by taking
    // the first.
    return { deliveryCode: numbers[0] };
  }
  if (kind === "stock") {
    if (numbers.length === 0) throw new Error("请填写平台SKU编码");
    return { skuCodeList: numbers, invType: form.stockType };
  }
  // Always builds the first page, as there is no page parameter. An empty purchase type leaves the
  // key out, which asks for both types, while "1" is sent as the number 1.
  return {
    pageNumber: 1,
    pageSize: PAGE_SIZE,
    ...(numbers.length
      ? { orderNos: numbers.join(",") }
      : { combineTimeStart: `${form.start} 00:00:00`, combineTimeEnd: `${form.end} 23:59:59` }),
    ...(form.purchaseType && { type: Number(form.purchaseType) }),
  };
}

/** An answer for another store or kind must never be taken for this one's. */
export function assertResult(result: ProcurementResult, credentialId: string, kind: ProcurementKind): void {
  // read_only must be the boolean true; the text "true" is refused. An empty or unreadable
  // queried_at parses to NaN and is refused too. This check runs before the one on the lists,
  // which reads result.data without testing it.
  const isOurs =
    result.credential_id === credentialId && result.kind === kind && result.read_only === true && result.data && !Number.isNaN(Date.parse(result.queried_at));
  if (!isOurs) throw new Error("查询返回与当前店铺不一致");
  if (!hasExpectedLists(result)) throw new Error("平台返回格式待核对");
}

function hasExpectedLists(result: ProcurementResult): boolean {
  if (result.kind === "stock") {
    const { goodsInventory } = result.data;
    return (
      Array.isArray(goodsInventory) &&
      goodsInventory.every(({ skuList }) => Array.isArray(skuList) && skuList.every((sku) => Array.isArray(sku.warehouseInventoryList)))
    );
  }
  const { count, list } = result.data;
  // A count given as text, missing or fractional is refused, because the page calculates with it
  // when it decides whether a next page exists.
  if (!Array.isArray(list) || !Number.isSafeInteger(count)) return false;
  // Purchase orders need their lines as arrays: numberTotal maps over them and the detail table
  // takes them as rows.
  return result.kind === "deliveries" || result.data.list.every((order) => Array.isArray(order.orderExtends));
}

/**
 * Flattens the groups to one row for each SKU and copies the group's names onto it, so a group
 * with three SKUs gives three rows with the same skcName.
 */
export const stockRows = (groups: Extract<ProcurementResult, { kind: "stock" }>["data"]["goodsInventory"]): StockRow[] =>
  groups.flatMap(({ skuList, skcName, spuName }) => skuList.map((sku) => ({ ...sku, skcName, spuName })));

/** Unknown as soon as one line does not say its number. */
export function numberTotal(order: FullManagedPurchaseOrder, field: "orderQuantity" | "storageQuantity"): number | undefined {
  const values = order.orderExtends.map((line) => line[field]);
  // An order without lines also counts as unknown. Summing nothing would give 0, which would read
  // as a real total.
  if (values.length === 0 || !values.every(Number.isSafeInteger)) return undefined;
  return values.reduce<number>((sum, value) => sum + Number(value), 0);
}

/**
 * Only undefined, null and empty text become a dash. A 0 is printed as "0", so an empty stock
 * stays distinct from an unknown one.
 */
export const cellText = (value: unknown): string => (value === undefined || value === null || value === "" ? "—" : String(value));
