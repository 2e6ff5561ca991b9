// @vitest-environment jsdom
import "../test-page";
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { FirstUseGuide } from "./first-use-guide";
import { guideStorageKey, readGuideProgress } from "./guide-progress";

// Clears the browser's storage but not the guide's in-memory progress, which lasts for the whole
// module. That is why each rendering test with an account uses an id of its own.
beforeEach(() => localStorage.clear());

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const isOpen = () => screen.queryByText("Corvel ERP · 使用说明") !== null;
const press = (caption: string) => fireEvent.click(screen.getByText(caption));
const stored = (account: string) => localStorage.getItem(guideStorageKey(account));

// Step 5 is the last of six, counted from zero, so the reopened guide shows 6 / 6.
it("opens for a new member and remembers how far they came", () => {
  const { unmount } = render(<FirstUseGuide accountId="new" />);
  expect(isOpen()).toBe(true);
  expect(screen.getByText("上一步").closest("button")?.disabled).toBe(true);
  press("订单与帮助");
  expect(screen.getByText("常见问题")).toBeTruthy();
  press("完成引导");
  expect(stored("new")).toBe('{"version":1,"seen":true,"completed":true,"step":5}');
  unmount();
  render(<FirstUseGuide accountId="new" />);
  expect(isOpen()).toBe(false);
  fireEvent.click(screen.getByRole("button", { name: "打开Corvel ERP使用说明" }));
  expect(screen.getByText("阅读步骤 6 / 6")).toBeTruthy();
});

// The second mount stays closed although nothing was written, which proves that the in-memory
// progress is consulted.
it("stays closed for the page's lifetime where nothing can be stored", () => {
  // The spy sits on the prototype, where the setItem of window.localStorage comes from.
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  const { unmount } = render(<FirstUseGuide accountId="private" />);
  press("下一步");
  expect(screen.getByText("本机未能保存阅读进度，下次启动可能再次提示。")).toBeTruthy();
  unmount();
  render(<FirstUseGuide accountId="private" />);
  expect(isOpen()).toBe(false);
});

// Leaving for a screen without changing the step still stores a record, with step 0.
it("leads to a screen and closes", () => {
  render(<FirstUseGuide accountId="leaving" />);
  press("打开设置 ↗");
  expect([window.location.hash, stored("leaving")]).toEqual(["#/settings", expect.stringContaining('"step":0')]);
});

// The missing status element matters too: without an account, the warning about unsaved progress
// must not appear.
it("keeps nothing without an account", () => {
  render(<FirstUseGuide />);
  expect(isOpen()).toBe(false);
  fireEvent.click(screen.getByRole("button", { name: "打开Corvel ERP使用说明" }));
  press("下一步");
  expect([localStorage.length, screen.queryByRole("status")]).toEqual([0, null]);
});

// With six steps, 9 is cut to 5, and 1.5 is no whole number and becomes 0. A completed of 1 isn't
// true. Another version, a seen that isn't boolean, or broken JSON discards the whole record.
it.each([
  ['{"version":1,"seen":true,"completed":1,"step":9}', { seen: true, completed: false, step: 5 }],
  ['{"version":1,"seen":true,"step":1.5}', { seen: true, completed: false, step: 0 }],
  ['{"version":2,"seen":true,"step":3}', { seen: false, completed: false, step: 0 }],
  ['{"version":1,"seen":"yes"}', { seen: false, completed: false, step: 0 }],
  ["{", { seen: false, completed: false, step: 0 }],
])("reads the record %s", (record, progress) => {
  // The key is written out to pin its format: " a/b " is trimmed and encoded to a%2Fb.
  localStorage.setItem("corvel-erp:first-use-guide:v1:a%2Fb", record);
  expect(readGuideProgress(localStorage, " a/b ", 6)).toEqual(progress);
});
