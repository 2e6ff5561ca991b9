/*
 * Holds the state behind the sample negotiation page and runs its requests. The `query` object
 * drives the list: an effect reads it whenever the object is replaced, even by one with equal
 * values. Downloads, file picks and imports go through `act`, which shares one busy state and one
 * error message. An import has to go through `pick` first, which leaves the previewed order in
 * `pending` for `confirmImport` to send.
 */
import { useCallback, useEffect, useState } from "react";
import { errorMessageOr } from "../../../shared/requests/error-message";
import { useLatestRequestController } from "../../../shared/requests/latest-request";
import { useGuardedOperation } from "../../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../../shared/requests/use-lost-answers";
import { saveFile } from "../../../shared/save-file";
import {
  getSampleReader,
  importSamples,
  listSampleNegotiations,
  listSampleStores,
  previewSampleImport,
  type SampleImport,
  type SampleNegotiationList,
  type SampleNegotiationPreview,
  type SampleNegotiationStore,
} from "./sample-negotiation-api";
import { readSnapshot, storeOfSnapshot, unpackReader } from "./sample-negotiation-import";

const READER_FILE = "CorvelERP-Sample-Read-0.1.0.zip";
const NOTHING: SampleNegotiationList = { items: [], total: 0 };

const failure = (cause: unknown) => errorMessageOr(cause, "读取未完成，请重试");

export function useSampleNegotiations() {
  const [stores, setStores] = useState<SampleNegotiationStore[]>([]);
  const [areStoresUnread, setStoresUnread] = useState(false);
  /** What the list shows, page 0 first. A new object reads it anew. */
  const [query, setQuery] = useState({ storeId: "", page: 0, keyword: "" });
  const [search, setSearch] = useState("");
  const [list, setList] = useState(NOTHING);
  // The query whose read has ended, well or badly. It is compared by identity, so a replaced query
  // counts as loading from its very first render, with no flag to set.
  const [settledQuery, setSettledQuery] = useState<object>();
  // Also compared by identity: a new query clears the failure by itself.
  const [failedQuery, setFailedQuery] = useState<object>();
  const loading = query.storeId !== "" && settledQuery !== query;
  // The order is kept with its preview, so that what is confirmed is the very snapshot that was
  // shown.
  const [pending, setPending] = useState<{ order: SampleImport; preview: SampleNegotiationPreview }>();
  const [error, setError] = useState("");
  const [notice, setNotice] = useState("");
  const { busy, run } = useGuardedOperation();
  const reads = useLatestRequestController();

  const readStores = useCallback(() => {
    listSampleStores().then(
      (found) => {
        setStores(found);
        setStoresUnread(false);
        const [only] = found;
        // A single store is chosen at once, which starts the first read of its list. With none or
        // several the choice stays open.
        if (only && found.length === 1) setQuery((now) => ({ ...now, storeId: only.id }));
      },
      (cause: unknown) => {
        setStoresUnread(true);
        setError(failure(cause));
      },
    );
  }, []);
  useEffect(readStores, [readStores]);

  useEffect(() => {
    // The ticket is taken before the check for a store, so clearing the store begins a new turn
    // too.
    const ticket = reads.begin();
    if (!query.storeId) return;
    listSampleNegotiations(query.storeId, query.page, query.keyword, ticket.signal)
      .then(
        (answer) => {
          if (ticket.isCurrent()) setList(answer);
        },
        (cause: unknown) => {
          if (!ticket.isCurrent()) return;
          // Emptied, or the records of the previous query would pass for the answer to this one.
          setList(NOTHING);
          setFailedQuery(query);
          setError(failure(cause));
        },
      )
      .finally(() => {
        if (ticket.isCurrent()) setSettledQuery(query);
      });
  }, [query, reads]);

  useLostAnswers(() => setQuery((now) => ({ ...now })));

  // The old error is cleared first, and a failure is shown only while the run is still current.
  // Since the failure is caught here, callers need no handler of their own.
  const act = (action: (isCurrent: () => boolean) => Promise<void>) =>
    run(async (isCurrent) => {
      setError("");
      try {
        await action(isCurrent);
      } catch (cause) {
        if (isCurrent()) setError(failure(cause));
      }
    });

  return {
    isUnread: areStoresUnread || failedQuery === query,
    stores, query, search, list, loading, busy, error, notice, setSearch, setError, setNotice,
    preview: pending?.preview,

    chooseStore(storeId: string) {
      // The preview and the list belong to the store being left, so both go before the new one is
      // read from page 0. The keyword stays.
      setPending(undefined);
      setList(NOTHING);
      setError("");
      setNotice("");
      setQuery({ ...query, storeId, page: 0 });
    },
    applySearch: () => setQuery({ ...query, page: 0, keyword: search.trim() }),
    turnTo: (page: number) => setQuery({ ...query, page }),
    refresh() {
      setError("");
      if (areStoresUnread) readStores();
      // The same values in a new object, which is what makes the effect read again.
      setQuery({ ...query });
    },
    downloadReader: () => act(async () => saveFile(await unpackReader(await getSampleReader()), READER_FILE)),

    pick: (file: File) =>
      act(async (isCurrent) => {
        setPending(undefined);
        setNotice("");
        const snapshot = await readSnapshot(file);
        // With a store chosen this returns that store or throws; without one it looks for a single
        // match by supplier id.
        const { id } = storeOfSnapshot(snapshot, stores, query.storeId);
        const preview = await previewSampleImport({ credential_id: id, snapshot });
        if (!isCurrent()) return;
        // With a store already chosen the id is the same, so the list needn't be read again.
        if (!query.storeId) setQuery({ ...query, storeId: id });
        setPending({ order: { credential_id: id, snapshot, preview_hash: preview.preview_hash }, preview });
      }),
    cancelImport: () => setPending(undefined),
    confirmImport: () =>
      act(async (isCurrent) => {
        if (!pending) return;
        const { stored, unchanged } = await importSamples(pending.order);
        if (!isCurrent()) return;
        // Reached after a successful import. If the request fails, the preview stays and can be
        // confirmed again.
        setPending(undefined);
        setSearch("");
        setNotice(`本机已导入 ${stored} 单，${unchanged} 单保留原记录。`);
        // Back to the first page without a keyword, in step with the emptied search box, so the
        // old filter can't hide what was just imported.
        setQuery({ storeId: pending.order.credential_id, page: 0, keyword: "" });
      }),
  };
}
