// The settings page's maintenance tab gives way to a block inside the card of the collection settings.
import type { StorageUsage } from "../../contracts/core/settings";
import { isOutcomeUnknown } from "../core-api/client";
import { bringIntoView } from "../shared/document/bring-into-view";
import { errorMessageOr } from "../shared/requests/error-message";
import { exportLogs } from "../shared/export-logs";
import { formatBytes } from "../shared/format-bytes";
import { openCleanupDialog } from "./cleanup-dialog";
import { isMigrationReady, migrateData } from "./data-migration";
import { leavePage } from "../shared/page/unsaved-input";
import { addClass, normalizedText } from "../shared/document/dom-text";
import { makeElement } from "../shared/document/make-element";
import { systemRequest } from "./system-request";

/** Returns the layer's step. What has been read is kept while the page lives, across its screens; a failed reading keeps the one before. */
export function createSystemMaintenance(): () => void {
  // An empty failure means that the last finished reading succeeded or that none has finished yet;
  // usage tells these two apart.
  let usage: StorageUsage | undefined;
  let failure = "";
  let pending: Promise<void> | undefined;
  let migrating = false;
  let migrationMessage = "";

  // Does not pass on a failed request: the error becomes text in failure, and usage keeps its
  // earlier value because the assignment is not reached. Callers therefore check failure after
  // waiting.
  async function readStorage(): Promise<void> {
    try {
      usage = await systemRequest<StorageUsage>("/api/settings/storage", { sections: [] });
      failure = "";
    } catch (error) {
      failure = errorMessageOr(error, "存储占用读取失败");
    }
    // Cleared before the block is shown, so that the next request for a reading starts a new one.
    pending = undefined;
    showBlock();
  }

  // Callers that arrive during a reading wait for the same one and send no second request.
  const loadStorage = () => (pending ??= readStorage());

  /** The usage first: its arrival rewrites the status line. */
  async function reloadAndTell(done: string): Promise<void> {
    await loadStorage();
    // The action before it has succeeded, so a failed reading is appended to its message and not
    // marked as an error.
    updateSystemStatus(failure ? `${done}；存储占用暂未刷新` : done);
  }

  async function refresh(): Promise<void> {
    await loadStorage();
    // Failure decides both the text and the error mark, so a failed reading cannot be announced as
    // refreshed.
    updateSystemStatus(failure || "存储占用已刷新", failure !== "");
  }

  // An error of the backup request goes up to systemAction. One in the reading afterwards does
  // not, so a finished backup is still told as finished: 2048 bytes give "数据库备份完成 · 2.0 KB".
  async function backUp(): Promise<void> {
    const { size_bytes } = await systemRequest<{ size_bytes: number }>("/api/settings/storage/database-backup", { size_bytes: 0 }, "POST", {});
    await reloadAndTell(`数据库备份完成 · ${formatBytes(size_bytes)}`);
  }

  async function exportLogArchive(): Promise<void> {
    // Any outcome other than "saved" leaves the status line as it was.
    if ((await exportLogs("corvel-marvik-logs.zip")) === "saved") updateSystemStatus("日志已导出");
  }

  // The message is kept in the closure because the block rebuilds its status line from it; text
  // written only to the page would be lost with the next rebuild. The error is thrown on so that
  // systemAction can mark it, which happens after the finally clause has rebuilt the block and
  // released the buttons.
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

  function systemAction(caption: string, operation: () => Promise<void>, begin: (act: () => unknown) => unknown = (act) => act()): HTMLButtonElement {
    const button = makeElement("button", "plain-button marvik-system-action", caption);
    const act = async () => {
      // Unlike "disabled", this attribute does not stop clicks, so the action has to refuse a
      // second start itself.
      if (button.hasAttribute("aria-disabled")) return;
      button.setAttribute("aria-disabled", "true"); // Keeps the focus, unlike "disabled".
      try {
        await operation();
      } catch (error) {
        // The work may have been done although no answer came, so the storage is read again. This
        // comes before the message, because a new reading can rebuild the status line.
        if (isOutcomeUnknown(error)) await loadStorage();
        updateSystemStatus(errorMessageOr(error, "操作未完成"), true);
      }
      button.removeAttribute("aria-disabled");
      // The buttons may stand at the window's foot, with the answer below it.
      bringIntoView(document.querySelector<HTMLElement>(".marvik-system-status"));
    };
    button.addEventListener("click", () => begin(act));
    return button;
  }

  // Here the start is handed to leavePage with the action as its callback; the other buttons use
  // the default and run at once.
  const migration = systemAction("更改目录并安全迁移", migrateDataDirectory, (migrate) => leavePage("迁移", migrate));
  // Made once per closure, so the buttons keep their listeners and their state when a screen is
  // rendered anew and the header moves into a new block.
  const actions = [
    systemAction("导出日志", exportLogArchive),
    systemAction("清理缓存", () => openCleanupDialog(reloadAndTell)),
    systemAction("刷新占用", refresh),
    systemAction("备份数据库", backUp),
    migration,
  ];
  const header = makeElement(
    "header",
    "",
    makeElement("div", "", makeElement("strong", "", "系统维护与数据"), makeElement("p", "", "管理日志、存储空间和本地数据库备份")),
    makeElement("div", "marvik-system-actions", ...actions),
  );

  function facts(ready: boolean): HTMLElement[] {
    // A path read earlier stays on show even after a failed reading; the two substitutes apply
    // only as long as none is known.
    const path = usage?.data_dir || (failure ? "暂未读取" : "正在读取本地数据目录…");
    // Testing the type lets a total of 0 be shown, while null or an absent value leaves the
    // caption without a figure.
    const total = typeof usage?.total_bytes === "number" ? `本地存储 · ${formatBytes(usage.total_bytes)}` : "本地存储";

    const directory = makeElement("span", "", `本地数据目录：${path}`);
    directory.title = path;
    const summary = makeElement("p", "marvik-system-summary", makeElement("b", "", total), directory);
    // Directory names are the member's own data: without this mark, a folder called "热图" would be
    // renamed on the page by the branding.
    summary.dataset.brandingPreserve = "";

    const status = makeElement("p", "marvik-system-status", statusText(ready));
    status.setAttribute("role", "status");
    status.classList.toggle("is-error", failure !== "");

    // Before the first successful reading there are no tiles. A file count of 0 is shown as such;
    // only null or undefined becomes a dash.
    const tiles = (usage?.sections ?? []).map(({ label, bytes, files }) =>
      makeElement(
        "div",
        "storage-usage-item",
        makeElement("span", "", label),
        makeElement("strong", "", formatBytes(bytes)),
        makeElement("small", "", `${files ?? "—"} 个文件`),
      ),
    );
    return [summary, status, makeElement("div", "storage-usage-grid marvik-system-usage", ...tiles)];
  }

  function statusText(ready: boolean): string {
    // A failed reading hides a migration message until a later reading succeeds; the standing
    // advice appears only when there is neither.
    if (failure) return failure;
    if (migrationMessage) return migrationMessage;
    return ready
      ? "更改目录只影响当前账号；先完成运行任务，迁移后保留原目录，不自动删除。"
      : "安全迁移入口已显示，但桌面接口未就绪，请完全退出并重新打开新版软件。";
  }

  /** Written anew only when what it shows has changed, so it neither flickers nor causes the next pass. */
  function showBlock(): void {
    const card = document.querySelector(".collection-settings-card .ant-card-body");
    if (!card) return;
    const block = card.querySelector<HTMLElement>(".marvik-merged-system") ?? makeElement("section", "marvik-merged-system", header);
    // The form with its save bar comes after the settings have been read.
    const saveBar = card.querySelector(".collection-settings-actions");
    // The block may have been placed at the end before the save bar existed, and it moves up once
    // the bar is there.
    if (saveBar && block.nextElementSibling !== saveBar) saveBar.before(block);
    else if (!block.isConnected) card.append(block);

    const ready = isMigrationReady();
    // Covers everything that the facts and buttons depend on, so a new value shown there must be
    // added here too. It is stored on the block itself: a newly made block has none and is filled
    // in any case. Text written by updateSystemStatus is not included and stays until one of these
    // values changes.
    const signature = JSON.stringify([usage ?? "loading", failure, ready, migrating, migrationMessage]);
    if (block.dataset.signature === signature) return;
    block.dataset.signature = signature;
    // All buttons follow the migration first; the next line can then only add a lock for the
    // migration button, never lift one.
    for (const button of actions) button.disabled = migrating;
    migration.disabled ||= !ready;
    migration.title = ready
      ? "仅迁移当前账号，校验成功后重启，原目录保留"
      : "请完全退出并重新打开新版桌面软件，当前迁移接口未就绪";
    // Only what follows the header is thrown away. The header stays in place, so a focused button
    // keeps its focus.
    while (header.nextSibling) header.nextSibling.remove();
    block.append(...facts(ready));
  }

  // The tab comes first, since leaving it changes the screen and the rest must wait for a later
  // pass. A reading starts here only while there is neither a result nor a failure: after a
  // failure each pass would otherwise send another request, so trying again is left to the
  // buttons.
  return function mergeSystemSettings() {
    if (hideMaintenanceTab() || !document.querySelector(".collection-settings-card")) return;
    if (!usage && !failure) void loadStorage();
    showBlock();
  };
}

/**
 * Writes to the page only, outside the signature, so a later rebuild of the facts replaces this
 * text. Callers that also read the storage do that first.
 */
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
  // The tab is hidden in any case, but the switch is made only if it is the selected one and there
  // is another to go to. Once the other tab is selected, later passes return false here and do not
  // click again.
  if (maintenance.getAttribute("aria-selected") !== "true" || !collection) return false;
  collection.click();
  return true;
}
