/*
 * Turns a purchase order, its shipping options, a receiving warehouse and the user's input into a
 * delivery batch that is ready to send, or throws the reason why it can't be. Preparation returns
 * the wire payload together with its digest, a digest of the evidence behind it, a readable
 * summary and a snapshot of the quantities. For a later batch, verifyFullManagedContinuation adds
 * the sent units to the snapshot of the previous attempt and demands that the platform's current
 * order shows exactly that result. Nothing here sends a request; the functions work on the values
 * passed in and, without a given time, on the clock.
 */
import type {
  FullManagedDeliveryCreation,
  FullManagedDeliveryInput,
  FullManagedDeliverySummary,
  FullManagedPurchaseOrder,
  FullManagedReceivingWarehouse,
  FullManagedShippingBasics,
} from "../../../contracts/core/full-managed";
import { canonicalHash } from "../../../contracts/checks/canonical-json";
import { beijingTimestamp, isListOf, isRecord, type JsonRecord } from "../../../contracts/checks/contract-values";
import { acceptCreationPayload, acceptReceivingWarehousePayload, acceptShippingBasicPayload, normalizeFullManagedDeliveryInput } from "./full-managed-delivery-payloads";
import { projectReceivingWarehouse, projectShippingBasics } from "./full-managed-delivery-results";
import { demand, fits, text } from "./full-managed-rules";
import { integer } from "../../../contracts/checks/record-checks";

/**
 * A snapshot of the order before a batch leaves. It is compared by digest with a later one, so a
 * field added here becomes a condition for continuing a partial delivery.
 */
export interface FullManagedQuantityState {
  orderNo: unknown;
  type: unknown;
  sceneType: unknown;
  firstMark: unknown;
  storageId: unknown;
  items: { skuCode: string; skc: unknown; orderQuantity: number; deliveryQuantity: number }[];
}

/**
 * payload_hash covers what is sent, evidence_hash the order, options and warehouse on which it
 * rests. A change in the evidence can thus be noticed even if the payload stays the same.
 */
export interface FullManagedDeliveryPreparation {
  wire: FullManagedDeliveryCreation;
  quantity_state: FullManagedQuantityState;
  payload_hash: string;
  evidence_hash: string;
  summary: FullManagedDeliverySummary;
  warnings: string[];
}

/**
 * The four inputs arrive unchecked and are validated during preparation. now is in milliseconds
 * and falls back to the current time.
 */
export interface DeliveryPreparationRequest {
  order: unknown;
  basic: unknown;
  warehouse: unknown;
  input: unknown;
  now?: number;
}

interface OrderLine {
  skuCode: string;
  orderQuantity: number;
  deliveryQuantity: number;
}

/**
 * Running totals over the lines with a nonzero order; ordered equals delivered plus remaining.
 */
interface Batch {
  lines: FullManagedDeliveryCreation["list"];
  ordered: number;
  delivered: number;
  remaining: number;
  quantity: number;
}

/**
 * The second text announces the conditions that verifyFullManagedContinuation enforces.
 */
const PARTIAL_WARNINGS = [
  "本批为部分发货，少发可能影响平台绩效，请核对采购要求",
  "下一批须先取得本批成功回执，并核对平台逐SKU已发数量；不会自动续发",
];

/** Binds a batch to its evidence: records that differ only in the order of their keys have one digest. */
export const fulfillmentDigest = canonicalHash;

