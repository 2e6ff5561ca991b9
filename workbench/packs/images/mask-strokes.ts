// Marks of the eraser: shapes in pixels of the picture's own size, and how they are painted.

export type MaskTool = "brush" | "rect" | "ellipse" | "lasso" | "eraser";

/**
 * The order here is the order of the buttons in the toolbar.
 */
export const MASK_TOOLS: readonly { key: MaskTool; caption: string }[] = [
  { key: "brush", caption: "涂抹" },
  { key: "rect", caption: "框选" },
  { key: "ellipse", caption: "圈选" },
  { key: "lasso", caption: "套索" },
  { key: "eraser", caption: "橡皮擦" },
];

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/**
 * The eraser is not a tool of its own here: it is a brush stroke with the operation "erase". Rect
 * and ellipse use only the first and last point, while brush and lasso use all of them.
 */
export interface MaskStroke {
  tool: Exclude<MaskTool, "eraser">;
  operation: "add" | "erase";
  points: Point[];
  /**
   * In pixels of the picture, not of the screen. Only brush strokes use it; the other shapes are
   * filled.
   */
  brushWidth: number;
}

interface Paint {
  add: string;
  erase: string;
  /** Erasing takes marks away instead of painting over them. */
  transparentErase: boolean;
}

export const beginStroke = (tool: MaskTool, start: Point, brushWidth: number): MaskStroke => ({
  tool: tool === "eraser" ? "brush" : tool,
  operation: tool === "eraser" ? "erase" : "add",
  points: [start],
  brushWidth: Math.max(1, brushWidth),
});

/** Never enlarged; as large as the area and the window allow. */
export function displaySize(natural: Size, areaWidth: number, windowHeight: number): Size {
  // Bounds the room to between 280 and the given maximum, so a width of 0, as before the first
  // measurement, still gives a usable size.
  const available = (value: number, most: number) => Math.min(most, Math.max(280, value));
  // One factor for both sides keeps the proportions. A picture of 1640 × 100 in an area 1000 wide
  // gets 820 / 1640 = 0.5 and is shown as 820 × 50; the 1 prevents enlargement.
  const scale = Math.min(
    available(areaWidth, 820) / natural.width,
    available(windowHeight * 0.58, 540) / natural.height,
    1,
  );
  return { width: Math.round(natural.width * scale), height: Math.round(natural.height * scale) };
}

/**
 * Order matters: an erasing stroke affects only the marks painted before it, and later marks can
 * cover the same place again.
 */
export function paintMaskStrokes(canvas: CanvasRenderingContext2D, strokes: readonly MaskStroke[], paint: Paint): void {
  for (const stroke of strokes) {
    const erasing = stroke.operation === "erase";
    canvas.save();
    // With destination-out the stroke removes what is on the canvas and its colour plays no part,
    // only its opacity. Otherwise erasing paints over in the erase colour.
    canvas.globalCompositeOperation = erasing && paint.transparentErase ? "destination-out" : "source-over";
    canvas.fillStyle = canvas.strokeStyle = erasing ? paint.erase : paint.add;
    drawMaskStroke(canvas, stroke);
    canvas.restore();
  }
}

function drawMaskStroke(canvas: CanvasRenderingContext2D, { tool, points, brushWidth }: MaskStroke): void {
  const [start] = points;
  if (!start) return;
  const end = points.at(-1) ?? start;
  canvas.beginPath();
  if (tool === "rect") {
    // A drag may go up or to the left, so the corner is the smaller of each coordinate: from (50,
    // 40) to (10, 20) gives a corner at (10, 20), 40 wide and 20 high.
    canvas.rect(Math.min(start.x, end.x), Math.min(start.y, end.y), Math.abs(end.x - start.x), Math.abs(end.y - start.y));
    canvas.fill();
  } else if (tool === "ellipse") {
    const radiusX = Math.abs(end.x - start.x) / 2;
    const radiusY = Math.abs(end.y - start.y) / 2;
    // The two points are opposite corners of the box around the ellipse, so its centre lies
    // halfway between them.
    canvas.ellipse((start.x + end.x) / 2, (start.y + end.y) / 2, radiusX, radiusY, 0, 0, Math.PI * 2);
    canvas.fill();
  } else {
    canvas.moveTo(start.x, start.y);
    for (const point of points.slice(1)) canvas.lineTo(point.x, point.y);
    if (tool === "lasso") {
      canvas.closePath();
      canvas.fill();
      return;
    }
    // A line of no length would leave nothing; this one leaves a round dot.
    if (points.length === 1) canvas.lineTo(start.x + 0.01, start.y + 0.01);
    canvas.lineCap = canvas.lineJoin = "round";
    canvas.lineWidth = brushWidth;
    canvas.stroke();
  }
}

/** White on black in the picture's own size; null when nothing is marked any more. */
export function maskDataUrl(strokes: readonly MaskStroke[], { width, height }: Size): string | null {
  // Spares the canvas work when there are no strokes at all; strokes that cancel each other out
  // are found by the scan below.
  if (!strokes.length) return null;
  const surface = document.createElement("canvas");
  surface.width = width;
  surface.height = height;
  const canvas = surface.getContext("2d", { willReadFrequently: true });
  if (!canvas) return null;
  // The black ground must come first: it makes unmarked areas opaque black instead of transparent.
  canvas.fillStyle = "#000";
  canvas.fillRect(0, 0, width, height);
  paintMaskStrokes(canvas, strokes, { add: "#fff", erase: "#000", transparentErase: false });
  const { data } = canvas.getImageData(0, 0, width, height);
  // Each pixel takes four bytes, red first. All paint is black or white, so red alone tells
  // whether a pixel is marked, and the first one found ends the scan.
  for (let red = 0; red < data.length; red += 4) {
    if (data[red]) return surface.toDataURL("image/png");
  }
  return null;
}
