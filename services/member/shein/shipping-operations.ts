/*
 * Simulates the shipping of orders, from quote and placement through label printing to tracking
 * numbers for self-shipped goods. Handlers hand progress on through the shared order object: a
 * quote leaves an id and weight, a placement must name that id, and each shipment query moves the
 * placement on. capabilityOf decides whether steps such as placing or printing are open, and a
 * closed step is refused as an upstream rejection. Printing a label, or tracking the last goods,
 * sets the packages and dispatches the order.
 */
import { randomUUID } from "node:crypto";
import type { LabelPackage, OfficialLabelFile, ShippingChannel, ShippingQuote, ShippingWarehouse } from "../../../contracts/core/order-fulfillment";
import type { ServiceContext } from "../context";
import { refuse } from "../errors";
import { beijingText } from "../../shared/beijing-time";
import { labelPath } from "./label-file";
import type { Operations } from "./operations";
import { capabilityOf } from "./order-capability";
import { placementState, type SheinOrders, type SheinStoreOrder } from "./orders";

const WAREHOUSES: ShippingWarehouse[] = [
  { warehouseAddressCode: "WA-YW-01", warehouseName: "义乌自有仓", availableStatus: 1, unavailableReason: "" },
  { warehouseAddressCode: "WA-GZ-02", warehouseName: "广州备货仓", availableStatus: 1, unavailableReason: "" },
  { warehouseAddressCode: "WA-NB-03", warehouseName: "宁波中转仓", availableStatus: 2, unavailableReason: "该仓库未开通揽收服务" },
];
/**
 * This warehouse is available yet gets no shipping offers, which gives callers the case of an
 * empty channel list.
 */
const WAREHOUSE_WITHOUT_OFFER = "WA-GZ-02";

/** A carrier finds out after the placement that a parcel is too heavy. */
const CARRIER_LIMIT_GRAMS = 30_000;

/**
 * The last entry has no channel code, so readers must cope with its absence.
 */
const CHANNELS: ShippingChannel[] = [
  { expressIdCode: "USPS", expressChannelCode: "USPS-GA" },
  { expressIdCode: "UPS", expressChannelCode: "UPS-GROUND" },
  { expressIdCode: "YUNTU" },
];

/**
 * The cost is left out because it depends on the parcel weight and is worked out for each quote.
 */
const OFFERS: Omit<ShippingQuote, "performanceCost">[] = [
  { expressChannelCode: "SX-ECO", expressIdCode: "SPEEDX", expressShortName: "SpeedX 经济", currencyCode: "USD" },
  { expressChannelCode: "UN-STD", expressIdCode: "UNIUNI", expressShortName: "UniUni 标准", currencyCode: "USD" },
];

/**
 * One entry of the uploaded infoList. The upload stores expressCode as the waybill number and
 * expressIdCode as the carrier.
 */
interface TrackedGoods {
  goodsId: string;
  expressCode: string;
  expressIdCode: string;
}

