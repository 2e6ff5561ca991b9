/*
 * Tests the rules for composing a delivery batch, mostly at the exact value where they turn.
 * requestOf builds a request that would pass, and a case changes only what it wants to see refused
 * or accepted. A later test feeds a prepared batch back as a finished attempt, to check when the
 * next batch may follow. The clock is fixed, so the pick-up times don't depend on the day of the
 * run.
 */
import { expect, test } from "vitest";
import { fulfillmentDigest, prepareFullManagedDelivery, verifyFullManagedContinuation } from "./full-managed-delivery-preparation";

/**
 * One tuple for each SKU line: units ordered, units already delivered, and units in this batch.
 */
type Quantities = [ordered: number, delivered: number, batch: number][];

/**
 * Midnight UTC is 08:00 in Beijing, so the default pick-up time of 08:00:01 lies just one second
 * ahead, and 08:00:00 is refused.
 */
const NOW = Date.parse("2025-03-01T00:00:00Z");
/**
 * Only SF is usable as a carrier: JD has isSupport true, and X1 is refused for the InPost in its
 * name.
 */
const basic = {
  addressList: [{ addressId: 1 }],
  deliveryTypeList: [{ deliveryTypeValue: 1 }],
  expressCompanyList: [
    { companyCode: "SF", companyName: "顺丰", isSupport: false },
    { companyCode: "JD", isSupport: true },
    { companyCode: "X1", companyName: "InPost Locker", isSupport: false },
  ],
  supplierWarehouseList: [{ supplierWarehouseId: 2, warehouseName: "义乌仓" }],
  packageType: 1,
  shippingRouteList: "0,1",
};
const warehouse = { subWareHouseId: 9, subWarehouseName: "佛山仓", warehouseAddress: "佛山市" };

/**
 * Tuples become order lines and input quantities with the shared codes S0, S1 and so on. The
 * changes are merged one level deep, so an overridden list replaces the whole default list.
 */
function requestOf(quantities: Quantities, changes: { order?: object; basic?: object; input?: object } = {}) {
  const codes = quantities.map((_, index) => `S${index}`);
  return {
    order: {
      orderNo: "PO1", type: 2, status: 3, sceneType: 1, firstMark: false,
      orderExtends: quantities.map(([orderQuantity, deliveryQuantity], index) => ({ skc: "K", skuCode: codes[index]!, orderQuantity, deliveryQuantity })),
      ...changes.order,
    },
    basic: { ...basic, ...changes.basic },
    warehouse,
    input: {
      orderNo: "PO1", addressId: 1, supplierWarehouseId: 2, expressId: "SF", expressCode: "SF100", packageNumber: 3, reserveParcelTime: "2025-03-01 08:00:01", adminName: "张三",
      quantities: quantities.map(([, , quantity], index) => ({ skuCode: codes[index]!, quantity })),
      ...changes.input,
    },
    now: NOW,
  };
}

// S0 has 10 - 2 = 8 units left and ships 3, which leaves 5. S1 is fully delivered but still
// appears with quantity 0. Package type 2 puts the package number on the lines.
test("a partial batch states its quantities and warns", () => {
  const prepared = prepareFullManagedDelivery(requestOf([[10, 2, 3], [4, 4, 0]], { basic: { packageType: 2 } }));
  expect(prepared.wire.list).toEqual([
    { skuCode: "S0", orderNo: "PO1", orderQuantity: 10, tempDeliveryQuantity: 3, packageNum: 3 },
    { skuCode: "S1", orderNo: "PO1", orderQuantity: 4, tempDeliveryQuantity: 0, packageNum: 3 },
  ]);
  expect(prepared.summary).toMatchObject({ quantity: 3, remainingBefore: 8, remainingAfter: 5, partial: true, carrier: "顺丰", senderWarehouse: "义乌仓" });
  expect(prepared.summary.items[0]).toEqual({ skuCode: "S0", quantity: 3, ordered: 10, deliveredBefore: 2, remainingBefore: 8, remainingAfter: 5 });
  expect(prepared.warnings).toHaveLength(2);
  // Shipping all 8 remaining units is no partial batch, so there are no warnings.
  expect(prepareFullManagedDelivery(requestOf([[10, 2, 8]])).warnings).toEqual([]);
});

