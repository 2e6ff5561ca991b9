/*
 * Sends the selected orders for local review in one request and reports the result in a modal. The
 * outcome state drives that modal: undefined keeps it closed, a string is the failure of the whole
 * request, and an object lists the orders that were refused.
 */
import { Button, Modal } from "antd";
import { useState } from "react";
import type { OrderReviewResult } from "../../../contracts/core/order-fulfillment";
import type { OrderRecord } from "../../../contracts/core/orders";
import { reviewOrders } from "./fulfillment-api";
import { failure } from "../shared/order-format";

/**
 * The button's title states this limit in words, so change both together. A larger selection
 * disables the button and is not split.
 */
const MOST_ORDERS = 50;

interface Props {
  rows: readonly OrderRecord[];
  onUpdated: () => void;
}

/** Marks the selected orders as checked, on this computer only. */
export function OrderReviewBatchButton({ rows, onUpdated }: Props) {
  const [running, setRunning] = useState(false);
  const [outcome, setOutcome] = useState<OrderReviewResult | string>();

  const review = async () => {
    setRunning(true);
    try {
      setOutcome(await reviewOrders([...rows]));
      // Runs after any reply, even one with refused orders, since others in it may have been
      // marked.
      onUpdated();
    } catch (error) {
      setOutcome(failure(error));
    } finally {
      setRunning(false);
    }
  };
  // Clearing the outcome is what closes the modal.
  const close = () => setOutcome(undefined);

  return (
    <>
      <Button
        title="仅保存本地审单记录，每次最多 50 单"
        disabled={running || rows.length === 0 || rows.length > MOST_ORDERS}
        onClick={() => void review()}
      >
        {running ? "审单中…" : "批量本地审单"}
      </Button>
      <Modal title="本地审单结果" open={outcome !== undefined} destroyOnHidden onCancel={close} footer={<Button onClick={close}>关闭</Button>}>
        {typeof outcome === "string" && (
          <p className="order-problem" role="alert">
            {outcome}
          </p>
        )}
        {typeof outcome === "object" && (
          <>
            <p>已完成 {outcome.reviewed_count ?? 0} 个订单的本地审单。</p>
            {outcome.items.filter(({ ok }) => !ok).map(({ order_no, error }) => (
              <p key={order_no} className="order-problem">
                {order_no}：{error}
              </p>
            ))}
          </>
        )}
      </Modal>
    </>
  );
}