export function shippingOperations({ baseUrl, now }: ServiceContext, orders: SheinOrders) {
  function labelFile(orderNo: string, packageNo: string, deliveryNo: string): OfficialLabelFile {
    // Callers pass an empty string for the number that does not apply, so the path uses whichever
    // of the two is filled.
    return { orderNo, packageNo, deliveryNo, filePdfUrl: `${baseUrl()}${labelPath(packageNo || deliveryNo)}` };
  }

  /** A printed label hands the parcel to the platform's carrier. */
  function markPrinted(order: SheinStoreOrder) {
    // A reprint keeps the time of the first print.
    if (order.record.workspace) order.record.workspace.printed_at ||= beijingText(now());
    // Orders in any other status keep their packages and are not dispatched again by a reprint.
    if (!["1", "2"].includes(order.record.status_code)) return;
    orders.setPackages(order, labelPackages(order).map(({ carrier, waybillNo }) => ({ carrier, waybill_no: waybillNo })));
    orders.dispatch(order);
  }

  return {
    query_order_fulfillment_capabilities: ({ store }) => ({
      items: orders.of(store).map((order) => ({ order_no: order.record.order_no, ...capabilityOf(order), label_packages: labelPackages(order) })),
    }),
    read_order_address({ store, payload }) {
      const order = orders.known(store, payload.orderNo);
      // Yields an empty object when the address is closed to the member and also when the order
      // has no recipient.
      return (capabilityOf(order).address.enabled && order.recipient) || {};
    },
    prepare_order_shipment({ store, payload }) {
      const order = orders.known(store, payload.orderNo);
      if (!capabilityOf(order).prepare.enabled) refuse("SHEIN_UPSTREAM_REJECTED");
      orders.setStatus(order, "2");
      return order.recipient ?? {};
    },
    query_order_warehouses: () => ({ warehouses: WAREHOUSES }),
    query_order_channels: () => ({ channels: CHANNELS }),

    quote_order_shipping({ store, payload }) {
      const order = orders.known(store, payload.orderNo);
      const { packageWeight } = payload.packageWeightInfo as { packageWeight: string };
      // A new quote replaces the previous one, so an earlier preRequestId can no longer be used
      // for a placement.
      order.quote = { id: randomUUID(), grams: Number(packageWeight) };
      const offers = payload.warehouseAddressCode === WAREHOUSE_WITHOUT_OFFER ? [] : OFFERS;
      // At 500 grams the first offer costs 3.2 + 3.0 = 6.20 and the second 7.30, returned as text
      // with two decimals.
      const cost = (index: number) => (3.2 + index * 1.1 + Number(packageWeight) * 0.006).toFixed(2);
      return { preRequestId: order.quote.id, channels: offers.map((offer, index) => ({ ...offer, performanceCost: cost(index) })) };
    },
    place_order_shipment({ store, payload }) {
      // Just the first parcel of the list is read; it determines the order.
      const [parcel] = payload.packageInfoList as [{ orderNo: string }];
      const order = orders.known(store, parcel.orderNo);
      // The quote must exist and be the latest one, which ties the placement to the weight that
      // was quoted.
      if (!capabilityOf(order).place.enabled || !order.quote || order.quote.id !== payload.preRequestId) refuse("SHEIN_UPSTREAM_REJECTED");
      const number = order.record.order_no.slice(3);
      // An overweight parcel is still accepted as pending, and the failure comes out in later
      // queries. Exactly 30,000 grams passes, 30,001 does not.
      order.placement = { placeRequestId: randomUUID(), deliveryNo: `DL${number}`, waybillNo: `SX${number}`, looks: 0, isTooHeavy: order.quote.grams > CARRIER_LIMIT_GRAMS };
      return { placeRequestId: order.placement.placeRequestId, state: "pending" };
    },
    query_order_shipment({ store, payload }) {
      // Either identifier finds the shipment. Orders without a placement are ruled out first.
      const isAsked = ({ placement }: SheinStoreOrder) =>
        placement !== undefined && (payload.placeRequestId === placement.placeRequestId || payload.deliveryNo === placement.deliveryNo);
      const placement = orders.of(store).find(isAsked)?.placement ?? refuse("SHEIN_UPSTREAM_REJECTED");
      // Counted before the state is worked out, so the present query is included in the number of
      // looks.
      placement.looks += 1;
      const { deliveryNo, waybillNo } = placement;
      const state = placementState(placement);
      if (state === "failed") return { state, placeStateFailReasonDesc: "包裹超过物流商的 30 千克上限，请核对重量或分开发货" };
      // The delivery and waybill numbers are withheld until the placement has succeeded.
      return state === "succeeded" ? { state, deliveryNo, waybillNo } : { state };
    },
    switch_order_self_shipping({ store, payload }) {
      const order = orders.known(store, payload.orderNo);
      if (!capabilityOf(order).switch?.enabled) refuse("SHEIN_UPSTREAM_REJECTED");
      order.route = "self_shipping";
      if (order.record.workspace) order.record.workspace.shipping_mode = "商家自发货";
      return { accepted: true };
    },

    print_order_label({ store, payload }) {
      const { deliveryNo, orderNo, packageNo } = payload;
      // A delivery number finds an order placed with a carrier; without one the order number is
      // used, and the packages are named separately.
      const order = deliveryNo ? orders.of(store).find((candidate) => candidate.placement?.deliveryNo === deliveryNo) : orders.known(store, orderNo);
      if (!order || !capabilityOf(order).label?.enabled) refuse("SHEIN_UPSTREAM_REJECTED");
      const packages = Array.isArray(packageNo) ? (packageNo as string[]) : [];
      // One package number foreign to the order refuses the whole request. This happens before
      // markPrinted, so a refused request changes nothing.
      if (packages.some((number) => !order.packageNos.includes(number))) refuse("SHEIN_UPSTREAM_REJECTED");
      markPrinted(order);
      const number = order.record.order_no;
      return { labels: deliveryNo ? [labelFile(number, "", deliveryNo as string)] : packages.map((name) => labelFile(number, name, "")) };
    },

    /** Of several goods the last one is refused at the first try, as happens with a number typed for another carrier. */
    upload_order_tracking({ store, payload }) {
      const order = orders.known(store, payload.orderNo);
      if (!capabilityOf(order).tracking?.enabled) refuse("SHEIN_UPSTREAM_REJECTED");
      const goods = (order.record.items ?? []).map((item) => item.goods_id);
      const failed_items: { goodsId: string; errorMsg: string }[] = [];
      const uploads = payload.infoList as TrackedGoods[];
      // Each entry is judged alone, so one failure does not hold back the others. Goods that are
      // already tracked keep their first waybill number and report no error.
      for (const { goodsId, expressIdCode: carrier, expressCode: waybill_no } of uploads) {
        // Worked out before the goods are noted as refused, otherwise the refusal would not show.
        // With goods A and B, the first upload tracks A and refuses B; a second upload of B is
        // accepted. An order with a single item is spared.
        const isFirstRefusal = goods.length > 1 && goodsId === goods.at(-1) && !order.refused.includes(goodsId);
        if (isFirstRefusal) order.refused.push(goodsId);
        if (!goods.includes(goodsId)) failed_items.push({ goodsId, errorMsg: "商品不属于该订单" });
        else if (isFirstRefusal) failed_items.push({ goodsId, errorMsg: "运单号与物流商不匹配，请核对后重新上传" });
        else if (!order.tracked.some((parcel) => parcel.goodsId === goodsId)) order.tracked.push({ goodsId, carrier, waybill_no });
      }
      // Keyed by waybill number, so goods that travel together count as one parcel: A and B under
      // the same number give one package.
      const parcels = new Map(order.tracked.map((parcel) => [parcel.waybill_no, parcel]));
      orders.setPackages(order, Array.from(parcels.values(), ({ carrier, waybill_no }) => ({ carrier, waybill_no })));
      // Partly tracked orders stay where they are; with two goods, dispatch waits until both are
      // tracked.
      if (order.tracked.length === goods.length) orders.dispatch(order);
      return { failed_items };
    },
  } satisfies Partial<Operations>;
}

/**
 * Joins two kinds of parcels: assigned ones carry a package number and an empty delivery number,
 * placed ones the reverse. The waybill of an assigned parcel comes from its package number, so
 * PK123 becomes SX123.
 */
function labelPackages({ placement, packageNos }: SheinStoreOrder): LabelPackage[] {
  const assigned = packageNos.map((packageNo) => ({ packageNo, carrier: "SpeedX", waybillNo: packageNo.replace("PK", "SX"), deliveryNo: "" }));
  // A pending or failed placement adds no parcel, so its waybill number does not appear among the
  // label packages.
  const placed = placement && placementState(placement) === "succeeded" ? [{ packageNo: "", carrier: "SpeedX", waybillNo: placement.waybillNo, deliveryNo: placement.deliveryNo }] : [];
  return [...assigned, ...placed];
}
