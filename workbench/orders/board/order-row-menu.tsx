/*
 * Puts an order's actions in a dropdown; choosing an entry calls one of three callbacks with that
 * order.
 */
import { Button, Dropdown } from "antd";
import { useState } from "react";
import type { OrderRecord } from "../../../contracts/core/orders";
import type { OrderActions } from "../shared/order-actions";

type Props = Pick<OrderActions, "onFulfill" | "onPurchase" | "onNote"> & { order: OrderRecord };

export function OrderRowMenu({ order, onFulfill, onPurchase, onNote }: Props) {
  // Controlled here so that aria-expanded on the button follows the menu.
  const [open, setOpen] = useState(false);
  // Labels serve as the menu keys and as the way back to the handler, so two entries must not
  // share one: a click on either would run the first.
  const entries: readonly (readonly [string, () => void])[] = [
    ["本地审单 / 发货", () => onFulfill(order, "shipping")],
    ["收件信息", () => onFulfill(order, "address")],
    ["官方面单", () => onFulfill(order, "label")],
    ["采购记录", () => onPurchase(order)],
    ["本地备注", () => onNote([order])],
  ];
  return (
    <Dropdown
      trigger={["click"]}
      placement="bottomRight"
      open={open}
      onOpenChange={setOpen}
      autoFocus
      destroyOnHidden
      menu={{
        items: entries.map(([label]) => ({ key: label, label })),
        onClick: ({ key, domEvent }) => {
          // Else the Enter key that chose the entry also types a line into the field that now has the focus.
          domEvent.preventDefault();
          entries.find(([label]) => label === key)?.[1]();
        },
      }}
    >
      <Button size="small" aria-haspopup="menu" aria-expanded={open}>
        操作 ▾
      </Button>
    </Dropdown>
  );
}
