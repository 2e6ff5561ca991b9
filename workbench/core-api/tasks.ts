/*
 * Lists the Core's tasks, runs waiting ones, and retries, cancels or deletes a single one. Filters
 * travel in the address even for the POST that runs tasks, whose body stays undefined. The lists
 * pass their status through unlessAll before it joins the query, while the other filters go in
 * unchanged.
 */
import type { CoreTask, CoreTaskPage, CoreTaskQuery } from "../../contracts/core/tasks";
import { get, request } from "./client";
import { queryString, unlessAll } from "./query";

export const listTasks = (filter: CoreTaskQuery = {}) =>
  get<CoreTask[]>(
    `/api/tasks${queryString({
      status: unlessAll(filter.status),
      pack_id: filter.pack_id,
      task_type: filter.task_type,
      limit: filter.limit,
    })}`,
    [],
  );

export const fetchTasks = (filter: { status?: string; page?: number; page_size?: number } = {}) =>
  get<CoreTaskPage>(
    `/api/tasks/page${queryString({
      status: unlessAll(filter.status),
      page: filter.page,
      page_size: filter.page_size,
    })}`,
    { items: [] },
  );

/**
 * The limit falls back to 10 only when it is null or undefined, so an explicit 0 is sent as 0.
 */
export const runPending = (options: { limit?: number; pack_id?: string; task_type?: string } = {}) =>
  request<CoreTask[]>(
    `/api/tasks/run-pending${queryString({
      limit: options.limit ?? 10,
      pack_id: options.pack_id,
      task_type: options.task_type,
    })}`,
    "POST", undefined, { shape: [] },
  );

export const retryTask = (taskId: string) => request(`/api/tasks/${taskId}/retry`, "POST");

export const cancelTask = (taskId: string) => request(`/api/tasks/${taskId}/cancel`, "POST");

export const deleteTask = (taskId: string) => request(`/api/tasks/${taskId}`, "DELETE");

/**
 * Sends DELETE to the collection itself, with no id; the answer gives the number of deleted tasks.
 */
export const clearHistory = () => request<{ deleted_count: number }>("/api/tasks", "DELETE", undefined, { shape: { deleted_count: 0 } });

export const getTask = (taskId: string) => get<CoreTask>(`/api/tasks/${encodeURIComponent(taskId)}`, { id: "" });
