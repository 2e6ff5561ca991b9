/*
 * Supplies fixed shipping choices for a purchase order: sending addresses, carriers, sender
 * warehouses and the receiving warehouse. Only the package type depends on the order.
 */
import type { FullManagedPurchaseOrder, FullManagedReceivingWarehouse, FullManagedShippingBasics } from "../../../contracts/core/full-managed";

/**
 * Each id also determines a sender warehouse id, which is the address id plus 2000: 5101 gives
 * 7101.
 */
const ADDRESSES = [
  { addressId: 5101, addressName: "浙江省义乌市福田街道仓储路 18 号", isSharedAddress: 2 },
  { addressId: 5102, addressName: "广东省广州市番禺区南村镇兴业大道 66 号", isSharedAddress: 2 },
];

const CARRIERS = [
  { companyCode: "SF", companyName: "顺丰速运", isSupport: false, isRecommend: true },
  { companyCode: "ZTO", companyName: "中通快递", isSupport: false, isRecommend: false },
  { companyCode: "JD", companyName: "京东物流", isSupport: true, isRecommend: true },
  { companyCode: "INP", companyName: "InPost", isSupport: false, isRecommend: false },
];

/** Warehouses and carriers depend on the sending address and stay empty without one. */
export function shippingBasics(order: FullManagedPurchaseOrder, addressId: unknown): FullManagedShippingBasics {
  // Matched by strict equality, so the number 5101 finds an address but the text "5101" does not
  // and leaves carriers and warehouses empty. The package type is worked out either way: 1 for an
  // order of type 1 or with a single line, otherwise 2.
  const address = ADDRESSES.find((candidate) => candidate.addressId === addressId);
  return {
    addressList: ADDRESSES,
    deliveryTypeList: [{ deliveryTypeValue: 1, deliveryTypeName: "快递发货" }, { deliveryTypeValue: 2, deliveryTypeName: "送货上门" }],
    expressCompanyList: address ? CARRIERS : [],
    supplierWarehouseList: address ? [{ supplierWarehouseId: address.addressId + 2000, warehouseName: address.addressId === 5101 ? "义乌自有仓" : "广州备货仓" }] : [],
    packageType: order.type === 1 || order.orderExtends.length === 1 ? 1 : 2,
    shippingRouteList: [0, 2],
  };
}

export const RECEIVING_WAREHOUSE: FullManagedReceivingWarehouse = {
  subWareHouseId: 31,
  subWarehouseName: "佛山一号仓",
  warehouseAddress: "广东省佛山市三水区乐平镇创新大道 9 号",
  warehouseContact: "收货组",
  warehousePhone: "0757-55550123",
};
