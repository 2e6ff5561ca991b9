/*
 * Keeps the ids of ticked images and runs one action over them, one request at a time. The ids are
 * held in `chosen` together with the scope they were ticked in, and `selected` is worked out from
 * them and the current items at each render. `run` gathers successes and failures, leaves only the
 * failed images ticked and then calls `onChanged`.
 */
import { App } from "antd";
import { useRef, useState } from "react";
import type { HeatMapItem, HeatMapStatus } from "../../../contracts/core/heat-maps";
import { deleteHeatMap, updateHeatMap } from "../../core-api/heat-maps";
import { errorMessageOr } from "../../shared/requests/error-message";
import { DEFAULT_TAG } from "./library-rules";

export type BatchAction = HeatMapStatus | "delete";

export interface BatchReport {
  succeeded: number;
  failed: { id: string; tag: string; reason: string }[];
}

interface Options {
  items: readonly HeatMapItem[];
  loading: boolean;
  /** Names market, filters and search; a selection made under others is gone. */
  scope: string;
  onChanged: () => Promise<void>;
}

/** The ticked images over all pages, and what is done to them one after the other. */
export function useSelection({ items, loading, scope, onChanged }: Options) {
  const { message } = App.useApp();
  const [chosen, setChosen] = useState<{ scope: string; ids: ReadonlySet<string>; report?: BatchReport }>({ scope, ids: new Set() });
  const [progress, setProgress] = useState("");
  // A ref, since a second click before the next render would still see the old state and start the
  // same requests again.
  const running = useRef(false);

  // Set while rendering, so that React renders again at once and ticks of another scope do not
  // reach the screen.
  if (chosen.scope !== scope) setChosen({ scope, ids: new Set() });
  const selected = items.filter(({ id }) => chosen.ids.has(id));

  const toggle = (ids: readonly string[], on: boolean) => {
    // Starts from `selected` rather than `chosen.ids`, so ids that have left the list drop out
    // here.
    const next = new Set(selected.map(({ id }) => id));
    for (const id of ids) {
      if (on) next.add(id);
      else next.delete(id);
    }
    setChosen({ ...chosen, ids: next });
  };

  const run = async (action: BatchAction) => {
    if (running.current || loading || !selected.length) return;
    running.current = true;
    // Takes away the report of the previous run but keeps the ticks.
    setChosen({ scope, ids: chosen.ids });
    const report: BatchReport = { succeeded: 0, failed: [] };
    for (const [index, item] of selected.entries()) {
      setProgress(`正在处理 ${index + 1} / ${selected.length}`);
      try {
        // An image that already has the wanted status needs no request and still counts as
        // succeeded.
        if (action === "delete") await deleteHeatMap(item.id);
        else if (item.status !== action) await updateHeatMap(item.id, { status: action });
        report.succeeded += 1;
      } catch (error) {
        report.failed.push({ id: item.id, tag: item.tag || DEFAULT_TAG, reason: errorMessageOr(error, "操作失败") });
      }
    }
    // Filter or search may have changed meanwhile; what became of the images is told all the same.
    setChosen((now) => ({ scope: now.scope, ids: new Set(report.failed.map(({ id }) => id)), report }));
    await onChanged();
    if (report.failed.length) message.warning(`处理完成：成功 ${report.succeeded} 张，失败 ${report.failed.length} 张`);
    else message.success(`已处理 ${report.succeeded} 张素材`);
    running.current = false;
    setProgress("");
  };

  return { selected, report: chosen.report, progress, busy: progress !== "", toggle, clear: () => setChosen({ scope, ids: new Set() }), run };
}
