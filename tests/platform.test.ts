/*
 * Drives the Chromium platform against a real browser and a small HTML page. Scripts go in through
 * `window.page.run`, while a second connection from `connectToWindow` supplies the clicks and keys
 * of a user. The tests share one window, one HTTP server and the recording arrays and mocks, so
 * they depend on their order: dialog numbers continue from one test to the next, and mock calls
 * add up. The last test quits the platform, after which no test could use the window.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingHttpHeaders, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { createChromiumPlatform } from "../desktop/platform/chromium/platform";
import type { ChannelSender, HostWindow, Platform, WindowOptions } from "../desktop/platform/types";
import { findBrowser } from "../scripts/lib/browser.mjs";
import { clickLast, connectToWindow } from "./support/host-windows";

// The host runtime itself, with a small host in place of the real one.
const folder = mkdtempSync(join(tmpdir(), "workbench-platform-"));
const pageFile = join(folder, "page.html");
const pageUrl = pathToFileURL(pageFile).href;
const exit = vi.fn();
const openLogs = vi.fn();
/**
 * Reads `isQuitting` at the time of the call, so it refuses every close until the last test sets
 * the flag or overrides one answer.
 */
const closeRequested = vi.fn(() => isQuitting);
const openedOutside: string[] = [];
const blocked: string[] = [];
const received: IncomingHttpHeaders[] = [];
let isQuitting = false;
let platform: Platform;
let server: Server;
let window: HostWindow;

/**
 * `changes` is spread last, so whatever a test passes wins over these defaults.
 */
function windowOptions(changes: Partial<WindowOptions> = {}): WindowOptions {
  return {
    bounds: { width: 1000, height: 700 },
    minimum: { width: 980, height: 680 },
    title: "Fixed title",
    fixedTitle: true,
    icon: "",
    background: "#ffffff",
    bridge: "window-bridge",
    // Refuses whatever it is asked about and records it. The host's own `load` of the page must
    // not end up here: a later test expects the clicked link as the sole entry.
    allowNavigation: (url) => {
      blocked.push(url);
      return false;
    },
    onNewWindow: (url) => void openedOutside.push(url),
    overrulesUnload: () => isQuitting,
    ...changes,
  };
}

const choose = (dialog: Page, name: string) => clickLast(dialog.getByRole("button", { name }));
/**
 * Runs a script in the page and resolves with the value of its last expression. Some scripts
 * therefore end in `0`, so that no function or other awkward value has to travel back.
 */
const inPage = (script: string): Promise<unknown> => window.page.run(script);

beforeAll(async () => {
  server = createServer((request, response) => {
    // The page is a file, so its JSON posts to this server are cross-origin and a preflight
    // precedes them. Leaving out `OPTIONS` keeps one entry for each real request.
    if (request.method !== "OPTIONS") received.push(request.headers);
    response.writeHead(200, { "Access-Control-Allow-Origin": request.headers.origin ?? "null", "Access-Control-Allow-Headers": "*, x-shein-local-token, content-type" });
    response.end("ok");
  });
  // Port 0 lets the system pick a free port; it is known only once the server listens, hence the
  // wait before `address()` is read.
  await new Promise<void>((done) => void server.listen(0, "127.0.0.1", done));
  // The inline script notes what exists at the very start of the page, and the iframe reports the
  // same about itself to its parent. Both look for globals named `host` plus eight hex digits.
  writeFileSync(
    pageFile,
    `<!doctype html><title>Page title</title>
     <script>window.early = typeof zarorEzudiro; window.globalsAtStart = Object.getOwnPropertyNames(window).filter((name) => /^host[0-9a-f]{8}/.test(name));</script>
     <iframe srcdoc="<script>parent.frameHasBridge = 'zarorEzudiro' in window; parent.frameGlobals = Object.getOwnPropertyNames(window).filter((name) => /^host[0-9a-f]{8}/.test(name))</script>"></iframe>
     <a id="leave" href="https://elsewhere.invalid/">leave</a><a id="outside" target="_blank" href="https://outside.invalid/">outside</a>`,
  );
  platform = createChromiumPlatform({
    applicationFolder: resolve("dist"),
    dataFolder: folder,
    browserFile: findBrowser() ?? "",
    headless: !process.env.DISPLAY,
    onSecondLaunch: () => {},
    remoteDebugging: true,
    exit,
  });
  const { port } = server.address() as AddressInfo;
  platform.session().setHeaderRule(`http://127.0.0.1:${port}/*`, "X-Shein-Local-Token", "the token");
  platform.setMenu([{ label: "帮助", items: [{ command: "reload", label: "重新加载" }, { label: "打开诊断日志", action: openLogs }] }]);
  // Another window comes first, so the prepared browser must leave its profile to that of the window.
  platform.prepareWindow?.(windowOptions());
  const other = platform.createWindow(windowOptions({ partition: "other" }));
  window = platform.createWindow(windowOptions());
  // The close handler is registered on `window` alone, so closing this one leaves `closeRequested`
  // uncalled, which the reload test relies on.
  other.close();
  window.onCloseRequested(closeRequested);
  await window.page.load({ file: pageFile });
});

afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true, force: true });
});

test("gives the page its bridge before the first script, and nothing else of the host", async () => {
  expect(await inPage("early")).toBe("object");
  expect(await inPage("[globalsAtStart, frameHasBridge, frameGlobals]")).toEqual([[], false, []]);
  // Tries to overwrite first a method of the bridge and then the bridge itself. The first
  // assignment stands outside the `try`, so it has to fail silently; the second may throw.
  expect(await inPage("zarorEzudiro.getAppInfo = null; try { zarorEzudiro = null } catch {}; typeof zarorEzudiro.getAppInfo")).toBe("function");
});

test("carries calls, failures and pushed events, and names the sender", async () => {
  const senders: ChannelSender[] = [];
  const calls: unknown[][] = [];
  platform.channels.handle("app:get-info", (sender, ...args) => {
    senders.push(sender);
    calls.push(args);
    return { text: "值" };
  });
  platform.channels.handle("app:original-publish-review", (_sender, ...args) => {
    calls.push(args);
    throw new Error("不行");
  });
  expect(await inPage("zarorEzudiro.getAppInfo('ignored')")).toEqual({ text: "值" });
  expect(await inPage("zarorEzudiro.reviewOriginalPublish().catch((error) => error.message)")).toBe("不行");
  // The bridge decides which arguments travel: `'ignored'` is dropped and leaves an empty list,
  // while the omitted argument of the second call arrives as an explicit `undefined`.
  expect(calls).toEqual([[], [undefined]]);
  expect(senders[0]).toMatchObject({ frameUrl: pageUrl, isTopFrame: true });
  expect(senders[0]?.page).toBe(window.page);

  await inPage("window.seen = []; window.stop = zarorEzudiro.onOrdersSynced((value) => seen.push(value)); 0");
  window.page.send("app:orders-synced", { at: "now" });
  await vi.waitFor(async () => expect(await inPage("seen")).toEqual([{ at: "now" }]));
  await inPage("stop()");
  // Sent after `stop()`, so `seen` must keep its single entry.
  window.page.send("app:orders-synced", { at: "later" });
  expect(await inPage("seen.length")).toBe(1);
});

test("sends the header to the local service only, replacing the page's own", async () => {
  const { port } = server.address() as AddressInfo;
  const request = (host: string): string =>
    `fetch("http://${host}:${port}/", { method: "POST", body: "{}", headers: { "Content-Type": "application/json", "x-shein-local-token": "forged" } }).then((answer) => answer.text())`;
  expect(await inPage(request("127.0.0.1"))).toBe("ok");
  expect(await inPage(request("localhost"))).toBe("ok");
  // The two requests were awaited in turn, so the order is fixed: the rule replaced the first
  // token, and the second arrived as the page wrote it.
  expect(received.map((headers) => headers["x-shein-local-token"])).toEqual(["the token", "forged"]);
});

test("keeps its title and its document, and opens no windows", async () => {
  await inPage("document.title = 'Changed'");
  // The page reads back the title that it set, while the `title` element keeps the fixed one; the
  // two are meant to differ.
  expect(await inPage("[document.title, document.querySelector('title').textContent]")).toEqual(["Changed", "Fixed title"]);
  await inPage("document.querySelector('#leave').click()");
  await inPage("document.querySelector('#outside').click()");
  await inPage("window.open('https://opened.invalid/')");
  // The link with `target="_blank"` and the `window.open` call both end in `onNewWindow`, whereas
  // the plain link goes to `allowNavigation` and is refused.
  await vi.waitFor(() => expect(openedOutside).toEqual(["https://outside.invalid/", "https://opened.invalid/"]));
  expect(blocked).toEqual(["https://elsewhere.invalid/"]);
  expect(window.page.url()).toBe(pageUrl);
});

test("reloads without asking, by the host and by the page", async () => {
  const loaded = vi.fn();
  window.page.onLoaded(loaded);
  window.page.reload();
  await vi.waitFor(() => expect(loaded).toHaveBeenCalledTimes(1));
  await inPage("location.reload()");
  await vi.waitFor(() => expect(loaded).toHaveBeenCalledTimes(2));
  expect(closeRequested).not.toHaveBeenCalled();
});

test("tells when the page's process is gone, and reloads the page", async () => {
  const gone = vi.fn();
  const loaded = vi.fn();
  window.page.onProcessGone(gone);
  // This address crashes the page's process, so the load cannot be relied on to finish. It is not
  // awaited, and a rejection is swallowed so that it does not fail the run as unhandled.
  void window.page.load({ url: "chrome://crash" }).catch(() => {});
  await vi.waitFor(() => expect(gone).toHaveBeenCalledWith(expect.objectContaining({ reason: "crashed" })));
  window.page.onLoaded(loaded);
  window.page.reload();
  await vi.waitFor(() => expect(loaded).toHaveBeenCalled());
  // The bridge has to be there again in the page that replaced the crashed one.
  expect(await inPage("typeof zarorEzudiro")).toBe("object");
});

