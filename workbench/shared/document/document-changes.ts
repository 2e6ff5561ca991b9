/** What has changed since the last pass, so that a pass costs what has changed and not what the page holds. */
export interface Changes {
  /** New parts of the page, with all they contain. */
  added: ReadonlySet<Element>;
  /** Elements whose own text, attributes or children have changed. */
  touched: ReadonlySet<Element>;
}

export const wholeDocument = (): Changes => ({ added: new Set([document.documentElement]), touched: new Set() });

/** The changed elements of one kind: those in new parts, and the nearest one around each change. */
export function changedElements<E extends Element>({ added, touched }: Changes, selector: string): Set<E> {
  const found = new Set<E>();
  for (const element of [...added, ...touched]) {
    const around = element.closest<E>(selector);
    if (around) found.add(around);
  }
  for (const part of added) for (const element of part.querySelectorAll<E>(selector)) found.add(element);
  return found;
}

/** Begins with the whole document. Texts and attributes that change in place are noted, but only new or removed nodes call. */
export function observeChanges(onNodes: () => void) {
  let added = new Set<Element>([document.documentElement]);
  let touched = new Set<Element>();

  const note = (records: MutationRecord[]) => {
    for (const { target, addedNodes } of records) {
      const changed = target instanceof Element ? target : target.parentElement;
      if (changed) touched.add(changed);
      for (const node of addedNodes) if (node instanceof Element) added.add(node);
    }
  };

  const observer = new MutationObserver((records) => {
    note(records);
    if (records.some(({ type }) => type === "childList")) onNodes();
  });
  observer.observe(document.documentElement, {
    attributeFilter: ["aria-label", "class", "src"],
    characterData: true,
    childList: true,
    subtree: true,
  });

  return {
    take(): Changes {
      note(observer.takeRecords());
      const parts = added;
      const isNew = (element: Element | null): boolean => {
        for (let outer = element; outer; outer = outer.parentElement) if (parts.has(outer)) return true;
        return false;
      };
      const changes = {
        added: new Set([...parts].filter((part) => part.isConnected && !isNew(part.parentElement))),
        touched: new Set([...touched].filter((element) => element.isConnected && !isNew(element))),
      };
      added = new Set();
      touched = new Set();
      return changes;
    },

    /** A layer's own additions must not ask for its next pass. */
    quietly(decorate: () => void): void {
      note(observer.takeRecords());
      decorate();
      observer.takeRecords();
    },
  };
}
