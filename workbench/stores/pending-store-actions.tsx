/*
 * Shows what a store known to the cloud account still needs before this computer can work with it.
 * A reason that blocks it is looked for first and shown alone as a note. Without one, a store
 * lacking a business mode gets a small form, and the others get a sync button. Form and button
 * both end in the workspace's `sync`, the form passing the chosen mode and site, the button
 * passing nothing, and both are disabled while the workspace is busy.
 */
import { Button } from "antd";
import { useState } from "react";
import { STORE_SITES } from "../../contracts/core/markets";
import { BUSINESS_MODE_LABELS } from "../shared/business-mode";
import type { StoreModeConfirmation } from "./cloud-bindings-api";
import { externalStoreId, isFullManagedStore, storeSite, type PlaceholderStoreRow } from "./store-management-model";
import type { StoreWorkspace } from "./use-store-workspace";

interface Props {
  store: PlaceholderStoreRow;
  workspace: StoreWorkspace;
  activeMarket: string;
}

/** What is left to do before this computer can work with a store of the account. */
export function PendingStoreActions({ store, workspace, activeMarket }: Props) {
  const binding = store._cloud;
  const note = whatStandsInTheWay(store, activeMarket);
  // Must come before the mode check: a disabled, ambiguous or unauthorised store would otherwise
  // be offered the form.
  if (note) return <p className="store-pending-note">{note}</p>;
  if (!binding.businessMode) return <ModeConfirmation store={store} workspace={workspace} activeMarket={activeMarket} />;
  return (
    <div className="store-pending">
      <small>{binding.localError || "云端授权已保存，本机尚未接入。"}</small>
      <Button size="small" disabled={workspace.busy} onClick={() => void workspace.sync()}>
        同步接入本机
      </Button>
    </div>
  );
}

/**
 * The first match wins and "" means nothing blocks. A store that is both disabled and ambiguous
 * shows only the disabled note.
 */
function whatStandsInTheWay(store: PlaceholderStoreRow, activeMarket: string): string {
  const site = storeSite(store);
  if (store._cloud.status === "disabled") return "云端已解除或停用此店铺，保留记录供核对。";
  if (store._identityAmbiguous) {
    return store._identityReason || store._cloud.localMatchReason || "本机对应关系不唯一，请同步后核对店铺ID，不会自动合并。";
  }
  // Full-managed stores and stores without a known site pass whatever market is active.
  if (!isFullManagedStore(store) && site && site !== activeMarket) return `切换至 ${site} 站点后处理接入。`;
  return store._cloud.configured ? "" : "需要重新授权。请使用上方对应经营模式的绑定入口。";
}

function ModeConfirmation({ store, workspace, activeMarket }: Props) {
  const [mode, setMode] = useState<StoreModeConfirmation["businessMode"] | "">("");
  // Read once on mount, so switching the market later leaves the chosen site alone; the button
  // then stays disabled until the two agree.
  const [site, setSite] = useState(storeSite(store) || activeMarket);
  const id = externalStoreId(store);
  const confirm = () => {
    if (mode) void workspace.sync({ externalStoreId: id, businessMode: mode, siteCode: site, confirm: true });
  };
  return (
    <div className="store-pending">
      <label>
        经营模式
        <select aria-label={`经营模式 ${id}`} value={mode} onChange={(event) => setMode(event.target.value as typeof mode)}>
          <option value="">请选择</option>
          <option value="SEMI_MANAGED">{BUSINESS_MODE_LABELS.SEMI_MANAGED}</option>
          <option value="SELF_OPERATED">{BUSINESS_MODE_LABELS.SELF_OPERATED}</option>
        </select>
      </label>
      <label>
        站点
        <select aria-label={`接入站点 ${id}`} value={site} onChange={(event) => setSite(event.target.value)}>
          {STORE_SITES.map((code) => (
            <option key={code}>{code}</option>
          ))}
        </select>
      </label>
      <Button size="small" type="primary" disabled={workspace.busy || !id || !mode || site !== activeMarket} onClick={confirm}>
        确认并接入本机
      </Button>
      {site !== activeMarket && <small>请先切换至 {site} 站点。</small>}
    </div>
  );
}
