/*
 * Connects the close-sync coordinator to the real dialogs, preference file, local service and log.
 * The coordinator decides the order of steps, and this code translates button indexes into its
 * answers. Preference path and parent window are worked out at each use, so a change of member or
 * window during a session is respected. The result offers the coordinator's methods together with
 * direct access to the preference.
 */
import type { CloseSyncMode } from "../../contracts/bridge";
import { preferenceFileForDataId, readCloseSyncPreference, writeCloseSyncPreference } from "./close-sync-preference";
import { createCloseSyncCoordinator, syncCloudBeforeQuit } from "./cloud-close-sync";
import type { HostLogger } from "../shared/configure-logging";
import type { Dialogs, HostWindow, MessageBox } from "../platform/types";

export interface CloseSyncOptions {
  dialogs: Pick<Dialogs, "messageBox">;
  log: Pick<HostLogger, "warn">;
  userDataDir: string;
  localToken: string;
  /** Read anew at each call: the member may have changed. */
  dataId(): string | undefined;
  mainWindow(): HostWindow | undefined;
  isQuitting(): boolean;
  quit(): void;
}

/**
 * The order of the buttons is a contract with promptConsent, which reads the answer by index.
 * Closing the box counts as button 2 and so cancels the quit.
 */
const CONSENT: Omit<MessageBox, "parent"> = {
  type: "question",
  title: "关闭前同步会员数据",
  message: "是否开启每次完整退出前自动同步会员数据？",
  detail: "仅同步已配置的轻量设置和发布记录；图片、素材包与客户订单不会上传。首次同步成功后记住此选择。",
  buttons: ["同步并记住", "本次不同步", "取消关闭"],
  defaultId: 0,
  cancelId: 2,
};

/**
 * Default and cancel are both button 0, so neither Enter nor Escape quits with data left unsynced.
 */
const FAILURE: Omit<MessageBox, "parent"> = {
  type: "warning",
  title: "会员数据尚未同步完成",
  message: "云同步未完成，本机资料仍保留。",
  detail: "可能是网络中断、云端冲突或还有待补传记录。可返回软件处理，也可本次继续退出。",
  buttons: ["返回软件处理", "仍然退出"],
  defaultId: 0,
  cancelId: 0,
};

/** The sync before a full quit, with its dialogs and the member's choice. */
export function createCloseSync(options: CloseSyncOptions) {
  const preferenceFile = () => preferenceFileForDataId(options.userDataDir, options.dataId());
  const ask = (box: Omit<MessageBox, "parent">) => options.dialogs.messageBox({ ...box, parent: options.mainWindow() });

  const preference = {
    read(): CloseSyncMode {
      // The reader handles bad files itself. This catch is for the path, which cannot be formed
      // while no member is signed in.
      try {
        return readCloseSyncPreference(preferenceFile());
      } catch {
        return "ask";
      }
    },
    // Being async, it turns a missing member into a rejected promise instead of a throw at the
    // call.
    write: async (mode: unknown) => writeCloseSyncPreference(preferenceFile(), mode),
  };

  const coordinator = createCloseSyncCoordinator({
    readPreference: preference.read,
    writePreference: preference.write,
    // Index 0 gives "always" and 1 gives "skip". Index 2 lies outside the list, so undefined
    // becomes "cancel".
    promptConsent: async () => (["always", "skip"] as const)[await ask(CONSENT)] ?? "cancel",
    promptFailure: async () => ((await ask(FAILURE)) === 1 ? "quit" : "stay"),
    // Always the fixed origin of the local Core, also in development runs.
    performSync: () => syncCloudBeforeQuit({ baseUrl: "http://127.0.0.1:17891", localToken: options.localToken }),
    quit: options.quit,
    isQuitting: options.isQuitting,
    onError: (message) => options.log.warn(`[cloud-close] ${message}`),
  });
  return { ...coordinator, preference };
}
