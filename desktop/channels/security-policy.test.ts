/*
 * Tables of addresses and senders pin down what the desktop host lets a page navigate to, open,
 * download and ask for. Rows carry the input and the expected boolean, and the refused ones differ
 * from an allowed one in a single respect where possible, such as the port, the path or
 * credentials. The functions under test keep no state, so cases can be added in any order.
 */
import { describe, expect, it } from "vitest";
import type { HostPage } from "../platform/types";
import { isAllowedDownloadUrl, isAllowedExternalUrl, isAllowedRendererNavigation, isTrustedIpcSender } from "./security-policy";

/**
 * The non-ASCII folder makes the rows percent-encoded while this path is not, so a match needs
 * decoding first and a plain text comparison would fail.
 */
const indexPath = "/opt/工作台/workbench/index.html";
const core = "http://127.0.0.1:17891";

describe("security policy", () => {
  // A dev server address, when given, decides alone: the index file that passes in the first row
  // is refused once devServerUrl is set. With neither value nothing is allowed.
  it.each([
    ["file:///opt/%E5%B7%A5%E4%BD%9C%E5%8F%B0/workbench/index.html#/orders", { indexPath }, true],
    ["file:///opt/%E5%B7%A5%E4%BD%9C%E5%8F%B0/workbench/index.html?a=1", { indexPath }, true],
    ["file:///opt/%E5%B7%A5%E4%BD%9C%E5%8F%B0/workbench/other.html", { indexPath }, false],
    ["file://server/share/index.html", { indexPath }, false],
    ["file:///opt/a%2Fb/index.html", { indexPath }, false],
    ["http://127.0.0.1/opt/workbench/index.html", { indexPath }, false],
    ["file:///opt/workbench/index.html", {}, false],
    ["http://localhost:5173/any?x#y", { devServerUrl: "http://localhost:5173/", indexPath }, true],
    ["http://localhost:5174/", { devServerUrl: "http://localhost:5173", indexPath }, false],
    ["http://me:pw@localhost:5173/", { devServerUrl: "http://localhost:5173" }, false],
    ["file:///opt/%E5%B7%A5%E4%BD%9C%E5%8F%B0/workbench/index.html", { devServerUrl: "http://localhost:5173", indexPath }, false],
    ["not an address", { indexPath }, false],
  ])("navigation to %s with %o: %s", (target, place, allowed) => {
    expect(isAllowedRendererNavigation(target, place)).toBe(allowed);
  });

  it.each([
    ["https://example.com/a", true],
    ["https://user@example.com/", false],
    ["mailto:a@example.com", false],
    ["file:///etc/passwd", false],
    ["javascript:alert(1)", false],
  ])("external link %s: %s", (target, allowed) => {
    expect(isAllowedExternalUrl(target)).toBe(allowed);
  });

  // A bare "?" passes because URL parsing leaves its search string empty, whereas "?all=1" does
  // not. "localhost" is a different origin from 127.0.0.1.
  it.each([
    [`${core}/api/logs/export`, true],
    [`${core}/api/logs/export?`, true],
    [`${core}/api/logs/export?all=1`, false],
    [`${core}/api/logs/export/`, false],
    [`${core}/api/settings`, false],
    ["http://localhost:17891/api/logs/export", false],
    ["http://127.0.0.1:17892/api/logs/export", false],
  ])("download %s: %s", (target, allowed) => {
    expect(isAllowedDownloadUrl(target, core)).toBe(allowed);
  });

  it("trusts the top frame of the expected page only", () => {
    // Pages are compared by identity, so the second empty object below is a different page.
    const page = {} as HostPage;
    const sender = { page, frameUrl: "", isTopFrame: true };
    expect(isTrustedIpcSender(sender, page)).toBe(true);
    expect(isTrustedIpcSender({ ...sender, isTopFrame: false }, page)).toBe(false);
    expect(isTrustedIpcSender(sender, {} as HostPage)).toBe(false);
    expect(isTrustedIpcSender(sender, undefined)).toBe(false);
  });
});
