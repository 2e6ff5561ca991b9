// Rebuilds the globe's land table from the Natural Earth outlines: node scripts/land-points.mjs
import { readFileSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { feature } from "topojson-client";

const STEP = 2;
const SOUTH = -54;
const NORTH = 80;

const require = createRequire(import.meta.url);
const atlas = JSON.parse(readFileSync(require.resolve("world-atlas/land-110m.json"), "utf8"));
/**
 * Each entry is one polygon, a list of rings with the outline first and its holes after it.
 */
const polygons = feature(atlas, atlas.objects.land).features.flatMap(({ geometry }) => geometry.coordinates).map((rings) => rings.map(unwrap));

/** Lets a ring that crosses the date line run on beyond it instead of jumping to the other side of the map. */
function unwrap(ring) {
  let previous = ring[0][0];
  return ring.map(([longitude, latitude]) => {
    // Adds the whole turns that bring the point nearest to the one before: after 179, a longitude
    // of -179 becomes 181.
    previous = longitude + 360 * Math.round((previous - longitude) / 360);
    return [previous, latitude];
  });
}

/**
 * Counts the edges crossed by a ray from the point towards larger x; an odd count means inside.
 */
function isInside(ring, x, y) {
  let inside = false;
  for (let index = 0, before = ring.length - 1; index < ring.length; before = index, index += 1) {
    const [x1, y1] = ring[index];
    const [x2, y2] = ring[before];
    // An edge counts only when its ends lie on different sides of y, with an end exactly on y
    // taken as below. So a shared corner is not counted twice, and a level edge never reaches the
    // division by y2 - y1.
    if (y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1) inside = !inside;
  }
  return inside;
}

/**
 * Unwrapped outlines can reach past 180 degrees, so each point is tried a full turn to either side
 * as well.
 */
const isLand = (longitude, latitude) =>
  polygons.some(([outline, ...holes]) =>
    [longitude - 360, longitude, longitude + 360].some((x) => isInside(outline, x, latitude) && !holes.some((hole) => isInside(hole, x, latitude))));

const rows = [];
for (let latitude = SOUTH; latitude <= NORTH; latitude += STEP) {
  const runs = [];
  // 180 is left out because it is the same meridian as -180.
  for (let longitude = -180; longitude < 180; longitude += STEP) {
    if (!isLand(longitude, latitude)) continue;
    const last = runs.at(-1);
    // Land at 10, 12 and 14 becomes the single run [10, 14]; a gap starts a new one.
    if (last?.[1] === longitude - STEP) last[1] = longitude;
    else runs.push([longitude, longitude]);
  }
  rows.push(`  [${latitude}, [${runs.map((run) => `[${run.join(", ")}]`).join(", ")}]],`);
}

writeFileSync(
  join(import.meta.dirname, "../workbench/analytics/land-runs.ts"),
  `// Written by scripts/land-points.mjs from the Natural Earth 1:110m land outlines.

/** Land on a grid of two degrees: per latitude, from south to north, the first and last longitude of each stretch. */
export const LAND_RUNS: readonly (readonly [latitude: number, stretches: readonly (readonly [from: number, to: number])[]])[] = [
${rows.join("\n")}
];
`,
);
