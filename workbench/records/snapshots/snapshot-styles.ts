/**
 * Writes the style sheet of a snapshot dialog from a set of measures and names, and puts it into
 * the page once per style id. The dialog's own rules are bound to its id, so dialogs with
 * different ids do not style each other; the rules for the entry buttons are global and read the
 * same in each sheet. Most colours, fonts and radii come from --marvik- custom properties, which
 * the page has to define.
 */
interface Looks {
  styleId: string;
  dialogId: string;
  prefix: string;
  /** Above the page's own drawers, dialogs and messages. */
  layer: number;
  /**
   * Upper limits in pixels; a smaller window shrinks the panel further.
   */
  width: number;
  height: number;
  /**
   * Taken off the window's width and height as a whole, not per side: 48 in a window 1000px wide
   * leaves the panel at most 952px, centred with 24px left and right.
   */
  margin: number;
  /**
   * Widths of the sidebar column in pixels; the narrow one applies at narrowBelow and under it.
   */
  sidebar: [wide: number, narrow: number];
  /**
   * Holds for wide windows only; narrow ones get two columns whatever stands here.
   */
  summaryColumns: number;
  /**
   * The limit itself still counts as narrow: with 900, a window of exactly 900px gets the narrow
   * layout.
   */
  narrowBelow: number;
  /**
   * Further CSS, placed last so that it wins over the rules above it at equal specificity, the
   * narrow ones included.
   */
  more: string;
}

export function injectStyles(looks: Looks): void {
  // The id tells that the sheet is already there. A second call with the same styleId changes
  // nothing, even if its other looks differ.
  if (document.getElementById(looks.styleId)) return;
  const style = document.createElement("style");
  style.id = looks.styleId;
  style.textContent = viewerStyles(looks);
  document.head.append(style);
}

function viewerStyles({ dialogId, prefix, layer, width, height, margin, sidebar, summaryColumns, narrowBelow, more }: Looks): string {
  // With dialogId "d" and prefix "p", "card" becomes "#d .p-card". The id outweighs page rules
  // that use classes alone. In a list of selectors each one needs its own call, as the id reaches
  // no further than the next comma.
  const part = (name: string) => `#${dialogId} .${prefix}-${name}`;
  // The zero minimum sizes in the layout matter: without them long content would stretch the grid
  // beyond the panel, which hides its overflow, instead of letting the sidebar and the main part
  // scroll on their own.
  return `
.ai-snapshot-entry {
  height: 32px; padding: 0 12px; border: 1px solid var(--marvik-primary); border-radius: var(--marvik-radius-small);
  color: var(--marvik-primary-strong); background: var(--marvik-panel); font: 14px/1 var(--marvik-font); white-space: nowrap; cursor: pointer;
}
.ai-snapshot-entry:hover { background: var(--marvik-primary-soft); }
.ant-drawer-extra:has(.ai-snapshot-entry) { display: flex; align-items: center; gap: 8px; }
.ant-drawer-extra > .ai-snapshot-entry { height: 26px; padding: 0 8px; }

#${dialogId} {
  position: fixed; inset: 0; z-index: ${layer}; display: grid; place-items: center;
  color: var(--marvik-ink); background: rgba(15, 23, 42, 0.5); backdrop-filter: blur(3px);
}
#${dialogId} button { font: inherit; cursor: pointer; }
#${dialogId} :focus-visible { outline: 2px solid var(--marvik-primary); outline-offset: 1px; box-shadow: none; }
#${dialogId} button:disabled { opacity: 0.5; cursor: not-allowed; }
${part("panel")} {
  display: flex; flex-direction: column; width: min(${width}px, calc(100vw - ${margin}px)); height: min(${height}px, calc(100vh - ${margin}px));
  overflow: hidden; outline: none; border-radius: 12px; background: var(--marvik-panel); box-shadow: var(--marvik-shadow-raised);
}
${part("header")} { display: flex; flex: none; align-items: center; gap: 8px; padding: 12px 20px; border-bottom: 1px solid var(--marvik-line); }
${part("title")} { flex: 1; margin: 0; font-size: 16px; font-weight: 600; }
${part("header")} button {
  display: inline-flex; align-items: center; gap: 6px; height: 32px; padding: 0 12px;
  border: 1px solid var(--marvik-line-strong); border-radius: var(--marvik-radius-small); color: inherit; background: var(--marvik-panel);
}
${part("header")} button.primary { border-color: var(--marvik-primary); color: #fff; background: var(--marvik-primary); }
${part("feedback")} { color: var(--marvik-success); font-size: 13px; }
${part("layout")} { display: grid; flex: 1; grid-template-columns: ${sidebar[0]}px minmax(0, 1fr); min-height: 0; }
${part("sidebar")}, ${part("main")} { min-width: 0; overflow: auto; padding: 16px; }
${part("sidebar")} { border-right: 1px solid var(--marvik-line); background: var(--marvik-panel-soft); }
${part("sidebar-list")} { display: grid; gap: 8px; }
${part("snapshot")} {
  display: grid; gap: 2px; width: 100%; padding: 10px 12px; border: 1px solid var(--marvik-line); border-radius: var(--marvik-radius);
  color: var(--marvik-muted); background: var(--marvik-panel); font-size: 12px; text-align: start; overflow-wrap: anywhere;
}
${part("snapshot")} strong { color: var(--marvik-ink); font-size: 13px; }
${part("snapshot")} span { font-size: 12px; }
${part("snapshot")}.active { border-color: var(--marvik-primary); background: var(--marvik-primary-soft); }
${part("message")} { margin: 24px 12px; color: var(--marvik-muted); text-align: center; }
#${dialogId} .is-error { color: var(--marvik-danger); }
${part("summary")} { display: grid; grid-template-columns: repeat(${summaryColumns}, minmax(0, 1fr)); gap: 8px; }
${part("card")} { padding: 10px 12px; border: 1px solid var(--marvik-line); border-radius: var(--marvik-radius); overflow-wrap: anywhere; }
${part("card")} small { display: block; color: var(--marvik-muted); font-size: 12px; }
${part("tools")} { display: flex; flex-wrap: wrap; align-items: center; gap: 10px; margin: 16px 0 12px; color: var(--marvik-muted); font-size: 13px; }
${part("tools")} input {
  flex: 1; min-width: 220px; height: 34px; padding: 0 11px; border: 1px solid var(--marvik-line-strong); border-radius: var(--marvik-radius);
  color: var(--marvik-ink); background: var(--marvik-panel); font: inherit;
}
${part("json")} { margin-top: 16px; }
${part("json")} summary { width: fit-content; cursor: pointer; }
${part("json")} pre {
  max-height: 430px; margin: 10px 0 0; padding: 14px; overflow: auto; border-radius: var(--marvik-radius);
  color: var(--marvik-night-ink); background: var(--marvik-night); font: 12px/1.6 var(--marvik-font-code); white-space: pre-wrap; overflow-wrap: anywhere;
}
@media (max-width: ${narrowBelow}px) {
  ${part("layout")} { grid-template-columns: ${sidebar[1]}px minmax(0, 1fr); }
  ${part("summary")} { grid-template-columns: 1fr 1fr; }
}
${more}`;
}
