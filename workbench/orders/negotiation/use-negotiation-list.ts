/*
 * Holds one page of negotiations with its filters, selection and loading state. `edited` is what
 * the seller is filling in and `applied` what the list stands for; `take` makes filters the
 * applied ones and returns them trimmed, for the caller to pass to `load`. `load` and `refresh`
 * share `read`, where a ticket keeps an outdated answer from replacing a newer one. Of the two,
 * only `load` touches the page's error message.
 */
import { useCallback, useState } from "react";
import type { NegotiationListPage } from "../../../contracts/core/price-negotiation";
import { readExistingPage } from "../../shared/requests/existing-page";
import { useLatestRequestController } from "../../shared/requests/latest-request";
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

  /** Tells why it failed, if it did. */
  const read = useCallback(
    async (page: number, filters: NegotiationFilters): Promise<string> => {
      const ticket = requests.begin();
      // Serves success and failure: an empty problem clears the failure of the read before. An
      // overtaken read does not come here, so the loading flag is left to the newer request.
      const end = (problem: string) => {
        setReadFailure(problem);
        setLoading(false);
        return problem;
      };
      setLoading(true);
      try {
        const { reply: answer } = await readExistingPage(page, PAGE_SIZE, (wanted) => listNegotiations(filters, wanted, ticket.signal));
        if (!ticket.isCurrent()) return "";
        setReply(answer);
        // The selection names rows of the page just replaced. A failed read keeps both the old
        // rows and their selection.
        setSelected([]);
        return end("");
      } catch (error) {
        return ticket.isCurrent() ? end(failure(error)) : "";
      }
    },
    [requests],
  );

  const load = useCallback(
    async (page: number, filters: NegotiationFilters) => {
      showError("");
      const problem = await read(page, filters);
      if (problem) showError(problem);
    },
    [read, showError],
  );

  /** After an action, whose own messages stay: settled orders leave the list, and those of later pages move up. */
  const refresh = () => void read(reply.page || 1, applied);

  const dropLoading = useCallback(() => {
    requests.cancel();
    setLoading(false);
  }, [requests]);

  const takeOutcome = (discussSn: string, outcome: ReconcileReply) =>
    setReply((shown) => ({ ...shown, items: shown.items.map((row) => withOutcome(row, discussSn, outcome)) }));

  /** Makes the filters those of the list; the caller reads it. */
  const take = (filters: NegotiationFilters): NegotiationFilters => {
    const next = { ...filters, keyword: filters.keyword.trim() };
    setApplied(next);
    return next;
  };

  return { edited, setEdited, applied, take, reply, readFailure, loading, selected, setSelected, load, refresh, dropLoading, takeOutcome };
}
