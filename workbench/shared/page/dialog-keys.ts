/**
 * Dialogs come from the kit, from the browser and from the page's own layers, and each kind listens for its keys
 * alone. A modal dialog of the browser's lies above all others, so that while one is open none of them hears a key
 * that closes dialogs or leads through them. The browser handles both keys itself.
 */
export function keepKeysInTopmostDialog(): void {
  window.addEventListener(
    "keydown",
    (event) => {
      if ((event.key === "Escape" || event.key === "Tab") && document.querySelector("dialog:modal")) event.stopImmediatePropagation();
    },
    true,
  );
}

/**
 * For the kit's dialogs that are taken out of the page once closed. The kit would give the focus back as well, at the
 * end of the animation, and take it from a field in which the seller types by then.
 */
export const LEAVE_FOCUS = { focusTriggerAfterClose: false };

/**
 * Gives the focus back when a dialog is taken out of the page with the focus in it: to what had it before and can
 * still take it.
 */
export function returnFocusAfterDialogs(): void {
  /** The latest first. */
  let focused: HTMLElement[] = [];
  /** What hangs on the body and holds the latest: the page itself, or a dialog. */
  let layer: Element | undefined;
  document.addEventListener("focusin", ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    focused = [target, ...focused.filter((element) => element !== target && element.isConnected)];
    layer = [...document.body.children].find((child) => child.contains(target));
  });
  const removals = new MutationObserver((changes) => {
    const isLost = document.activeElement === document.body || document.activeElement === null;
    if (!isLost || !changes.some(({ removedNodes }) => [...removedNodes].some((node) => node === layer))) return;
    for (const element of focused.slice(1)) {
      element.focus({ preventScroll: true });
      if (document.activeElement === element) return;
    }
  });
  removals.observe(document.body, { childList: true });
}

/**
 * A button that is disabled while its action runs loses the focus to the page, and the next Tab would lead behind the
 * dialog. The dialog itself takes the focus instead.
 */
export function keepFocusOfDisabledButtons(): void {
  document.addEventListener("focusout", ({ target }) => {
    if (!(target instanceof HTMLElement) || !target.matches(":disabled")) return;
    const dialog = target.closest<HTMLElement>("[role=dialog]");
    queueMicrotask(() => {
      if (document.activeElement === document.body) dialog?.focus({ preventScroll: true });
    });
  });
}
