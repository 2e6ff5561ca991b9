/*
 * Checks how downloads end by playing the browser's part with an event emitter over a real
 * temporary folder. Four downloads take the four ways out: saved, not writable, broken off, and
 * cancelled by the member.
 */
import { EventEmitter } from "node:events";
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import type { BrowserSession } from "./browser-connection";
import { placeDownloads } from "./downloads";

const folder = mkdtempSync(join(tmpdir(), "downloads-"));
afterEach(() => rmSync(folder, { recursive: true, force: true }));

it("tells of each file that did not reach its place, and leaves nothing behind", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const browser = Object.assign(new EventEmitter(), { send: vi.fn(async () => ({})) });
  const failures: string[] = [];
  await placeDownloads(browser as unknown as BrowserSession, folder, {
    // The folder "missing" does not exist, so copying into it fails. Undefined stands for a member
    // who chose no place, which is not a failure and must not be told.
    choosePath: async (name) => (name === "cancelled" ? undefined : join(folder, name === "unwritable" ? "missing/file" : name)),
    tellFailure: async (name) => void failures.push(name),
  });
  for (const name of ["saved", "unwritable", "broken", "cancelled"]) {
    writeFileSync(join(folder, `guid-${name}`), "内容");
    browser.emit("Browser.downloadWillBegin", { guid: `guid-${name}`, suggestedFilename: name });
    // It may follow at once, because the waiting entry for the guid is set before the path is
    // asked for.
    browser.emit("Browser.downloadProgress", { guid: `guid-${name}`, state: name === "broken" ? "canceled" : "completed" });
  }
  // Copying and removing go on after the events, so the folder is polled until only the saved file
  // is left.
  await vi.waitFor(() => expect(readdirSync(folder)).toEqual(["saved"]));
  expect(failures.sort()).toEqual(["broken", "unwritable"]);
  expect([readFileSync(join(folder, "saved"), "utf8"), existsSync(join(folder, "broken"))]).toEqual(["内容", false]);
});
