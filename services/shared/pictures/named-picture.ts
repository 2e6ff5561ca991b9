import { COLOURS, type ColourKey } from "./colours";
import { drawPicture, drawThumbnail, PATTERNS, type Pattern, type PictureOrder, type View, VIEWS } from "./picture";
import { type ShapeKey, SHAPES } from "./shapes";

/** The name of a sample picture says how to draw it, so that it needs no file before somebody looks at it. */
export const pictureName = ({ shape, colour, pattern, view }: PictureOrder) => `${shape}-${colour}-${pattern}-${view}.svg`;
export const thumbnailName = (order: PictureOrder) => `thumbnail-${pictureName(order)}`;

/** The drawing behind such a name; undefined for any other. */
export function drawNamedPicture(name: string): string | undefined {
  const [, thumbnail, shape = "", colour = "", pattern = "", view = ""] = /^(thumbnail-)?(\w+)-(\w+)-(\w+)-(\w+)\.svg$/.exec(name) ?? [];
  const isKnown = Object.hasOwn(SHAPES, shape) && Object.hasOwn(COLOURS, colour) && PATTERNS.includes(pattern as Pattern) && VIEWS.includes(view as View);
  if (!isKnown) return undefined;
  const order = { shape: shape as ShapeKey, colour: colour as ColourKey, pattern: pattern as Pattern, view: view as View };
  return thumbnail ? drawThumbnail(order) : drawPicture(order);
}
