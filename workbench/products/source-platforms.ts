/*
 * Lists the known source platforms and derives the filter options and tag colours from that one
 * list.
 */
import type { TagColor } from "../shared/table/table-tag";

interface SourcePlatform {
  value: string;
  label: string;
  color: TagColor;
}

/**
 * Values must be upper case, because the colour lookup converts only the code it is given.
 */
const SOURCE_PLATFORMS: readonly SourcePlatform[] = [
  { value: "SHEIN", label: "SHEIN", color: "geekblue" },
  { value: "TEMU", label: "TEMU", color: "orange" },
  { value: "1688", label: "1688", color: "gold" },
  { value: "AMAZON", label: "Amazon", color: "cyan" },
  { value: "TIKTOK_SHOP", label: "TikTok Shop", color: "magenta" },
  { value: "LOCAL", label: "本地", color: "default" },
];

export const SOURCE_PLATFORM_OPTIONS = [
  { value: "all", label: "全部来源" },
  ...SOURCE_PLATFORMS.map(({ value, label }) => ({ value, label })),
];

export function sourcePlatformColor(code: string | null | undefined): TagColor {
  // "temu" finds TEMU; a null or unknown code gets "default".
  return SOURCE_PLATFORMS.find(({ value }) => value === code?.toUpperCase())?.color ?? "default";
}
