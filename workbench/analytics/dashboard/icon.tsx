/**
 * Holds the dashboard's icons as SVG path data, drawn on a 24 by 24 grid to match the `viewBox` in
 * `Icon`; a path made for another grid would come out at the wrong size or be cut off.
 */
const PATHS = {
  grid: "M4 4h6v6H4zM14 4h6v6h-6zM4 14h6v6H4zM14 14h6v6h-6z",
  orders: "M7 3h10a2 2 0 0 1 2 2v16l-3-2-2 2-2-2-2 2-2-2-3 2V5a2 2 0 0 1 2-2zM9 8h6M9 12h6",
  wallet: "M4 7a2 2 0 0 1 2-2h11v3M4 7v10a2 2 0 0 0 2 2h13a1 1 0 0 0 1-1V9a1 1 0 0 0-1-1H5a1 1 0 0 1-1-1zM16 13.5h.01",
  returns: "M9 14 4 9l5-5M4 9h10a6 6 0 0 1 0 12h-3",
  clock: "M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM12 7.5V12l3 2",
  refresh: "M20 11a8 8 0 0 0-14.3-4L4 9M4 4v5h5M4 13a8 8 0 0 0 14.3 4L20 15M20 20v-5h-5",
  expand: "M4 9V4h5M20 9V4h-5M4 15v5h5M20 15v5h-5",
  close: "M6 6l12 12M18 6 6 18",
  help: "M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM9.7 9.3a2.4 2.4 0 1 1 3.4 2.3c-.7.4-1.1.8-1.1 1.6M12 16.5h.01",
  download: "M12 4v11M7.5 10.5 12 15l4.5-4.5M5 19.5h14",
  box: "M12 3l8 4.500v9L12 21l-8-4.500v-9zM4 7.500l8 4.5 8-4.500M12 12v9",
  motion: "M12 7a5 5 0 1 0 0 10 5 5 0 0 0 0-10zM7.6 9.7C4.8 12 3 14.5 3.7 15.7c1 1.7 6 .2 11-2.7s8.2-6.9 7.2-8.6c-.7-1.2-3.7-.9-7.1.4",
  back: "M10 6l-6 6 6 6M4 12h16",
  info: "M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM12 11v5.500M12 7.800h.01",
} as const;

/**
 * Follows the keys of `PATHS`: a new entry is usable at once, and a removed one fails type
 * checking wherever it is named.
 */
export type IconName = keyof typeof PATHS;

/**
 * Hidden from screen readers, so a button with nothing but an icon needs its own `aria-label`.
 */
export function Icon({ name }: { name: IconName }) {
  return (
    <svg className="dash-icon" viewBox="0 0 24 24" aria-hidden="true">
      <path d={PATHS[name]} />
    </svg>
  );
}
