/*
 * Keeps the state of the size template dialog: the template as last read or saved in state, and
 * what the user is typing in rows and source. Comparing the two gives changed, which decides
 * whether saving or previewing is open. Requests after the first read go through perform, which
 * clears the messages and turns a failure into an error text. The preview carries the request id
 * for its apply, and edits, source changes and saves drop it together with the confirmation.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import {
  applySizeTemplate,
  getSizeTemplate,
  previewSizeTemplate,
  saveSizeTemplate,
  type SizeTemplatePreview,
  type SizeTemplateRow,
  type SizeTemplateState,
} from "./pack-sizes-api";
import { isOutcomeUnknown } from "../../core-api/client";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { isCompleteTemplate, isSameTemplate, trimmedRow } from "./size-template";

interface Input {
  productId: string;
  packId?: string | undefined;
  afterChange?: (() => void) | undefined;
}

/** One opening of the template: read, edit, save, preview, apply. Every edit takes the preview away. */
export function useSizeTemplate({ productId, packId, afterChange }: Input) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  const [state, setState] = useState<SizeTemplateState>();
  const [rows, setRows] = useState<SizeTemplateRow[]>([]);
  const [source, setSource] = useState("");
  // The request id is made with the preview, so repeating a failed apply sends the same id and a
  // new preview gets a new one.
  const [preview, setPreview] = useState<SizeTemplatePreview & { requestId: string }>();
  const [confirmed, setConfirmed] = useState(false);
  const [error, setError] = useState("");
  const [success, setSuccess] = useState("");

  // Takes over an answer completely, typed rows included. That is right for the first read and
  // after a save; the reread in useLostAnswers sets only state, so typed rows survive it.
  const show = useCallback((answer: SizeTemplateState) => {
    setState(answer);
    setRows(answer.template?.rows ?? []);
    setSource(answer.template?.source ?? "");
  }, []);

  // Its value is not used; raising it is what makes the effect read again.
  const [attempt, setAttempt] = useState(0);
  useEffect(() => {
    let current = true;
    getSizeTemplate({ productId, packId }).then(
      (answer) => current && show(answer),
      (failure: unknown) => current && setError(errorMessageOr(failure, "读取尺码模板失败")),
    );
    return () => {
      current = false;
    };
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- Each attempt reads again.
  }, [productId, packId, show, attempt]);

  // False until the template has been read, so nothing can be saved over a template that has not
  // been seen.
  const changed = state !== undefined && !isSameTemplate(state.template, { source, rows });
  // What was typed stays; when it is what has been saved, it no longer counts as changed.
  useLostAnswers(() => getSizeTemplate({ productId, packId }).then(setState, () => {}));

  // The confirmation is about one preview, so the two are dropped together.
  const dropPreview = () => {
    setPreview(undefined);
    setConfirmed(false);
  };
  const edit = (next: SizeTemplateRow[]) => {
    setRows(next);
    setSuccess("");
    dropPreview();
  };

  const perform = (fallback: string, operation: () => Promise<void>, advice = "") =>
    run(async (isCurrent) => {
      setError("");
      setSuccess("");
      try {
        await operation();
      } catch (failure) {
        // The advice is added only when the outcome is known; apply is the one caller that passes
        // any.
        if (isCurrent()) setError(errorMessageOr(failure, fallback) + (isOutcomeUnknown(failure) ? "" : advice));
      }
    });

  const save = () =>
    perform("保存尺码模板失败", async () => {
      // Rows are trimmed the same way isSameTemplate compares them, and the server's answer
      // replaces what was typed.
      show(await saveSizeTemplate({ productId, packId }, source, rows.map(trimmedRow)));
      dropPreview();
      setSuccess("模板已保存，点击“预览补齐”查看逐个 SKU 的变化。");
    });

  const readPreview = () =>
    perform("预览补齐失败", async () => {
      // Only the ids are sent, not the rows, so the preview is made without unsaved edits;
      // canPreview is false while there are any.
      setPreview({ ...(await previewSizeTemplate({ productId, packId })), requestId: crypto.randomUUID() });
      setConfirmed(false);
    });

  const apply = () =>
    perform(
      "批量补齐失败",
      async () => {
        if (!preview?.can_apply || !confirmed) return;
        const filled = await applySizeTemplate(productId, preview, preview.requestId);
        // Reached only on success, so the same preview cannot be applied twice. A failure leaves
        // it and its request id in place for another try.
        dropPreview();
        setSuccess(
          `已补齐 ${filled.updated_skcs} 个颜色、${filled.updated_skus} 个 SKU，共 ${filled.fields_copied} 项测量。请从当前素材包新建发布任务。`,
        );
        message.success("尺码模板已补齐到当前发布包");
        afterChange?.();
      },
      "；请重新预览后核对。",
    );

  return {
    state,
    reading: !state && !error,
    busy,
    rows,
    source,
    changed,
    preview,
    confirmed,
    error,
    success,
    canSave: changed && isCompleteTemplate(source, rows),
    canPreview: !changed && Boolean(state?.template),
    canApply: confirmed && preview?.can_apply === true,
    edit,
    chooseSource: (next: string) => {
      setSource(next);
      dropPreview();
    },
    setConfirmed,
    setError,
    readAgain: () => {
      // The error must go first: reading is true only without state and without an error.
      setError("");
      setAttempt((count) => count + 1);
    },
    save,
    readPreview,
    apply,
  };
}
