/*
 * Works out which fulfilment steps an order allows from its status, route, placement and tracked
 * goods. Each step becomes a gate that is either open or closed with one reason, and the order
 * itself is not changed.
 */
import type { ActionGate, FulfillmentCapability, FulfillmentRoute } from "../../../contracts/core/order-fulfillment";
import { placementState, type SheinStoreOrder } from "./orders";

const MODES: Record<FulfillmentRoute, string> = {
  platform_assigned: "平台分配物流商",
  platform_online: "SHEIN 合作物流",
  self_shipping: "商家自发货",
  unconfirmed: "平台尚未确认",
};

/**
 * One object shared by all open gates, so changing it through one capability would change the
 * others.
 */
const OPEN: ActionGate = { enabled: true, reasons: [] };
const gate = (enabled: boolean, reason: string): ActionGate => (enabled ? OPEN : { enabled: false, reasons: [reason] });

/** What SHEIN allows for an order as it stands. */
export function capabilityOf({ record, route, placement, tracked }: SheinStoreOrder): FulfillmentCapability {
  const status = record.status_code;
  const isWaiting = status === "1" || status === "2";
  const isSelf = route === "self_shipping";
  const isOnline = route === "platform_online";
  // Stays undefined while nothing has been placed, which `canPlace` treats as free to place.
  const placed = placement && placementState(placement);
  // A failed placement may be tried again; a pending or succeeded one blocks both placing and
  // switching.
  const canPlace = isOnline && isWaiting && (!placed || placed === "failed");
  // Goods already tracked drop out: with A and B in the order and A tracked, only B remains.
  const goods = (record.items ?? []).map((item) => item.goods_id).filter((id) => !tracked.some(({ goodsId }) => goodsId === id));
  const canTrack = isSelf && status === "2";
  // The seller may fill in the shipment first and accept the order with it.
  const canEnter = isSelf && isWaiting;
  return {
    route,
    mode: MODES[route],
    address: gate(!["8", "9"].includes(status), "订单已取消或异常，不能读取收件信息"),
    prepare: gate(isSelf && status === "1", isSelf ? "订单不在待处理状态" : "当前履约方式无需接单"),
    place: gate(canPlace, isOnline ? "已申请平台物流或订单已发货" : "当前履约方式不使用平台合作物流"),
    switch: gate(canPlace, "只有未申请物流的合作物流订单可以切换"),
    tracking: gate(canTrack, isWaiting ? "商家自发货订单接单后才能上传运单号" : "订单已不在待发货状态"),
    self_entry: gate(canEnter, "只有待处理或待发货的商家自发货订单可以填写物流信息"),
    label: gate(route === "platform_assigned" || (isOnline && placed === "succeeded"), "平台尚未分配面单"),
    eligible_goods: canEnter ? goods : [],
    issues: route === "unconfirmed" ? ["平台尚未返回该订单的履约方式，请稍后重新读取"] : [],
    ...(route === "unconfirmed" ? { evidence: { optionalLogisticsList: [], orderLogisticsType: "", orderStatus: status } } : {}),
  };
}
