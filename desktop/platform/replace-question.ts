import { existsSync } from "node:fs";
import { basename } from "node:path";
import type { Dialogs, HostWindow } from "./types";

/** Asks before a file is lost; true when there is none at the path. */
export async function mayWriteTo(path: string, dialogs: Pick<Dialogs, "messageBox">, parent: HostWindow | undefined): Promise<boolean> {
  if (!existsSync(path)) return true;
  const choice = await dialogs.messageBox({
    parent,
    type: "warning",
    title: "确认替换文件",
    message: `“${basename(path)}”已存在，是否替换？`,
    buttons: ["取消", "替换"],
    defaultId: 0,
    cancelId: 0,
  });
  return choice === 1;
}
