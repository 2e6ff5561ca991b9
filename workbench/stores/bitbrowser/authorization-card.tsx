/*
 * Renders the third step of the BitBrowser panel, where a store is authorized in the chosen
 * profile or its binding is checked. The state and actions come from the panel model; nothing is
 * stored here. With a store the card offers the check and a renewed authorization, without one it
 * asks for the business mode first. Once an authorization is being followed, its status, refresh
 * action and resulting binding appear below.
 */
import { Button, Select } from "antd";
import type { BusinessMode } from "../../../contracts/bridge";
import { BUSINESS_MODE_LABELS } from "../../shared/business-mode";
import { BitBrowserBindingCell } from "./binding-cell";
import type { FollowedAuthorization } from "./bitbrowser-records";
import type { BitBrowserPanelModel } from "./use-bitbrowser-panel";

/**
 * The empty value stands for no choice yet and keeps the authorization button disabled, since that
 * button needs a mode.
 */
const MODES: { value: BusinessMode | ""; label: string }[] = [
  { value: "", label: "请选择" },
  ...Object.entries(BUSINESS_MODE_LABELS).map(([value, label]) => ({ value: value as BusinessMode, label })),
];

/**
 * With a store the mode selector is left out, yet the authorization button still needs a mode,
 * which then has to come from the panel model.
 */
export function AuthorizationCard({ panel }: { panel: BitBrowserPanelModel }) {
  const { store, mode, isLocked, isUsable, operation } = panel;
  return (
    <div className="bit-card">
      <h4>3. 官方授权与店铺绑定</h4>
      {store ? (
        <p className="bit-note">核对该环境中登录的实际店铺，再保存本机绑定；需要重新授权时，完成下方官方授权流程。</p>
      ) : (
        <label className="bit-mode">
          店铺经营模式
          <Select aria-label="比特授权店铺经营模式" value={mode} options={MODES} disabled={isLocked} onChange={panel.chooseMode} />
        </label>
      )}
      <div className="bit-actions">
        {store && (
          <Button disabled={!isUsable} onClick={() => void panel.verifyBinding()}>
            核对店铺并绑定此环境
          </Button>
        )}
        <Button type="primary" disabled={!isUsable || !mode} onClick={() => void panel.startAuthorization()}>
          {store ? "在此环境中重新授权" : "在此环境中官方授权"}
        </Button>
      </div>
      {operation && <Operation panel={panel} operation={operation} />}
      <p className="bit-note">环境名称或授权页面提示不能替代店铺 ID 核验。</p>
    </div>
  );
}

function Operation({ panel, operation }: { panel: BitBrowserPanelModel; operation: FollowedAuthorization }) {
  // Only a pending authorization can reopen its profile, and only while that same profile is
  // selected and the panel has no unsaved changes. Refreshing the result stays possible in each
  // status.
  const isPending = operation.status === "pending";
  return (
    <div className="bit-status" role="status">
      <strong>{statusLabel(operation)}</strong>
      {operation.message && <span>{operation.message}</span>}
      <span>核对编号：{operation.operation_id}</span>
      {isPending && panel.hasPollStopped && <span className="bit-warning">自动核对已暂停，可手动刷新结果。</span>}
      <div className="bit-actions">
        <Button size="small" disabled={panel.busy} onClick={() => void panel.readAuthorization(operation)}>
          刷新授权结果
        </Button>
        {isPending && (
          <Button
            size="small"
            disabled={panel.busy || panel.isDirty || panel.selected !== operation.profile_id}
            onClick={() => void panel.reopenAuthorization()}
          >
            重新打开原环境
          </Button>
        )}
      </div>
      <BitBrowserBindingCell binding={operation.binding} />
    </div>
  );
}

/**
 * Success has no entry because its wording also depends on the binding.
 */
const STATUS_LABELS = {
  pending: "授权与环境核对中",
  mismatch: "授权店铺不匹配",
  failed: "授权未完成",
  expired: "本次授权已过期",
};

/**
 * The order matters: complete is asked before binding_state. A status of "succeeded" with complete
 * false and binding_state "removed" gives the text about the released local binding; a state other
 * than "removed" or "changed" gives the one asking for a new check.
 */
function statusLabel({ status, complete, binding_state }: FollowedAuthorization): string {
  if (status !== "succeeded") return STATUS_LABELS[status];
  if (complete) return "官方授权与环境绑定已完成";
  if (binding_state === "removed") return "官方授权已保存，本机绑定已解除";
  return binding_state === "changed" ? "官方授权已保存，环境关系已变更" : "官方授权已保存，环境需重新核对";
}
