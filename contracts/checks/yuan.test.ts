/*
 * Compares the text that inYuan returns, or undefined for malformed input.
 */
import { expect, test } from "vitest";
import { inYuan } from "./yuan";

// 0.70 × 9.05 is 6.335, a tie, hence 6.34.
test.each([
  ["0.70", "9.05", "6.34"],
  ["0.50", "9.05", "4.53"],
  ["1.005", "1", "1.01"],
  [12.8, 7.12, "91.14"],
  ["-0.70", "9.05", "-6.34"],
  ["-0.001", "1", "0.00"],
  ["9999999999.99", "7.1234567", "71234566999.93"],
  ["1e3", "7", undefined],
  ["", "7", undefined],
  [undefined, "7", undefined],
])("%s at %s is %s yuan", (amount, rate, yuan) => {
  expect(inYuan(amount, rate)).toBe(yuan);
});
