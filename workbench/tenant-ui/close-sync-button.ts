/*
 * Puts a button into each cloud panel that switches the host's close preference between "always"
 * and "ask". The panels are searched on every call, and one that has its button already is passed
 * over. Each button reads the preference for itself when it is made and writes it on a click.
 */
import type { CloseSyncMode } from "../../contracts/bridge";
import { hostBridge } from "../shared/bridge";
import { makeElement } from "../shared/document/make-element";

const NOTE = "打包版登录后自动同步云端轻量数据；关闭前同步可在这里开启或调整。";

const CAPTIONS: Readonly<Record<CloseSyncMode, string>> = {
  always: "关闭前同步：每次",
  ask: "关闭前同步：退出时询问",
};

/** Adds the host's close preference to the cloud panel, which knows nothing of the host. */
export function enhanceCloudClosePreference(): void {
  const bridge = hostBridge();
  // Reading and writing are both needed; a host that offers only one of them, or no host at all,
  // leaves the panels unchanged.
  if (!bridge?.getCloudCloseSyncPreference || !bridge.setCloudCloseSyncPreference) return;
  for (const panel of document.querySelectorAll(".air-cloud")) {
    const actions = panel.querySelector(".air-cloud-actions");
    if (!actions || actions.querySelector(".marvik-cloud-exit-sync")) continue;
    if (!panel.querySelector(".marvik-cloud-startup-note")) {
      actions.before(makeElement("p", "marvik-cloud-startup-note", NOTE));
    }
    actions.prepend(makeCloseSyncButton(bridge));
  }
}

type Preference = Pick<NonNullable<ReturnType<typeof hostBridge>>, "getCloudCloseSyncPreference" | "setCloudCloseSyncPreference">;

function makeCloseSyncButton(bridge: Preference): HTMLButtonElement {
  const button = makeElement("button", "plain-button marvik-cloud-exit-sync", "关闭前同步：读取中…");
  let mode: CloseSyncMode = "ask";
  // Stays disabled until the preference is known, and for good if it cannot be read, so no click
  // can overwrite an unknown setting.
  button.disabled = true;

  const show = (next: CloseSyncMode) => {
    // Any value other than "always" is treated as "ask".
    mode = next === "always" ? "always" : "ask";
    button.textContent = CAPTIONS[mode];
    button.disabled = false;
  };

  bridge.getCloudCloseSyncPreference().then(show, () => {
    button.textContent = "关闭前同步：设置暂不可用";
  });

  button.addEventListener("click", async () => {
    button.disabled = true;
    const next = mode === "always" ? "ask" : "always";
    try {
      // `mode` changes only after the host has accepted. After a failure it still holds the old
      // value, so the next click tries the same switch again.
      await bridge.setCloudCloseSyncPreference(next);
      show(next);
    } catch {
      button.textContent = "关闭前同步：设置失败，请重试";
      button.disabled = false;
    }
  });
  return button;
}
