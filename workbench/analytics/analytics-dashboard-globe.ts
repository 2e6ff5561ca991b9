/*
 * Draws a globe with market markers on a canvas and lets the user turn it by dragging. Markers and
 * focus are fixed when renderGlobe is called; pointer and resize events change shared variables
 * and ask for a frame, and run computes the spin for drawGlobe. With motion or during a drag each
 * drawn frame requests the next; otherwise drawing rests until an event asks for it.
 */
import type { DashboardMarketRow } from "../../contracts/core/analytics";
import { drawGlobe, type GlobeMarker } from "./globe-drawing";
import { placeOf } from "./market-places";

export { hasLocation } from "./market-places";

/** Where the globe looks without any market: the Atlantic. */
const EMPTY_FOCUS = -30;
/**
 * Holds the motion to about 31 frames a second, as 1000 / 32 is 31.25.
 */
const FRAME_GAP_MS = 32;
/**
 * Dragging by 100 pixels turns the globe 0.7 radians, about 40 degrees.
 */
const RADIANS_PER_PIXEL = 0.007;
/**
 * With a device ratio of 3, a canvas 400 pixels wide gets 800 device pixels, not 1200, which
 * bounds the work per frame.
 */
const MAX_PIXEL_RATIO = 2;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Draws the globe until the returned function is called. A drag turns it; with `motion` it sways gently. */
export function renderGlobe(
  canvas: HTMLCanvasElement,
  markets: readonly Pick<DashboardMarketRow, "code" | "orders">[],
  selected: string,
  motion: boolean,
): () => void {
  const context = canvas.getContext("2d");
  if (!context) return () => {};

  const markers = markets.flatMap(({ code, orders }): GlobeMarker[] => {
    const place = placeOf(code);
    // Without a selection every marker is active; with one, only the selected market's.
    return orders > 0 && place ? [{ code, place, active: !selected || code === selected, selected: code === selected }] : [];
  });
  // A selected market sets the view even when it has no orders and therefore no marker.
  const [focus] = placeOf(selected) ?? markers[0]?.place ?? [EMPTY_FOCUS];

  let width = 0;
  let height = 0;
  let ratio = 1;
  // The id of the waiting frame, or 0 for none; it keeps several events from queuing several
  // frames.
  let frame = 0;
  let disposed = false;
  let dragging = false;
  let pointerX = 0;
  let rotation = 0;
  let lastDrawn = 0;

  const requestFrame = () => {
    if (!frame && !disposed) frame = requestAnimationFrame(run);
  };

  function run(time: number): void {
    // Cleared first, or requestFrame below would believe a frame is still waiting.
    frame = 0;
    if (disposed) return;
    if (document.hidden) {
      if (motion) requestFrame();
      return;
    }
    if (motion && time - lastDrawn < FRAME_GAP_MS) {
      requestFrame();
      return;
    }
    lastDrawn = time;
    // The size is 0 until the observer first reports.
    if (!width || !height) {
      requestFrame();
      return;
    }
    const phase = time * 0.00016;
    // Swings at most 0.1 radians, under 6 degrees, to either side, once in about 98 seconds. It is
    // left out during a drag.
    const sway = motion && !dragging ? 0.1 * Math.sin(0.4 * phase) : 0;
    // Replaces the old transform instead of adding to it, so the scale does not grow from frame to
    // frame.
    context!.setTransform(ratio, 0, 0, ratio, 0, 0);
    drawGlobe(context!, { width, height, spin: radians(focus) + rotation + sway, phase: motion ? phase : undefined, markers });
    if (motion || dragging) requestFrame();
  }

  const resized = new ResizeObserver(([entry]) => {
    if (!entry) return;
    ({ width, height } = entry.contentRect);
    ratio = Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO);
    // Assigning a size clears the canvas, hence the new frame requested below.
    canvas.width = Math.round(width * ratio);
    canvas.height = Math.round(height * ratio);
    requestFrame();
  });

  const listeners = new AbortController();
  const on = (type: "pointerdown" | "pointermove" | "pointerup" | "pointercancel", handler: (event: PointerEvent) => void) =>
    canvas.addEventListener(type, handler, { signal: listeners.signal });
  const release = () => {
    dragging = false;
    requestFrame();
  };
  on("pointerdown", (event) => {
    dragging = true;
    pointerX = event.clientX;
    // Keeps the moves and the release coming when the pointer leaves the canvas.
    canvas.setPointerCapture?.(event.pointerId);
  });
  on("pointermove", (event) => {
    if (!dragging) return;
    rotation += (event.clientX - pointerX) * RADIANS_PER_PIXEL;
    pointerX = event.clientX;
    requestFrame();
  });
  on("pointerup", release);
  on("pointercancel", release);

  resized.observe(canvas);
  requestFrame();

  return () => {
    disposed = true;
    cancelAnimationFrame(frame);
    resized.disconnect();
    listeners.abort();
  };
}
