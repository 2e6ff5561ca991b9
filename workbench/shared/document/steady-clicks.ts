/** So long the seller needs to see that something else lies under the pointer. */
const SETTLING_MS = 700;
/** So long after a turn of the wheel or a key, such as Enter in a search, what moves is the seller's own doing. */
const OWN_DOING_MS = 1500;
/** A hand at rest trembles. */
const TREMOR = 4;

/** The kit's own list items are menus and pages, and its table has a row that says that there are none. */
const ROW = "tr:not(.ant-table-placeholder), article, figure, fieldset, li:not([class^='ant-'])";
const CONTROL = "button, a, input, label";
const AIM = `${CONTROL}, ${ROW}`;

/**
 * Lists read themselves again, and rows move up when one has gone. A click on what has only just come under the
 * resting pointer was meant for what lay there before, so it does nothing: the seller sees the row and clicks again.
 * Each record has to stand in an element of its own (`ROW`) under a key of its own: `rowKey` where it has no id.
 */
export function ignoreClicksOnMovedRows(): void {
  /** Where the pointer rests, and what lay there when it came: a control, the rest of a row, or nothing to aim at. */
  let rest = { x: -1, y: -1 };
  let aimed: Element | null = null;
  let cameUnder = -Infinity;
  let ownDoing = -Infinity;

  const look = ({ clientX: x, clientY: y, pointerType, timeStamp }: PointerEvent) => {
    if (pointerType !== "mouse") return; // A finger rests on nothing between two taps.
    const hasMoved = Math.hypot(x - rest.x, y - rest.y) >= TREMOR;
    if (hasMoved) rest = { x, y };
    // What lies at the same place as before: a small step onto a neighbour is no move of the page.
    const found = document.elementFromPoint(rest.x, rest.y)?.closest(AIM) ?? null;
    if (!hasMoved && (!found || found === aimed)) return;
    // Rows may come where nothing was, and buttons show up in the row that the pointer has entered.
    const isMeant = hasMoved || !aimed || aimed.contains(found) || timeStamp - ownDoing <= OWN_DOING_MS;
    cameUnder = isMeant ? -Infinity : timeStamp;
    aimed = found;
  };
  const press = (event: PointerEvent) => {
    look(event);
    // What moves from here on follows from the click.
    rest = { x: event.clientX, y: event.clientY };
    aimed = (event.target as Element).closest(AIM) ?? (event.target as Element);
    ownDoing = -Infinity;
  };
  const stop = (event: PointerEvent) => {
    // The keyboard and scripts click as well.
    if (event.pointerType !== "mouse" || event.timeStamp - cameUnder > SETTLING_MS) return;
    if (!(event.target instanceof Element) || !event.target.closest(CONTROL)?.closest(ROW)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const noteOwnDoing = ({ timeStamp }: Event) => (ownDoing = timeStamp);

  const early = { capture: true, passive: true };
  for (const type of ["pointermove", "pointerover"] as const) document.addEventListener(type, look, early);
  for (const type of ["wheel", "keydown"] as const) document.addEventListener(type, noteOwnDoing, early);
  document.addEventListener("pointerdown", press, early);
  document.addEventListener("click", stop, true);
}
