/*
 * Names the filters of the Core's tasks and turns its counts and progress into figures the page
 * can show. Missing or malformed input becomes 0 for a count and undefined for progress.
 */
import type { CoreTask, CoreTaskPage, CoreTaskStatus } from "../../../contracts/core/tasks";

export type TaskFilter = "all" | CoreTaskStatus;
export type TaskCounts = Readonly<Record<TaskFilter, number>>;

export const TASK_FILTERS: readonly { key: TaskFilter; caption: string }[] = [
  { key: "all", caption: "全部任务" },
  { key: "运行中", caption: "运行中" },
  { key: "待处理", caption: "待处理" },
  { key: "失败", caption: "失败" },
  { key: "完成", caption: "已完成" },
  { key: "取消", caption: "已取消" },
];

/**
 * Fills every filter key. A count that is absent, not a number or negative becomes 0, and 4.7 is
 * cut to 4.
 */
export function countsOf(counts: CoreTaskPage["status_counts"] | undefined): TaskCounts {
  const count = (key: TaskFilter) => {
    const value: unknown = counts?.[key];
    return typeof value === "number" && Number.isFinite(value) && value >= 0 ? Math.trunc(value) : 0;
  };
  return Object.fromEntries(TASK_FILTERS.map(({ key }) => [key, count(key)])) as Record<TaskFilter, number>;
}

/** Per cent, or nothing when the Core gives no figure. */
export function progressOf({ progress }: Pick<CoreTask, "progress">): number | undefined {
  // Number("") is 0, so an empty string must leave here or it would show as 0%.
  if (progress === null || progress === undefined || progress === "") return undefined;
  const figure = Number(progress);
  return Number.isFinite(figure) ? Math.min(100, Math.max(0, figure)) : undefined;
}
