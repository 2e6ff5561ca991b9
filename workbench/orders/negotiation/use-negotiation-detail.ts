/*
 * Keeps the state of a detail view for one negotiation: opening shows it at once and fills it when
 * `getNegotiation` answers. Each opening takes a ticket, and only the current ticket may write the
 * answer, the error or the loading flag. `retry` opens the remembered row again, while
 * `takeOutcome` amends the row on show without another read.
 */
import { useState } from "react";
import type { NegotiationRow } from "../../../contracts/core/price-negotiation";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { getNegotiation, type ReconcileReply } from "./rules/negotiation-api";
import { failure } from "./rules/negotiation-texts";
import { withOutcome } from "./rules/open-negotiations";

export function useNegotiationDetail() {
  const [isOpen, setOpen] = useState(false);
  const [chosen, setChosen] = useState<NegotiationRow>();
  const [row, setRow] = useState<NegotiationRow>();
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState("");
  const requests = useLatestRequestController();

  const open = async (chosen: NegotiationRow) => {
    const ticket = requests.begin();
    setOpen(true);
    // Kept apart from `row`, which is empty during loading and after a failure, so that `retry`
    // still knows what to ask for.
    setChosen(chosen);
    setRow(undefined);
    setError("");
    setLoading(true);
    try {
      const answer = await getNegotiation(chosen, ticket.signal);
      if (ticket.isCurrent()) setRow(answer);
    } catch (cause) {
      if (ticket.isCurrent()) setError(failure(cause));
    } finally {
      if (ticket.isCurrent()) setLoading(false);
    }
  };

  const close = () => {
    requests.cancel();
    setOpen(false);
    setRow(undefined);
    setError("");
    setLoading(false);
  };

  /** What became of an attempt, when it concerns the order shown. */
  const takeOutcome = (discussSn: string, reply: ReconcileReply) => setRow((shown) => shown && withOutcome(shown, discussSn, reply));

  const retry = () => {
    if (chosen) void open(chosen);
  };

  useLostAnswers(() => isOpen && retry());

  return { isOpen, row, loading, error, open, retry, close, takeOutcome };
}
