/*
 * Checks the two pure calculations behind the mask editor: how large a picture is shown and how a
 * stroke begins.
 */
import { expect, it } from "vitest";
import { beginStroke, displaySize } from "./mask-strokes";

// The cases are, in order: no enlargement, width as the limit, window height as the limit (500 ×
// 0.58 = 290), and the lower bound of 280 for a narrow area.
it.each([
  [{ width: 400, height: 300 }, 1000, 1000, { width: 400, height: 300 }],
  [{ width: 1640, height: 100 }, 1000, 1000, { width: 820, height: 50 }],
  [{ width: 1000, height: 1000 }, 900, 500, { width: 290, height: 290 }],
  [{ width: 1000, height: 1000 }, 100, 2000, { width: 280, height: 280 }],
])("shows %o in an area of %i under a window of %i as %o", (natural, area, window, shown) => {
  expect(displaySize(natural, area, window)).toEqual(shown);
});

it("erases with a brush and never draws thinner than a pixel", () => {
  expect(beginStroke("eraser", { x: 1, y: 2 }, 0.2)).toEqual({ tool: "brush", operation: "erase", points: [{ x: 1, y: 2 }], brushWidth: 1 });
});
