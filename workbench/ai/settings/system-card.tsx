/*
 * Renders the maintenance card with log export, storage usage, cache clean-up, database backup and
 * the data location. One hook holds the usage figures, and its refresh serves the button, the
 * backup and the clean-up dialog alike, so the figures are read again after either operation.
 * Export and backup each have a guard of their own, so each button shows only its own progress.
 */
import { App, Button, Card, Form, Input } from "antd";
import { useState } from "react";
import { backupDatabase } from "../../core-api/settings";
import { DataLocationPanel } from "../../settings/data-location-panel";
import { exportLogs } from "../../shared/export-logs";
import { formatBytes } from "../../shared/format-bytes";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { StorageCleanupDialog } from "./storage-cleanup-dialog";
import { useStorageUsage } from "./use-storage-usage";

/**
 * Indexed by what exportLogs resolves with, so a new outcome needs an entry here. The empty text
 * stands for no message at all: a cancelled export ends silently.
 */
const EXPORT_RESULTS = { saved: "日志 ZIP 已保存", started: "已开始导出日志", cancelled: "" };

export function SystemCard() {
  const { message } = App.useApp();
  const { usage, reading, refresh } = useStorageUsage();
  // The dialog is mounted only while this is true, so each opening starts with a new scan, the
  // default ticks and no earlier result.
  const [cleaning, setCleaning] = useState(false);
  const exporting = useGuardedOperation();
  const backingUp = useGuardedOperation();

  const exportLogArchive = () =>
    exporting.run(async () => {
      try {
        const result = EXPORT_RESULTS[await exportLogs("trovel-logs.zip")];
        if (result) void message.success(result);
      } catch (error) {
        void message.error(errorMessageOr(error, "日志导出失败"));
      }
    });

  const backupLocalDatabase = () =>
    backingUp.run(async () => {
      try {
        const { size_bytes } = await backupDatabase();
        void message.success(`数据库备份完成：${formatBytes(size_bytes)}`);
        // Awaited so that the operation lasts until the figures have been read again. refresh
        // reports its own read error and resolves, so a failed reading is not announced as a
        // failed backup.
        await refresh();
      } catch (error) {
        void message.error(errorMessageOr(error, "数据库备份失败"));
      }
    });

  // Until a first reading succeeds, usage is undefined: the total and the grid are left out and
  // the paths show placeholders. A section without a file count shows a dash, while a count of 0
  // is shown as 0.
  return (
    <Card className="system-settings-card" title="系统维护与数据">
      <div className="settings-section-title">
        <strong>运行日志</strong>
        <Button loading={exporting.busy} onClick={exportLogArchive}>导出日志</Button>
      </div>
      <div className="settings-section-title">
        <div>
          <strong>本地存储{usage && ` · ${formatBytes(usage.total_bytes)}`}</strong>
          <div className="muted-text" data-branding-preserve>{usage?.data_dir ?? "正在读取资料目录…"}</div>
        </div>
        <div className="settings-section-actions">
          <Button onClick={() => setCleaning(true)}>清理缓存</Button>
          <Button loading={reading} onClick={refresh}>刷新占用</Button>
          <Button loading={backingUp.busy} onClick={backupLocalDatabase}>备份数据库</Button>
        </div>
      </div>
      {usage && (
        <div className="storage-usage-grid">
          {usage.sections.map(({ key, label, bytes, files }) => (
            <div key={key} className="storage-usage-item">
              <span>{label}</span>
              <strong>{formatBytes(bytes)}</strong>
              <small>{files ?? "—"} 个文件</small>
            </div>
          ))}
        </div>
      )}
      <Form layout="vertical">
        <Form.Item label="本地数据目录">
          <Input readOnly value={usage?.data_dir ?? "data/"} />
        </Form.Item>
      </Form>
      <DataLocationPanel />
      {cleaning && <StorageCleanupDialog onClose={() => setCleaning(false)} onCleaned={refresh} />}
    </Card>
  );
}
