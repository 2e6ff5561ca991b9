/** The element's text with every run of white space as one blank. */
export function normalizedText(element: Element): string {
  return (element.textContent ?? "").replace(/\s+/g, " ").trim();
}

export function compactText(element: Element): string {
  return (element.textContent ?? "").replace(/\s+/g, "");
}

// The layers observe the document, so they write only what differs: a pass must not cause the next one.

export function writeText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}

export function writeAttribute(element: Element, name: string, value: string): void {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

export function addClass(element: Element, ...names: string[]): void {
  if (!names.every((name) => element.classList.contains(name))) element.classList.add(...names);
}

/** Runs at most one pass per animation frame, however many changes ask for one. */
export function createPassScheduler(pass: () => void): () => void {
  let pending = false;
  return () => {
    if (pending) return;
    pending = true;
    requestAnimationFrame(() => {
      pending = false;
      pass();
    });
  };
}
