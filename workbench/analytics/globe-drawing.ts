/*
 * Paints one frame of a turning globe on a 2D canvas. drawGlobe derives the disc from the canvas
 * size, builds a projection for the current spin and hands both to the layers, which are painted
 * from back to front. Grid lines and land dots are computed once when the module loads and
 * projected anew in each frame. Nothing here animates by itself: the caller moves spin and phase.
 */
import { LAND_RUNS } from "./land-runs";

export interface GlobeMarker {
  code: string;
  /**
   * In degrees, longitude first; the projection turns them into radians.
   */
  place: readonly [longitude: number, latitude: number];
  /** Part of the shown markets; the others stay small and dim. */
  active: boolean;
  /**
   * Gets its code drawn; the first two markers of the list have theirs anyway.
   */
  selected: boolean;
}

interface GlobeFrame {
  width: number;
  height: number;
  /** The longitude in the middle, in radians. */
  spin: number;
  /** Drives the pulse of the markers; absent while the globe stands still. */
  phase: number | undefined;
  markers: readonly GlobeMarker[];
}

interface Disc {
  x: number;
  y: number;
  radius: number;
}

interface Point {
  x: number;
  y: number;
  /** How far it faces the viewer; negative behind the rim. */
  z: number;
}

type Project = (longitude: number, latitude: number) => Point;

const LAND_STEP = 2;
/**
 * In radians, about 10 degrees; it leans the north pole towards the viewer.
 */
const TILT = 0.18;
const SIN_TILT = Math.sin(TILT);
const COS_TILT = Math.cos(TILT);
const FULL_TURN = Math.PI * 2;

/**
 * Both ends are included: from -60 to 60 by 20 gives seven values.
 */
const steps = (from: number, to: number, step: number) =>
  Array.from({ length: (to - from) / step + 1 }, (_, index) => from + index * step);

/** One dot for each node of the two-degree grid that lies on land. */
export const landPoints: readonly (readonly [longitude: number, latitude: number])[] = LAND_RUNS.flatMap(([latitude, stretches]) =>
  stretches.flatMap(([from, to]) => steps(from, to, LAND_STEP).map((longitude) => [longitude, latitude] as const)));

/**
 * Parallels run to 180 so that they close; meridians stop at 160, as the one at 180 would repeat
 * that at -180.
 */
const GRATICULE = [
  ...steps(-60, 60, 20).map((latitude) => steps(-180, 180, 4).map((longitude) => [longitude, latitude] as const)),
  ...steps(-180, 160, 20).map((longitude) => steps(-90, 90, 4).map((latitude) => [longitude, latitude] as const)),
];

/**
 * Orthographic: the point is turned by spin about the axis, then tilted. With spin 0, longitude 0
 * and latitude 0 land on the centre line, 0.18 of the radius below the centre, with z about 0.98.
 */
function projection({ x: centreX, y: centreY, radius }: Disc, spin: number): Project {
  return (longitude, latitude) => {
    const turn = (longitude * Math.PI) / 180 - spin;
    const height = (latitude * Math.PI) / 180;
    const [sin, cos] = [Math.sin(height), Math.cos(height)];
    const towards = cos * Math.cos(turn);
    return {
      x: centreX + radius * cos * Math.sin(turn),
      y: centreY - radius * (sin * COS_TILT - towards * SIN_TILT),
      z: sin * SIN_TILT + towards * COS_TILT,
    };
  };
}

/** Lengths are CSS pixels; the caller has set the scale. */
export function drawGlobe(context: CanvasRenderingContext2D, { width, height, spin, phase, markers }: GlobeFrame): void {
  // The tighter side sets the radius: 400 by 300 gives min(126, 128) = 126.
  const disc: Disc = { x: 0.51 * width, y: 0.49 * height, radius: Math.min(0.42 * height, 0.32 * width) };
  const project = projection(disc, spin);
  context.clearRect(0, 0, width, height);
  drawGlow(context, disc, width, height);
  drawOrbits(context, disc);
  drawSphere(context, disc);
  // The clip holds for the three layers up to restore; left in place, it would cut off labels
  // beyond the rim and the clearing of the next frame.
  context.save();
  circle(context, disc.x, disc.y, disc.radius);
  context.clip();
  drawGraticule(context, project);
  drawLand(context, disc, project);
  drawShade(context, disc);
  context.restore();
  circle(context, disc.x, disc.y, disc.radius);
  stroke(context, "#6dbce06b", 0.8);
  drawMarkers(context, project, markers, phase);
}

/**
 * Only lays the path, dropping the previous one; the caller clips, fills or strokes it.
 */
function circle(context: CanvasRenderingContext2D, x: number, y: number, radius: number): void {
  context.beginPath();
  context.arc(x, y, radius, 0, FULL_TURN);
}

function stroke(context: CanvasRenderingContext2D, colour: string, width: number): void {
  context.strokeStyle = colour;
  context.lineWidth = width;
  context.stroke();
}

function withStops(gradient: CanvasGradient, stops: readonly (readonly [at: number, colour: string])[]): CanvasGradient {
  for (const [at, colour] of stops) gradient.addColorStop(at, colour);
  return gradient;
}

/**
 * The stops run from 0.5 to 1.4 radii, so the brightest one, at 0.78, lies at about 1.2 radii,
 * just outside the rim.
 */
