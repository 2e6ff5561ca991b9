/*
 * Lets the user choose the local or the cloud value for each setting in conflict and sends the
 * choices together. They are held by field path, and applying is possible only when every field
 * has one. A reply goes to onResolved first; only one with neither an error nor a new conflict
 * sends the signals and closes the dialog.
 */
import { App, Button, Radio } from "antd";
import { useState } from "react";
import type { CloudConflict, CloudSyncState } from "../../../contracts/core/account-cloud";
import { resolveCloudConflict } from "../../core-api/account-cloud";
import { isOutcomeUnknown } from "../../core-api/client";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { conflictFieldName, conflictValueText } from "./cloud-state";
import { cloudChanges, notifyOfCloud } from "./redesign-signals";
import { errorText } from "./use-data";

type Side = "local" | "cloud";

const SIDES = [
  ["local", "保留本机版本"],
  ["cloud", "采用云端版本"],
] as const;

interface Props {
  conflict: CloudConflict;
  onClose: () => void;
  /** Receives every reply, also one that holds a new conflict or an error. */
  onResolved: (state: CloudSyncState) => void;
}

export function CloudConflictDialog({ conflict, onClose, onResolved }: Props) {
  const { message } = App.useApp();
  const [chosen, setChosen] = useState<{ conflictId: string; sides: Record<string, Side> }>({ conflictId: "", sides: {} });
  const [error, setError] = useState("");
  const { busy, run } = useGuardedOperation();

  const { fields } = conflict;
  // The choices belong to one conflict; a new one is chosen anew.
  const sides = chosen.conflictId === conflict.id ? chosen.sides : {};
  // Merges into the choices of the current conflict: with a set to local, choosing cloud for b
  // keeps both. After a change of conflict sides is empty, so the first choice replaces all the
  // old ones.
  const choose = (more: Record<string, Side>) => setChosen({ conflictId: conflict.id, sides: { ...sides, ...more } });
  // Covers every field, so it also overwrites choices made one by one.
  const chooseAll = (side: Side) => choose(Object.fromEntries(fields.map(({ path }) => [path, side])));
  // The length is tested because every() is true for an empty list, which would enable applying
  // with nothing chosen.
  const complete = fields.length > 0 && fields.every(({ path }) => sides[path]);

  const apply = () =>
    run(async () => {
      setError("");
      try {
        const reply = await resolveCloudConflict(conflict.id, sides);
        // Comes before the checks so that the parent learns the new state even when the dialog
        // stays open. If it then passes in a conflict with another id, the old choices no longer
        // count.
        onResolved(reply);
        // Checked first, so a reply that holds both an error and a conflict shows the error.
        if (reply.error) return setError(reply.error.message || "冲突处理未完成");
        if (reply.conflict) return setError("云端设置再次变化，请核对并重新选择。");
        cloudChanges.send();
        notifyOfCloud();
        onClose();
        void message.success("已应用本次选择的设置来源");
      } catch (cause) {
        setError(errorText(cause));
        // Without a clear answer the choices may have been applied all the same, so the signal is
        // sent here too. After a definite failure it is not.
        if (isOutcomeUnknown(cause)) notifyOfCloud();
      }
    });

  // Retrying from the error box only sends the cloudChanges signal; the choices go out again only
  // through the apply button.
  return (
    <LockedModal
      open
      title="选择冲突设置的来源"
      width={760}
      busy={busy}
      onCancel={onClose}
      footer={
        <div className="air-dialog-footer">
          <span className="muted-text">仅处理以下 {fields.length} 个冲突字段</span>
          <Button disabled={busy} onClick={onClose}>稍后处理</Button>
          <Button type="primary" loading={busy} disabled={!complete} onClick={apply}>应用所选设置</Button>
        </div>
      }
    >
      <div className="air-conflict">
        <p>本机和云端都修改了这些设置，请逐项决定使用哪一份。密钥仅显示是否已设置，不显示内容。</p>
        <ErrorBox message={error} onRetry={cloudChanges.send} />
        <div className="air-conflict-shortcuts">
          <Button size="small" disabled={busy} onClick={() => chooseAll("local")}>全部保留本机版本</Button>
          <Button size="small" disabled={busy} onClick={() => chooseAll("cloud")}>全部采用云端版本</Button>
        </div>
        {fields.map((field) => (
          <fieldset key={field.path} disabled={busy}>
            <legend>{conflictFieldName(field.path)}</legend>
            <Radio.Group
              value={sides[field.path] ?? null}
              disabled={busy}
              onChange={(event) => choose({ [field.path]: event.target.value as Side })}
            >
              {SIDES.map(([side, caption]) => (
                <Radio key={side} value={side} className="air-conflict-side">
                  <strong>{caption}</strong>
                  <span>{conflictValueText(field, field[side])}</span>
                </Radio>
              ))}
            </Radio.Group>
          </fieldset>
        ))}
      </div>
    </LockedModal>
  );
}
