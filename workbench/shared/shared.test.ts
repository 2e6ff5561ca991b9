/*
 * Checks the shared formatters at their edges: unit boundaries, sizes beyond the largest unit, and
 * values that can't be read.
 */
import { expect, it } from "vitest";
import { formatDateTime } from "./date-time";
import { formatBytes } from "./format-bytes";

it.each([
  [1023, "1023 B"],
  [1536, "1.5 KB"],
  [150 * 1024, "150 KB"],
  [1024 ** 2, "1.0 MB"],
  [3000 * 1024 ** 4, "3000 TB"],
  [-5, "0 B"],
  ["x", "0 B"],
])("formats %s bytes", (bytes, text) => expect(formatBytes(bytes)).toBe(text));

it("shows a time, or the text for a missing or unreadable one", () => {
  // Without a zone the string means local time, so the expected text holds on any machine.
  expect(formatDateTime("2026-03-04T05:06:07")).toBe("2026/03/04 05:06:07");
  expect([formatDateTime(""), formatDateTime("?"), formatDateTime("?", "—", "时间无效")]).toEqual(["—", "—", "时间无效"]);
});
