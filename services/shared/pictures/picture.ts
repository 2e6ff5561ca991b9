/*
 * Builds SVG text for a sample product from four choices: shape, colour, pattern and view. The
 * shape supplies paths in its own small coordinate space, drawProduct stacks them into a layered
 * figure, and placement moves that figure onto a 900 by 1200 canvas in front of the backdrop for
 * the view. Gradients, filters, the clip path and the pattern tile are defined once in the defs
 * block and reached by id, so an id and its uses must change together. The same order gives the
 * same text, as nothing random or stored goes in.
 */
import { COLOURS, type ColourKey, mix } from "./colours";
import { type Shape, type ShapeKey, SHAPES } from "./shapes";

/**
 * The list serves the type and also the runtime check of picture names. A new entry needs word
 * characters only, because a hyphen separates the parts of a name.
 */
export const PATTERNS = ["plain", "stripes", "check", "dots", "leaves"] as const;
export type Pattern = (typeof PATTERNS)[number];

/** The pictures that a seller finds on a product page. */
export const VIEWS = ["front", "tilted", "scene", "detail"] as const;
export type View = (typeof VIEWS)[number];

export interface PictureOrder {
  shape: ShapeKey;
  colour: ColourKey;
  pattern: Pattern;
  view: View;
}

/**
 * This is also the coordinate space of each backdrop and placement, so changing it means moving
 * their fixed numbers too. The thumbnail keeps the same 3:4 ratio and therefore shrinks to one
 * sixth without empty margins.
 */
const PICTURE_SIZE = { width: 900, height: 1200 } as const;
const THUMBNAIL_SIZE = { width: 150, height: 200 } as const;

/**
 * The size is the edge of the square that repeats, and the drawing must fit it to join without a
 * seam. Stripes ink 12 of 36 units, which leaves gaps of 24.
 */
const PATTERN_TILES: Record<Exclude<Pattern, "plain">, { size: number; draw: (ink: string) => string }> = {
  stripes: { size: 36, draw: (ink) => `<rect y="0" width="36" height="12" fill="${ink}"/>` },
  check: {
    size: 64,
    // Both bands are translucent, so the square where they cross comes out darker, as in woven
    // cloth.
    draw: (ink) => `<rect width="64" height="18" fill="${ink}" opacity=".55"/><rect width="18" height="64" fill="${ink}" opacity=".55"/><path d="M0 40H64M40 0V64" stroke="${ink}" stroke-width="3"/>`,
  },
  dots: { size: 48, draw: (ink) => `<circle cx="12" cy="12" r="6" fill="${ink}"/><circle cx="36" cy="36" r="6" fill="${ink}"/>` },
  leaves: {
    size: 84,
    draw: (ink) =>
      `<g fill="${ink}"><path d="M20 44C10 24 22 10 34 6C40 22 34 36 20 44Z"/><path d="M24 46C40 34 54 38 62 46C50 58 36 58 24 46Z"/><circle cx="66" cy="16" r="5"/><circle cx="10" cy="70" r="4"/></g>`,
  },
};

/** A studio picture of a product as SVG text. */
export function drawPicture(order: PictureOrder, size: { width: number; height: number } = PICTURE_SIZE): string {
  const shape: Shape = SHAPES[order.shape];
  const colour = COLOURS[order.colour].hex;
  const product = drawProduct(shape, colour, order.pattern);
  // The viewBox keeps the full canvas whatever size is asked for; only the outer width and height
  // change, so a thumbnail is scaled and not cropped.
  const { width, height } = PICTURE_SIZE;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size.width}" height="${size.height}" viewBox="0 0 ${width} ${height}">
