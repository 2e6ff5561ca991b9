/** Line icons on a 24 by 24 grid. */
const DRAWINGS = {
  search: "M11 4a7 7 0 1 0 0 14 7 7 0 0 0 0-14M16 16l5 5",
  refresh: "M20 11a8 8 0 1 0-2 6M20 5v6h-6",
  send: "M21 3 10 14M21 3l-7 18-4-7-7-4Z",
  save: "M5 3h12l4 4v14H3V5a2 2 0 0 1 2-2M7 3v6h9V3M7 21v-7h10v7",
  plus: "M12 5v14M5 12h14",
  edit: "M14 5l4 4L8 19l-5 1 1-5ZM4 23h16",
  trash: "M4 6h16M9 6V3h6v3M6 6l1 15h10l1-15M10 10v7M14 10v7",
  back: "M10 6l-6 6 6 6M4 12h16",
  download: "M12 3v12M7 10l5 5 5-5M4 20h16",
  export: "M10 4H4v16h16v-6M14 4h6v6M20 4l-9 9",
  sparkle: "M10 4l2 6 6 2-6 2-2 6-2-6-6-2 6-2ZM19 3l.8 2.2L22 6l-2.2.8L19 9l-.8-2.2L16 6l2.2-.8Z",
  eye: "M2 12s4-7 10-7 10 7 10 7-4 7-10 7S2 12 2 12M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6",
  retry: "M5 12a7 7 0 1 0 3-5.7M9 2 7 7l5 1",
  settings:
    "M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6M12 2v3M12 19v3M2 12h3M19 12h3M5 5l2 2M17 17l2 2M19 5l-2 2M7 17l-2 2M12 5a7 7 0 1 0 0 14 7 7 0 0 0 0-14",
  copy: "M10 8h9a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-9a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2M5 16a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h9a2 2 0 0 1 2 2",
  check: "M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18M8 12l3 3 5-6",
  clean: "M19 3l-8 8M9 9l6 6-4 6-9-1 3-7ZM6 16l3 4",
  box: "M12 3l8 4v10l-8 4-8-4V7ZM4 7l8 4 8-4M12 11v10M8 5l8 4",
  gauge: "M4 18a9 9 0 1 1 16 0ZM12 14l4-5M7 13h.01M12 8h.01",
  coins: "M8 4c3 0 5 1 5 2.5S11 9 8 9 3 8 3 6.5 5 4 8 4M3 6.5v9C3 17 5 18 8 18M13 6.5v3M16 11c3 0 5 1 5 2.5S19 16 16 16s-5-1-5-2.5 2-2.5 5-2.5M11 13.5v5c0 1.5 2 2.5 5 2.5s5-1 5-2.5v-5",
  code: "M3 5h18v14H3ZM7 9v6M10 9v6M13 9v6M17 9v6",
  images: "M7 3h14v13H7ZM7 13l4-4 4 4 2-2 4 4M17 7h.01M3 7v14h14",
  text: "M5 7V4h14v3M12 4v16M9 20h6",
  image: "M3 4h18v16H3ZM3 16l5-5 5 5 3-3 5 5M16 8h.01",
  library: "M4 4h16v16H4ZM4 10h16M10 10v10M13 14h4M13 17h4",
  shieldImage: "M12 3l8 3v6c0 5-3 8-8 9-5-1-8-4-8-9V6ZM8 15l3-4 2 2 1.5-1.5L17 15M14 8h.01",
  store: "M4 10v10h16V10M3 7l2-4h14l2 4M3 7a3 3 0 0 0 6 0 3 3 0 0 0 6 0 3 3 0 0 0 6 0M9 20v-6h6v6",
  publish: "M12 15V3M7 8l5-5 5 5M4 14v6h16v-6",
  orders: "M5 3h14v18l-3-2-2 2-2-2-2 2-2-2-3 2ZM9 8h6M9 12h6",
  tasks: "M4 6l1.5 1.5L8 5M4 12l1.5 1.5L8 11M4 18l1.5 1.5L8 17M12 6h8M12 12h8M12 18h8",
} as const;

/**
 * Derived from the keys of the drawings, so a new drawing extends the type by itself and a
 * misspelt name fails to compile.
 */
export type IconName = keyof typeof DRAWINGS;

/**
 * Holds one finished span for each pair of name and class. These originals are not handed out:
 * callers get copies, which they may move or change without affecting later icons.
 */
const made = new Map<string, HTMLElement>();

/** A span with the drawing in the current text colour, hidden from assistive technology. A mask is one element where an image is three. */
export function makeIcon(name: IconName, className = "marvik-button-icon", strokeWidth = 1.8): HTMLElement {
  // The class is part of the key because it is set on the stored span: "search|marvik-button-icon"
  // and the same drawing under another class are two entries.
  const key = `${name}|${className}`;
  let icon = made.get(key);
  if (!icon) {
    icon = document.createElement("span");
    icon.className = className;
    icon.setAttribute("aria-hidden", "true");
    // The view box matches the grid of the drawings. The black stroke only makes the lines opaque
    // for the mask; the colour seen on screen comes from the element that is masked.
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#000" stroke-width="${strokeWidth}" stroke-linecap="round" stroke-linejoin="round"><path d="${DRAWINGS[name]}"/></svg>`;
    // Encoding is necessary here: a bare "#" from the stroke colour would start a URL fragment and
    // cut the drawing off, and the double quotes of the markup would end the CSS string. The
    // custom property leaves it to the stylesheet to apply the mask.
    icon.style.setProperty("--marvik-icon", `url("data:image/svg+xml,${encodeURIComponent(drawing)}")`);
    // Stored before the first copy is taken, so the first caller also receives a copy. The deep
    // clone carries the class, the ARIA attribute and the inline property along.
    made.set(key, icon);
  }
  // A full page holds hundreds; copying is cheaper than making.
  return icon.cloneNode(true) as HTMLElement;
}