test("shows dialogs as windows of its own; closing one cancels", async () => {
  const question = { parent: window, type: "question", title: "问题", message: "继续？", buttons: ["继续", "取消"], defaultId: 0, cancelId: 1 } as const;
  // `as const` makes the button list read-only, so each call passes a copy of it.
  const ask = (): Promise<number> => platform.dialogs.messageBox({ ...question, buttons: [...question.buttons] });
  const first = ask();
  // Each dialog has a profile folder numbered in order of opening. This test uses 1 to 4, so
  // another dialog here would shift the numbers in the next test.
  await choose((await connectToWindow(join(folder, "browser", "dialog-1"))).page, "继续");
  expect(await first).toBe(0);
  const second = ask();
  const shown = await connectToWindow(join(folder, "browser", "dialog-2"));
  await shown.page.getByRole("button", { name: "继续" }).waitFor();
  // Closing the dialog's window counts as `cancelId`, hence the answer 1 and not the default 0.
  await shown.page.close();
  expect(await second).toBe(1);

  const chosen = platform.dialogs.chooseFolder({ parent: window, title: "选择文件夹" });
  const { page } = await connectToWindow(join(folder, "browser", "dialog-3"));
  // A missing folder gives a message and leaves the dialog open, so the same dialog then takes the
  // valid path.
  await page.getByLabel("路径").fill(join(folder, "missing"));
  await page.getByRole("button", { name: "确定" }).click();
  await page.getByText("该文件夹不存在。").waitFor();
  await page.getByLabel("路径").fill(folder);
  await choose(page, "确定");
  expect(await chosen).toBe(folder);

  const target = platform.dialogs.chooseSavePath({ parent: window, title: "保存文件", defaultPath: join(folder, "订单.csv") });
  const saving = await connectToWindow(join(folder, "browser", "dialog-4"));
  // Entering a subfolder changes the directory but keeps the suggested file name.
  await saving.page.getByText("browser/").click();
  await choose(saving.page, "确定");
  expect(await target).toBe(join(folder, "browser", "订单.csv"));
});

test("asks before a chosen file is replaced", async () => {
  const taken = join(folder, "订单.csv");
  writeFileSync(taken, "mine");
  const target = platform.dialogs.chooseSavePath({ parent: window, title: "保存文件", defaultPath: taken });
  // Four dialogs follow each other, `dialog-5` to `dialog-8`: confirm the path, decline the
  // replacement, confirm the path in a fresh dialog, then replace. Declining leads back to the
  // choice of a path instead of cancelling it.
  for (const [index, name] of ["确定", "取消", "确定", "替换"].entries()) {
    const { page } = await connectToWindow(join(folder, "browser", `dialog-${index + 5}`));
    await choose(page, name);
  }
  expect(await target).toBe(taken);
});

test("offers the menu with the Alt key and leaves the focus where it is", async () => {
  const { page } = await connectToWindow(join(folder, "browser", "default"));
  await inPage("document.body.innerHTML = '<input>'; document.querySelector('input').focus(); addEventListener('keydown', ({ key }) => (window.lastKey = key)); 0");
  await page.keyboard.press("Alt");
  await page.keyboard.press("Space");
  await page.keyboard.press("a");
  await page.keyboard.press("Escape"); // closes the menu and nothing else
  // Space and "a" went into the input although the menu was on offer, and the Escape that closed
  // the menu never reached the page.
  expect(await inPage("[document.querySelector('input').value, lastKey]")).toEqual([" a", "a"]);
  await page.keyboard.press("Escape");
  expect(await inPage("lastKey")).toBe("Escape");
  expect(openLogs).not.toHaveBeenCalled();
  await page.keyboard.press("Alt");
  // A fixed point that has to hit the entry whose action is `openLogs`; it depends on the layout
  // of the menu.
  await page.mouse.click(40, 16);
  await vi.waitFor(() => expect(openLogs).toHaveBeenCalledTimes(1));
});

test("asks the host before the window closes, and overrules an unsaved page once the host quits", async () => {
  const user = await connectToWindow(join(folder, "browser", "default"));
  await inPage("addEventListener('beforeunload', (event) => event.preventDefault()); 0");
  await user.page.close({ runBeforeUnload: true }); // what the close button does
  await vi.waitFor(() => expect(closeRequested).toHaveBeenCalledTimes(1));
  expect(window.exists()).toBe(true);

  // The host agrees, but the page has unsaved work and the host is not quitting.
  closeRequested.mockReturnValueOnce(true);
  window.close();
  await vi.waitFor(() => expect(closeRequested).toHaveBeenCalledTimes(2));
  // That a window stays open cannot be waited for, so the page gets half a second to disappear
  // before it is asked for a sign of life.
  await new Promise((done) => void setTimeout(done, 500));
  expect(await inPage("1 + 1")).toBe(2);

  // One flag changes two answers: `closeRequested` now agrees, and `overrulesUnload` sets the
  // page's `beforeunload` aside.
  isQuitting = true;
  platform.app.quit();
  await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(0));
  expect(window.exists()).toBe(false);
});