<defs>
<linearGradient id="wall" x1="0" y1="0" x2=".3" y2="1"><stop offset="0" stop-color="${mix(colour, "#fbfaf8", 0.93)}"/><stop offset="1" stop-color="${mix(colour, "#ebe7e1", 0.82)}"/></linearGradient>
<linearGradient id="form" x1="0" x2="1"><stop offset="0" stop-color="#17141c" stop-opacity=".26"/><stop offset=".22" stop-color="#17141c" stop-opacity=".03"/><stop offset=".42" stop-color="#ffffff" stop-opacity=".16"/><stop offset=".75" stop-color="#17141c" stop-opacity=".05"/><stop offset="1" stop-color="#17141c" stop-opacity=".3"/></linearGradient>
<radialGradient id="floor"><stop offset="0" stop-color="#2b2420" stop-opacity=".42"/><stop offset=".6" stop-color="#2b2420" stop-opacity=".13"/><stop offset="1" stop-color="#2b2420" stop-opacity="0"/></radialGradient>
<filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="7"/></filter>
<filter id="cloth" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="11"/></filter>
<filter id="drop" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="17"/></filter>
${patternTile(order.pattern, colour)}<clipPath id="cut">${shape.body.map((d) => `<path d="${d}"/>`).join("")}</clipPath>
</defs>
${backdrop(order.view, colour, shape)}
<g transform="${placement(order.view, shape)}">${product}</g>
</svg>`;
}

export const drawThumbnail = (order: PictureOrder) => drawPicture(order, THUMBNAIL_SIZE);

/**
 * Later strings cover earlier ones: shadow, parts behind the body, flat colour, pattern, details,
 * folds, and last the shading that rounds the whole body.
 */
function drawProduct(shape: Shape, colour: string, pattern: Pattern): string {
  const outlines = shape.body.join(" ");
  // A shape with a stand gets a flat pool of shadow at its foot, a quarter wider than the stand:
  // 100 gives a radius of 125. Without one, the shadow is the blurred outline, shifted right and
  // down.
  const shadow = shape.stand
    ? `<ellipse cx="300" cy="748" rx="${shape.stand * 1.25}" ry="34" fill="url(#floor)"/>`
    : `<path d="${outlines}" transform="translate(16 26)" fill="#2b2420" opacity=".24" filter="url(#drop)"/>`;
  // Each fold is a dark line with a light one 17 units to its left. The blur sits inside the
  // clipped group, so its soft edge still ends at the outline.
  const folds = shape.folds
    .map((d) => `<path d="${d}" stroke="#17141c" stroke-opacity=".19" stroke-width="17"/><path d="${d}" transform="translate(-17 0)" stroke="#ffffff" stroke-opacity=".2" stroke-width="12"/>`)
    .join("");
  return [
    shadow,
    shape.behind?.(colour) ?? "",
    `<path d="${outlines}" fill="${colour}"/>`,
    pattern === "plain" ? "" : `<path d="${outlines}" fill="url(#pattern)" opacity=".8"/>`,
    shape.details(colour),
    `<g clip-path="url(#cut)" fill="none" stroke-linecap="round"><g filter="url(#cloth)">${folds}</g></g>`,
    `<path d="${outlines}" fill="url(#form)"/>`,
  ].join("");
}

function patternTile(pattern: Pattern, colour: string): string {
  if (pattern === "plain") return "";
  const { size, draw } = PATTERN_TILES[pattern];
  // The green channel alone stands for brightness. Navy #2f4263 has 42 hex, which is 66 and dark;
  // khaki #cbb594 has 181 and is light.
  const isDark = Number.parseInt(colour.slice(3, 5), 16) < 130;
  // Dark cloth gets a pale ink and light cloth a dark one, so the pattern shows on both. Navy
  // moves 62% towards the cream and becomes #aaadb2.
  const ink = mix(colour, isDark ? "#f6efe2" : "#4a3b38", isDark ? 0.62 : 0.42);
  return `<pattern id="pattern" width="${size}" height="${size}" patternUnits="userSpaceOnUse">${draw(ink)}</pattern>`;
}

function backdrop(view: View, colour: string, shape: Shape): string {
  const { width, height } = PICTURE_SIZE;
  const wall = `<rect width="${width}" height="${height}" fill="url(#wall)"/>`;
  if (view === "tilted") return `<rect width="${width}" height="${height}" fill="${mix(colour, "#f4efe8", 0.72)}"/><circle cx="450" cy="590" r="390" fill="#ffffff" opacity=".38"/>`;
  // The front and detail views share the plain wall; the rest of the method is for the scene.
  if (view !== "scene") return wall;
  const warm = mix(colour, "#e9dcc9", 0.78);
  // A standing product gets a higher floor, from y 950, while one without a stand gets a rail at y
  // 150 to hang from.
  const ground = shape.stand
    ? `<rect y="950" width="${width}" height="250" fill="${mix(warm, "#8d6f52", 0.38)}"/><rect y="950" width="${width}" height="10" fill="#ffffff" opacity=".25"/>`
    : `<rect y="1060" width="${width}" height="140" fill="${mix(warm, "#8d6f52", 0.3)}"/><path d="M120 150H780" stroke="#a07c55" stroke-width="13" stroke-linecap="round"/>`;
  return `<rect width="${width}" height="${height}" fill="${warm}"/>
<path d="M150 1060V520A300 300 0 0 1 750 520V1060Z" fill="#ffffff" opacity=".3"/>
<path d="M0 0H260L900 900V1200L640 1200Z" fill="#fff6e2" opacity=".26"/>
<g opacity=".75" fill="#8d9a78"><path d="M800 1010C760 860 800 760 872 700C884 820 862 930 816 1010Z"/><path d="M802 1010C700 930 676 840 694 770C772 820 812 900 812 1010Z"/></g>${ground}
<path d="M752 990H872L856 1110H768Z" fill="#d9c6ae"/>`;
}

/**
 * SVG applies a transform list from right to left. For the detail view the focus point first moves
 * to the origin, is then enlarged 3.1 times about it, and lands in the middle of the canvas at
 * 450, 600.
 */
function placement(view: View, shape: Shape): string {
  if (view === "detail") {
    const [x, y] = shape.focus;
    return `translate(450 600) scale(3.1) translate(${-x} ${-y})`;
  }
  if (view === "tilted") return "translate(450 610) rotate(-7) scale(1.12) translate(-300 -440)";
  // Both variants keep the product's middle, x 300, at x 450. The foot shadow at y 748 lands at
  // about 1031, well onto the floor that starts at 950.
  if (view === "scene") return shape.stand ? "translate(144 268) scale(1.02)" : "translate(120 120) scale(1.1)";
  return "translate(42 48) scale(1.36)";
}
