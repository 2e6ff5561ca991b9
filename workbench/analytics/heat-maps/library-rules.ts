import { plainCode } from "../../../contracts/checks/plain-code";
import { searchText } from "../../../contracts/checks/search-text";
import type { HeatMapItem } from "../../../contracts/core/heat-maps";

export const DEFAULT_TAG = "默认";
const MAX_TAG_LENGTH = 40;
const UPLOAD = { files: 10, bytes: 50 * 1024 * 1024 };

export const SORTS = {
  updated: "最近更新",
  "least-used": "使用次数最少",
  "most-used": "使用次数最多",
  "last-used": "最近使用",
} as const;

export type HeatMapSort = keyof typeof SORTS;

const time = (text: string | undefined) => Date.parse(text ?? "") || 0;
const uses = (item: HeatMapItem) => item.usage_count || 0;

const COMPARE: Record<HeatMapSort, (a: HeatMapItem, b: HeatMapItem) => number> = {
  updated: (a, b) => time(b.updated_at) - time(a.updated_at),
  "least-used": (a, b) => uses(a) - uses(b),
  "most-used": (a, b) => uses(b) - uses(a),
  "last-used": (a, b) => time(b.last_used_at) - time(a.last_used_at),
};

export function displayList(items: readonly HeatMapItem[], search: string, sort: HeatMapSort): HeatMapItem[] {
  const keyword = searchText(search);
  return items.filter(({ tag }) => searchText(tag).includes(keyword)).sort(COMPARE[sort]);
}

/** The sentence for a tag that cannot be saved, or "". */
export function tagProblem(tag: string | undefined): string {
  const text = (tag ?? "").trim();
  if (!text) return "请选择或新建标签";
  return text.length > MAX_TAG_LENGTH ? "热图标签不能超过 40 个字符" : "";
}

/** The known tags, and the typed text as a new one unless it is known in another letter case. */
export function tagOptions(tags: readonly string[], typed: string): { value: string; label: string }[] {
  const name = typed.trim();
  const isKnown = tags.some((tag) => tag.toLocaleLowerCase() === name.toLocaleLowerCase());
  const known = tags.map((tag) => ({ value: tag, label: tag }));
  return name && !isKnown ? [...known, { value: name, label: `新建标签「${name}」` }] : known;
}

export const linkLines = (text: string | undefined): string[] =>
  [...new Set((text ?? "").split(/\r?\n/).map(plainCode))].filter(Boolean);

/** The files of one request each: the Core takes only so much at once, and answers after the last picture. */
export function uploadPortions<T extends { size: number }>(files: readonly T[]): T[][] {
  const portions: T[][] = [];
  let bytes = 0;
  for (const file of files) {
    const last = portions.at(-1);
    bytes += file.size;
    if (last && last.length < UPLOAD.files && bytes <= UPLOAD.bytes) {
      last.push(file);
    } else {
      portions.push([file]);
      bytes = file.size;
    }
  }
  return portions;
}
