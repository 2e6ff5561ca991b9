/*
 * Checks the size and order of the globe's land points and the lookup of markets by code.
 */
import { expect, test } from "vitest";
import { hasLocation } from "./analytics-dashboard-globe";
import { landPoints } from "./globe-drawing";

test("the land table is whole and in order", () => {
  // Points are longitude first, so index 1 is the latitude.
  const at = (latitude: number) => landPoints.filter((point) => point[1] === latitude).length;
  expect(landPoints).toHaveLength(3840);
  expect([at(-54), at(0), at(66), at(80)]).toEqual([3, 40, 142, 46]);
  expect([landPoints[0], landPoints.at(-1)]).toEqual([[-72, -54], [98, 80]]);
});

test("a market is found in any letter case, and nothing inherited is one", () => {
  // "constructor" guards against finding a property that every plain object inherits.
  expect(["gb", "GB", "UK", "", null, undefined, "XX", "constructor"].map(hasLocation)).toEqual([true, true, true, false, false, false, false, false]);
});
