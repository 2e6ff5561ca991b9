/*
 * Holds the state and actions behind the export centre. One read fetches four lists together and
 * settles which pack and store are chosen. Exports, prechecks, syncs and deletions all run through
 * act, which shows a toast and then reads the lists again, so the state is never patched by hand
 * after a change. Each reading takes a request from the shared controller, and answers that are no
 * longer current are dropped.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import { useSearchParams } from "react-router-dom";
import type { ExportCandidate, ExportFormat, ExportRecord } from "../../contracts/core/exports";
import type { ExtensionPublishRecord, ExtensionStore } from "../../contracts/core/extensions";
import { createExportRecord, deleteExportRecord, exportFileUrl, listExportCandidates, listExportRecords } from "./exports-api";
import {
  createExtensionPublishRecord,
  deleteExtensionPublishRecord,
  listExtensionPublishRecords,
  listExtensionStores,
  syncExtensionPublishRecord,
} from "../core-api/extensions";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { confirmWith } from "../shared/page/confirm-with";
import { useLostAnswers } from "../shared/requests/use-lost-answers";
import { useReportFailure } from "../shared/requests/use-report-failure";

/**
 * The four lists are replaced in one step, so a publication is never shown beside candidates from
 * another reading.
 */
interface Lists {
  candidates: ExportCandidate[];
  exported: ExportRecord[];
  publications: ExtensionPublishRecord[];
  stores: ExtensionStore[];
}

/**
 * Stands in until the first answer, so that the tables and look-ups work on empty arrays rather
 * than on undefined.
 */
const NOTHING_YET: Lists = { candidates: [], exported: [], publications: [], stores: [] };

/**
 * The order here is the order of the checkboxes, and every value listed is ticked at the start.
 */
export const EXPORT_FORMATS: readonly { value: ExportFormat; label: string }[] = [
  { value: "zip", label: "ZIP" },
  { value: "json", label: "JSON" },
  { value: "xlsx", label: "Excel" },
  { value: "csv", label: "CSV" },
  { value: "markdown", label: "Markdown" },
];

/**
 * With noopener the new page gets no handle on this one, and window.open answers null, so the
 * result can't tell whether a page opened.
 */
export const openExportFile = (recordId: string, file: "file" | "manifest") =>
  window.open(exportFileUrl(recordId, file), "_blank", "noopener");