export function prepareFullManagedDelivery(request: DeliveryPreparationRequest): FullManagedDeliveryPreparation {
  const input = normalizeFullManagedDeliveryInput(request.input);
  const order = shippableOrder(request.order);
  // Both sides have been validated by now, so this compares two real order numbers and keeps an
  // input from being applied to a different order.
  demand(input.orderNo === order.orderNo, "本次发货范围与采购单不一致");

  // Called only for its refusal; the returned copy isn't needed. It shows that this order and
  // address form a valid query for the shipping options that are read next.
  acceptShippingBasicPayload({ orderType: order.type, orderNoList: order.orderNo, addressId: input.addressId });
  const basic = projectShippingBasics(request.basic);
  const { carrier, sender, packageType } = chooseShipping(basic, order, input);

  // Again only a check, this time with the carrier and the fixed send type and route that the
  // receiving warehouse query uses.
  acceptReceivingWarehousePayload({ addressId: input.addressId, expressMode: input.expressId, orderType: order.type, sendType: 1, orderNoList: order.orderNo, shippingRoute: 0 });
  const warehouse = projectReceivingWarehouse(request.warehouse);

  const now = request.now ?? Date.now();
  // The pick-up must lie strictly after now. The finite check gives a NaN or infinite clock the
  // same refusal.
  demand(Number.isFinite(now) && beijingTimestamp(input.reserveParcelTime) > now, "预约取件时间须为将来的北京时间");

  const batch = composeBatch(order, input, packageType);
  // The composed batch passes the creation contract as well, which compares the package numbers
  // and returns a copy that no longer shares objects with the batch.
  const wire = acceptCreationPayload({
    adminName: input.adminName,
    list: batch.lines,
    orderType: order.type,
    deliveryType: 1,
    shippingRoute: 0,
    expressId: input.expressId,
    expressInfo: [{ addrId: input.addressId, expressCode: input.expressCode, packageNumber: input.packageNumber, reserveParcelTime: input.reserveParcelTime }],
    supplierWarehouseId: input.supplierWarehouseId,
  }) as unknown as FullManagedDeliveryCreation;

  const quantityState = fullManagedQuantityState(order);
  // Partial means that units are left after this batch, regardless of earlier deliveries: the last
  // 8 of 10 units make a full batch.
  const partial = batch.quantity < batch.remaining;
  return {
    wire,
    quantity_state: quantityState,
    payload_hash: fulfillmentDigest(wire),
    evidence_hash: fulfillmentDigest(evidence(order, basic, warehouse, quantityState)),
    summary: {
      schemaVersion: 2,
      orderNo: order.orderNo,
      orderType: order.type,
      quantity: batch.quantity,
      remainingBefore: batch.remaining,
      remainingAfter: batch.remaining - batch.quantity,
      packageType,
      packageNumber: input.packageNumber,
      carrier: carrier.companyName || carrier.companyCode,
      trackingNumber: input.expressCode,
      senderWarehouse: sender.warehouseName || String(sender.supplierWarehouseId),
      receiver: warehouse,
      reserveParcelTime: input.reserveParcelTime,
      partial,
      items: summaryItems(batch, quantityState),
    },
    warnings: partial ? [...PARTIAL_WARNINGS] : [],
  };
}

/** Throws with the reason why an order can't be shipped, whatever is filled in for it. */
export function shippableOrder(value: unknown): FullManagedPurchaseOrder {
  // Status and type are compared strictly, so a status sent as the text "3" is refused. Further
  // fields stay unchecked here; the order lines are validated by orderLines.
  demand(
    isRecord(value) && text()(value.orderNo) && (value.type === 1 || value.type === 2) && value.status === 3,
    "采购单必须处于发货中状态，请先在平台发货台核对",
  );
  demand(value.sceneType === 1 || value.sceneType === 2, "补充入仓或未知采购场景不能创建发货单");
  return value as unknown as FullManagedPurchaseOrder;
}

