/** Of a closed disclosure only its summary. */
const FOCUSABLE =
  'button:enabled, input:enabled:not([hidden]), select:enabled, a[href], summary, [tabindex="0"]:not(details:not([open]) *)';

/** For the Tab key in a dialog of the page's own: past the last control comes the first, and the other way round. */
export function keepFocusInside(dialog: HTMLElement, event: KeyboardEvent): void {
  const controls = dialog.querySelectorAll<HTMLElement>(FOCUSABLE);
  const [first, last] = [controls[0], controls[controls.length - 1]];
  const focused = document.activeElement;
  const isOutside = !dialog.contains(focused) || focused === dialog;
  const next = event.shiftKey ? (focused === first || isOutside) && last : (focused === last || !dialog.contains(focused)) && first;
  if (!next) return;
  event.preventDefault();
  next.focus();
}
