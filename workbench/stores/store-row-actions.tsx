/*
 * Renders the buttons of a row whose store exists on this computer and decides which of them may
 * be used. Some buttons navigate, some ask the page to open a dialog, and the authorization button
 * requests a link and opens it in a new tab.
 */
import { App, Button } from "antd";
import { useState } from "react";
import { useNavigate } from "react-router-dom";
import { safeLink } from "../../contracts/checks/web-address";
import type { StoreHubBinding } from "../../contracts/core/stores";
import { createStoreAuthorizationUrl } from "../core-api/stores";
import { errorMessageOr } from "../shared/requests/error-message";
import { BitBrowserStoreButton } from "./bitbrowser-ui";
import { canManageCloudBinding, canUseLocalActions, isFullManagedRow, type LocalStoreRow } from "./store-management-model";

export type StoreDialog = "remark" | "environment" | "bitBrowser";

interface Props {
  store: LocalStoreRow;
  activeMarket: string;
  hubBinding: StoreHubBinding | undefined;
  /** The page holds the dialogs: what is settled in one may take the row off the list. */
  onOpen: (dialog: StoreDialog) => void;
}

/** The store binding add-on puts a button of its own into this group. */
export function StoreRowActions({ store, activeMarket, hubBinding, onOpen }: Props) {
  const navigate = useNavigate();
  // Two separate permissions: the first governs editing, products, purchasing and the local
  // environment, the second the BitBrowser binding. Authorization needs only one of them, so it is
  // disabled when both are missing.
  const isUsable = canUseLocalActions(store, activeMarket);
  const isManageable = canManageCloudBinding(store);
  // Product management also demands an available and authorized store, while purchasing demands
  // only an available one. The id is encoded so that it stays a single path segment: "a/b" becomes
  // "a%2Fb".
  return (
    <div className="store-inline-actions-core">
      <AuthorizationButton store={store} disabled={!isUsable && !isManageable} />
      <Button size="small" disabled={!isUsable} onClick={() => onOpen("remark")}>
        编辑
      </Button>
      <Button
        size="small"
        disabled={!isUsable || !store.available || store.auth_status !== "已授权"}
        onClick={() => void navigate(`/shein-stores/${encodeURIComponent(store.id)}/products`)}
      >
        商品管理
      </Button>
      {isFullManagedRow(store) && (
        <Button size="small" disabled={!isUsable || !store.available} onClick={() => void navigate("/orders?businessMode=FULL_MANAGED")}>
          采购备货
        </Button>
      )}
      <Button size="small" disabled={!isUsable} onClick={() => onOpen("environment")}>
        {hubBinding ? "修改本机环境" : "绑定本机环境"}
      </Button>
      <BitBrowserStoreButton disabled={!isManageable} onOpen={() => onOpen("bitBrowser")} />
    </div>
  );
}

/**
 * Keeps its own progress state, so only the button of the clicked row spins.
 */
function AuthorizationButton({ store, disabled }: { store: LocalStoreRow; disabled: boolean }) {
  const { message } = App.useApp();
  const [creating, setCreating] = useState(false);

  const authorize = async () => {
    setCreating(true);
    try {
      // An address that safeLink does not accept becomes an error here and takes the same path as
      // a failed request, so nothing is opened. The window options keep the opened page from
      // reaching back to this window and from receiving its address as referrer.
      const address = safeLink((await createStoreAuthorizationUrl(store.id)).authorization_url);
      if (!address) throw new Error("SHEIN 授权链接创建失败");
      window.open(address, "_blank", "noopener,noreferrer");
      message.success("已打开 SHEIN 官方授权页，完成后请返回应用刷新店铺状态");
    } catch (error) {
      message.error(errorMessageOr(error, "SHEIN 授权链接创建失败"));
    } finally {
      // Runs after success and failure alike, so the button can be used again for another attempt.
      setCreating(false);
    }
  };

  return (
    <Button size="small" disabled={disabled} loading={creating} onClick={() => void authorize()}>
      {store.auth_status === "已授权" ? "重新授权" : "授权"}
    </Button>
  );
}
