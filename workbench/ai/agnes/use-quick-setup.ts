/*
 * Keeps the state of the set-up form and handles its reads, saves and image tests. Reads and saves
 * both end in apply, which makes the answer the new baseline: setup is the last state received,
 * selection an editable copy of its selected part, and dirty compares the two. Edits cancel a
 * pending read and drop earlier results. Saves and tests run through work, which clears messages
 * first and turns a failure into error text. Both send the revision of the current setup, so that
 * must be the latest one applied.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { AgnesMode, AgnesSelection, AgnesSetup } from "../../../contracts/core/agnes-setup";
import { plainCode } from "../../../contracts/checks/plain-code";
import { queueCloudSync } from "../../core-api/account-cloud";
import { getAgnesSetup, saveAgnesSetup, testAgnesImage } from "./agnes-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useCloseGuard } from "../../shared/page/use-close-guard";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { connectionChanges, modelChanges } from "../../shared/requests/signals";
import { useSignal } from "../../shared/requests/use-signal";
import { isKeyStored, isSameSelection, profileOf, selectionProblem } from "./setup-rules";

export interface QuickSetupEvents {
  /** Awaited after every successful save. */
  onChanged?: (() => Promise<unknown> | void) | undefined;
  /** Receives every state that the form takes over. */
  onState?: ((setup: AgnesSetup) => void) | undefined;
  /**
   * Called with the current value on mount as well, not only when work starts or ends.
   */
  onBusy?: ((busy: boolean) => void) | undefined;
}

type Work = "save" | "verify" | "image";

/**
 * One shared constant for the state before any check; it is replaced, not changed in place.
 */
const UNVERIFIED = { text: false, image: false };

