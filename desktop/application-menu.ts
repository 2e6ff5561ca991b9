/*
 * Builds the menu bar as plain data: an ordered list of labelled menus with their items. An item
 * names a command, separates groups, holds a submenu, or carries one of the two callbacks passed
 * in. On a Mac an application menu comes first and holds quitting; elsewhere quitting sits in the
 * file menu.
 */
import type { MenuCommand, MenuItem } from "./platform/types";

export interface ApplicationMenuOptions {
  productName: string;
  isMac: boolean;
  quit(): void;
  openLogs(): void;
}

/**
 * Record demands a label for every MenuCommand, so a new command does not compile without one.
 */
const COMMAND_LABELS: Record<MenuCommand, string> = {
  about: "关于",
  services: "服务",
  hide: "隐藏",
  hideOthers: "隐藏其他",
  unhide: "全部显示",
  close: "关闭窗口",
  undo: "撤销",
  redo: "重做",
  cut: "剪切",
  copy: "复制",
  paste: "粘贴",
  pasteAndMatchStyle: "粘贴并匹配样式",
  delete: "删除",
  selectAll: "全选",
  startSpeaking: "开始朗读",
  stopSpeaking: "停止朗读",
  reload: "重新加载",
  forceReload: "强制重新加载",
  toggleDevTools: "开发者工具",
  resetZoom: "实际大小",
  zoomIn: "放大",
  zoomOut: "缩小",
  togglefullscreen: "切换全屏",
  minimize: "最小化",
  zoom: "缩放",
  front: "前置全部窗口",
};

const separator: MenuItem = { separator: true };
/**
 * A dash stands for a separator: "undo", "-", "cut" gives three items, the middle one being the
 * shared separator object.
 */
const commands = (...names: (MenuCommand | "-")[]): MenuItem[] =>
  names.map((command) => (command === "-" ? separator : { command, label: COMMAND_LABELS[command] }));

export function applicationMenu({ productName, isMac, quit, openLogs }: ApplicationMenuOptions): { label: string; items: MenuItem[] }[] {
  const quitItem: MenuItem = { label: "退出Corvel ERP", action: quit };
  const edit = isMac
    ? [
        ...commands("undo", "redo", "-", "cut", "copy", "paste", "pasteAndMatchStyle", "delete", "selectAll", "-"),
        { label: "Speech", items: commands("startSpeaking", "stopSpeaking") },
      ]
    : commands("undo", "redo", "-", "cut", "copy", "paste", "delete", "-", "selectAll");
  // Off the Mac the empty array spreads to nothing, leaving five menus instead of six.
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
