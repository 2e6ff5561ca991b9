/*
 * Turns the typed text of a delivery batch into the input that is sent, or throws the message for
 * the first broken rule. The remainder of each order line is worked out from the platform's
 * figures, and the typed quantities are measured against it. The form components use the same
 * helpers and limits, so what they offer agrees with what deliveryInput accepts.
 */
import type { FullManagedDeliveryInput, FullManagedDeliveryOptions, FullManagedPurchaseLine } from "../../../contracts/core/full-managed";
import { plainCode } from "../../../contracts/checks/plain-code";
import { readNumber } from "../../../contracts/checks/number-text";
import { instant } from "../../shared/beijing-time";
import { readDateTime } from "../../shared/fields/date-text";
import { numberProblem, type NumberLimits } from "../../shared/fields/number-limits";

/** As typed; a choice that is not made is empty. */
export interface DeliveryForm {
  addressId: string;
  supplierWarehouseId: string;
  expressId: string;
  expressCode: string;
  packageNumber: string;
  /** Beijing time. */
  reserveParcelTime: string;
  adminName: string;
}

/** Pieces of this batch by SKU code, as typed; a line that the seller left alone has none. */
export type BatchQuantities = Record<string, string>;

export const EMPTY_FORM: DeliveryForm = {
  addressId: "", supplierWarehouseId: "", expressId: "", expressCode: "", packageNumber: "", reserveParcelTime: "", adminName: "",
};

const URGENT = 1;
/**
 * Used by the input field as well as by the final check, so both keep the same range.
 */
export const PACKAGE_LIMITS: NumberLimits = { min: 1, max: 999, decimals: 0 };

export const isUrgent = ({ order }: FullManagedDeliveryOptions) => order.type === URGENT;

/** Lines without ordered pieces take no part. */
export const deliveryLines = ({ order }: FullManagedDeliveryOptions) => order.orderExtends.filter((line) => Number(line.orderQuantity) > 0);

/** Warehouses and carriers hold for one sending address only. */
export const isReady = (options: FullManagedDeliveryOptions, { addressId }: DeliveryForm) =>
  Number(addressId) > 0 && options.address_id === Number(addressId);

/** The seller hands the parcels over: carriers that SHEIN books itself are not offered. */
export const ownCarriers = ({ basic }: FullManagedDeliveryOptions) =>
  basic.expressCompanyList.filter(
    ({ companyCode, companyName = "", isSupport }) => isSupport === false && !/inpost/i.test(`${companyCode} ${companyName}`),
  );

/** Undefined when the platform's numbers do not fit together. */
export function remainingOf({ orderQuantity, deliveryQuantity }: FullManagedPurchaseLine): number | undefined {
  // Null, missing, fractional or textual figures end here, so the subtraction works on whole
  // numbers only.
  if (!Number.isSafeInteger(orderQuantity) || !Number.isSafeInteger(deliveryQuantity)) return undefined;
  const remaining = Number(orderQuantity) - Number(deliveryQuantity);
  // 10 ordered and 4 delivered leave 6; 1 ordered and 2 delivered would give -1 and count as
  // unknown.
  return remaining >= 0 ? remaining : undefined;
}

/**
 * An unknown remainder becomes empty text, not 0, so the line stays unfilled and the batch is
 * refused.
 */
export const allRemaining = (options: FullManagedDeliveryOptions): BatchQuantities =>
  Object.fromEntries(deliveryLines(options).map((line) => [line.skuCode, String(remainingOf(line) ?? "")]));

/**
 * Zero is a valid quantity and differs from undefined, so callers must compare with undefined and
 * not test for truth.
 */
export function quantityOf(text: string | undefined): number | undefined {
  const quantity = readNumber(text ?? "");
  return Number.isSafeInteger(quantity) && Number(quantity) >= 0 ? quantity : undefined;
}

/** Throws with the first thing that the seller has to correct. */
export function deliveryInput(
  options: FullManagedDeliveryOptions,
  form: DeliveryForm,
  typed: BatchQuantities,
  previousAttemptId: string,
  now = Date.now(),
): FullManagedDeliveryInput {
  const lines = deliveryLines(options).map((line) => ({
    skuCode: line.skuCode,
    quantity: quantityOf(typed[line.skuCode]) ?? Number.NaN,
    remaining: remainingOf(line) ?? -1,
  }));
  const pickUp = instant(readDateTime(form.reserveParcelTime));
  // The order of the calls below decides which message the seller sees, since the first failing
  // one throws.
  const require = (holds: boolean, problem: string) => {
    if (!holds) throw new Error(problem);
  };

  // An address whose options are not loaded also fails here, with the quantity message. The length
  // is tested because every is true for an empty list. For line A with 10 - 4 = 6 left, 6 passes
  // and 7 does not.
  require(
    isReady(options, form) && lines.length > 0 && lines.every(({ quantity, remaining }) => Number.isSafeInteger(quantity) && quantity <= remaining),
    "本批数量须为0至剩余待发量之间的整数，不能留空或超发",
  );
  // Single lines may be 0, but not all of them together.
  require(lines.some(({ quantity }) => quantity > 0), "本批至少发货一件");
  require(!isUrgent(options) || lines.every(({ quantity, remaining }) => quantity === remaining), "急采须按全部剩余数量发货");
  require(
    Boolean(form.supplierWarehouseId && form.expressId && form.expressCode && form.adminName.trim()),
    "请填写商家仓库、快递、运单号和操作人",
  );
  // Has to come before the comparison: NaN > now is false, so a missing time would otherwise be
  // reported as a past one.
  require(!Number.isNaN(pickUp), "请选择预约取件时间（北京时间）");
  require(pickUp > now, "预约取件时间应晚于当前时间（北京时间）");
  // Empty text is refused on its own, apart from the range check.
  require(form.packageNumber !== "" && !numberProblem(form.packageNumber, PACKAGE_LIMITS), "包裹总数应为1至999的整数");

  return {
    orderNo: options.order.orderNo,
    addressId: Number(form.addressId),
    supplierWarehouseId: Number(form.supplierWarehouseId),
    expressId: form.expressId,
    expressCode: plainCode(form.expressCode),
    packageNumber: Number(form.packageNumber),
    reserveParcelTime: form.reserveParcelTime,
    adminName: form.adminName.trim(),
    quantities: lines.map(({ skuCode, quantity }) => ({ skuCode, quantity })),
    ...(previousAttemptId && { previousAttemptId }),
  };
}
