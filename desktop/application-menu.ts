import type { MenuCommand, MenuItem } from "./platform/types";

export interface ApplicationMenuOptions {
  productName: string;
  isMac: boolean;
  quit(): void;
  openLogs(): void;
}

const separator: MenuItem = { separator: true };
const commands = (...names: (MenuCommand | "-")[]): MenuItem[] =>
  names.map((command) => (command === "-" ? separator : { command }));

export function applicationMenu({ productName, isMac, quit, openLogs }: ApplicationMenuOptions): { label: string; items: MenuItem[] }[] {
  const quitItem: MenuItem = { label: "退出Corvel ERP", action: quit };
  const edit = isMac
    ? [
        ...commands("undo", "redo", "-", "cut", "copy", "paste", "pasteAndMatchStyle", "delete", "selectAll", "-"),
        { label: "Speech", items: commands("startSpeaking", "stopSpeaking") },
      ]
    : commands("undo", "redo", "-", "cut", "copy", "paste", "delete", "-", "selectAll");
  return [
    ...(isMac
      ? [{ label: productName, items: [...commands("about", "-", "services", "-", "hide", "hideOthers", "unhide", "-"), quitItem] }]
      : []),
    { label: "文件", items: isMac ? commands("close") : [quitItem] },
    { label: "编辑", items: edit },
    {
      label: "视图",
      items: commands("reload", "forceReload", "toggleDevTools", "-", "resetZoom", "zoomIn", "zoomOut", "-", "togglefullscreen"),
    },
    { label: "窗口", items: isMac ? commands("minimize", "zoom", "-", "front") : commands("minimize", "zoom", "close") },
    { label: "帮助", items: [{ label: "打开诊断日志", action: openLogs }] },
  ];
}
