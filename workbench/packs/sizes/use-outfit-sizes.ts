/*
 * Keeps the state of a dialog that previews the sizes a pack would be published with and can split
 * the pack into one per colour. Opening it reads the size preview; the colour plan is read on
 * request, and the split sends back that plan's hash. All three requests go through perform, which
 * names the running operation, clears the old error and reports a failure only while the run is
 * still current.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import {
  previewColorSplit,
  previewPublishSizes,
  splitByColor,
  type ColorSplitPlan,
  type ColorSplitResult,
  type MultipartSizePreview,
} from "./size-publish-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";

type Operation = "preview" | "split-preview" | "split";

export type OutfitSizes = ReturnType<typeof useOutfitSizes>;

/** One opening of the dialog. A colour split needs a preview that holds, and happens once. */
export function useOutfitSizes(packId: string, onChanged: (() => void) | undefined) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  const [operation, setOperation] = useState<Operation>("preview");
  // The old preview is not cleared when a new one is asked for, so it stays on screen; holds is
  // what blocks the split meanwhile.
  const [preview, setPreview] = useState<MultipartSizePreview>();
  /** False from the moment a new preview is asked for until it has come. */
  const [holds, setHolds] = useState(false);
  const [plan, setPlan] = useState<ColorSplitPlan>();
  const [created, setCreated] = useState<ColorSplitResult>();
  const [error, setError] = useState("");
  const [notice, setNotice] = useState("");
  const canSplit = holds && preview?.automatic === true;

  const perform = useCallback(
    (name: Operation, fallback: string, work: (isCurrent: () => boolean) => Promise<void>) =>
      run(async (isCurrent) => {
        setOperation(name);
        setError("");
        try {
          await work(isCurrent);
        } catch (failure) {
          if (isCurrent()) setError(errorMessageOr(failure, fallback));
        }
      }),
    [run],
  );

  const readPreview = useCallback(
    () =>
      perform("preview", "尺寸预览失败，请重试。", async (isCurrent) => {
        // A new size preview makes the colour plan and the result of an earlier split out of date,
        // so they go before the request is sent. If it fails, holds stays false and no split is
        // possible.
        setHolds(false);
        setPlan(undefined);
        setCreated(undefined);
        setNotice("");
        const answer = await previewPublishSizes(packId);
        if (!isCurrent()) return;
        setPreview(answer);
        setHolds(true);
      }),
    [packId, perform],
  );

  useEffect(() => {
    queueMicrotask(() => void readPreview()); // It marks the dialog busy, which an effect must not do itself.
  }, [readPreview]);

  const readPlan = () =>
    perform("split-preview", "颜色预览失败，请重试。", async (isCurrent) => {
      setPlan(undefined);
      setCreated(undefined);
      const answer = await previewColorSplit(packId);
      if (isCurrent()) setPlan(answer);
    });

  const split = () =>
    perform("split", "生成失败，请重新预览颜色后重试。", async (isCurrent) => {
      // Checked here as well as in the returned flags, so a call without a ready plan sends
      // nothing.
      if (!canSplit || !plan?.all_ready || created) return;
      // Whatever comes of it, the next split needs a new look at the colours.
      const result = await splitByColor(packId, plan.preview_hash).finally(() => isCurrent() && setPlan(undefined));
      // A run that is no longer current shows no result and does not call onChanged.
      if (!isCurrent()) return;
      setCreated(result);
      setNotice(`已生成 ${result.items.length} 个颜色的独立发布包。请回到采集商品库，按颜色核对后新建发布任务。`);
      message.success("颜色独立发布包已在本地生成");
      onChanged?.();
    });

  // operation keeps its last name after the work ends, so it is passed on only while busy.
  return { running: busy ? operation : undefined, preview, canSplit: canSplit && !created, plan, created, error, notice, readPreview, readPlan, split };
}