function chooseShipping(basic: FullManagedShippingBasics, order: FullManagedPurchaseOrder, input: FullManagedDeliveryInput) {
  demand(basic.addressList.some((address) => address.addressId === input.addressId), "发货地址不属于当前店铺");
  // The checks run from address to warehouse, carrier and route, and the first one that fails
  // gives the message.
  const sender = basic.supplierWarehouseList.find((candidate) => candidate.supplierWarehouseId === input.supplierWarehouseId);
  demand(sender, "所选商家仓库不适用于当前地址");
  demand(basic.deliveryTypeList.some((type) => type.deliveryTypeValue === 1), "当前地址不支持快递发货");
  const carrier = basic.expressCompanyList.find((company) => company.companyCode === input.expressId);
  // Requires an explicit false: an unknown carrier or a missing flag is refused just like true.
  demand(carrier?.isSupport === false, "当前仅开放商家自行委托的快递，平台集成物流需另行核对");
  // Looks at code and name together without regard to capitals, so "InPost Locker" is caught even
  // under the code X1.
  demand(!`${carrier.companyCode} ${carrier.companyName ?? ""}`.toLowerCase().includes("inpost"), "INPOST包裹尺寸规则尚未接入");
  // Route 0 has to be on offer because the creation payload is always sent with shippingRoute 0.
  demand(basic.shippingRouteList.includes(0), "当前只支持无需装箱明细的直送路径，其他路径尚未开放");
  const { packageType } = basic;
  demand(packageType !== null, "平台未明确返回包裹或箱唛类型");
  demand(order.type !== 1 || packageType === 1, "急采必须使用包裹发货");
  return { carrier, sender, packageType };
}

/**
 * Goes through the lines of the order and not those of the input, so a SKU left out of the input
 * is noticed. Limits for a single line are checked in the loop and those for the whole batch after
 * it, when the totals are complete.
 */
function composeBatch(order: FullManagedPurchaseOrder, input: FullManagedDeliveryInput, packageType: 1 | 2): Batch {
  const quantities = new Map(input.quantities.map((item) => [item.skuCode, item.quantity]));
  const batch: Batch = { lines: [], ordered: 0, delivered: 0, remaining: 0, quantity: 0 };
  for (const { skuCode, orderQuantity, deliveryQuantity } of orderLines(order, "采购规格明细缺失", "采购规格数量缺失、重复或已经超发，请先核对")) {
    const quantity = quantities.get(skuCode);
    // A SKU with nothing ordered must not be in the input, not even with quantity 0, and it gets
    // no line in the batch.
    if (orderQuantity === 0) {
      demand(quantity === undefined, "零下单规格不能发货");
      continue;
    }
    const remaining = orderQuantity - deliveryQuantity;
    // Every other SKU has to be stated, even a fully delivered one, for which only 0 fits.
    demand(quantity !== undefined && quantity <= remaining, "本批数量须在实际待发数量以内且覆盖全部非零下单规格");
    demand(order.type !== 1 || quantity === remaining, "急采必须按全部剩余数量发货");
    // Counts earlier deliveries too: with 1 of 2 units delivered, 0 in this batch is enough, but
    // with none delivered it is refused.
    demand(order.firstMark !== true || remaining === 0 || quantity + deliveryQuantity >= 1, "首单每个尺码累计至少发送一件");
    const packaging = packageType === 2 ? { packageNum: input.packageNumber } : {};
    batch.lines.push({ skuCode, orderNo: order.orderNo, orderQuantity, tempDeliveryQuantity: quantity, ...packaging });
    batch.ordered += orderQuantity;
    batch.delivered += deliveryQuantity;
    batch.remaining += remaining;
    batch.quantity += quantity;
  }
  // Each batch line has matched one distinct input SKU, so a longer input must contain a SKU that
  // the order lacks or lists with nothing ordered.
  demand(batch.lines.length === input.quantities.length && batch.quantity > 0, "发货SKU范围不一致或本批数量为空");
  // The first-order mark only matters when units stay behind; a batch that ships everything left
  // may go without it.
  demand(batch.quantity === batch.remaining || typeof order.firstMark === "boolean", "首单标识未知，不能确认分批发货规则");
  // With 501 units remaining, 150 are refused and 151 pass; with exactly 500 the rule doesn't
  // apply.
  demand(batch.remaining <= 500 || batch.quantity > 150, "待发量大于500时，本批发货须超过150件");
  // Compares whole numbers, so no fraction is rounded: for 100 ordered and 10 delivered, a batch
  // of 70 gives 8,000 >= 8,000 and passes, while 69 gives 7,900.
  demand(order.firstMark !== true || 100 * (batch.quantity + batch.delivered) >= 80 * batch.ordered, "首单累计发货须达到下单数量的80%");
  return batch;
}

