import { Button } from "antd";
import { useCallback, useRef, useState } from "react";
import { useCloseGuard } from "../shared/page/use-close-guard";
import "./shared/orders.css"; // First: the styles of the parts build on it.
import "./order-workspace.css";
import { ConsumerOrderManagementPage } from "./consumer-orders-page";
import { FullManagedProcurementPage } from "./full-managed/full-managed-procurement";

const BUSINESS_TYPES = { consumer: "消费者订单", procurement: "全托管采购备货" };
type BusinessType = keyof typeof BUSINESS_TYPES;

/** Read once: later changes of the address leave the chosen tab alone. */
function typeOfAddress(): BusinessType {
  const { hash, search } = window.location;
  const query = hash.includes("?") ? hash.slice(hash.indexOf("?")) : search;
  return new URLSearchParams(query).get("businessMode") === "FULL_MANAGED" ? "procurement" : "consumer";
}

export function OrderManagementPage() {
  const [type, setType] = useState(typeOfAddress);
  /** Stores for which a delivery has been filled in but not created. */
  const unsent = useRef(new Set<string>());
  const noteInput = useCallback((storeId: string, hasInput: boolean) => void unsent.current[hasInput ? "add" : "delete"](storeId), []);
  const leaveFor = useCloseGuard({ hasChanges: () => unsent.current.size > 0 }, (next: BusinessType) => {
    unsent.current.clear();
    setType(next);
  });
  return (
    <>
      <div className="order-business-types" role="group" aria-label="订单业务类型">
        {(Object.keys(BUSINESS_TYPES) as BusinessType[]).map((key) => (
          <Button key={key} type={key === type ? "primary" : "default"} aria-pressed={key === type} onClick={() => key !== type && leaveFor(key)}>
            {BUSINESS_TYPES[key]}
          </Button>
        ))}
      </div>
      {type === "procurement" ? <FullManagedProcurementPage onInput={noteInput} /> : <ConsumerOrderManagementPage />}
    </>
  );
}

export default OrderManagementPage;
