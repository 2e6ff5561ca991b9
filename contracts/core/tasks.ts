// Long-running jobs of the Core.

export const CORE_TASK_STATUSES = ["待处理", "运行中", "完成", "失败", "取消"] as const;
export type CoreTaskStatus = (typeof CORE_TASK_STATUSES)[number];

export const COPY_TASK_TYPE = "文案生成";

export interface CoreTask {
  id: string;
  task_type: string;
  task_name: string;
  status: CoreTaskStatus;
  /** Per cent; null or "" when there is no figure. */
  progress: number | null | "";
  error_message: string;
  model_name: string;
  provider_name: string;
  output_payload: { title?: string; description?: string };
  pack_id: string;
  created_at: string;
  updated_at: string;
}

/** Still to end; the other states are final. */
export const isActiveTask = (task: Pick<CoreTask, "status"> | undefined) => task?.status === "待处理" || task?.status === "运行中";

export interface CoreTaskPage {
  items: CoreTask[];
  total: number;
  status_counts: Partial<Record<"all" | CoreTaskStatus, number>>;
}

export interface CoreTaskQuery {
  status?: string;
  pack_id?: string;
  task_type?: string;
  limit?: number;
}
