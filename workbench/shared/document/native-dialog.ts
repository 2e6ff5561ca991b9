// The browser's own dialogs, for the parts of the page that stand outside its components. It keeps the keyboard in them and gives the focus back.

export function openDialog(dialog: HTMLDialogElement) {
  if (dialog.open) return;
  if (dialog.showModal) dialog.showModal();
  else dialog.setAttribute("open", "");
}

export function closeDialog(dialog: HTMLDialogElement) {
  if (!dialog.open) return;
  if (dialog.close) dialog.close();
  else dialog.removeAttribute("open");
}
