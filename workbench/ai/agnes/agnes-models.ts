/**
 * Tells whether a model name belongs to the free set and gives the label under which a model is
 * shown.
 */
const FREE_MODELS = new Set([
  "agnes-2.0-flash",
  "agnes-2.5-flash",
  "agnes-3.0-flash",
  "agnes-image-2.0-flash",
  "agnes-image-2.1-flash",
  "agnes-image-2.5-flash",
]);

/**
 * " Agnes-2.5-Flash " is found too; null and undefined become an empty name, which is not in the
 * set.
 */
export const isFreeAgnesModel = (name: string | null | undefined) => FREE_MODELS.has(String(name ?? "").trim().toLowerCase());

const LABELS: Readonly<Record<string, string>> = {
  "agnes-2.0-flash": "agnes-2.0-flash · 已废弃，请切换 2.5",
  "agnes-2.5-flash": "agnes-2.5-flash · 文案模型",
  "agnes-3.0-flash": "agnes-3.0-flash · 新版文案",
  "agnes-2.5-pro": "agnes-2.5-pro · 按账号计费",
  "agnes-2.5-pro-beta": "agnes-2.5-pro-beta · 测试版，按账号计费",
  "agnes-image-2.5-flash": "agnes-image-2.5-flash · 新版图片",
  "agnes-image-2.1-flash": "agnes-image-2.1-flash · 原图片模型",
};

/**
 * Needs the exact spelling; other names are shown as they are.
 */
export const agnesModelLabel = (name: string) => LABELS[name] ?? name;
