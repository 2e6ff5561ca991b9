/*
 * Shows the state of the member's cloud synchronisation, starts one by hand and opens the dialogs
 * for conflicts and published records. The state has two sources, a status read repeated at an
 * interval and the reply to a synchronisation, and both end in the same setter, so the view
 * follows whichever came last. A finished synchronisation is turned by syncOutcome into a dialog,
 * an error box or a short message. Other parts of the page are told through `cloudChanges`, to
 * which this panel listens as well.
 */
import { App, Button, Tag } from "antd";
import { useState } from "react";
import type { CloudSyncState } from "../../../contracts/core/account-cloud";
import { getCloudStatus, syncAccountCloud } from "../../core-api/account-cloud";
import { isOutcomeUnknown } from "../../core-api/client";
import { ErrorBox } from "../../shared/page/error-box";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { CloudConflictDialog } from "./cloud-conflict-dialog";
import { CloudPublishRecordsDialog } from "./cloud-records-dialog";
import { cloudStateText, syncOutcome, timeText } from "./cloud-state";
import { errorText, useData } from "./use-data";
import { useSignal } from "../../shared/requests/use-signal";
import "./redesign.css";
import "./cloud-sync.css";
import { cloudChanges, notifyOfCloud } from "./redesign-signals";

/**
 * Passed to useData as the pause between status reads, in milliseconds.
 */
const STATUS_INTERVAL_MS = 8_000;

/** The latest answer counts: that of an action until the next status arrives. */
function useCloudState() {
  const [state, setState] = useState<CloudSyncState>();
  const { error, refresh } = useData(
    async (signal) => {
      const status = await getCloudStatus(signal);
      // A read that was aborted may still deliver its answer; storing it could overwrite a newer
      // state.
      if (!signal.aborted) setState(status);
    },
    "account-cloud-status",
    STATUS_INTERVAL_MS,
  );
  // A change announced elsewhere triggers a read at once instead of waiting for the next interval.
  useSignal(cloudChanges, refresh);
  return { state, setState, error, refresh };
}

export function CloudSyncPanel() {
  const { message } = App.useApp();
  const { state, setState, error: readError, refresh } = useCloudState();
  // Kept apart from the read error so that a successful status read does not wipe the message of a
  // failed action; it goes when the next synchronisation starts.
  const [actionError, setActionError] = useState("");
  // One value for both dialogs, so they cannot be open together. The conflict dialog also needs
  // `state.conflict`, so it vanishes once a state without a conflict arrives.
  const [dialog, setDialog] = useState<"conflict" | "records">();
  const { busy, run } = useGuardedOperation();

  const sync = () =>
    run(async (isCurrent) => {
      setActionError("");
      try {
        const reply = await syncAccountCloud();
        // The reply touches the view only while this run is current; the announcement below lies
        // outside this check, because the synchronisation has taken place either way.
        if (isCurrent()) {
          setState(reply);
          const outcome = syncOutcome(reply);
          // setState(reply) above has already supplied the conflict that the dialog renders from.
          if (outcome.kind === "conflict") setDialog("conflict");
          else if (outcome.kind === "error") setActionError(outcome.text);
          else void message[outcome.kind === "done" ? "success" : "info"](outcome.text);
        }
        // Announced only for a configured reply with neither error nor conflict; pending parts do
        // not hold it back.
        if (!reply.error && !reply.conflict && reply.configured) {
          notifyOfCloud();
        }
      } catch (error) {
        setActionError(errorText(error));
        // When the outcome is unknown the synchronisation may have gone through, so the others
        // read again as after a success.
        if (isOutcomeUnknown(error)) notifyOfCloud();
      } finally {
        // Runs after success and failure alike, so the facts shown come from a fresh status and
        // not just from the reply.
        refresh();
      }
    });

  // Used for the conflict dialog, whose choices can change the state; the records dialog closes
  // without a new read.
  const closeDialog = () => {
    setDialog(undefined);
    refresh();
  };

  const ready = state?.configured && state.state === "idle";
  return (
    <section className="air-panel air-cloud">
      <header className="air-heading">
        <div>
          <h3>会员数据云同步</h3>
          <p>按唯一数据 ID 恢复轻量设置，会员改名不改变数据归属。</p>
        </div>
        <Tag color={ready ? "green" : state?.conflict ? "orange" : "default"}>{cloudStateText(state)}</Tag>
      </header>
      <ErrorBox message={actionError || readError || state?.error?.message || ""} onRetry={refresh} />
      <dl className="air-cloud-facts">
        <Fact name="专属数据 ID" value={state ? state.dataId || "请先登录会员" : "—"} />
        <Fact name="上次同步" value={state ? timeText(state.lastSyncAt) : "—"} />
        <Fact name="待补传" value={`${state?.pendingCount ?? "—"} 条${state?.hasLocalChanges ? " · 设置有本机变更" : ""}`} />
        <Fact name="已同步发布记录" value={`${state?.publishRecordCount ?? "—"} 条`} />
      </dl>
      <p className="air-hint">
        同步时，Agnes / Grsai 密钥与轻量设置在服务器加密保存，登录后恢复到本机安全存储。图片、采集素材包等大文件保留在各自电脑。
        {state?.configured === false && " 当前云服务未配置，尚未完成云端保存。"}
      </p>
      <div className="air-cloud-actions">
        <Button disabled={busy} onClick={() => setDialog("records")}>查看云端发布记录</Button>
        {state?.conflict && (
          <Button disabled={busy} onClick={() => setDialog("conflict")}>选择冲突设置来源</Button>
        )}
        <Button type="primary" loading={busy} disabled={!state?.dataId} onClick={sync}>立即同步</Button>
      </div>
      {dialog === "conflict" && state?.conflict && (
        <CloudConflictDialog conflict={state.conflict} onClose={closeDialog} onResolved={setState} />
      )}
      {dialog === "records" && <CloudPublishRecordsDialog onClose={() => setDialog(undefined)} />}
    </section>
  );
}

/**
 * The value is repeated as the title, so that a text cut short by the layout can be read in full
 * on hover.
 */
function Fact({ name, value }: { name: string; value: string }) {
  return (
    <div>
      <dt>{name}</dt>
      <dd title={value}>{value}</dd>
    </div>
  );
}
