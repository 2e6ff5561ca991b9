import { App } from "antd";
import { useCallback, useRef, useState } from "react";
import type { PipelineReport, PublishDraft } from "../../contracts/core/publication";
import { isAbortedRequest } from "../core-api/client";
import { getPublishDraftPipeline } from "../core-api/publication";
import { presentCategoryPipeline } from "../publishing/outcome/publish-error-presentation";
import { errorMessageOr } from "../shared/requests/error-message";
import { keepUnchanged } from "../shared/requests/keep-unchanged";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { useVisibilityPolling } from "../shared/requests/visibility-polling";

const FAILED_TO_LOAD = "发布流水线加载失败";

/**
 * The selected draft, and its way to SHEIN while its drawer is open. The open drawer holds on to its draft even when
 * the list no longer shows it: its buttons publish and delete, and must never come to mean another one.
 */
export function useDraftDrawer(drafts: readonly PublishDraft[], onDraft: (draft: PublishDraft) => void) {
  const { message } = App.useApp();
  const requests = useLatestRequestController();
  const [selectedId, setSelectedId] = useState("");
  const [pinned, setPinned] = useState<PublishDraft>();
  /** What an action learns of its draft does not concern another one that has been opened since. */
  const openId = useRef("");
  const [pipeline, setPipeline] = useState<PipelineReport>();
  const [loading, setLoading] = useState(false);
  const [failure, setFailure] = useState("");

  const listed = drafts.find(({ id }) => id === (pinned?.id ?? selectedId));
  const selected = pinned ? (listed ?? pinned) : (listed ?? drafts[0]);
  const draft = pipeline && pipeline.draft.id === selected?.id ? pipeline.draft : selected;

  const loadPipeline = useCallback(
    async (draftId: string, { silent = false } = {}): Promise<void> => {
      if (openId.current && openId.current !== draftId) return;
      const request = requests.begin();
      if (!silent) setLoading(true);
      try {
        const report = presentCategoryPipeline(await getPublishDraftPipeline(draftId, request.signal));
        if (!request.isCurrent()) return;
        setPipeline((shown) => keepUnchanged([shown], [report])[0]);
        setFailure("");
        onDraft(report.draft);
      } catch (error) {
        if (isAbortedRequest(error) || !request.isCurrent()) return;
        console.error("The publish pipeline could not be loaded", error);
        // What is known of another draft says nothing about this one.
        setPipeline((shown) => (shown?.draft.id === draftId ? shown : undefined));
        setFailure(errorMessageOr(error, FAILED_TO_LOAD));
        if (!silent) message.error(FAILED_TO_LOAD);
      } finally {
        if (request.isCurrent()) setLoading(false);
      }
    },
    [message, onDraft, requests],
  );

  // A visible load is under way already when the drawer opens; the polling lets it finish.
  useVisibilityPolling(() => pinned && !loading && loadPipeline(pinned.id, { silent: true }), {
    enabled: pinned !== undefined,
    intervalMs: 1500,
  });

  const open = useCallback(
    (opened: PublishDraft) => {
      setSelectedId(opened.id);
      setPinned(opened);
      openId.current = opened.id;
      void loadPipeline(opened.id);
    },
    [loadPipeline],
  );
  const close = useCallback(() => {
    setPinned(undefined);
    openId.current = "";
  }, []);

  /** An answer to a request from before must not replace what an action has just returned. */
  const showPipeline = useCallback(
    (report: PipelineReport | undefined) => {
      if (report && openId.current && openId.current !== report.draft.id) return;
      requests.cancel("superseded");
      setLoading(false);
      setPipeline(report);
      setFailure("");
    },
    [requests],
  );
  const reset = useCallback(() => {
    setSelectedId("");
    close();
    showPipeline(undefined);
  }, [close, showPipeline]);

  return { isOpen: pinned !== undefined, draft, pipeline, loading, failure, open, close, reset, select: setSelectedId, loadPipeline, showPipeline };
}

export type DraftDrawerState = ReturnType<typeof useDraftDrawer>;
