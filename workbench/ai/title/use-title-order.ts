/*
 * Holds the state behind the title dialog and carries out its two actions. The saved words and the
 * stores are read together and fill the form. Saving and starting both go through guarded, which
 * stores the settings before it runs the action. A successful start then calls onStarted and has
 * the status store read again; failures of reading, saving and starting share one error message.
 */
import { App } from "antd";
import { useEffect, useState } from "react";
import { queueCloudSync } from "../../core-api/account-cloud";
import { getTitleSettings, listLengthCheckStores, saveTitleSettings, startTitleJob, type LengthCheckStore } from "./title-sensitive-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { sendOnce } from "../../shared/requests/send-once";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { refreshTitleStatuses } from "./status-store";

export const wordsOf = (text: string): string[] => text.split(/\r?\n/).map((line) => line.trim()).filter(Boolean);

/** The saved store, else the only one there is. */
export const initialStore = (stores: readonly LengthCheckStore[], savedId: string | null): string =>
  (stores.find(({ id }) => id === savedId) ?? (stores.length === 1 ? stores[0] : undefined))?.id ?? "";

/** Word list, store and extent of a check, and its start. */
export function useTitleOrder(productIds: readonly string[], packId: string | undefined, onStarted: () => void) {
  const { message } = App.useApp();
  // Undefined until a read succeeds; an empty list counts as read and makes the form ready.
  const [stores, setStores] = useState<LengthCheckStore[]>();
  const [words, setWords] = useState("");
  // The text as last read or saved, against which unsaved changes are told. A changed store does
  // not count as one.
  const [savedWords, setSavedWords] = useState("");
  const [storeId, setStoreId] = useState("");
  const [wordsOnly, setWordsOnly] = useState(false);
  const [error, setError] = useState("");
  const { busy, run } = useGuardedOperation();

  const [reading, setReading] = useState(0);
  useEffect(() => {
    let live = true;
    // If either call fails, no field is filled and the form stays locked with its retry.
    Promise.all([getTitleSettings(), listLengthCheckStores()]).then(
      ([settings, found]) => {
        // Drops an answer that arrives after unmounting or after a newer read has begun.
        if (!live) return;
        setWords(settings.words.join("\n"));
        setSavedWords(settings.words.join("\n"));
        setStoreId(initialStore(found, settings.store_credential_id));
        setStores(found);
      },
      (cause: unknown) => {
        if (live) setError(errorMessageOr(cause, "读取校验店铺失败，请重新打开"));
      },
    );
    return () => {
      live = false;
    };
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- Each number reads again.
  }, [reading]);

  const readAgain = () => {
    setError("");
    setReading((count) => count + 1);
  };

  const guarded = (operation: () => Promise<void>) =>
    run(async () => {
      setError("");
      try {
        // The job's order carries no words, so the typed list has to be stored before a start. No
        // chosen store is saved as null.
        await saveTitleSettings({ words: wordsOf(words), store_credential_id: storeId || null });
        // Set before the action runs: the words are saved even if the start then fails.
        setSavedWords(words);
        // The Core keeps the change; only its way to the account cloud would wait for the next one.
        await queueCloudSync().catch(() => undefined);
        await operation();
      } catch (cause) {
        setError(errorMessageOr(cause, "任务未创建，请重试"));
      }
    });

  const save = () => guarded(async () => void message.success("词库及校验店铺已保存"));

  const start = () => {
    if (!wordsOnly && !storeId) {
      setError("请选择标题长度校验店铺，或勾选这次只去敏感词");
      return;
    }
    void guarded(async () => {
      // Optional keys are added only when they apply, so a words-only start names no store even if
      // one is selected.
      const order = {
        product_ids: productIds,
        ...(packId && { pack_id: packId }),
        ...(!wordsOnly && { store_credential_id: storeId }),
      };
      // Sorting a copy gives the products b, a and a, b the same name. The words are included
      // because the order lacks them, and a changed list must count as a different start.
      const name = `titles:${JSON.stringify([{ ...order, product_ids: productIds.toSorted() }, wordsOf(words)])}`;
      const { total } = await sendOnce(name, (request_id) => startTitleJob({ ...order, request_id }));
      if (total > 0) void message.success(`已加入后台：${total} 个商品，结果显示在素材包状态中`);
      else void message.warning("所选商品已有进行中的检查，本次未重复启动，请到AI任务中心查看。");
      // Also runs when total is 0: the request succeeded, only no new check was needed.
      onStarted();
      void refreshTitleStatuses();
    });
  };

  const ready = stores !== undefined;
  // Three products without a store can start only as a words-only check.
  const startable = ready && productIds.length > 0 && (wordsOnly || storeId !== "");
  return { stores, words, setWords, wordsChanged: words !== savedWords, storeId, setStoreId, wordsOnly, setWordsOnly, error, busy, ready, startable, save, start, readAgain };
}
