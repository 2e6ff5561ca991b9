/*
 * Fetches the storage categories that can be cleaned, offers them as a checklist in a dialog and
 * posts the checked keys. The checkboxes hold the selection themselves until `clean` reads them.
 * While the request runs the dialog is locked; after a success it closes before `onCleaned` gets
 * its sentence. An error with a known outcome is told inside the dialog, which stays open for
 * another try.
 */
import type { CleanupCategory, CleanupPreview, CleanupResult } from "../../contracts/core/settings";
import { countUnfinished, unfinishedText } from "../ai/settings/cleanup-selection";
import { isOutcomeUnknown } from "../core-api/client";
import { makeElement } from "../shared/document/make-element";
import { closeDialog, openDialog } from "../shared/document/native-dialog";
import { formatBytes } from "../shared/format-bytes";
import { errorMessageOr } from "../shared/requests/error-message";
import { systemRequest } from "./system-request";

const STORAGE = "/api/settings/storage";
const NOTE = "默认只选择可以重新生成的缓存。高级项目请确认不再需要后再勾选。";

/** `onCleaned` receives the sentence to show once the dialog has closed. */
export async function openCleanupDialog(onCleaned: (text: string) => Promise<void>): Promise<void> {
  const screen = window.location.hash;
  const { categories } = await systemRequest<CleanupPreview>(`${STORAGE}/cleanup-preview`, { categories: [] });
  // The preview takes time. If the member has moved to another screen meanwhile, no dialog opens
  // over it.
  if (window.location.hash !== screen) return;

  const note = makeElement("p", "marvik-cleanup-note", NOTE);
  note.setAttribute("role", "status");
  const cancel = makeElement("button", "plain-button", "取消");
  const confirm = makeElement("button", "plain-button is-primary", "开始清理");
  const lines = categories.map(makeLine);
  const dialog = makeElement(
    "dialog",
    "marvik-cleanup-dialog",
    makeElement("h3", "", "清理本地缓存"),
    note,
    makeElement("div", "marvik-cleanup-list", ...lines.map(({ line }) => line)),
    makeElement("div", "marvik-cleanup-actions", cancel, confirm),
  );
  dialog.setAttribute("aria-label", "清理本地缓存");

  let cleaning = false;
  // Reached from the cancel button, the dialog's own close event, a change of hash and `clean`, so
  // it may run twice for one dialog. Removing the listener and the element again does nothing.
  const close = () => {
    window.removeEventListener("hashchange", leave);
    closeDialog(dialog);
    dialog.remove();
  };
  // A change of screen closes the dialog, except during a cleanup, whose result still has to be
  // told.
  const leave = () => cleaning || close();
  const setCleaning = (busy: boolean) => {
    cleaning = busy;
    confirm.disabled = busy;
    cancel.disabled = busy;
    // "none" keeps Escape from closing the dialog during the request; "closerequest" allows Escape
    // again, but not a click outside.
    dialog.setAttribute("closedby", busy ? "none" : "closerequest");
  };

  const tell = (text: string) => {
    note.textContent = text;
    note.classList.add("is-error");
  };

  async function clean(): Promise<void> {
    const keys = lines.filter(({ box }) => box.checked).map(({ box }) => box.value);
    // Returns before the lock is set, so the buttons stay usable and no request is sent.
    if (keys.length === 0) return tell("请至少选择一个清理项目。");
    setCleaning(true);
    try {
      const result = await systemRequest<CleanupResult>(`${STORAGE}/cleanup`, { results: [] }, "POST", { category_keys: keys });
      const unfinished = countUnfinished(result);
      close();
      await onCleaned(unfinished > 0 ? unfinishedText(unfinished) : `缓存清理完成，释放 ${formatBytes(result.released_bytes)}`);
    } catch (error) {
      const text = errorMessageOr(error, "缓存清理失败");
      // When nobody can tell whether the cleanup took place, the list is no longer reliable, so
      // the dialog closes and the text goes to the caller.
      if (isOutcomeUnknown(error)) {
        close(); // What it offers may be gone already.
        await onCleaned(text);
      } else tell(text);
    }
    // Unlocks the dialog for a retry after `tell`. On the other paths the dialog is already gone
    // and this has no visible effect.
    setCleaning(false);
  }

  window.addEventListener("hashchange", leave);
  dialog.addEventListener("close", close);
  cancel.addEventListener("click", close);
  confirm.addEventListener("click", () => void clean());
  document.body.append(dialog);
  openDialog(dialog);
  // Focus starts on the first category that can be chosen, or on cancel if all are blocked or
  // there are none, and so not on the button that deletes.
  (lines.find(({ box }) => !box.disabled)?.box ?? cancel).focus();
}

function makeLine({ key, label, reclaimable_bytes, default_selected, blocked_reason, warning, description }: CleanupCategory) {
  const box = makeElement("input", "");
  box.type = "checkbox";
  box.value = key;
  // A blocked category is both disabled and unchecked, even if it is selected by default, so its
  // key does not reach the request.
  box.disabled = Boolean(blocked_reason);
  box.checked = default_selected && !blocked_reason;
  const line = makeElement(
    "label",
    "marvik-cleanup-item",
    box,
    makeElement(
      "span",
      "",
      makeElement("b", "", `${label ?? "—"} · ${formatBytes(reclaimable_bytes)}`),
      makeElement("small", "", blocked_reason ? `暂不可清理：${blocked_reason}` : warning || description),
    ),
  );
  return { line, box };
}