/** The SKU lines of an order, each once and never delivered beyond what was ordered. */
function* orderLines(order: unknown, missing: string, invalid: string): Generator<OrderLine & { skc?: unknown }> {
  // Being a generator, it checks a line only when the caller asks for it. composeBatch may
  // therefore report a problem with an early line before a malformed later one is reached. The two
  // messages come from the caller.
  demand(isRecord(order) && isListOf(order.orderExtends, 1, 1000), missing);
  const seen = new Set<unknown>();
  for (const line of order.orderExtends) {
    // The ordered quantity must be validated first because it is the upper bound for the delivered
    // one in the next check. An order of 1 with 2 delivered is refused there.
    demand(isRecord(line) && fits(line, { skuCode: text(), orderQuantity: integer(0, 1_000_000) }) && !seen.has(line.skuCode), invalid);
    demand(integer(0, line.orderQuantity as number)(line.deliveryQuantity), invalid);
    seen.add(line.skuCode);
    yield line as unknown as OrderLine;
  }
}

// One fixed collation, so that every party that sorts SKU codes computes the same digests.
function bySkuCode(left: { skuCode: string }, right: { skuCode: string }): number {
  return left.skuCode.localeCompare(right.skuCode, "en");
}

export function fullManagedQuantityState(order: unknown): FullManagedQuantityState {
  // Spreading the generator validates every line, and the order itself as a record, before its
  // fields are read below.
  const lines = [...orderLines(order, "采购数量明细缺失", "采购SKU身份或数量待核对")];
  // The marks that may be missing become null, so an absent field and an explicit null lead to the
  // same digest. The items are sorted because a digest depends on the order of lists, and the
  // platform's line order shouldn't count as a change.
  const { orderNo, type, sceneType, firstMark, storageId } = order as JsonRecord;
  return {
    orderNo,
    type,
    sceneType,
    firstMark: firstMark ?? null,
    storageId: storageId ?? null,
    items: lines
      .map(({ skuCode, skc, orderQuantity, deliveryQuantity }) => ({ skuCode, skc: skc ?? null, orderQuantity, deliveryQuantity }))
      .sort(bySkuCode),
  };
}

/**
 * Collects what the decision rested on, for hashing only. The lines come from the sorted quantity
 * state, so reordering them leaves the digest alone, while a changed status, quantity, shipping
 * option or warehouse alters it.
 */
function evidence(order: FullManagedPurchaseOrder, basic: FullManagedShippingBasics, warehouse: FullManagedReceivingWarehouse, quantityState: FullManagedQuantityState) {
  return {
    orderNo: order.orderNo,
    type: order.type,
    status: order.status,
    sceneType: order.sceneType,
    firstMark: order.firstMark ?? null,
    storageId: order.storageId ?? null,
    orderExtends: quantityState.items.map(({ skuCode, orderQuantity, deliveryQuantity }) => ({ skuCode, orderQuantity, deliveryQuantity })),
    basic,
    warehouse,
    quantityState,
  };
}

function summaryItems(batch: Batch, state: FullManagedQuantityState): FullManagedDeliverySummary["items"] {
  const states = new Map(state.items.map((item) => [item.skuCode, item]));
  return batch.lines.map(({ skuCode, tempDeliveryQuantity: quantity }) => {
    // The lookup can't miss, since the batch lines and the state come from the same order. With 10
    // ordered, 2 delivered and 3 in the batch, the item shows 8 before and 5 after.
    const { orderQuantity, deliveryQuantity } = states.get(skuCode)!;
    const remainingBefore = orderQuantity - deliveryQuantity;
    return { skuCode, quantity, ordered: orderQuantity, deliveredBefore: deliveryQuantity, remainingBefore, remainingAfter: remainingBefore - quantity };
  });
}