export function useQuickSetup({ onChanged, onState, onBusy }: QuickSetupEvents) {
  const [setup, setSetup] = useState<AgnesSetup>();
  const [selection, setSelection] = useState<AgnesSelection>();
  const [key, setKey] = useState("");
  const [keyShown, showKey] = useState(false);
  const [kind, setKind] = useState<Work>();
  const [error, setError] = useState("");
  const [notice, setNotice] = useState("");
  const [verified, setVerified] = useState(UNVERIFIED);
  const { busy: working, run } = useGuardedOperation();
  // The last kind of work stays in state after it ends, so it counts only while something is
  // running.
  const busy = working ? kind : undefined;
  const requests = useLatestRequestController();
  // The ref lets apply reach the latest callback without depending on it. Otherwise a callback
  // created anew on each render would renew apply and read, and the effect below would fetch again
  // every time.
  const report = useRef(onState);
  useEffect(() => {
    report.current = onState;
  });

  const forgetKey = useCallback(() => {
    setKey("");
    showKey(false);
  }, []);

  const apply = useCallback((next: AgnesSetup) => {
    setSetup(next);
    // A copy, so that edits leave setup.selected intact as the basis for the comparison in dirty.
    setSelection({ ...next.selected });
    forgetKey();
    report.current?.(next);
  }, [forgetKey]);

  const read = useCallback(() => {
    const { isCurrent } = requests.begin();
    return getAgnesSetup().then(
      (answer) => {
        // An answer overtaken by a newer read, an edit or the start of a save is dropped, as is
        // its error.
        if (!isCurrent()) return;
        apply(answer);
        // What was verified applied to the former state, and a read doesn't tell whether the
        // connection still works.
        setVerified(UNVERIFIED);
      },
      (cause: unknown) => {
        if (isCurrent()) setError(failureText(cause));
      },
    );
  }, [apply, requests]);

  useEffect(() => void read(), [read]);

  const stored = Boolean(setup && selection && isKeyStored(setup, selection));
  // A typed key alone counts as a change, even when the selection equals the saved one.
  const dirty = Boolean(key) || Boolean(setup && selection && !isSameSelection(selection, setup.selected));

  const askToReload = useCloseGuard(
    { busy: working, hasChanges: () => dirty },
    () => {
      setError("");
      void read();
    },
    "读取",
  );

  // Other screens change the providers as well. What is being typed or saved here comes first.
  const isIdle = useRef(false);
  useEffect(() => {
    isIdle.current = !working && !dirty;
  });
  const follow = useCallback(() => {
    if (isIdle.current) void read();
  }, [read]);
  useSignal(connectionChanges, follow);
  useSignal(modelChanges, follow);

  useEffect(() => onBusy?.(working), [working, onBusy]);

  function forgetResults(): void {
    requests.cancel(); // An answer still on its way would replace what is being entered.
    setError("");
    setNotice("");
    setVerified(UNVERIFIED);
  }

  function change(values: Partial<AgnesSelection>): void {
    // Working from the current value lets two calls in a row build on each other, as when a
    // profile is loaded and then partly overridden.
    setSelection((current) => current && { ...current, ...values });
    // A key belongs to one site and one quota type.
    if (values.region || values.mode) forgetKey();
    forgetResults();
  }

  const work = (next: Work, operation: (isCurrent: () => boolean) => Promise<void>) =>
    run(async (isCurrent) => {
      // A read begun earlier could otherwise answer during the work and overwrite the form with an
      // older state.
      requests.cancel();
      setKind(next);
      setError("");
      setNotice("");
      try {
        await operation(isCurrent);
      } catch (cause) {
        setError(failureText(cause));
      }
    });

  const save = (validate: boolean) =>
    setup &&
    selection &&
    work(validate ? "verify" : "save", async (isCurrent) => {
      // Checked inside the work so that a bad number shows up as an ordinary error before anything
      // is sent.
      const problem = selectionProblem(selection);
      if (problem) throw new Error(problem);
      const { settings, text_verified } = await saveAgnesSetup({
        ...selection,
        revision: setup.revision,
        api_key: plainCode(key) || null,
        confirmed: true,
        validate_text: validate,
      });
      // Sent before the check below, because the settings have changed for other screens even if
      // this form no longer counts. This hook hears the signal too, but doesn't read again while
      // it is working.
      connectionChanges.send();
      if (!isCurrent()) return;
      apply(settings);
      // A save resets the image mark, since an earlier image test ran against the former
      // configuration.
      setVerified({ text: text_verified, image: false });
      setNotice(text_verified ? "文字连接已通过，配置已保存。可以继续验证图片连接。" : "配置已保存，尚未验证连接。");
      // The settings are already stored at this point, so a failed sync is ignored instead of
      // being reported as a failed save.
      await queueCloudSync().catch(() => undefined);
      await onChanged?.();
      window.dispatchEvent(new Event("corvel:ai-model-settings-changed"));
    });

  const testImage = () =>
    setup &&
    work("image", async () => {
      // The test takes only the revision and no form values, which is why canTestImage requires a
      // form without unsaved changes.
      const { image_verified, width, height } = await testAgnesImage(setup.revision);
      setVerified((current) => ({ ...current, image: image_verified }));
      setNotice(`图片连接通过，已返回 ${width} × ${height} 测试图片。`);
    });

  return {
    setup,
    selection,
    key,
    keyShown,
    showKey,
    busy,
    error,
    notice,
    verified,
    stored,
    dirty,
    canSave: Boolean(setup) && !busy && (stored || plainCode(key) !== ""),
    canTestImage: !busy && !dirty && stored && Boolean(setup?.recommended_active),
    reload: () => askToReload(undefined),
    change,
    // The profile always carries a mode, so change also clears the typed key.
    chooseMode: (mode: AgnesMode) => setup && change(profileOf(setup, mode)),
    typeKey: (typed: string) => {
      setKey(typed);
      forgetResults();
    },
    save,
    testImage,
  };
}

export type QuickSetup = ReturnType<typeof useQuickSetup>;

const failureText = (error: unknown) => errorMessageOr(error, "操作未完成，请稍后重试");
