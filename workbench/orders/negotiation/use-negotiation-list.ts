import { useCallback, useState } from "react";
import { searchText } from "../../../contracts/checks/plain-code";
import type { NegotiationListPage } from "../../../contracts/core/price-negotiation";
import { useLatestRequestController } from "../../shared/latest-request";
import { listNegotiations, PAGE_SIZE, type NegotiationFilters, type ReconcileReply } from "./rules/negotiation-api";
import { failure } from "./rules/negotiation-texts";
import { withOutcome } from "./rules/open-negotiations";

const NOT_READ: NegotiationListPage = { items: [], total: null, page: 1, page_size: PAGE_SIZE, stores: [], errors: [] };
const NO_FILTERS: NegotiationFilters = { credential_ids: [], keyword: "" };

/** One page of the list, its filters and what is selected on it. */
export function useNegotiationList(showError: (text: string) => void) {
  const [edited, setEdited] = useState(NO_FILTERS);
  const [applied, setApplied] = useState(NO_FILTERS);
  const [reply, setReply] = useState(NOT_READ);
  const [loading, setLoading] = useState(true);
  const [readFailure, setReadFailure] = useState("");
  /** Of `rowKey`s. */
  const [selected, setSelected] = useState<string[]>([]);
  const requests = useLatestRequestController();

  const load = useCallback(
    async (page: number, filters: NegotiationFilters) => {
      const ticket = requests.begin();
      setLoading(true);
      showError("");
      try {
        const answer = await listNegotiations(filters, page, ticket.signal);
        if (!ticket.isCurrent()) return;
        setReply(answer);
        setReadFailure("");
        setSelected([]);
      } catch (error) {
        if (!ticket.isCurrent()) return;
        setReadFailure(failure(error));
        showError(failure(error));
      } finally {
        if (ticket.isCurrent()) setLoading(false);
      }
    },
    [requests, showError],
  );

  const dropLoading = useCallback(() => {
    requests.cancel();
    setLoading(false);
  }, [requests]);

  const takeOutcome = (discussSn: string, outcome: ReconcileReply) =>
    setReply((shown) => ({ ...shown, items: shown.items.map((row) => withOutcome(row, discussSn, outcome)) }));

  /** Makes the filters those of the list; the caller reads it. */
  const take = (filters: NegotiationFilters): NegotiationFilters => {
    const next = { ...filters, keyword: searchText(filters.keyword) };
    setApplied(next);
    return next;
  };

  return { edited, setEdited, applied, take, reply, readFailure, loading, selected, setSelected, load, dropLoading, takeOutcome };
}
