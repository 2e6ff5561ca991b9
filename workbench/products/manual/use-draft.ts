import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { ManualProductData, ManualProductDraft, ManualSkc, ManualSku } from "../../../contracts/core/manual-products";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useUnsavedInput } from "../../shared/page/unsaved-input";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { getManualProduct } from "./manual-products-api";
import { isSameData, keepLeftEdits, leaveSave, saveDraft } from "./draft-saves";

const AUTOSAVE_DELAY_MS = 700;

const failureText = (error: unknown) => errorMessageOr(error, "操作未完成，请稍后重试");

/** The open draft: local edits, the saves that follow them, and one operation at a time. */
export function useDraft(onEdited: () => void) {
  const { message } = App.useApp();
  const [draft, setDraft] = useState<ManualProductDraft>();
  const [dirty, setDirty] = useState(false);
  const [saving, setSaving] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const [saveFailure, setSaveFailure] = useState("");
  // What code reads that runs after a wait, when the drawn values may be old.
  const newest = useRef<{ draft: ManualProductDraft | undefined; dirty: boolean }>({ draft: undefined, dirty: false });
  const pendingSave = useRef<Promise<ManualProductDraft>>(undefined);
  const edited = useRef(onEdited);
  useEffect(() => {
    edited.current = onEdited;
  });

  const hold = useCallback((next: ManualProductDraft | undefined, isDirty: boolean) => {
    newest.current = { draft: next, dirty: isDirty };
    setDraft(next);
    setDirty(isDirty);
  }, []);

  const act = useCallback(async <T>(operation: () => Promise<T>): Promise<T | undefined> => {
    setBusy(true);
    setError("");
    try {
      return await operation();
    } catch (failure) {
      setError(failureText(failure));
      return undefined;
    } finally {
      setBusy(false);
    }
  }, []);

  const edit = useCallback(
    (change: (data: ManualProductData) => void) => {
      const { draft: current } = newest.current;
      if (!current) return;
      const next = structuredClone(current);
      change(next.data);
      hold(next, true);
      setError("");
      edited.current();
    },
    [hold],
  );

  const updateSkc = useCallback(
    (skcId: string, change: (skc: ManualSkc) => void) =>
      edit(({ skcs }) => {
        const skc = skcs.find(({ id }) => id === skcId);
        if (skc) change(skc);
      }),
    [edit],
  );

  const updateSku = useCallback(
    (skcId: string, skuId: string, change: (sku: ManualSku) => void) =>
      updateSkc(skcId, ({ skus }) => {
        const sku = skus.find(({ id }) => id === skuId);
        if (sku) change(sku);
      }),
    [updateSkc],
  );

  const save = useCallback(
    async (snapshot: ManualProductDraft) => {
      setSaving(true);
      try {
        const saved = await saveDraft(snapshot);
        const { draft: current } = newest.current;
        if (current?.id === snapshot.id) {
          const isUnchanged = isSameData(current.data, snapshot.data);
          hold(isUnchanged ? saved : { ...saved, data: current.data }, !isUnchanged);
        }
        return saved;
      } catch (failure) {
        setError(failureText(failure));
        setSaveFailure(failureText(failure));
        throw failure;
      } finally {
        pendingSave.current = undefined;
        setSaving(false);
      }
    },
    [hold],
  );

  /** Saves never overlap: each waits for the one before, and only then looks at what there is to save. */
  const persist = useCallback(async (): Promise<ManualProductDraft | undefined> => {
    while (pendingSave.current) await pendingSave.current;
    const { draft: snapshot } = newest.current;
    if (!snapshot) return undefined;
    pendingSave.current = save(snapshot);
    return pendingSave.current;
  }, [save]);

  /** Also saves what is typed while a save runs. */
  const persistEdits = useCallback(async () => {
    while (newest.current.dirty) await persist();
  }, [persist]);

  /** The open draft's pictures and publications as the Core has them now; its own texts stay. */
  const readAssets = useCallback(async () => {
    const { draft: asked } = newest.current;
    if (!asked) return;
    const { assets, publications } = await getManualProduct(asked.id);
    const { draft: current, dirty: isDirty } = newest.current;
    if (current?.id === asked.id) hold({ ...current, assets, publications }, isDirty);
  }, [hold]);
  useLostAnswers(() => readAssets().catch(() => {})); // The action's own failure is told.

  const data = draft?.data;
  // After a failed save the seller decides when to try again; other messages hold nothing up.
  const isPaused = error !== "" && error === saveFailure;
  useEffect(() => {
    if (!data || !dirty || saving || busy || isPaused) return undefined;
    const timer = setTimeout(() => void persist().catch(() => {}), AUTOSAVE_DELAY_MS); // `save` shows the failure.
    return () => clearTimeout(timer);
  }, [data, dirty, saving, busy, isPaused, persist]);

  useUnsavedInput(() => dirty, { busy: !isPaused, outlivesScreen: true });

  // The last edits are saved also when the seller leaves before the timer has run.
  useEffect(
    () => () => {
      const save = persistEdits().catch((failure: unknown) => {
        if (newest.current.draft) keepLeftEdits(newest.current.draft);
        message.error(`自主商品的最后修改未能保存，重新打开该商品即可继续：${failureText(failure)}`, 12);
      });
      leaveSave(save);
    },
    [message, persistEdits],
  );

  return { draft, newest, dirty, saving, busy, error, setError, hold, act, edit, updateSkc, updateSku, persist, persistEdits, readAssets };
}