function drawGlow(context: CanvasRenderingContext2D, { x, y, radius }: Disc, width: number, height: number): void {
  context.fillStyle = withStops(context.createRadialGradient(x, y, 0.5 * radius, x, y, 1.4 * radius), [
    [0, "#254f9000"],
    [0.7, "#2864a522"],
    [0.78, "#438fce35"],
    [1, "#17365e00"],
  ]);
  context.fillRect(0, 0, width, height);
}

function drawOrbits(context: CanvasRenderingContext2D, { x, y, radius }: Disc): void {
  // Sizes are shares of the radius. The sphere is painted later and hides what falls inside the
  // disc.
  const ring = (across: number, down: number) => {
    context.beginPath();
    context.ellipse(x, y + 0.07 * radius, across * radius, down * radius, -0.24, 0, FULL_TURN);
  };
  ring(1.48, 0.34);
  stroke(context, "#5b77ac42", 0.7);
  context.setLineDash([2, 10]);
  ring(1.59, 0.39);
  stroke(context, "#65bfd444", 0.7);
  // The dash pattern outlasts the path and would otherwise break up the later strokes.
  context.setLineDash([]);
}

function drawSphere(context: CanvasRenderingContext2D, { x, y, radius }: Disc): void {
  circle(context, x, y, radius);
  context.fillStyle = withStops(context.createRadialGradient(x - 0.35 * radius, y - 0.45 * radius, 0, x, y, radius), [
    [0, "#24406b"],
    [0.55, "#163354"],
    [0.88, "#102a48"],
    [1, "#153f61"],
  ]);
  context.fill();
}

function drawGraticule(context: CanvasRenderingContext2D, project: Project): void {
  for (const line of GRATICULE) {
    context.beginPath();
    // Lifts the pen behind the rim: the next visible point starts with moveTo, so no chord runs
    // across the disc.
    let isRunning = false;
    for (const [longitude, latitude] of line) {
      const { x, y, z } = project(longitude, latitude);
      const isVisible = z > 0;
      if (isVisible && isRunning) context.lineTo(x, y);
      else if (isVisible) context.moveTo(x, y);
      isRunning = isVisible;
    }
    stroke(context, "#6da8ca26", 0.55);
  }
}

function drawLand(context: CanvasRenderingContext2D, { radius }: Disc, project: Project): void {
  for (const [longitude, latitude] of landPoints) {
    const { x, y, z } = project(longitude, latitude);
    if (z < 0) continue;
    // From 0.3 at the rim to at most 1 in the middle, so dots fade and shrink outwards. With a
    // radius of 126, a middle dot measures about 0.81, while one at the rim is held at 0.65.
    const nearness = 0.3 + 0.7 * z;
    context.fillStyle = `rgba(126, 201, 226, ${0.65 * nearness})`;
    circle(context, x, y, Math.max(0.65, 0.0064 * radius * nearness));
    context.fill();
  }
}

function drawShade(context: CanvasRenderingContext2D, { x, y, radius }: Disc): void {
  context.fillStyle = withStops(context.createLinearGradient(x - radius, y, x + radius, y + radius), [
    [0, "#18345500"],
    [0.6, "#06132b08"],
    [1, "#020a19aa"],
  ]);
  // A square around the disc; the clip set by drawGlobe trims it.
  context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
}

function drawMarkers(context: CanvasRenderingContext2D, project: Project, markers: readonly GlobeMarker[], phase: number | undefined): void {
  for (const [index, { code, place, active, selected }] of markers.entries()) {
    const { x, y, z } = project(...place);
    if (z < 0) continue;
    circle(context, x, y, active ? 2.6 : 1.7);
    context.fillStyle = active ? "#c0fdff" : "#7798b3";
    context.shadowColor = "#67e5e8";
    context.shadowBlur = active ? 9 : 0;
    context.fill();
    // Otherwise the glow would spread to the ring and the label.
    context.shadowBlur = 0;
    if (active) {
      // The ring has radius 8 at rest and swings between 5 and 9.8 in motion; the index keeps the
      // markers out of step.
      circle(context, x, y, 5 + (phase === undefined ? 3 : (Math.sin(5 * phase + index) + 1) * 2.4));
      context.strokeStyle = "#89dfeb55";
      context.stroke();
    }
    if (selected || index < 2) drawLabel(context, code, x, y, index);
  }
}

/** Neighbouring markets get their labels on opposite sides. */
function drawLabel(context: CanvasRenderingContext2D, code: string, x: number, y: number, index: number): void {
  const isOdd = index % 2 === 1;
  const direction = isOdd ? 1 : -1;
  // An odd marker at 100, 100 bends at 128, 82 and has its text start at 145, 85; an even one
  // bends at 72, 120 and has its text end at 55.
  const elbow = { x: x + 28 * direction, y: isOdd ? y - 18 : y + 20 };
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(elbow.x, elbow.y);
  context.lineTo(elbow.x + 14 * direction, elbow.y);
  stroke(context, "#80bdd372", 0.6);
  context.font = "9px Segoe UI, sans-serif";
  context.fillStyle = "#c4e3ef";
  context.textAlign = isOdd ? "left" : "right";
  context.fillText(code, elbow.x + 17 * direction, elbow.y + 3);
}
