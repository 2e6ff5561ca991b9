export const SETTINGS_TABS = [
  { key: "system", label: "系统设置", note: "日志、存储与备份" },
  { key: "store", label: "采集与发布设置", note: "并发、定价与采集素材包" },
  { key: "models", label: "AI大模型设置", note: "获取 Key、验证与保存" },
  { key: "prompts", label: "AI 图片工作室", note: "图片模型与改图设置" },
  { key: "bitbrowser", label: "浏览器环境", note: "" },
] as const;

export type SettingsTab = (typeof SETTINGS_TABS)[number]["key"];

/** The tab that the address asks for, such as "#/settings?section=store"; else the first one. */
export function firstSettingsTab(hash: string): SettingsTab {
  const section = new URLSearchParams(hash.split("?")[1]).get("section");
  return (SETTINGS_TABS.find(({ key }) => key === section) ?? SETTINGS_TABS[0]).key;
}
