/*
 * Keeps the state of one review of an original publication and offers the actions that change it.
 * Mounting looks up the account, which both preview and lookup need; the preview also needs a
 * bundle, given at the start or read from a file. The three requests pass through act, which
 * clears the former error and preview, and they store a result only while isCurrent() still holds.
 */
import { useEffect, useState } from "react";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import {
  checkedBundle,
  lookUpReview,
  previewReview,
  readBundleFile,
  reviewAccount,
  type LookupKind,
  type ReviewAccount,
  type ReviewBundle,
  type ReviewLookup,
  type ReviewPreview,
} from "./original-publish-review";

const UNAVAILABLE = "此入口需要支持原发布核对的客户端，以及当前在线登录的会员账号。";

/** One opening of the review; it lives as long as the dialog's content. */
export function useOriginalPublishReview(initialBundle: ReviewBundle | undefined) {
  const { busy, run, invalidate } = useGuardedOperation();
  const [account, setAccount] = useState<ReviewAccount>();
  // The initialiser counts only for the first render, so a later change of initialBundle is not
  // taken over.
  const [bundle, setBundle] = useState(() => checkedBundle(initialBundle));
  const [spuName, setSpuName] = useState("");
  const [preview, setPreview] = useState<ReviewPreview>();
  const [lookupKind, setLookupKind] = useState<LookupKind>("request");
  const [lookupNumber, setLookupNumber] = useState(bundle?.requestId ?? "");
  const [lookup, setLookup] = useState<ReviewLookup>();
  const [error, setError] = useState("");

  useEffect(() => {
    // Cleared on unmount, so that an account arriving late no longer touches the state.
    let open = true;
    const show = (found: ReviewAccount | undefined) => {
      if (!open) return;
      setAccount(found);
      if (!found) setError(UNAVAILABLE);
    };
    // A failed lookup ends like a missing account: both show the same notice.
    reviewAccount().then(show, () => show(undefined));
    return () => {
      open = false;
    };
  }, []);

  // A failure is shown only if its action is still the current one; otherwise an older request
  // could put its error over the state of a newer one.
  const act = (action: (isCurrent: () => boolean) => Promise<void>) =>
    run(async (isCurrent) => {
      setError("");
      setPreview(undefined);
      try {
        await action(isCurrent);
      } catch (failure) {
        if (isCurrent()) setError(errorMessageOr(failure, "操作未完成，请稍后重试"));
      }
    });

  return {
    account,
    busy,
    bundle,
    spuName,
    preview,
    lookupKind,
    lookupNumber,
    lookup,
    error,
    /** Something is typed that has not led to an answer. */
    hasUnusedText: (spuName !== "" && !preview) || (lookupNumber !== (bundle?.requestId ?? "") && !lookup),
    changeSpuName(name: string) {
      setSpuName(name);
      setPreview(undefined);
    },
    changeLookup(kind: LookupKind, number: string) {
      setLookupKind(kind);
      setLookupNumber(number);
      setLookup(undefined);
    },
    /** A new file replaces everything that belonged to the former one, an action on its way included. */
    importFile(file: File) {
      invalidate();
      // Emptied before the file is read, so a file that cannot be read leaves no bundle and a
      // preview request then does nothing.
      setBundle(undefined);
      void act(async (isCurrent) => {
        const content = await readBundleFile(file);
        if (!isCurrent()) return;
        setBundle(content.bundle);
        setLookupKind("request");
        setLookupNumber(content.bundle.requestId);
        if (content.spuName) setSpuName(content.spuName);
      });
    },
    requestPreview: () =>
      act(async (isCurrent) => {
        if (!account || !bundle) return;
        const answer = await previewReview(account, bundle, spuName);
        if (isCurrent()) setPreview(answer);
      }),
    requestLookup: () =>
      act(async (isCurrent) => {
        if (!account) return;
        // The old answer goes before the request is sent, so a failed lookup cannot leave it
        // standing beside the new number.
        setLookup(undefined);
        const answer = await lookUpReview(account, lookupKind, lookupNumber);
        if (isCurrent()) setLookup(answer);
      }),
  };
}