/** Packs to export, what was exported, and trial publications of the older publishing path. */
export function useExportCentre() {
  const { message, modal } = App.useApp();
  const [query] = useSearchParams();
  const wantedPack = query.get("pack_id") ?? "";
  const requests = useLatestRequestController();
  const [lists, setLists] = useState(NOTHING_YET);
  // True from the start, as the effect below reads the lists on mount without going through load.
  const [loading, setLoading] = useState(true);
  const [failure, setFailure] = useState("");
  const [packId, setPackId] = useState("");
  const [storeId, setStoreId] = useState<string>();
  const [formats, setFormats] = useState<ExportFormat[]>(EXPORT_FORMATS.map(({ value }) => value));
  const [exporting, setExporting] = useState(false);
  // This and synced hold the id of the pack or record at work, not a flag, so that a spinner can
  // be tied to one item; an empty string means idle.
  const [prechecked, setPrechecked] = useState("");
  const [synced, setSynced] = useState("");

  const fail = useReportFailure();

  // Promise.all fails as a whole when one list fails; the former lists then stay and failure is
  // set. The promise is fulfilled in that case too, so act doesn't report a failed reading as a
  // failed action.
  const read = useCallback((): Promise<void> => {
    const request = requests.begin();
    return Promise.all([listExportCandidates(), listExportRecords(), listExtensionPublishRecords({ limit: 50 }), listExtensionStores()]).then(
      ([candidates, exported, publications, stores]) => {
        // An outdated answer must not replace newer lists, nor end the loading state of the
        // reading that overtook it.
        if (!request.isCurrent()) return;
        setLists({ candidates, exported, publications, stores });
        // Without pack_id in the address, a chosen "p2" survives a reload, and an empty choice
        // falls to the first candidate, or stays empty when there is none.
        setPackId((chosen) => wantedPack || chosen || (candidates[0]?.pack_id ?? ""));
        // A store once chosen is kept. Otherwise the first one with status 启用 is taken, else the
        // first of the list, and undefined when the list is empty.
        setStoreId((chosen) => chosen ?? (stores.find(({ status }) => status === "启用") ?? stores[0])?.id);
        setLoading(false);
        setFailure("");
      },
      (error: unknown) => {
        if (!request.isCurrent()) return;
        setLoading(false);
        setFailure(fail("导出数据加载失败", error));
      },
    );
  }, [fail, requests, wantedPack]);
  // Runs again when pack_id in the address changes, since read depends on it. The void matters:
  // React would take a returned promise for a cleanup function.
  useEffect(() => void read(), [read]);

  // Gets read rather than load, so a reading started from there doesn't switch the loading state
  // on.
  useLostAnswers(read);

  const load = () => {
    setLoading(true);
    return read();
  };

  /** What every action does: the work, its toast, and the lists anew. */
  async function act(work: () => Promise<unknown>, done: string, failed: string): Promise<void> {
    // The success toast comes before the reload, as the work is already done even if the lists
    // then fail to load.
    try {
      await work();
      message.success(done);
      await load();
    } catch (error) {
      // The error ends here, so the callers can clear their busy state after the await without a
      // finally.
      fail(failed, error);
    }
  }

  // Falls back to the id both for a pack that is no longer a candidate and for an empty title.
  const titleOf = (pack: string) => lists.candidates.find((candidate) => candidate.pack_id === pack)?.title || pack;
  // With candidates p1 and p2 and a packId of "p9", p1 is selected. It is undefined only when
  // there are no candidates.
  const selected = lists.candidates.find((candidate) => candidate.pack_id === packId) ?? lists.candidates[0];

  // A caller may pass its own pack; without one the selected pack is exported. The file can be
  // opened only after the record exists, since its address is built from the new record's id.
  async function exportPack(pack = selected?.pack_id) {
    if (!pack) return void message.warning("请选择采集素材包");
    setExporting(true);
    await act(
      async () => openExportFile((await createExportRecord(pack, formats)).id, "file"),
      "采集素材包已导出",
      "采集素材包导出失败",
    );
    setExporting(false);
  }

  // Creates a dry-run record for the pack and the chosen store. The payload saved with it is what
  // the snapshot dialog shows later.
  async function precheck(pack = selected?.pack_id) {
    if (!pack) return void message.warning("请选择采集素材包");
    setPrechecked(pack);
    const trial = { pack_id: pack, store_id: storeId, provider_name: "mock-shein-publisher", dry_run: true };
    await act(() => createExtensionPublishRecord(trial), "已创建 SHEIN 发布预检记录", "SHEIN 发布预检失败");
    setPrechecked("");
  }

  async function sync(recordId: string) {
    setSynced(recordId);
    await act(() => syncExtensionPublishRecord(recordId), "发布状态已同步", "发布状态同步失败");
    setSynced("");
  }

  // The removal is handed over as a function, so nothing is deleted before the confirmation. The
  // kind of record builds all texts: 导出记录 gives the title 删除导出记录 and the toast 导出记录已删除.
  const confirmDeletion = (what: string, subject: string, content: string, remove: () => Promise<unknown>) =>
    confirmWith(modal, {
      title: `删除${what}`,
      subject,
      content,
      okText: "删除",
      cancelText: "取消",
      okButtonProps: { danger: true },
      onOk: () => act(remove, `${what}已删除`, `${what}删除失败`),
    });

  return {
    ...lists, loading, failure, load, selected, selectPack: setPackId, storeId, setStoreId, formats, setFormats,
    exporting, exportPack, prechecked, precheck, synced, sync,
    deleteExport: (record: ExportRecord) =>
      confirmDeletion("导出记录", record.export_name, "会删除本地导出记录以及对应 ZIP、manifest 和导出目录。", () => deleteExportRecord(record.id)),
    // A publication is named by its pack's title, which is looked up among the current candidates.
    deletePublication: (record: ExtensionPublishRecord) =>
      confirmDeletion("发布商品记录", titleOf(record.pack_id), "只删除本地发布商品记录，不会操作 SHEIN 远端商品。", () => deleteExtensionPublishRecord(record.id)),
  };
}

/**
 * Derived from the hook, so whatever it returns reaches the components' types without a second
 * declaration.
 */
export type ExportCentre = ReturnType<typeof useExportCentre>;
