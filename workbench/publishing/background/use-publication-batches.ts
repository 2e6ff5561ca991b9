/*
 * Keeps the state of the batch dialog: the list of recent batches, the selected batch with one
 * page of its items, and the errors of both. Two effects read from the Core while the dialog is
 * open, and each is tied to a question string made of its offsets and a refresh count. Raising
 * that count makes both read again. The detail effect also repeats itself while the batch has
 * active work. An accepted submission arrives as an event and becomes the selected batch.
 */
import { useCallback, useEffect, useState } from "react";
import type { PublicationBatch, PublicationBatchEntry } from "../../../contracts/core/publication";
import { getPublicationBatch, listPublicationBatches } from "./publication-batches-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { batchSummary } from "./publication-batch-view";
import { publicationEvents } from "./publication-submission";

const LISTED_BATCHES = 10;
export const BATCH_ITEMS = 20;
/**
 * Counted from the end of one reading to the start of the next, so slow answers never overlap.
 */
const REFRESH_MS = 3000;

/** Of the last reading of each kind, and of the last action: a reading that succeeds says nothing about the others. */
const NO_ERRORS = { action: "", list: "", detail: "" };

const failureText = (error: unknown) => errorMessageOr(error, "发布批次加载失败");

/** The recent batches and the one that is followed. Nothing is read while the dialog is closed. */
export function usePublicationBatches() {
  const [open, setOpen] = useState(false);
  const [batches, setBatches] = useState<PublicationBatchEntry[]>([]);
  const [hasMore, setHasMore] = useState(false);
  const [listOffset, setListOffset] = useState(0);
  const [selectedId, setSelectedId] = useState("");
  const [itemOffset, setItemOffset] = useState(0);
  const [errors, setErrors] = useState(NO_ERRORS);
  // Must stay the same function between renders, because both reading effects depend on it and
  // would otherwise start again each time. Only the named kind changes, the other two errors
  // remain.
  const setError = useCallback((kind: keyof typeof NO_ERRORS, text: string) => setErrors((known) => ({ ...known, [kind]: text })), []);
  const [refreshes, setRefreshes] = useState(0);
  const { busy, run } = useGuardedOperation();

  // An answer is shown only under the question that it belongs to.
  const listQuestion = `${listOffset}/${refreshes}`;
  // Loading is derived by comparing this with the current question, so it turns true in the very
  // render that changes the offset or the refresh count.
  const [answeredList, setAnsweredList] = useState("");
  const detailQuestion = `${selectedId}/${itemOffset}/${refreshes}`;
  const [answeredDetail, setAnsweredDetail] = useState<{ question: string; batch: PublicationBatch }>();

  const refresh = useCallback(() => setRefreshes((count) => count + 1), []);
  useLostAnswers(refresh);

  // Listens while the dialog is closed as well, so a batch accepted in the meantime is already
  // selected when it opens. Both offsets go back to 0, as they belonged to what was shown before.
  useEffect(() => {
    const showAccepted = (event: Event) => {
      setSelectedId((event as CustomEvent<string>).detail);
      setListOffset(0);
      setItemOffset(0);
      refresh();
    };
    publicationEvents.addEventListener("accepted", showAccepted);
    return () => publicationEvents.removeEventListener("accepted", showAccepted);
  }, [refresh]);

  useEffect(() => {
    if (!open) return undefined;
    let live = true;
    listPublicationBatches({ limit: LISTED_BATCHES, offset: listOffset })
      .then(
        ({ items, has_more }) => {
          // The cleanup clears live as soon as the question changes or the dialog closes, so a
          // late answer cannot overwrite newer state.
          if (!live) return;
          setHasMore(has_more);
          setError("list", "");
          // Later pages are appended. If a new batch has appeared since the first page was read,
          // the tenth entry comes again at offset 10, so ids already known are left out.
          if (listOffset > 0) {
            setBatches((known) => [...known, ...items.filter(({ id }) => known.every((batch) => batch.id !== id))]);
            return;
          }
          setBatches(items);
          // A first page keeps the selection if it contains that batch, and otherwise moves to its
          // first entry, or to "" when the page is empty.
          setSelectedId((selected) => (items.some(({ id }) => id === selected) ? selected : (items[0]?.id ?? "")));
        },
        (failure: unknown) => live && setError("list", failureText(failure)),
      )
      .finally(() => live && setAnsweredList(listQuestion));
    return () => {
      live = false;
    };
  }, [open, listOffset, listQuestion, setError]);

  // Reads the selected batch and plans the next reading only after a successful one that still
  // shows active work. A failure or a finished batch ends the repetition until the question
  // changes, for example through a refresh.
  useEffect(() => {
    if (!open || !selectedId) return undefined;
    let live = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const read = async () => {
      try {
        const batch = await getPublicationBatch(selectedId, { offset: itemOffset, limit: BATCH_ITEMS });
        if (!live) return;
        // Stored together with its question, so a batch or page chosen later does not show this
        // answer as its own.
        setAnsweredDetail({ question: detailQuestion, batch });
        setError("detail", "");
        if (batchSummary(batch).active > 0) timer = setTimeout(read, REFRESH_MS);
      } catch (failure) {
        if (live) setError("detail", failureText(failure));
      }
    };
    void read();
    // Both steps are needed: the timer stops a reading that is planned, and live silences one that
    // is already under way.
    return () => {
      live = false;
      clearTimeout(timer);
    };
  }, [open, selectedId, itemOffset, detailQuestion, setError]);

  return {
    open,
    // The offset returns to 0 so that the reading replaces the list instead of appending to what
    // was left from the last time.
    show() {
      setListOffset(0);
      setErrors(NO_ERRORS);
      refresh();
      setOpen(true);
    },
    close: () => setOpen(false),
    batches,
    hasMore,
    loading: answeredList !== listQuestion,
    selectedId,
    detail: answeredDetail?.question === detailQuestion ? answeredDetail.batch : undefined,
    itemOffset,
    error: errors.action || errors.list || errors.detail,
    busy,
    // Only the action's error is cleared by hand, since the list and detail errors go away when
    // their own readings succeed.
    refresh() {
      setError("action", "");
      refresh();
    },
    setItemOffset,
    // A new offset changes the list's question, and that alone starts the reading of the next
    // page.
    listMore: () => setListOffset((offset) => offset + LISTED_BATCHES),
    // The item offset belongs to the batch shown before and could lie beyond the end of this one.
    select(batchId: string) {
      setSelectedId(batchId);
      setItemOffset(0);
      setErrors(NO_ERRORS);
    },
    /** Stops or resumes the selected batch. */
    steer: (action: (batchId: string) => Promise<unknown>) =>
      run(async (isCurrent) => {
        // Without a selection there is no batch to act on, and the operation ends without an
        // error.
        if (!selectedId) return;
        setError("action", "");
        try {
          await action(selectedId);
          refresh();
        } catch (failure) {
          if (isCurrent()) setError("action", errorMessageOr(failure, "操作失败，请重试"));
        }
      }),
  };
}
