/*
 * Mounts a modal dialog in a React root of its own and takes it down again. The session holds the
 * state: its callback renders the dialog, and it decides whether closing is allowed. While the
 * dialog stands, its neighbours in the body are inert and one key listener serves Tab and Escape.
 */
import { createRoot } from "react-dom/client";
import { keepFocusInside } from "../shared/document/keep-focus-inside";
import { makeElement } from "../shared/document/make-element";
import { CleanupDialog } from "./heat-cleanup/cleanup-dialog";
import { createCleanupSession, type CleanupTask } from "./heat-cleanup/cleanup-session";

interface HeatCleanupOptions extends Omit<CleanupTask, "language"> {
  language?: string;
  onFinish?: () => void;
}

let openDialog: HTMLElement | undefined;

/**
 * Removes heat images from listed products, SKC by SKC. It stands above the workbench and the kit's dialogs,
 * in a tree of its own, so that nothing beneath can close it while a submission runs.
 */
export function openHeatCleanup({ language = "es", onFinish, ...task }: HeatCleanupOptions): void {
  // A second call only focuses the standing dialog; the options it brought, onFinish included, are
  // dropped.
  if (openDialog) {
    openDialog.focus();
    return;
  }
  const opener = document.activeElement;
  // Elements that were inert before are left out, so that closing does not make them usable again.
  const beneath = Array.from(document.body.children).filter((element) => !element.hasAttribute("inert"));
  const dialog = makeElement("div", { className: "heat-cleanup", tabIndex: -1, role: "dialog", ariaModal: "true", ariaLabel: "按 SKC 删除热图" });
  const overlay = makeElement("div", { className: "heat-cleanup-overlay" }, dialog);
  const root = createRoot(dialog);
  const session = createCleanupSession({ ...task, language }, () => root.render(<CleanupDialog session={session} onClose={close} />));

  const close = () => {
    if (!session.mayClose()) return;
    document.removeEventListener("keydown", onKeyDown, true);
    root.unmount();
    overlay.remove();
    // Must come before the focus returns, since an element within an inert part cannot take it.
    for (const element of beneath) element.removeAttribute("inert");
    openDialog = undefined;
    if (opener instanceof HTMLElement) opener.focus();
    onFinish?.();
  };

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === "Tab") keepFocusInside(dialog, event);
    if (event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    close();
  }

  document.body.append(overlay);
  for (const element of beneath) element.setAttribute("inert", "");
  // Capturing, so that Escape is stopped here before handlers further down see it; the removal in
  // close has to pass true as well.
  document.addEventListener("keydown", onKeyDown, true);
  openDialog = dialog;
  dialog.focus();
  void session.load();
}
