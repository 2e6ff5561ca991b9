/*
 * Holds the state of the supplier code dialog and runs its read, preview and save steps. A preview
 * yields a plan, and only that plan can be saved, once it has been ticked and while the form still
 * matches it. Changing the code or the republication choice drops the plan and leads back to the
 * preview step. All three steps go through the same run, and results that are no longer current
 * are ignored.
 */
import { useState } from "react";
import {
  confirmSupplierCode,
  getSupplierCode,
  previewSupplierCode,
  type SupplierCodePlan,
  type SupplierCodeState,
} from "./supplier-code-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";

/**
 * Anchored at both ends and limited to ASCII, so one space, slash or Chinese character makes the
 * whole code invalid: "MY-1" passes, "a b" does not.
 */
const CODE_FORM = /^[A-Za-z0-9._-]{1,64}$/;

export const codeProblem = (code: string) => (CODE_FORM.test(code) ? undefined : "请输入 1 至 64 位字母、数字、点、下划线或短横线");

/** Reads, previews and confirms the pack's main code. Only an unchanged preview can be confirmed. */
export function useSupplierCode(packId: string, onChanged: (() => unknown) | undefined) {
  // Steps check isCurrent after each await before touching the form, since closing the dialog
  // invalidates whatever is still running.
  const { busy, run, invalidate } = useGuardedOperation();
  const [open, setOpen] = useState(false);
  const [state, setState] = useState<SupplierCodeState>();
  const [code, setCode] = useState("");
  const [republication, setRepublication] = useState(false);
  const [plan, setPlan] = useState<SupplierCodePlan>();
  const [confirmed, setConfirmed] = useState(false);
  const [error, setError] = useState("");
  const [notice, setNotice] = useState("");

  // The tick and the error belong to the plan they were made for, so all three are cleared
  // together.
  const dropPlan = () => {
    setPlan(undefined);
    setConfirmed(false);
    setError("");
  };

  // Opens the dialog before the request and empties it first, so values from an earlier opening
  // are not shown while waiting. If reading fails, the state stays undefined, which keeps the
  // preview blocked and makes the dialog offer a retry.
  const read = () =>
    run(async (isCurrent) => {
      setOpen(true);
      setState(undefined);
      setCode("");
      setRepublication(false);
      dropPlan();
      try {
        const current = await getSupplierCode(packId);
        if (!isCurrent()) return;
        setState(current);
        setCode(current.code ?? "");
        setRepublication(current.allow_confirmed_republication === true);
      } catch (failure) {
        if (isCurrent()) setError(errorMessageOr(failure, "读取当前货号失败"));
      }
    });

  // Acts only while the dialog is open and replaces just the known state, leaving the typed code
  // and the plan alone. A failure is swallowed.
  useLostAnswers(() => open && getSupplierCode(packId).then(setState, () => {})); // The next preview reads it as well.

  const preview = () =>
    run(async (isCurrent) => {
      dropPlan();
      try {
        const next = await previewSupplierCode(packId, code, republication);
        if (!isCurrent()) return;
        setPlan(next);
        // The preview's answer is newer than the first reading, so its code and revision replace
        // the known ones: read at revision 3 and previewed at 4, the state then holds 4.
        setState((known) => known && { ...known, code: next.previous_code, revision: next.revision });
      } catch (failure) {
        if (isCurrent()) setError(errorMessageOr(failure, "预览失败，请核对货号"));
      }
    });

  // The plan must match the form in both code and republication choice, must change something, and
  // must be ticked. A plan lacking the republication flag counts as false.
  const canConfirm =
    plan !== undefined &&
    plan.code === code &&
    !plan.unchanged &&
    confirmed &&
    (plan.allow_confirmed_republication ?? false) === republication;

  const confirm = () =>
    run(async (isCurrent) => {
      if (!plan || !canConfirm) return;
      setError("");
      let saved: SupplierCodeState;
      try {
        saved = await confirmSupplierCode(packId, plan);
      } catch (failure) {
        if (!isCurrent()) return;
        // A failed save drops the plan, so its revision and fingerprint are not sent a second
        // time; the user has to preview again. The typed code is kept.
        dropPlan();
        setError(errorMessageOr(failure, "保存失败，请重新预览"));
        return;
      }
      if (!isCurrent()) return;
      setState(saved);
      setOpen(false);
      setNotice(`后续新发布货号已设置：${saved.code}`);
      // The code is already saved at this point, so onChanged has a try of its own. Its failure
      // changes the notice to ask for a manual refresh instead of being reported as a failed save.
      try {
        await onChanged?.();
      } catch (failure) {
        console.error("The page could not follow the new code", failure);
        if (isCurrent()) setNotice(`货号已保存：${saved.code}；页面刷新失败，请手动刷新。`);
      }
    });

  return {
    open,
    busy,
    state,
    code,
    republication,
    plan,
    confirmed,
    error,
    notice,
    changed: state !== undefined && code !== (state.code ?? ""),
    canPreview: state !== undefined && !codeProblem(code),
    canConfirm,
    read,
    preview,
    confirm,
    setConfirmed,
    // The plan is dropped even if the text ends up the same, so any edit calls for another
    // preview.
    typeCode: (text: string) => {
      setCode(text);
      dropPlan();
    },
    chooseRepublication: (allowed: boolean) => {
      setRepublication(allowed);
      dropPlan();
    },
    // Invalidating first means a late answer cannot change the form or set a notice after closing.
    // The old values stay in memory until the next read clears them.
    close: () => {
      invalidate();
      setOpen(false);
    },
  };
}
