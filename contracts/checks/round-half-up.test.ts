/*
 * Holds roundHalfUp to exact results, chiefly for products that floating point leaves just below a
 * half.
 */
import { expect, test } from "vitest";
import { roundHalfUp } from "./round-half-up";

test.each([
  [15.9 * 1.15, 2, 18.29],
  [(3.05 * 70) / 100, 2, 2.14],
  [1.005, 2, 1.01],
  [18.2849, 2, 18.28],
  [12.5, 0, 13],
  [9_999_999.99 * 1000, 2, 9_999_999_990],
])("%s to %s decimals is %s", (value, decimals, rounded) => expect(roundHalfUp(value, decimals)).toBe(rounded));
