import type { CaptureInspectionReport } from "../../contracts/core/products";
import { get, request } from "./client";

/** Data that the task has collected already stays in the library. */
export const cancelImportTask = (taskId: string) =>
  request(`/api/imports/tasks/${encodeURIComponent(taskId)}/cancel`, "POST", {});

export const getCaptureInspection = (productId: string, signal: AbortSignal) =>
  get<CaptureInspectionReport>(`/api/imports/inspection?product_id=${encodeURIComponent(productId)}`, { issues: [], warnings: [], rows: [] }, signal);