/** Allows the next batch of a partial delivery only when the platform counts the previous one as delivered. */
export function verifyFullManagedContinuation(attempt: unknown, order: unknown): FullManagedQuantityState {
  // Checked first because it also establishes that attempt is a record, on which the reads below
  // depend.
  demand(isCurrentPartialDelivery(attempt), "仅当前已成功的分批发货可准备下一批");
  const current = fullManagedQuantityState(order);
  const previous = attempt.quantity_state_json;
  demand(
    isRecord(previous) && Array.isArray(previous.items) && isRecord(order) && order.status === 3 && order.type === 2,
    "上一批缺少逐SKU核对依据，或采购单当前不可分批发货",
  );
  // The old snapshot plus the units sent is what the platform should now report. After a batch of
  // 4 of 10 and 5 of 5, the current order must show 4 and 5 delivered.
  const expected = { ...previous, items: afterDelivery(previous.items, attempt.payload_json) };
  // The digests cover the whole state, so a changed ordered quantity, SKU, storage or first-order
  // mark also blocks the next batch, as does a count that is higher than expected.
  demand(fulfillmentDigest(expected) === fulfillmentDigest(current), "平台逐SKU已发数量尚未与上一批对齐，或采购单已变化；请刷新核对，不能继续发货");
  // Matching counts aren't enough; at least one SKU must still have units to deliver.
  demand(current.items.some((item) => item.deliveryQuantity < item.orderQuantity), "采购单已无剩余待发数量");
  return current;
}

function isCurrentPartialDelivery(attempt: unknown): attempt is JsonRecord {
  if (!isRecord(attempt)) return false;
  // The attempt must have succeeded with a delivery code, have no successor yet, and carry a
  // partial summary of schema version 2, the version that prepareFullManagedDelivery writes.
  const { status, response_json: response, superseded_by: successor, summary_json: summary } = attempt;
  return (
    status === "succeeded" &&
    isRecord(response) &&
    text(100)(response.deliveryCode) &&
    (successor === undefined || successor === null || successor === "") &&
    isRecord(summary) &&
    summary.schemaVersion === 2 &&
    summary.partial === true
  );
}

/**
 * Adds the quantities of the sent payload to the items of the old snapshot and refuses stored data
 * that doesn't add up, instead of guessing a count.
 */
function afterDelivery(items: unknown[], creation: unknown): JsonRecord[] {
  const incomplete = "上一批数量依据不完整";
  demand(isRecord(creation) && Array.isArray(creation.list) && creation.list.every(isRecord), incomplete);
  const sent = new Map(creation.list.map((line) => [line.skuCode, line.tempDeliveryQuantity]));
  return items.map((item) => {
    demand(isRecord(item), incomplete);
    const { deliveryQuantity: delivered, orderQuantity: ordered } = item;
    // A SKU absent from the payload counts as 0, as happens for SKUs with nothing ordered, which
    // composeBatch leaves out. A SKU that is listed without a quantity stays undefined and is
    // refused below.
    const quantity = sent.has(item.skuCode) ? sent.get(item.skuCode) : 0;
    const isCount = integer(0);
    demand(isCount(delivered) && isCount(quantity) && isCount(ordered), incomplete);
    const deliveryQuantity = (delivered as number) + (quantity as number);
    // More units than ordered means that the snapshot and the payload don't belong together.
    demand(deliveryQuantity <= (ordered as number), incomplete);
    // The other fields are kept as stored, because the digest compares the complete item with the
    // current one.
    return { ...item, deliveryQuantity };
  });
}
