/*
 * Keeps the state of a dialog that fills missing sizes in a product's pack from a reference
 * colour. Setting asked starts a preview request, and its answer is stored together with the
 * question it belongs to. Applying needs a preview that allows it and a ticked confirmation;
 * success then reads the preview again, which takes the confirmation away.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import { applySizeReuse, previewSizeReuse, type SizeReusePreview } from "./pack-sizes-api";
import { isOutcomeUnknown } from "../../core-api/client";
import { errorMessageOr } from "../../shared/requests/error-message";
import { sendOnce } from "../../shared/requests/send-once";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";

export interface SizeReuseInput {
  productId: string;
  packId?: string | undefined;
  afterChange?: (() => void) | undefined;
}

/** One opening of the size check. A new preview takes the confirmation away; only the newest answer counts. */
export function useSizeReuse({ productId, packId, afterChange }: SizeReuseInput) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  /** The reference colour asked for; a new object asks again. */
  const [asked, setAsked] = useState<{ donorKey?: string }>({});
  const [answer, setAnswer] = useState<{ asked: object; preview?: SizeReusePreview; error?: string }>();
  const [confirmed, setConfirmed] = useState(false);
  const [applyError, setApplyError] = useState("");
  const [success, setSuccess] = useState("");

  // Once the ids or the question change, or the dialog goes, the cleanup makes a late answer count
  // for nothing.
  useEffect(() => {
    let current = true;
    previewSizeReuse({ productId, packId }, asked.donorKey).then(
      (preview) => current && setAnswer({ asked, preview }),
      (failure: unknown) => current && setAnswer({ asked, error: errorMessageOr(failure, "尺码资料读取失败") }),
    );
    return () => {
      current = false;
    };
  }, [productId, packId, asked]);

  // Matched by object identity. Right after load the stored answer belongs to the older question,
  // so the preview disappears and loading is true until the new answer comes.
  const shown = answer?.asked === asked ? answer : undefined;
  const preview = shown?.preview;

  const load = useCallback((donorKey: string | undefined) => {
    setConfirmed(false);
    setApplyError("");
    // Always a new object, so asking for the same colour again still runs the effect.
    setAsked(donorKey ? { donorKey } : {});
  }, []);

  useLostAnswers(() => load(preview?.donor_key));

  const apply = () =>
    run(async (isCurrent) => {
      if (!preview?.can_apply || !confirmed) return;
      setApplyError("");
      try {
        // The key joins product and preview hash, so a retry of the same preview reuses its
        // request id, while a preview with another hash gets its own.
        const filled = await sendOnce(`sizes:${productId}:${preview.preview_hash}`, (requestId) => applySizeReuse(productId, preview, requestId));
        setSuccess(`已为 ${filled.updated_skcs} 个颜色、${filled.updated_skus} 个 SKU 补齐测量，参考颜色：${filled.donor_color}。`);
        message.success("同款尺码已补齐到素材包");
        // Keeps the reference colour. The success message stays, as load clears only the
        // confirmation and the apply error.
        load(preview.donor_key);
        afterChange?.();
      } catch (failure) {
        // The advice to refresh and retry is left out when it is unknown whether the fill went
        // through.
        if (isCurrent()) setApplyError(errorMessageOr(failure, "补齐未完成") + (isOutcomeUnknown(failure) ? "" : "；请刷新核对后重试。"));
      }
    });

  return {
    preview,
    loading: !shown,
    busy,
    error: applyError || shown?.error,
    success,
    confirmed,
    setConfirmed,
    canApply: confirmed && preview?.can_apply === true,
    load,
    apply,
  };
}
