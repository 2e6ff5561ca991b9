/*
 * Follows one run and sends the member's choices for its images. Two readers poll the pack's run
 * list and the run on show, and the images are narrowed step by step: by colour, by whether a
 * choice is possible, by tick, and by which choice suits them. Choices and other operations share
 * one guard, so they do not overlap with each other. On success they send the notice on which the
 * readers load again.
 */
import { App } from "antd";
import { useState } from "react";
import type { RedesignChoice, RedesignItem } from "../../../contracts/core/redesign";
import { chooseImages, getRedesignRun, listRedesignRuns } from "../../core-api/redesign";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { notify } from "./redesign-signals";
import { canReview, colourKey, hasOriginal, imageName, isAdoptable, isPending, reviewedState, shownCandidate } from "./review-rules";
import { errorText, useData } from "./use-data";

/**
 * On a hidden page the reader waits twice as long, so 3 seconds become 6.
 */
const RUN_INTERVAL_MS = 3_000;
const LIST_INTERVAL_MS = 5_000;

export interface BatchResult {
  adopted: number;
  skipped: number;
  failed: number;
  failures: string[];
}

interface View {
  /** "all", or the key of one colour. */
  colour: string;
  ticked: readonly string[];
  page: number;
  result: BatchResult | undefined;
}

/**
 * The starting view, used again on a change of run or colour, so ticks and results do not carry
 * over.
 */
const WHOLE_RUN: View = { colour: "all", ticked: [], page: 0, result: undefined };

/** One run under review; with a pack, one of that pack's runs. */
export function useRunReview({ packId, runId }: { packId?: string | undefined; runId?: string | undefined }) {
  const { message } = App.useApp();
  const [chosenRunId, setChosenRunId] = useState(runId);
  const [view, setView] = useState(WHOLE_RUN);
  const [picked, setPicked] = useState<Record<string, string>>({});
  const [confirmedState, setConfirmedState] = useState<string>();
  const [error, setError] = useState("");
  const { busy, run: guard } = useGuardedOperation();

  const list = useData(async (signal) => (packId ? listRedesignRuns(packId, signal) : []), packId ?? "", packId ? LIST_INTERVAL_MS : 0);
  // Until a run is picked, the first of the list is shown, so a new first entry also changes the
  // run on show.
  const shownId = chosenRunId ?? list.data?.[0]?.id;
  const reader = useData(
    async (signal) => (shownId ? getRedesignRun(shownId, signal) : undefined),
    shownId ?? "",
    shownId ? RUN_INTERVAL_MS : 0,
  );
  const run = reader.data;
  const items = (run?.items ?? []).filter((item) => view.colour === "all" || colourKey(item) === view.colour);
  const candidateOf = (item: RedesignItem) => shownCandidate(item, picked[item.id]);

  // Needs at least one open way to decide: an original to keep or a candidate to adopt. An image
  // with neither cannot be ticked.
  const selectable = items.filter((item) => isPending(item) && (hasOriginal(item) || isAdoptable(candidateOf(item))));
  // Ticks are stored as ids and matched afresh on each render, so an image that a new reading
  // shows as decided drops out without being unticked.
  const ticked = selectable.filter((item) => view.ticked.includes(item.id));
  // An image can stand in both lists. Of 3 ticked, one without an original and another with a
  // refused candidate, each choice covers 2.
  const targets: Record<RedesignChoice, RedesignItem[]> = {
    candidate: ticked.filter((item) => isAdoptable(candidateOf(item))),
    original: ticked.filter(hasOriginal),
  };

  const showRun = (id: string) => {
    setChosenRunId(id);
    setView(WHOLE_RUN);
  };

  // Shared frame for other operations on the run: a failure shows its reason and skips both the
  // success message and the notice.
  const act = (operation: () => Promise<unknown>, doneText: string) =>
    guard(async () => {
      setError("");
      try {
        await operation();
      } catch (cause) {
        setError(errorText(cause));
        return;
      }
      void message.success(doneText);
      notify();
    });

  const chooseTicked = (choice: RedesignChoice) =>
    guard(async () => {
      const chosen = targets[choice];
      if (!run || !chosen.length) return;
      setError("");
      // A confirmation covered the images as they were, so it is withdrawn before the choices go
      // out, whatever their outcome.
      setConfirmedState(undefined);
      setView((current) => ({ ...current, result: undefined }));
      const order = (item: RedesignItem) => {
        const candidate = choice === "candidate" ? candidateOf(item) : undefined;
        // Each order carries the revision the member was looking at. The candidate id goes along
        // only when a candidate is chosen, and it is the one on show.
        return { item_id: item.id, choice, expected_revision: item.revision, ...(candidate && { candidate_id: candidate.id }) };
      };
      try {
        const { adopted, skipped, failed, items: results } = await chooseImages(run.id, chosen.map(order));
        const failures = results.filter(({ status }) => status === "failed");
        // Skipped images count as settled too. With a, b and c ticked and only b failed, b alone
        // stays ticked, ready for another attempt.
        const settled = new Set(results.filter(({ status }) => status !== "failed").map(({ item_id }) => item_id));
        const failureText = ({ item_id, message: reason }: (typeof results)[number]) => {
          const item = chosen.find(({ id }) => id === item_id);
          // Without a matching image the reason stands alone.
          return item ? `${imageName(item)}：${reason}` : reason;
        };
        setView((current) => ({
          ...current,
          ticked: current.ticked.filter((id) => !settled.has(id)),
          result: { adopted, skipped, failed, failures: failures.map(failureText) },
        }));
        // A partly failed batch is still a completed request: it warns here, and the notice below
        // follows either way.
        if (failed) void message.warning("部分图片未处理，请查看提示");
        else void message.success(`${choice === "candidate" ? "已批量采用新图" : "已批量确认使用原图"} ${adopted} 张`);
        notify();
      } catch (cause) {
        setError(errorText(cause));
        // After a failed request the run on show may be out of date, so it is read again; the
        // ticks stay.
        reader.refresh();
      }
    });

  const reviewable = run !== undefined && canReview(run);
  return {
    runs: list.data,
    run,
    shownId,
    items,
    busy,
    error: error || reader.error || list.error,
    loading: list.loading || reader.loading,
    colour: view.colour,
    page: view.page,
    result: view.result,
    selectable,
    ticked,
    targets,
    reviewable,
    /** Holds for the images as they were seen; any later change asks anew. */
    confirmed: reviewable && confirmedState === reviewedState(run),
    candidateOf,
    pickCandidate: (itemId: string, candidateId: string) => setPicked((current) => ({ ...current, [itemId]: candidateId })),
    // Stores the reviewed images' state as text, not a plain yes. If one image then goes from
    // revision 4 to 5, the texts differ and the confirmation lapses.
    confirm: (on: boolean) => setConfirmedState(on && run ? reviewedState(run) : undefined),
    showRun,
    showColour: (colour: string) => setView({ ...WHOLE_RUN, colour }),
    setPage: (page: number) => setView((current) => ({ ...current, page })),
    // Takes the complete new list of ticks, not an addition to the present one.
    tick: (ids: readonly string[]) => setView((current) => ({ ...current, ticked: ids })),
    act,
    chooseTicked,
    refresh: () => {
      setError("");
      reader.refresh();
    },
  };
}

export type RunReview = ReturnType<typeof useRunReview>;
