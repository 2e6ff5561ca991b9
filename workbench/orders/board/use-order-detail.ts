/*
 * Holds the state of the one order detail that can be open and reads its record. Opening clears
 * the old record and starts a read, refreshing reads again without clearing, and closing cancels.
 * Each read takes a ticket first, and an answer whose ticket is no longer current changes nothing.
 */
import { useCallback, useRef, useState } from "react";
import type { OrderRecord, OrderReference } from "../../../contracts/core/orders";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { getOrderDetail } from "../shared/order-api";
import { failure } from "../shared/order-format";
import { reference } from "../shared/order-records";

/** The order whose detail is open. Only the latest reading of it counts. */
export function useOrderDetail() {
  const [isOpen, setOpen] = useState(false);
  const [loading, setLoading] = useState(false);
  const [record, setRecord] = useState<OrderRecord>();
  const [error, setError] = useState("");
  // Being a ref, it lets refresh and retry find the open order without a new callback for each
  // order; undefined means none is open.
  const shown = useRef<OrderReference>(undefined);
  const requests = useLatestRequestController();

  const read = useCallback(
    async (order: OrderReference) => {
      const ticket = requests.begin();
      try {
        const detail = await getOrderDetail(order);
        if (!ticket.isCurrent()) return;
        setRecord(detail);
        setError("");
      } catch (cause) {
        // The record is left in place, so a failed refresh shows its error beside the older data.
        if (ticket.isCurrent()) setError(failure(cause));
      } finally {
        // An overtaken read must not end the loading state of its successor.
        if (ticket.isCurrent()) setLoading(false);
      }
    },
    [requests],
  );

  const open = useCallback(
    (order: OrderReference) => {
      shown.current = reference(order);
      setOpen(true);
      setLoading(true);
      setRecord(undefined);
      setError("");
      void read(order);
    },
    [read],
  );

  const close = useCallback(() => {
    requests.cancel();
    shown.current = undefined;
    setLoading(false);
    setOpen(false);
  }, [requests]);

  /** Keeps the record on show until the new one arrives. */
  const refresh = useCallback(async () => {
    if (shown.current) await read(shown.current);
  }, [read]);

  useLostAnswers(refresh);

  // Goes through open, so unlike refresh it clears the record and shows loading again.
  const retry = () => shown.current && open(shown.current);

  return { isOpen, loading, record, error, open, close, refresh, retry };
}

export type OrderDetail = ReturnType<typeof useOrderDetail>;
