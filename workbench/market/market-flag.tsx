/*
 * Draws small flags as inline SVG, chosen by market code from a table of ready elements. All
 * drawings share a field of 24 by 16 units, which must match the viewBox of the component. The
 * helpers for bands and stars return shapes in those units.
 */
import type { ReactNode } from "react";

/**
 * Centred on 0,0 with its points at distance 1, so the scale given to a star is its outer radius
 * in flag units.
 */
const STAR = "M0-1 .22-.31.95-.31.36.12.59.81 0 .38-.59.81-.36.12-.95-.31-.22-.31Z";

/**
 * Three upright bands of 8 units at x 0, 8 and 16 fill the width of 24. Colours serve as keys, so
 * they must differ within a flag.
 */
const bands = (colours: [string, string, string]) =>
  colours.map((colour, index) => <rect key={colour} x={index * 8} width="8" height="16" fill={colour} />);

/**
 * The path is scaled first and then moved, so x and y stay in flag units whatever the size. The
 * key comes from the position, so two stars of one flag can't share a place.
 */
const star = (x: number, y: number, size: number, colour: string) => (
  <path key={`${x}-${y}`} d={STAR} transform={`translate(${x} ${y}) scale(${size})`} fill={colour} />
);

/**
 * Later shapes cover earlier ones, so backgrounds come first and GB lays narrow red strokes over
 * wider white ones. The US stripes are 2.29 high, a seventh of 16, and red ones start at 0, 4.58,
 * 9.16 and 13.74. The bands of DE overlap by 0.01 so that no gap shows between them.
 */
const DRAWINGS: Record<string, ReactNode> = {
  US: (
    <>
      <rect width="24" height="16" fill="#fff" />
      {[0, 2, 4, 6].map((stripe) => (
        <rect key={stripe} y={stripe * 2.29} width="24" height="2.29" fill="#c8313e" />
      ))}
      <rect width="11" height="9.15" fill="#33447c" />
      {[2.2, 5.5, 8.8].flatMap((x) => [2.4, 6.6].map((y) => star(x, y, 1.2, "#fff")))}
    </>
  ),
  GB: (
    <>
      <rect width="24" height="16" fill="#23376f" />
      <path d="M0 0 24 16M24 0 0 16" stroke="#fff" strokeWidth="3.4" />
      <path d="M0 0 24 16M24 0 0 16" stroke="#cc2b3c" strokeWidth="1.3" />
      <path d="M12 0V16M0 8H24" stroke="#fff" strokeWidth="5" />
      <path d="M12 0V16M0 8H24" stroke="#cc2b3c" strokeWidth="2.8" />
    </>
  ),
  CA: (
    <>
      <rect width="24" height="16" fill="#fff" />
      <path d="M0 0H6V16H0ZM18 0H24V16H18Z" fill="#d5373b" />
      <path
        d="m12 2.8.9 1.8 1.4-.7-.4 3 1.7-1.5.4 1 1.7-.2-.7 1.9.8.6-2.9 2 .3 1-2.7-.3v1.9h-1v-1.9l-2.7.3.3-1-2.9-2 .8-.6-.7-1.9 1.7.2.4-1 1.7 1.5-.4-3 1.4.7Z"
        fill="#d5373b"
      />
    </>
  ),
  MX: (
    <>
      {bands(["#1c7a50", "#fff", "#cf3440"])}
      <circle cx="12" cy="8" r="2" fill="none" stroke="#8a6a3a" strokeWidth="1.2" />
    </>
  ),
  FR: bands(["#2c3f86", "#fff", "#e0404c"]),
  DE: (
    <>
      <rect width="24" height="5.34" fill="#222" />
      <rect y="5.33" width="24" height="5.34" fill="#d3303a" />
      <rect y="10.66" width="24" height="5.34" fill="#f2c53d" />
    </>
  ),
  CN: (
    <>
      <rect width="24" height="16" fill="#d7312b" />
      {star(5, 5, 2.6, "#f7d84a")}
      {[[9, 2], [11, 4], [11, 6.8], [9, 8.8]].map(([x = 0, y = 0]) => star(x, y, 0.9, "#f7d84a"))}
    </>
  ),
};

/**
 * An unknown code gives an empty picture of the same size, so layouts hold. The own-property test
 * keeps a code such as "toString" from finding something inherited. The picture is hidden from
 * screen readers, so the text beside it has to name the market.
 */
export function MarketFlag({ market, className }: { market: string; className?: string }) {
  return (
    <svg
      className={className ? `market-flag-svg ${className}` : "market-flag-svg"}
      viewBox="0 0 24 16"
      width="24"
      height="16"
      aria-hidden="true"
      focusable="false"
    >
      <title>{market}</title>
      {Object.hasOwn(DRAWINGS, market) && DRAWINGS[market]}
    </svg>
  );
}
