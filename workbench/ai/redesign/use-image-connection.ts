/*
 * Reads the image model connection, lets it be edited and saves it. The edited copy stands beside
 * the stored one, and the difference between them, together with a pending key change, tells
 * whether there is input to lose. A notice of an outside change leads to a new read if nothing was
 * edited; otherwise it only records where the change came from. Edits and saves cancel a read in
 * flight.
 */
import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { ImageConnection } from "../../../contracts/core/redesign";
import { isOutcomeUnknown } from "../../core-api/client";
import { getImageConnection, saveImageConnection } from "../../core-api/redesign";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useCloseGuard } from "../../shared/page/use-close-guard";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { connectionOrder, withSupportedOutput, type KeyChange } from "./connection-rules";
import { connectionChanges } from "../../shared/requests/signals";
import { errorText } from "./use-data";
import { useQueueCloudSync } from "./use-queue-cloud-sync";
import { useSignal } from "../../shared/requests/use-signal";

const NO_KEY_CHANGE: KeyChange = { typed: "", clearing: false };

/** The connection as the member edits it. A change from the account cloud waits until they read it. */
export function useImageConnection() {
  const { message } = App.useApp();
  const markCloudDirty = useQueueCloudSync();
  const requests = useLatestRequestController();
  const [connection, setConnection] = useState<ImageConnection>();
  const [stored, setStored] = useState<ImageConnection>();
  const [keyChange, setKeyChange] = useState(NO_KEY_CHANGE);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState("");
  /** Who has changed the stored connection since it was read. */
  const [changedBy, setChangedBy] = useState<"cloud" | "page">();
  const { busy: saving, run } = useGuardedOperation();

  const apply = useCallback((answer: ImageConnection) => {
    // Both copies get the adjusted value, so an output setting corrected here does not count as an
    // edit by the member.
    const shown = withSupportedOutput(answer);
    setConnection(shown);
    setStored(shown);
    setKeyChange(NO_KEY_CHANGE);
  }, []);

  const read = useCallback(() => {
    const ticket = requests.begin();
    // Wraps success and failure alike: an outdated ticket changes nothing, not even the loading
    // mark, which belongs to the newer read.
    const ifCurrent = <T>(then: (value: T) => void) => (value: T) => {
      if (!ticket.isCurrent()) return;
      then(value);
      setLoading(false);
    };
    getImageConnection(ticket.signal).then(
      ifCurrent((answer) => {
        apply(answer);
        setChangedBy(undefined);
      }),
      ifCurrent((cause: unknown) => setError(errorText(cause))),
    );
  }, [apply, requests]);

  useEffect(read, [read]);

  // Compares contents, not a touched mark, so typing a value and putting the old one back counts
  // as unedited.
  const edited = JSON.stringify([connection, keyChange]) !== JSON.stringify([stored, NO_KEY_CHANGE]);
  // The signal handler reads this ref, so it sees the state of the latest render without being
  // rebuilt on each edit.
  const state = useRef({ edited, saving });
  useEffect(() => {
    state.current = { edited, saving };
  });
  useSignal(connectionChanges, useCallback((origin) => {
    if (state.current.saving) return; // Its own notice.
    // A notice without an origin counts as coming from a page. The mark stays until a read
    // succeeds.
    if (state.current.edited) setChangedBy(origin ?? "page");
    else read();
  }, [read]));

  const askToReload = useCloseGuard(
    { busy: saving, hasChanges: () => edited },
    () => {
      setLoading(true);
      setError("");
      read();
    },
    "读取",
  );

  const save = () =>
    run(async () => {
      // Before the first answer there is nothing to send, and during a read the form may be about
      // to be replaced.
      if (!connection || loading) return;
      requests.cancel();
      setError("");
      try {
        // The Core's answer replaces both copies and empties the typed key. After a failure
        // neither happens, so the input is still there for another attempt.
        apply(await saveImageConnection(connectionOrder(connection, keyChange)));
      } catch (cause) {
        // The Core's sentence could repeat a part of the key.
        setError(keyChange.typed.trim() && !isOutcomeUnknown(cause) ? "连接设置未保存，请检查 API Key 格式与模型配置后重试。" : errorText(cause));
        return;
      }
      // Sent inside the guarded run, while this hook still counts as saving and so passes over the
      // notice instead of reading again.
      connectionChanges.send();
      await markCloudDirty();
      void message.success("图片模型连接已保存");
    });

  const edit = (change: Partial<ImageConnection>) => {
    requests.cancel(); // An answer still on its way would replace what is being entered.
    setConnection((current) => {
      if (!current) return current;
      // Only a change that names the model has its output checked again: picking a new model may
      // adjust the output, changing another field leaves it as it is.
      const edited = { ...current, ...change };
      return change.grsai_image_model === undefined ? edited : withSupportedOutput(edited);
    });
  };

  const typeKey = (typed: string) => {
    requests.cancel();
    // Typing withdraws a pending clearing, so the two are not in force together.
    setKeyChange({ typed, clearing: false });
  };

  const clearKey = (clearing: boolean) => {
    // Asking to clear drops what was typed. For example, typed "abc" becomes "" with clearing
    // true.
    setKeyChange({ typed: clearing ? "" : keyChange.typed, clearing });
    if (clearing) edit({ provider: "agnes" });
  };

  return { connection, keyChange, loading, saving, error, changedBy, edit, typeKey, clearKey, reload: () => askToReload(undefined), save };
}
