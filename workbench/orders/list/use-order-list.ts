import { useCallback, useEffect, useRef, useState } from "react";
import type { OrderFilters, OrderListPage, OrderSummary } from "../../../contracts/core/orders";
import { hostBridge } from "../../shared/bridge";
import { dayProblem } from "../../shared/fields/date-text";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { getOrderSummary, listOrders } from "../shared/order-api";
import { failure } from "../shared/order-format";
import { emptyFilters, keyOf, sameFilters } from "../shared/order-records";

const FIRST_SIZE = 20;
const NO_PROBLEM = { error: "", isBackgroundError: false };

const NO_ORDERS: OrderListPage = { items: [], total: 0, page: 1, page_size: FIRST_SIZE };

interface Options {
  /** Something else on the screen is open or running, which a background reload must not disturb. */
  occupied: boolean;
  /** What the last action led to is of no interest any more: the seller reads the list anew. */
  onRead: () => void;
}

interface Load {
  page?: number;
  filters?: OrderFilters;
  size?: number;
  background?: boolean;
}

/** The page of orders on show, its filters and selection, and its refresh in the background. */
export function useOrderList({ occupied, onRead }: Options) {
  const [orders, setOrders] = useState(NO_ORDERS);
  const [summary, setSummary] = useState<OrderSummary>();
  const [edited, setEdited] = useState(emptyFilters);
  const [applied, setApplied] = useState(emptyFilters);
  const [pageSize, setPageSize] = useState(FIRST_SIZE);
  const [selected, setSelected] = useState<string[]>([]);
  const [loading, setLoading] = useState(true);
  const [failed, setFailed] = useState(false);
  const [problem, setProblem] = useState(NO_PROBLEM);
  const requests = useLatestRequestController();
  /** What the orders on show were asked for with; nothing before the first answer. */
  const shown = useRef<{ filters: OrderFilters; size: number }>(undefined);

  const idle = !occupied && selected.length === 0 && sameFilters(edited, applied);
  // Answers and long operations of the dialogs arrive later than the render that started them.
  const latest = useRef({ idle, applied, pageSize, page: orders.page });
  useEffect(() => {
    latest.current = { idle, applied, pageSize, page: orders.page };
  });

  /** Number of the latest signal that orders changed, and of the one for which a reload was last started. */
  const signals = useRef({ received: 0, attempted: 0 });
  const [pendingSignal, setPendingSignal] = useState(0);

  const read = useCallback(
    async ({ page = 1, filters = latest.current.applied, size = latest.current.pageSize, background = false }: Load = {}) => {
      const ticket = requests.begin();
      const signal = signals.current.received;
      const isUnwelcome = () => background && !latest.current.idle;
      const defer = () => {
        signals.current.attempted = Math.min(signals.current.attempted, signal - 1);
        setPendingSignal(signals.current.received);
      };
      try {
        const [list, counts] = await Promise.all([
          listOrders(filters, page, size, ticket.signal),
          getOrderSummary(filters, ticket.signal),
        ]);
        if (!ticket.isCurrent()) return;
        if (isUnwelcome()) return defer();
        shown.current = { filters, size };
        setOrders(list);
        setSummary(counts);
        setSelected([]);
        setFailed(false);
        setPendingSignal(signals.current.received === signal ? 0 : signals.current.received);
      } catch (cause) {
        if (!ticket.isCurrent()) return;
        if (isUnwelcome()) return defer();
        setProblem({ error: failure(cause), isBackgroundError: background });
        if (background) return;
        setFailed(true);
        if (!shown.current) return;
        // The orders on show stay, and with them the filters that they belong to; what the seller has typed waits in the form.
        setApplied(shown.current.filters);
        setPageSize(shown.current.size);
      } finally {
        if (ticket.isCurrent()) setLoading(false);
      }
    },
    [requests],
  );

  const load = useCallback(
    (request?: Load) => {
      setLoading(true);
      setProblem(NO_PROBLEM);
      if (!request?.background) onRead();
      return read(request);
    },
    [read, onRead],
  );

  useEffect(() => void read(), [read]);

  const announce = useCallback(() => setPendingSignal(++signals.current.received), []);
  useLostAnswers(announce);
  useEffect(() => {
    const unsubscribe = hostBridge()?.onOrdersSynced?.(announce);
    window.addEventListener("corvel:open-orders", announce);
    return () => {
      unsubscribe?.();
      window.removeEventListener("corvel:open-orders", announce);
    };
  }, [announce]);

  const mayReload = idle && !loading;
  useEffect(() => {
    const { received, attempted } = signals.current;
    if (!pendingSignal || !mayReload || received <= attempted) return;
    signals.current.attempted = received;
    void load({ page: latest.current.page, background: true });
  }, [pendingSignal, mayReload, load]);

  const apply = (filters: OrderFilters) => {
    const { start_date, end_date } = filters;
    const isReversed = start_date && end_date && start_date > end_date;
    const error = dayProblem(start_date) ?? dayProblem(end_date) ?? (isReversed ? "开始日期不能晚于结束日期" : "");
    if (error) return setProblem({ error, isBackgroundError: false });
    const next = { ...filters, keyword: filters.keyword.trim() };
    setApplied(next);
    setEdited(next);
    void load({ filters: next });
  };

  const changePageSize = (size: number) => {
    setPageSize(size);
    void load({ size });
  };

  return {
    orders,
    summary,
    edited,
    setEdited,
    applied,
    apply,
    pageSize,
    changePageSize,
    selected,
    setSelected,
    selectedRows: orders.items.filter((order) => selected.includes(keyOf(order))),
    loading,
    /** The last load of the seller's own failed, so that no rows does not mean no orders. */
    failed,
    ...problem,
    closeError: () => setProblem(NO_PROBLEM),
    hasBackgroundUpdate: pendingSignal > 0,
    loadPage: useCallback((page: number) => load({ page }), [load]),
    reload: useCallback(() => load({ page: latest.current.page }), [load]),
  };
}
