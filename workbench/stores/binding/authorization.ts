/*
 * Carries one authorization from the click to the copied link: begin opens the help window, then
 * prepareLink rereads the conditions, asks the host for a link, shows it and copies it. The window
 * may be closed during each wait, so its closed state is checked before anything more is written
 * to it. The busy flag spans the whole attempt and is announced through onChange at both ends.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import { hostBridge } from "../../shared/bridge";
import { businessModeText } from "../../shared/business-mode";
import type { BindingConditions } from "./binding-conditions";
import { openHelpWindow, type HelpWindow } from "./help-window";
import { readableError } from "./readable-error";

/** Makes the link with which the seller authorizes a store in the store's own browser. One at a time. */
export function createAuthorization({ conditions, onChange }: { conditions: BindingConditions; onChange: () => void }) {
  let busy = false;
  // Kept after begin has ended, because the host reports the finished authorization later and
  // complete then writes to this window.
  let latestHelp: HelpWindow | undefined;

  async function prepareLink(mode: BusinessMode, help: HelpWindow): Promise<void> {
    await conditions.read();
    if (help.closed) return;
    const obstacle = conditions.obstacle(mode);
    if (obstacle) return help.status(obstacle, true);

    help.status("正在生成并复制授权链接…");
    const { authorizationUrl } = await hostBridge()!.createSheinOAuthAuthorization({ businessMode: mode });
    if (help.closed) return;
    if (!authorizationUrl) throw new Error("授权服务未返回链接");
    // The link is shown before it is copied, so a failed copy still leaves it there to take by
    // hand. The inner catch keeps that failure from being reported by begin as a failed
    // preparation.
    help.ready(authorizationUrl);
    try {
      await hostBridge()!.copySheinAuthorizationUrl(authorizationUrl);
      if (!help.closed) help.status("绑定链接已复制。请完成下面的浏览器授权步骤，店铺才会绑定。");
    } catch {
      if (!help.closed) help.status("自动复制失败，请点击“重新复制链接”或手动复制下方链接。", true);
    }
  }

  return {
    isBusy: () => busy,
    /** The store is bound: instructions that are still open no longer ask for it. */
    complete(storeId: string): void {
      if (latestHelp && !latestHelp.closed) latestHelp.status(`店铺 ${storeId} 已完成授权并绑定，可以关闭此窗口。`);
    },
    async begin(mode: BusinessMode): Promise<void> {
      if (busy) return;
      busy = true;
      const help = openHelpWindow(businessModeText(mode, "待核对"));
      latestHelp = help;
      onChange();
      try {
        await prepareLink(mode, help);
      } catch (error) {
        if (!help.closed) help.status(`准备绑定失败：${readableError(error)}`, true);
      }
      busy = false;
      onChange();
    },
  };
}
