/*
 * Exports the figures on screen as a CSV file and reports how it went. exportData takes the
 * controller's snapshot, sends its filters, checks the reply against that same snapshot and then
 * saves. One ref holds the request under way, and the progress carries its context key, so a
 * change of context aborts the request and drops its text.
 */
import { useEffect, useRef, useState } from "react";
import type { DashboardFilters, DashboardSnapshot } from "../../../contracts/core/analytics";
import { ask } from "../../core-api/client";
import { errorMessageOr } from "../../shared/requests/error-message";
import { saveFile } from "../../shared/save-file";
import { countText, DASHBOARD_PATH } from "../analytics-dashboard-model";
import { clearsSnapshot, type DashboardController } from "../dashboard-controller";

export type ExportKind = "summary" | "orders";

interface DashboardExport {
  account_id: string;
  owner_token: string;
  scope_key: string;
  content: string;
  mime_type: string;
  filename: string;
  row_count: number;
}

/**
 * Compared with a string's length, so it counts UTF-16 units and not bytes.
 */
const MAX_LENGTH = 25_000_000;
const TIMEOUT_MS = 120_000;
const RELEASE_MS = 3000;

const RESULT: Record<ExportKind, string> = { summary: "行经营汇总", orders: "行订单明细" };

/** Refuses a file that is not the one of the figures on screen. */
export function checkExport(reply: DashboardExport | undefined, snapshot: DashboardSnapshot): DashboardExport {
  // One differing field of the three is enough to refuse.
  if (!reply || (["account_id", "owner_token", "scope_key"] as const).some((field) => reply[field] !== snapshot[field])) {
    throw new Error("导出账号或统计范围与当前视图不一致，本次未保存文件");
  }
  const { content, mime_type: type } = reply;
  // Parameters are cut off first: "text/csv; charset=utf-8" leaves "text/csv" and passes.
  if (typeof content !== "string" || content.length > MAX_LENGTH || String(type).split(";")[0]?.trim() !== "text/csv") {
    throw new Error("导出内容无效或过大，请缩小日期范围");
  }
  return reply;
}

export const safeFilename = (name: string | undefined) => (name || "经营数据.csv").replace(/[\\/:*?"<>|\r\n]/g, "_");

interface Progress {
  /** The read context that it belongs to; in another one nothing of it is shown. */
  key: string;
  exporting?: ExportKind;
  notice?: string;
}

export function useExport(controller: DashboardController, key: string) {
  const [progress, setProgress] = useState<Progress>({ key });
  const running = useRef<AbortController>(undefined);
  // Set while rendering, so React renders again at once and the old notice is not painted under
  // the new key.
  if (progress.key !== key) setProgress({ key });

  useEffect(
    () => () => {
      running.current?.abort();
      // Emptied here so that the next context can export without waiting for the aborted request
      // to settle.
      running.current = undefined;
    },
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- An export ends with the context it was made for.
    [key],
  );

  const exportData = async (kind: ExportKind) => {
    const { data: snapshot } = controller.state();
    // The ref stops a second click even before the next render shows the first.
    if (!snapshot || running.current) return;
    const { signal } = (running.current = new AbortController());
    setProgress({ key, exporting: kind });
    let notice = "";
    try {
      const body: { filters: DashboardFilters; kind: ExportKind } = { filters: snapshot.filters, kind };
      const reply = await ask<DashboardExport>(`${DASHBOARD_PATH}/export`, body, {}, { timeoutMs: TIMEOUT_MS, signal });
      // The owner may have changed during the request; nothing is saved then, and finally still
      // frees the button.
      if (signal.aborted || controller.state().data?.owner_token !== snapshot.owner_token) return;
      const { content, filename, row_count } = checkExport(reply, snapshot);
      saveFile(new Blob([content], { type: "text/csv;charset=utf-8" }), safeFilename(filename), RELEASE_MS);
      notice = `已生成 ${countText(row_count)} ${RESULT[kind]}。`;
    } catch (error) {
      if (signal.aborted) return;
      notice = errorMessageOr(error, "导出失败，请重试");
      if (clearsSnapshot(error)) controller.discard(notice);
    } finally {
      // An aborted run must not touch the ref or the progress, which may belong to a newer export
      // by now.
      if (!signal.aborted) {
        running.current = undefined;
        setProgress({ key, notice });
      }
    }
  };

  const { exporting, notice = "" } = progress;
  return { exporting, notice, closeNotice: () => setProgress({ key }), exportData };
}
