/*
 * Puts the two questions of a relocation to the user: a folder picker, and a warning box showing
 * both paths, the size and the plan's warnings. The window is looked up at each opening, so a
 * dialog gets the parent that exists then.
 */
import type { Dialogs, HostWindow } from "../platform/types";
import type { RelocationPlan } from "./data-relocation";

const BYTES_PER_MB = 1024 * 1024;

/** The folder choice and the confirmation of a relocation, both on top of the main window. */
export const createRelocationDialogs = (dialogs: Dialogs, getWindow: () => HostWindow | undefined) => ({
  chooseDirectory: () =>
    dialogs.chooseFolder({
      parent: getWindow(),
      title: "选择新的数据父目录（软件会创建独立账号子目录）",
      createFolder: true,
    }),

  async confirm({ source, target, bytes, files, warnings = [] }: RelocationPlan): Promise<boolean> {
    const choice = await dialogs.messageBox({
      parent: getWindow(),
      type: "warning",
      title: "安全迁移当前账号数据",
      message: "确认复制并切换本地数据目录？",
      detail: [
        `原目录：${source}`,
        `目标：${target}`,
        `约 ${(bytes / BYTES_PER_MB).toFixed(1)} MB，${files} 个文件。`,
        "迁移期间不可操作软件；完成后自动重启。原目录保留，不自动删除。",
        ...warnings.map((warning) => `注意：${warning.message}`),
      ].join("\n"),
      buttons: ["取消", "备份、迁移并重启"],
      defaultId: 0,
      cancelId: 0,
    });
    // Index 1 is the second button; 0 is both the default and the cancel answer and gives false.
    return choice === 1;
  },
});
