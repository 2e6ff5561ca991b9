/*
 * Checks how a typed delivery form becomes the input for the platform, and which message stops it
 * when a rule is broken. The cases share one set of options and one valid form, and each refusal
 * changes only what it needs. The current time is passed in, so the pick-up rules do not depend on
 * the day of the run.
 */
import { expect, it } from "vitest";
import type { FullManagedDeliveryOptions } from "../../../contracts/core/full-managed";
import { allRemaining, type DeliveryForm, deliveryInput, ownCarriers } from "./delivery-form";

const line = (skuCode: string, orderQuantity: number, deliveryQuantity: number) => ({ skc: "c", skuCode, orderQuantity, deliveryQuantity });
/**
 * Line A has 6 pieces left, B has none, and C was never ordered and so must not appear in any
 * result. The cast is needed because only part of the options type is filled in.
 */
const options = (type: 1 | 2 = 2, lines = [line("A", 10, 4), line("B", 3, 3), line("C", 0, 0)]) =>
  ({
    credential_id: "s1",
    address_id: 7,
    order: { orderNo: "PO1", type, status: 3, orderExtends: lines },
    basic: {
      expressCompanyList: [
        { companyCode: "SF", companyName: "顺丰", isSupport: false },
        { companyCode: "JD", isSupport: true },
        { companyCode: "X1", companyName: "InPost", isSupport: false },
        { companyCode: "X2" },
      ],
    },
  }) as unknown as FullManagedDeliveryOptions;
/**
 * The tracking number has full-width letters and outer spaces, which must come out as SF1. The
 * pick-up lies one minute after now.
 */
const form: DeliveryForm = {
  addressId: "7", supplierWarehouseId: "9", expressId: "SF", expressCode: " ＳＦ1 ", packageNumber: "2", reserveParcelTime: "2026-05-01 18:00:00", adminName: "小林",
};
/** 17:59 in Beijing. */
const now = Date.parse("2026-05-01T09:59:00Z");

it("sends every line that takes part, and offers the seller's own carriers only", () => {
  expect(allRemaining(options())).toEqual({ A: "6", B: "0" });
  expect(deliveryInput(options(), form, { A: "2", B: "0" }, "", now)).toMatchObject({
    expressCode: "SF1", packageNumber: 2, quantities: [{ skuCode: "A", quantity: 2 }, { skuCode: "B", quantity: 0 }],
  });
  // JD drops out because the platform supports it, X1 because of its name, and X2 because its
  // isSupport is missing rather than false.
  expect(ownCarriers(options()).map(({ companyCode }) => companyCode)).toEqual(["SF"]);
});

const WRONG_QUANTITY = "本批数量须为0至剩余待发量之间的整数，不能留空或超发";
// Some rows sit on a boundary: B has nothing left but still needs an explicit 0, and a pick-up at
// exactly 17:59 equals now and is refused. The line with 1 ordered and 2 delivered has no valid
// remainder, so even 0 fails.
it.each<[string, string, Partial<DeliveryForm>, Record<string, string>, FullManagedDeliveryOptions?]>([
  ["too many pieces", WRONG_QUANTITY, {}, { A: "7", B: "0" }],
  ["half a piece", WRONG_QUANTITY, {}, { A: "1.5", B: "0" }],
  ["an empty quantity", WRONG_QUANTITY, {}, { A: "1" }],
  ["platform numbers that do not fit", WRONG_QUANTITY, {}, { A: "0" }, options(2, [line("A", 1, 2)])],
  ["an address whose carriers are not read", WRONG_QUANTITY, { addressId: "8" }, { A: "1", B: "0" }],
  ["nothing to send", "本批至少发货一件", {}, { A: "0", B: "0" }],
  ["a part of an urgent order", "急采须按全部剩余数量发货", {}, { A: "1", B: "0" }, options(1)],
  ["a blank operator", "请填写商家仓库、快递、运单号和操作人", { adminName: " " }, { A: "1", B: "0" }],
  ["no pick-up time", "请选择预约取件时间（北京时间）", { reserveParcelTime: "" }, { A: "1", B: "0" }],
  ["a past pick-up time", "预约取件时间应晚于当前时间（北京时间）", { reserveParcelTime: "2026-05-01 17:59:00" }, { A: "1", B: "0" }],
  ["no parcel", "包裹总数应为1至999的整数", { packageNumber: "0" }, { A: "1", B: "0" }],
])("refuses %s", (_, problem, changes, quantities, chosen = options()) => {
  expect(() => deliveryInput(chosen, { ...form, ...changes }, quantities, "", now)).toThrow(problem);
});