// Rows hold the expected message, the quantities and the changes to the default request. Some sit
// one unit below a limit: 150 of 501 units, or 10 + 69 = 79 of 100 for a first order. In the row
// with 99 and 0 units the total share is high enough, but the second size gets nothing.
test.each<[string, Quantities, Parameters<typeof requestOf>[1]]>([
  ["采购单必须处于发货中状态，请先在平台发货台核对", [[1, 0, 1]], { order: { status: 4 } }],
  ["补充入仓或未知采购场景不能创建发货单", [[1, 0, 1]], { order: { sceneType: 3 } }],
  ["当前仅开放商家自行委托的快递，平台集成物流需另行核对", [[1, 0, 1]], { input: { expressId: "JD" } }],
  ["INPOST包裹尺寸规则尚未接入", [[1, 0, 1]], { input: { expressId: "X1" } }],
  ["急采必须使用包裹发货", [[1, 0, 1]], { order: { type: 1 }, basic: { packageType: 2 } }],
  ["急采必须按全部剩余数量发货", [[2, 0, 1]], { order: { type: 1 } }],
  ["预约取件时间须为将来的北京时间", [[1, 0, 1]], { input: { reserveParcelTime: "2025-03-01 08:00:00" } }],
  ["采购规格数量缺失、重复或已经超发，请先核对", [[1, 2, 0]], {}],
  ["零下单规格不能发货", [[1, 0, 1], [0, 0, 0]], {}],
  ["本批数量须在实际待发数量以内且覆盖全部非零下单规格", [[5, 3, 3]], {}],
  ["发货SKU范围不一致或本批数量为空", [[5, 3, 0]], {}],
  ["首单标识未知，不能确认分批发货规则", [[5, 0, 3]], { order: { firstMark: null } }],
  ["待发量大于500时，本批发货须超过150件", [[501, 0, 150]], {}],
  ["首单每个尺码累计至少发送一件", [[100, 0, 99], [1, 0, 0]], { order: { firstMark: true } }],
  ["首单累计发货须达到下单数量的80%", [[100, 10, 69]], { order: { firstMark: true } }],
])("refuses: %s", (message, quantities, changes) => {
  expect(() => prepareFullManagedDelivery(requestOf(quantities, changes))).toThrow(message);
});

// The same limits from the permitted side: 151 of 501 units, a single unit when exactly 500
// remain, and 10 + 70 = 80 of 100 for a first order.
test.each<[Quantities, object]>([
  [[[501, 0, 151]], {}],
  [[[500, 0, 1]], {}],
  [[[100, 10, 70]], { firstMark: true }],
])("accepts %j at the limit", (quantities, order) => {
  expect(prepareFullManagedDelivery(requestOf(quantities, { order })).summary.partial).toBe(true);
});

test("the next batch waits until the platform counts the previous one", () => {
  const { order, ...rest } = requestOf([[10, 0, 4], [5, 0, 5]]);
  const prepared = prepareFullManagedDelivery({ order, ...rest });
  // The prepared batch in the form of a stored attempt: its quantity state is the position before
  // shipping, and its wire payload holds what was sent.
  const attempt = {
    status: "succeeded",
    response_json: { deliveryCode: "D1" },
    summary_json: prepared.summary,
    quantity_state_json: prepared.quantity_state,
    payload_json: prepared.wire,
  };
  // Returns a copy of the order with new delivered counts, so the shared order keeps its zeros.
  const delivered = (...quantities: number[]) => ({ ...order, orderExtends: order.orderExtends.map((line, index) => ({ ...line, deliveryQuantity: quantities[index]! })) });
  expect(verifyFullManagedContinuation(attempt, delivered(4, 5)).items[0]?.deliveryQuantity).toBe(4);
  // The batch sent 4 and 5 units, so a platform count of 4 and 4 means that the second line hasn't
  // caught up.
  expect(() => verifyFullManagedContinuation(attempt, delivered(4, 4))).toThrow("尚未与上一批对齐");
  expect(() => verifyFullManagedContinuation({ ...attempt, superseded_by: "x" }, delivered(4, 5))).toThrow("仅当前已成功");
  expect(() => verifyFullManagedContinuation({ ...attempt, payload_json: {} }, delivered(4, 5))).toThrow("上一批数量依据不完整");
  expect(() => verifyFullManagedContinuation(attempt, { ...delivered(4, 5), type: 1 })).toThrow("当前不可分批发货");
});

test("the digest ignores the order of keys, not of lists", () => {
  expect(fulfillmentDigest({ a: 1, b: [1, 2] })).toBe(fulfillmentDigest({ b: [1, 2], a: 1 }));
  // Lists keep their order in the digest, which is why the quantity state sorts its items first.
  expect(fulfillmentDigest([1, 2])).not.toBe(fulfillmentDigest([2, 1]));
});
