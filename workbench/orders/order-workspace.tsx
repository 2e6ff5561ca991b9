/*
 * Shows either the consumer orders or the procurement of full-managed stores, with a button for
 * each. The address decides the first tab; afterwards clicks and the window event
 * `corvel:open-orders` change it, both through the leave guard.
 */
import { Button } from "antd";
import { useEffect, useEffectEvent, useState } from "react";
import { useLeaveGuard } from "../shared/page/unsaved-input";
import "./shared/orders.css"; // First: the styles of the parts build on it.
import "./order-workspace.css";
import { ConsumerOrderManagementPage } from "./consumer-orders-page";
import { FullManagedProcurementPage } from "./full-managed/full-managed-procurement";

const BUSINESS_TYPES = { consumer: "消费者订单", procurement: "全托管采购备货" };
type BusinessType = keyof typeof BUSINESS_TYPES;

/** Read once: later changes of the address leave the chosen tab alone. */
function typeOfAddress(): BusinessType {
  const { hash, search } = window.location;
  // A query inside the hash goes first: `#/orders?businessMode=FULL_MANAGED` gives "procurement"
  // whatever `search` holds. A hash without "?" leaves the choice to `search`.
  const query = hash.includes("?") ? hash.slice(hash.indexOf("?")) : search;
  return new URLSearchParams(query).get("businessMode") === "FULL_MANAGED" ? "procurement" : "consumer";
}

export function OrderManagementPage() {
  const [type, setType] = useState(typeOfAddress);
  const show = useLeaveGuard(setType, "切换");
  // An effect event sees the `type` of the latest render, so one listener, registered once, still
  // knows when the consumer orders are already on show.
  const openConsumerOrders = useEffectEvent(() => type !== "consumer" && show("consumer"));
  useEffect(() => {
    const open = () => openConsumerOrders();
    window.addEventListener("corvel:open-orders", open);
    return () => window.removeEventListener("corvel:open-orders", open);
  }, []);
  return (
    <>
      <div className="order-business-types" role="group" aria-label="订单业务类型">
        {(Object.keys(BUSINESS_TYPES) as BusinessType[]).map((key) => (
          <Button key={key} type={key === type ? "primary" : "default"} aria-pressed={key === type} onClick={() => key !== type && show(key)}>
            {BUSINESS_TYPES[key]}
          </Button>
        ))}
      </div>
      {type === "procurement" ? <FullManagedProcurementPage /> : <ConsumerOrderManagementPage />}
    </>
  );
}

export default OrderManagementPage;
