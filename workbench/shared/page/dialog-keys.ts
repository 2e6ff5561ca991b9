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
 * An Enter that is held down presses a button again and again, and one that comes while a dialog or menu fades out
 * still reaches its buttons. Neither is meant; a held key writes on only in the text in which it was pressed.
 */
export function ignoreRepeatedEnter(): void {
  // A hidden element keeps the focus for a moment.
  const gone = "[class*='-leave'], [style*='display: none']";
  let pressedIn: Element | undefined;
  window.addEventListener(
    "keydown",
    (event) => {
      if (event.key !== "Enter" || !(event.target instanceof Element)) return;
      if (!event.repeat) pressedIn = event.target;
      const isHeld = event.repeat && !(event.target === pressedIn && event.target.matches("textarea"));
      if (!isHeld && !event.target.closest(gone)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
}

/**
 * For the kit's dialogs that are taken out of the page once closed. The kit would give the focus back as well, at the
 * end of the animation, and take it from a field in which the seller types by then.
 */
export const LEAVE_FOCUS = { focusTriggerAfterClose: false };

/** For questions about what can't be taken back: whoever presses Enter twice without reading has done nothing. */
export const FOCUS_CANCEL = { ...LEAVE_FOCUS, autoFocusButton: "cancel" } as const;

/**
 * Gives the focus back when a dialog is taken out of the page with the focus in it: to what had it before and can
 * still take it. When that was a row that has gone meanwhile, nothing takes it, since an Enter would act elsewhere.
 */
export function returnFocusAfterDialogs(): void {
  /** The latest first, each with what hangs on the body and holds it: the page itself, or a dialog. */
  let focused: { element: HTMLElement; layer: Element | undefined }[] = [];
  document.addEventListener("focusin", ({ target: element }) => {
    if (!(element instanceof HTMLElement)) return;
    const layer = [...document.body.children].find((child) => child.contains(element));
    focused = [{ element, layer }, ...focused.filter((earlier) => earlier.element !== element && earlier.element.isConnected)];
  });
  const removals = new MutationObserver((changes) => {
    const isLost = document.activeElement === document.body || document.activeElement === null;
    if (!isLost || !changes.some(({ removedNodes }) => [...removedNodes].some((node) => node === focused[0]?.layer))) return;
    for (const { element, layer } of focused.slice(1)) {
      element.focus({ preventScroll: true });
      if (document.activeElement === element || (!element.isConnected && layer?.id === "root")) return;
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
