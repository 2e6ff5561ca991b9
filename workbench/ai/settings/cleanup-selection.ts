import type { CleanupCategory, CleanupResult } from "../../../contracts/core/settings";

export const defaultCleanupKeys = (categories: readonly CleanupCategory[]) =>
  categories.filter(({ default_selected, blocked_reason }) => default_selected && !blocked_reason).map(({ key }) => key);

/** Choosing a category gives up those that cannot be cleaned with it. */
export function toggleCleanupKey(keys: readonly string[], category: CleanupCategory, chosen: boolean): string[] {
  const others = keys.filter((key) => key !== category.key);
  return chosen ? [...others.filter((key) => !category.conflicts_with.includes(key)), category.key] : others;
}

/** Categories that are in use or locked are cleaned in part, or not at all. */
export const countUnfinished = (result: CleanupResult) => result.results.filter(({ status }) => status !== "completed").length;

export const unfinishedText = (count: number) => `缓存清理完成，${count} 个项目因运行状态或文件占用未完全清理`;
