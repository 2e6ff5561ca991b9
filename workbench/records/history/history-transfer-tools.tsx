/*
 * Exports the history as a CSV file and imports such files in two steps. Chosen files are read and
 * sent for a preview, which opens a dialog; only its confirm button sends the same contents again
 * to be written. A successful import tells the parent through onChanged, so that the list can be
 * read again. Choosing, confirming and exporting share one guarded operation, whose busy flag
 * holds the buttons back.
 */
import { Alert, App, Button } from "antd";
import { useRef, useState } from "react";
import type { HistoryFilters, HistoryImportPreview } from "../../../contracts/core/publication-history";
import {
  confirmHistoryImport,
  exportPublicationHistory,
  previewHistoryImport,
  type HistoryFile,
} from "./publication-history-api";
import { errorMessageOr } from "../../shared/requests/error-message";
import { LockedModal } from "../../shared/page/locked-modal";
import { saveFile } from "../../shared/save-file";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";

interface Props {
  filters: HistoryFilters;
  onChanged: () => void;
}

const MAX_FILES = 20;
/**
 * The limit is for all chosen files together, 20,971,520 bytes; a total of exactly that still
 * passes.
 */
const MAX_BYTES = 20 * 1024 * 1024;

/** Takes the history to other computers, as CSV files that their owner reviews before they are taken in. */
export function HistoryTransferTools({ filters, onChanged }: Props) {
  const { message } = App.useApp();
  const chooser = useRef<HTMLInputElement>(null);
  const { busy, run } = useGuardedOperation();
  // The contents and their preview are kept as a pair, so that confirming sends what the preview
  // was made from. Undefined means that the dialog is closed.
  const [imported, setImported] = useState<{ files: HistoryFile[]; preview: HistoryImportPreview }>();

  const choose = async (chosen: File[]) => {
    // An empty selection ends here and leaves the present state as it is.
    if (!chosen.length) return;
    // Count and sizes are known without reading the files, so too large a choice is refused before
    // any content is loaded or sent.
    if (chosen.length > MAX_FILES || chosen.reduce((sum, { size }) => sum + size, 0) > MAX_BYTES) {
      message.error("一次最多选择20个CSV文件，合计不超过20MB");
      return;
    }
    await run(async (isCurrent) => {
      // The old preview goes first: if the new files fail to load, no dialog is left open for the
      // earlier ones.
      setImported(undefined);
      try {
        // One unreadable file rejects the whole Promise.all, so there is never a preview of only
        // some of the chosen files.
        const files = await Promise.all(chosen.map(async (file) => ({ name: file.name, content: await file.text() })));
        const preview = await previewHistoryImport(files);
        // Reading and previewing take time; the result is dropped when this run is no longer the
        // current one.
        if (isCurrent()) setImported({ files, preview });
      } catch (error) {
        if (isCurrent()) message.error(errorMessageOr(error, "读取历史文件失败"));
      }
    });
  };

  const confirm = () =>
    run(async () => {
      if (!imported) return;
      try {
        // The hash from the preview goes along with the files and ties this confirmation to that
        // preview.
        const done = await confirmHistoryImport(imported.files, imported.preview.preview_hash);
        message.success(
          `新增 ${done.imported} 条；重复 ${done.duplicates} 条、冲突 ${done.conflicts} 条、无效 ${done.invalid} 条均未写入`,
        );
        // Closes the dialog before the parent reloads, so the same preview cannot be confirmed a
        // second time.
        setImported(undefined);
        onChanged();
      } catch (error) {
        message.error(errorMessageOr(error, "导入失败，请重新预览"));
        // It may have been taken in, or other records have come: only a new preview tells, and can be confirmed.
        const preview = await previewHistoryImport(imported.files).catch(() => imported.preview);
        // The files stay the same and only the preview changes. If the new preview fails as well,
        // the catch above has put the old one back, and the dialog stays open for another attempt.
        setImported({ ...imported, preview });
      }
    });

  const save = (scope: "all" | "filtered") =>
    run(async () => {
      try {
        const { content, filename, total, warning } = await exportPublicationHistory(scope, filters);
        // A warning does not stop the export; the file is still saved.
        if (warning) message.warning(warning);
        saveFile(new Blob([content], { type: "text/csv;charset=utf-8" }), filename);
        message.success(`已导出 ${total} 条历史`);
      } catch (error) {
        message.error(errorMessageOr(error, "历史导出失败，未生成不完整文件"));
      }
    });

  // Zero both without a preview and when the preview found nothing new; either way the confirm
  // button is disabled.
  const fresh = imported?.preview.new ?? 0;
  return (
    <>
      <input
        ref={chooser}
        type="file"
        multiple
        hidden
        accept=".csv,text/csv"
        aria-label="选择历史文件"
        onChange={({ target }) => {
          // Copied into an array first, because clearing the input on the next line also clears
          // its selection.
          const chosen = [...(target.files ?? [])];
          target.value = ""; // The same selection can be made again.
          void choose(chosen);
        }}
      />
      <Button disabled={busy} onClick={() => chooser.current?.click()}>
        批量导入历史
      </Button>
      <Button loading={busy} onClick={() => void save("all")}>
        导出全部历史
      </Button>
      <Button disabled={busy} onClick={() => void save("filtered")}>
        导出筛选结果
      </Button>
      <LockedModal
        title="历史导入预览"
        width={620}
        open={imported !== undefined}
        busy={busy}
        okText={`确认导入 ${fresh} 条`}
        okButtonProps={{ disabled: !fresh }}
        onOk={() => void confirm()}
        onCancel={() => setImported(undefined)}
      >
        {imported && <ImportPreview preview={imported.preview} />}
      </LockedModal>
    </>
  );
}

function ImportPreview({ preview }: { preview: HistoryImportPreview }) {
  // Counts that the answer leaves out are taken as 0. The field "new" needs another name here,
  // since that is a reserved word.
  const { new: fresh = 0, duplicates = 0, conflicts = 0, invalid = 0 } = preview;
  const errors = preview.errors ?? [];
  return (
    <div className="ph-import">
      <p className="muted-text">兼容Corvel旧版和新版历史 CSV，只写入当前账号的本机历史索引，不创建商品、不触发发布、不自动上传云端。</p>
      <strong>{`新增 ${fresh} 条；重复跳过 ${duplicates} 条；冲突 ${conflicts} 条；无效 ${invalid} 条。`}</strong>
      {conflicts > 0 && (
        <Alert type="warning" showIcon role="alert" title="同一店铺、站点和 SPU 的原货号或发布货号不同，冲突记录不会覆盖或导入。" />
      )}
      {errors.length > 0 && (
        <ul>
          {errors.map(({ file, row, reason }, index) => (
            <li key={index}>{row === undefined ? `${file} · 文件：${reason}` : `${file} · 第 ${row} 行：${reason}`}</li>
          ))}
        </ul>
      )}
    </div>
  );
}
