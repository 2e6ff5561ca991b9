// The settings page's maintenance tab gives way to a block inside the card of the collection settings.
import type { StorageUsage } from "../../contracts/core/settings";
import { errorMessageOr } from "../shared/error-message";
import { exportLogs } from "../shared/export-logs";
import { formatBytes } from "../shared/format-bytes";
import { openCleanupDialog } from "./cleanup-dialog";
import { isMigrationReady, migrateData } from "./data-migration";
import { addClass, normalizedText } from "../shared/dom-text";
import { makeElement } from "../shared/make-element";
import { systemRequest } from "./system-request";

type Reading = StorageUsage | { error: string };

/** Returns the layer's step. What has been read is kept while the page lives, across its screens. */
export function createSystemMaintenance(): () => void {
  let reading: Reading | undefined;
  let pending: Promise<void> | undefined;
  let migrating = false;
  let migrationMessage = "";

  function loadStorage(): Promise<void> {
    pending ??= systemRequest<StorageUsage>("/api/settings/storage")
      .then(
        (usage) => (reading = usage),
        (error: unknown) => (reading = { error: errorMessageOr(error, "存储占用读取失败") }),
      )
      .then(() => {
        pending = undefined;
        showBlock();
      });
    return pending;
  }

  /** The usage first: its arrival rebuilds the block, and the sentence would go with it. */
  async function reloadAndTell(text: string): Promise<void> {
    await loadStorage();
    if (reading && !("error" in reading)) updateSystemStatus(text);
  }

  const refresh = () => reloadAndTell("存储占用已刷新");

  async function backUp(): Promise<void> {
    const { size_bytes } = await systemRequest<{ size_bytes: number }>("/api/settings/storage/database-backup", "POST", {});
    await reloadAndTell(`数据库备份完成 · ${formatBytes(size_bytes)}`);
  }

  async function exportLogArchive(): Promise<void> {
    if ((await exportLogs("corvel-marvik-logs.zip")) === "saved") updateSystemStatus("日志已导出");
  }

  async function migrateDataDirectory(): Promise<void> {
    const tell = (text: string) => {
      migrationMessage = text;
      showBlock();
    };
    migrating = true;
    try {
      migrationMessage = await migrateData(tell);
    } catch (error) {
      migrationMessage = errorMessageOr(error, "");
      throw error;
    } finally {
      migrating = false;
      showBlock();
    }
  }

  function systemAction(caption: string, operation: () => Promise<void>): HTMLButtonElement {
    const button = makeElement("button", "plain-button marvik-system-action", caption);
    button.disabled = migrating;
    button.addEventListener("click", async () => {
      if (migrating) return;
      button.disabled = true;
      try {
        await operation();
      } catch (error) {
        updateSystemStatus(errorMessageOr(error, "操作未完成"), true);
      }
      button.disabled = false;
    });
    return button;
  }

  function blockContent(ready: boolean): HTMLElement[] {
    const usage = reading && !("error" in reading) ? reading : undefined;
    const path = usage?.data_dir || "正在读取本地数据目录…";
    const total = typeof usage?.total_bytes === "number" ? `本地存储 · ${formatBytes(usage.total_bytes)}` : "本地存储";

    const migration = systemAction("更改目录并安全迁移", migrateDataDirectory);
    migration.disabled ||= !ready;
    migration.title = ready
      ? "仅迁移当前账号，校验成功后重启，原目录保留"
      : "请完全退出并重新打开新版桌面软件，当前迁移接口未就绪";

    const directory = makeElement("span", "", `本地数据目录：${path}`);
    directory.title = path;
    const summary = makeElement("p", "marvik-system-summary", makeElement("b", "", total), directory);
    summary.dataset.brandingPreserve = "";

    const status = makeElement("p", "marvik-system-status", statusText(ready));
    status.setAttribute("role", "status");
    status.classList.toggle("is-error", Boolean(reading && "error" in reading));

    const tiles = (usage?.sections ?? []).map(({ label, bytes, files }) =>
      makeElement(
        "div",
        "storage-usage-item",
        makeElement("span", "", label),
        makeElement("strong", "", formatBytes(bytes)),
        makeElement("small", "", `${files} 个文件`),
      ),
    );

    return [
      makeElement(
        "header",
        "",
        makeElement("div", "", makeElement("strong", "", "系统维护与数据"), makeElement("p", "", "管理日志、存储空间和本地数据库备份")),
        makeElement(
          "div",
          "marvik-system-actions",
          systemAction("导出日志", exportLogArchive),
          systemAction("清理缓存", () => openCleanupDialog(reloadAndTell)),
          systemAction("刷新占用", refresh),
          systemAction("备份数据库", backUp),
          migration,
        ),
      ),
      summary,
      status,
      makeElement("div", "storage-usage-grid marvik-system-usage", ...tiles),
    ];
  }

  function statusText(ready: boolean): string {
    if (reading && "error" in reading) return reading.error;
    if (migrationMessage) return migrationMessage;
    return ready
      ? "更改目录只影响当前账号；先完成运行任务，迁移后保留原目录，不自动删除。"
      : "安全迁移入口已显示，但桌面接口未就绪，请完全退出并重新打开新版软件。";
  }

  /** Built anew only when what it shows has changed, so it neither flickers nor causes the next pass. */
  function showBlock(): void {
    const card = document.querySelector(".collection-settings-card .ant-card-body");
    if (!card) return;
    const ready = isMigrationReady();
    const signature = JSON.stringify([reading ?? "loading", ready, migrating, migrationMessage]);
    let block = card.querySelector<HTMLElement>(".marvik-merged-system");
    if (block?.dataset.signature === signature) return;
    if (!block) {
      block = makeElement("section", "marvik-merged-system");
      const actions = card.querySelector(".collection-settings-actions");
      if (actions) actions.before(block);
      else card.append(block);
    }
    block.dataset.signature = signature;
    block.replaceChildren(...blockContent(ready));
  }

  return function mergeSystemSettings() {
    if (hideMaintenanceTab() || !document.querySelector(".collection-settings-card")) return;
    if (!reading) void loadStorage();
    showBlock();
  };
}

function updateSystemStatus(text: string, isError = false): void {
  const status = document.querySelector(".marvik-system-status");
  if (!status) return;
  status.textContent = text;
  status.classList.toggle("is-error", isError);
}

/** True when it has left the tab for the collection settings, whose card comes with the next pass. */
function hideMaintenanceTab(): boolean {
  const tabs = [...document.querySelectorAll<HTMLElement>(".settings-tabs [role='tab']")];
  const maintenance = tabs.find((tab) => normalizedText(tab).includes("系统设置"));
  if (!maintenance) return false;
  addClass(maintenance, "marvik-retired-settings");
  const container = maintenance.closest(".ant-tabs-tab");
  if (container) addClass(container, "marvik-retired-settings");

  const collection = tabs.find((tab) => normalizedText(tab).includes("采集与发布设置"));
  if (maintenance.getAttribute("aria-selected") !== "true" || !collection) return false;
  collection.click();
  return true;
}
