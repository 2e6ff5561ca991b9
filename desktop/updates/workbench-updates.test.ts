/*
 * Drives the update feature through its channels, from the check to the start of the installer. A
 * local HTTP server supplies the release data and the installer, and a hand-made update client
 * turns feed addresses into requests to it and raises the events that the controller listens to.
 * Tests change `served` to alter what the server answers and `host` to alter what the member and
 * the application do. Each test has a fresh folder and server. The last part checks the version,
 * release, address and error text rules on their own.
 */
import { createHash } from "node:crypto";
import { createWriteStream, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { SoftwareUpdateState } from "../../contracts/bridge";
import type { ChannelHandler, ChannelSender, HostWindow, MessageBox, UpdateClient } from "../platform/types";
import { friendlyError } from "./friendly-error";
import { allowedUpdateUrl, FEED_URL, normalizeFeedUrl } from "./update-feed";
import { isNewerVersion, validateRelease } from "./release-metadata";
import { installWorkbenchUpdates } from "./workbench-updates";

/**
 * Longer than the 1,000 bytes that the server sends first, so a download can be held up in the
 * middle.
 */
const content = Buffer.alloc(300_000, "installer");
const url = "2.1.275/QUENTA-workbench-Setup-2.1.275.exe";
/**
 * Size and digest are computed from the content, so the announcement matches the served bytes
 * until a test replaces one of them.
 */
const file = { url, size: content.length, sha512: createHash("sha512").update(content).digest("base64") };
const release = {
  appId: "com.quenta.fernlow",
  platform: "win32",
  arch: "x64",
  version: "2.1.275",
  files: [file],
  path: url,
  sha512: file.sha512,
  releaseNotes: "",
  releaseDate: "2026-01-31T08:00:00.000Z",
};

let server: Server;
let folder: string;
/**
 * Read anew at each request, so a test can change the answer between two calls.
 */
let served: { release: object; installer: Buffer; isSlow: boolean };

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), "updates-"));
  served = { release, installer: content, isSlow: false };
  server = createServer((request, response) => {
    if (request.url?.endsWith("latest.json")) return response.end(JSON.stringify(served.release));
    if (!request.url?.endsWith(url)) return response.writeHead(404).end();
    // A slow answer sends the first 1,000 bytes and stays open. Such a download cannot complete by
    // itself and ends only when it is cancelled.
    response.write(served.installer.subarray(0, 1_000));
    return served.isSlow ? undefined : response.end(served.installer.subarray(1_000));
  });
  // Port 0 lets the system choose a free port. The client reads that port when it is created, so
  // the server must be listening first.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
});
afterEach(() => {
  vi.useRealTimers();
  // `close` does not end connections with a request still open, such as a slow download, so they
  // are cut first.
  server.closeAllConnections();
  server.close();
});

/** An update client that asks a local server for whatever lies under the feed's address. */
function createClient(currentVersion: string) {
  const address = server.address();
  const origin = `http://127.0.0.1:${typeof address === "object" && address ? address.port : 0}/`;
  const reactions: Record<string, (value: never) => void> = {};
  // Keeps one reaction for each event name; a later registration replaces the earlier one.
  const on = (name: string) => (reaction: (value: never) => void) => void (reactions[name] = reaction);
  // Refuses everything until a request filter is installed, so a feature that forgot to install
  // one would fail each request here.
  let allows: (url: string) => boolean = () => false;
  let isSupported: (release: unknown) => void;
  const get = async (path: string, signal?: AbortSignal) => {
    const target = FEED_URL + path;
    // The filter judges the real feed address. Only then is the address changed to the local
    // server, so the filter is tested with what it would see in use.
    if (!allows(target)) throw new Error("ERR_BLOCKED_BY_CLIENT");
    const response = await fetch(target.replace(FEED_URL, origin), signal ? { signal } : {});
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    return response;
  };
  const client: UpdateClient = {
    session: {
      direct: async () => undefined,
      fetch,
      setHeaderRule: () => undefined,
      setRequestFilter: (filter) => void (allows = filter),
    },
    configure: (settings) => void (isSupported = settings.isSupported),
    async check() {
      const updateInfo = (await (await get("latest.json")).json()) as typeof release;
      // Asked before any event is raised, so an exception here rejects the check without
      // announcing a release.
      isSupported(updateInfo);
      // The event comes before the result is returned, so the controller has already set its
      // status when `check` resolves. Anything but the same version counts as available here, even
      // an older one; the controller has to compare.
      reactions[updateInfo.version === currentVersion ? "none" : "available"]?.(updateInfo as never);
      return { updateInfo };
    },
    createCancellation() {
      const controller = new AbortController();
      return {
        signal: controller.signal,
        cancel: () => controller.abort(),
        // A getter, so the controller sees a cancellation that happens after it received the
        // object.
        get cancelled() {
          return controller.signal.aborted;
        },
      };
    },
    async download(cancellation) {
      // The signal is an extra of this client's own cancellation object that the shared type does
      // not show, hence the cast.
      const { signal } = cancellation as unknown as { signal: AbortSignal };
      const path = join(folder, "setup.exe");
      const response = await get(url, signal);
      // Raised once with fixed figures as soon as the answer begins, which gives the tests one
      // predictable step at 40 percent.
      reactions["progress"]?.({ percent: 40, transferred: 1_000, bytesPerSecond: 500 } as never);
      // Passing the signal makes a cancellation break off the writing too, so the promise rejects
      // instead of waiting for a slow answer.
      await pipeline(Readable.fromWeb(response.body as never), createWriteStream(path), { signal });
      return [path];
    },
    quitAndInstall: vi.fn(),
    onAvailable: on("available"),
    onNotAvailable: on("none"),
    onProgress: on("progress"),
    onError: on("error"),
  };
  return client;
}

/**
 * The version defaults to one below the served 2.1.275, so a check finds an update unless a test
 * asks for something else.
 */
function install({ version = "2.1.274", arch = "x64" } = {}) {
  const client = createClient(version);
  const handlers = new Map<string, ChannelHandler>();
  const pushed: SoftwareUpdateState[] = [];
  const boxes: MessageBox[] = [];
  // `choice` is the index of the pressed button: 1 is quit and install, 0 is later. `duringBox`
  // runs while the question is open, before the answer is given.
  const host = { isQuitting: false, choice: 1, duringBox: () => undefined as void };
  const window = {
    exists: () => true,
    setProgress: vi.fn(),
    page: { send: (_: string, state: SoftwareUpdateState) => pushed.push(state) },
  };
  const updates = installWorkbenchUpdates({
    platform: {
      app: { isPackaged: true, version } as never,
      channels: { handle: (name, handler) => handlers.set(name, handler), remove: () => undefined },
      dialogs: {
        messageBox: async (box: MessageBox) => {
          boxes.push(box);
          host.duringBox();
          return host.choice;
        },
      } as never,
      updateClient: () => client,
    },
    userDataDir: folder,
    assertTrustedIpcSender: ({ isTopFrame }) => {
      if (!isTopFrame) throw new Error("Untrusted IPC sender.");
    },
    getWindow: () => window as unknown as HostWindow,
    log: { info: vi.fn(), warn: vi.fn(), error: vi.fn() },
    isQuitting: () => host.isQuitting,
    system: { platform: "win32", arch },
  });
  // Calls the registered handler as a page would, so the sender check is tested too. An unknown
  // operation fails at once, as no handler is found.
  const call = async (operation: string, value?: unknown, isTopFrame = true) =>
    (await handlers.get(`app:${operation}`)!({ isTopFrame } as ChannelSender, value)) as SoftwareUpdateState;
  return { call, client, updates, pushed, boxes, host, window };
}

/**
 * The common starting point for installation tests: the release has been found, and its installer
 * has been verified and lies in the folder.
 */
async function installDownloaded() {
  const host = install();
  await host.call("check-software-update");
  expect(await host.call("download-software-update")).toMatchObject({ status: "downloaded", version: "2.1.275" });
  return host;
}

describe("an update", () => {
  it("is found, downloaded, checked and installed after a question", async () => {
    const { call, client, pushed, boxes, window } = await installDownloaded();
    expect(await call("install-software-update")).toMatchObject({ status: "installing" });
    expect(client.quitAndInstall).toHaveBeenCalledOnce();
    expect(boxes[0]).toMatchObject({ message: "安装 V2.1.275 并重启软件？", buttons: ["稍后安装", "退出并安装"] });
    // The full sequence of states sent to the page. "verifying" appears twice, because the file is
    // checked after the download and again right before the installation.
    expect(pushed.map((state) => [state.status, state.percent])).toEqual([
      ["checking", undefined],
      ["available", undefined],
      ["downloading", 0],
      ["downloading", 40],
      ["verifying", undefined],
      ["downloaded", undefined],
      ["verifying", undefined],
      ["installing", undefined],
    ]);
    // One value for each of the eight states: the percentage divided by 100, so 40 becomes 0.4, or
    // -1 where the state carries none.
    expect(window.setProgress.mock.calls.map(([value]) => value as number)).toEqual([-1, -1, 0, 0.4, -1, -1, -1, -1]);
  });

  it("can be cancelled and downloaded again", async () => {
    const { call, pushed } = install();
    await call("check-software-update");
    served.isSlow = true;
    const download = call("download-software-update");
    // Waits until the transfer is under way, so the cancellation meets an open download and not
    // one that is still being prepared.
    await vi.waitFor(() => expect(pushed.at(-1)).toMatchObject({ percent: 40 }));
    // A check during a download changes nothing and returns the present state.
    expect(await call("check-software-update")).toMatchObject({ status: "downloading" });
    expect(await call("cancel-software-update")).toMatchObject({ status: "cancelling" });
    // The same promise that began the download resolves, rather than rejects, with the release
    // available again.
    expect(await download).toMatchObject({ status: "available", message: "下载已取消，可以稍后重新下载。" });
    served.isSlow = false;
    expect(await call("download-software-update")).toMatchObject({ status: "downloaded" });
  });

  // The first installer has the announced length and fails on its digest; the second is too long
  // and already fails on its size.
  it.each([
    ["other content", Buffer.alloc(content.length, "malicious")],
    ["one byte more", Buffer.concat([content, Buffer.from("x")])],
  ])("is refused with %s than announced", async (_, installer) => {
    const { call, client } = install();
    served.installer = installer;
    await call("check-software-update");
    const failure = { status: "error", message: "安装包完整性校验失败，请重新下载。", version: "2.1.275" };
    expect(await call("download-software-update")).toMatchObject(failure);
    // Installing returns the same error state, version and message included, because nothing has
    // reached "downloaded".
    expect(await call("install-software-update")).toMatchObject(failure);
    expect(client.quitAndInstall).not.toHaveBeenCalled();
  });

  it("is refused when the installer changed after the download", async () => {
    const { call, client } = await installDownloaded();
    // The length stays the same, so only the second digest calculation can notice the change.
    writeFileSync(join(folder, "setup.exe"), Buffer.alloc(content.length, "malicious"));
    expect(await call("install-software-update")).toMatchObject({ status: "error" });
    expect(client.quitAndInstall).not.toHaveBeenCalled();
    // No new check is needed: the failed installation dropped the file but kept the release.
    expect(await call("download-software-update")).toMatchObject({ status: "downloaded" });
  });

  it("waits when the member declines, and while the application cannot end", async () => {
    const { call, client, boxes, host } = await installDownloaded();
    host.choice = 0;
    expect(await call("install-software-update")).toMatchObject({ status: "downloaded" });
    host.choice = 1;
    host.isQuitting = true;
    expect(await call("install-software-update")).toMatchObject({ status: "downloaded" });
    // Still one box: the attempt made while the application was quitting ended without a question.
    expect(boxes).toHaveLength(1);
    host.isQuitting = false;
    // A relocation that begins while the installer is being checked.
    host.duringBox = () => void setTimeout(() => (host.isQuitting = true));
    expect(await call("install-software-update")).toMatchObject({ status: "downloaded" });
    expect(client.quitAndInstall).not.toHaveBeenCalled();
  });
});

describe("a check", () => {
  it("finds nothing newer, or says why it failed", async () => {
    expect(await install({ version: "2.1.275" }).call("check-software-update")).toMatchObject({ status: "up_to_date" });
    const incomplete = { status: "error", message: "更新信息不完整，请稍后重新检查。" };
    // The client announces 2.1.275 as available, but against 2.2.0 the second part differs by -1,
    // so the controller reports an error.
    expect(await install({ version: "2.2.0" }).call("check-software-update")).toMatchObject(incomplete);
    const { call } = install();
    // JSON leaves out undefined fields, so the release arrives without a date.
    served.release = { ...release, releaseDate: undefined };
    expect(await call("check-software-update")).toMatchObject(incomplete);
    served.release = release;
    // An error does not block the next check, which finds the repaired release.
    expect(await call("check-software-update")).toMatchObject({ status: "available" });
  });

  it("runs by itself after the start, unless it was switched off", async () => {
    // Only these two functions are replaced, so promises and file operations go on as usual while
    // the test moves the clock.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const first = install();
    first.updates.start();
    vi.advanceTimersByTime(8_000);
    // The status is set before the first `await` of the check, so it can be read right after the
    // clock has moved.
    expect(first.updates.getState().status).toBe("checking");

    const second = install();
    second.updates.start();
    // The timer is already waiting at this point, so switching the check off has to clear it as
    // well as store the choice.
    expect(await second.call("set-software-update-auto-check", false)).toMatchObject({ autoCheck: false, status: "idle" });
    vi.advanceTimersByTime(8_000);
    expect(second.updates.getState().status).toBe("idle");
    expect(readFileSync(join(folder, "software-update-preferences.json"), "utf8")).toBe('{"autoCheck":false}\n');
    // A third installation in the same folder reads the stored choice when it is created.
    expect(install().updates.getState().autoCheck).toBe(false);
    await expect(second.call("set-software-update-auto-check", "no")).rejects.toThrow();
  });

  it("is not offered on another system, after the end or to another page", async () => {
    // The release is for x64, and on arm64 the feature starts without an updater, which gives
    // "disabled".
    const other = install({ arch: "arm64" });
    expect(await other.call("check-software-update")).toMatchObject({ status: "disabled" });
    const { call, updates, pushed } = install();
    await expect(call("check-software-update", undefined, false)).rejects.toThrow("Untrusted");
    updates.dispose();
    // After disposal the call still answers, but with the unchanged state and without sending
    // anything to the page.
    expect(await call("check-software-update")).toMatchObject({ status: "idle" });
    expect(pushed).toEqual([]);
  });
});

it("accepts only complete releases of this application", () => {
  // Drops the outer `path` and `sha512`, so a changed file entry is judged by itself and not
  // refused for disagreeing with them.
  const withFile = (changes: object) => ({ files: [{ ...file, ...changes }], path: undefined, sha512: undefined });
  // The largest size still accepted; one byte more is among the refused cases below.
  expect(validateRelease({ ...release, ...withFile({ size: 2 ** 31 }) })).toMatchObject({ size: 2 ** 31 });
  // Each change touches the identity or the form of the version, which is checked first and has
  // its own message.
  const foreign = [{ appId: "x" }, { platform: "darwin" }, { arch: "arm64" }, { version: "2.1.275-beta" }, { version: "v2.1.275" }, { version: "02.1.275" }];
  for (const changes of foreign) expect(() => validateRelease({ ...release, ...changes })).toThrow("更新包与当前软件不匹配");
  // Each entry breaks one rule of completeness. The last one removes the base64 padding: it still
  // decodes to 64 bytes but is not the exact text that encoding them gives.
  const incomplete = [
    { files: [file, file] },
    { packages: {} },
    { stagingPercentage: 100 },
    { releaseNotes: [] },
    { sha512: "other" },
    withFile({ url: "2.1.275/other.exe" }),
    withFile({ size: 0 }),
    withFile({ size: 2 ** 31 + 1 }),
    withFile({ sha512: file.sha512.replace(/=+$/, "") }),
  ];
  for (const changes of incomplete) expect(() => validateRelease({ ...release, ...changes })).toThrow("更新信息不完整");
});

it("compares versions number by number", () => {
  // Compared as text, 2.1.10 would come before 2.1.9; as numbers, the last part differs by 1.
  expect(["2.1.10", "2.2.0", "3.0.0"].every((version) => isNewerVersion(version, "2.1.9"))).toBe(true);
  expect(["2.1.9", "2.0.99", "1.9.9"].some((version) => isNewerVersion(version, "2.1.9"))).toBe(false);
});

it("keeps the update session inside the feed", () => {
  // A query is allowed, and escapes are looked for only in the part before it.
  expect(allowedUpdateUrl(`${FEED_URL}latest.yml?noCache=1`)).toBe(true);
  const { host, protocol } = new URL(FEED_URL);
  // These differ from the feed in origin, folder or form. `../other` leaves the folder once
  // parsed, while `..%2fother` stays inside it as text and is caught by the search for escaped
  // separators.
  const outside = [
    "https://other.example/updates/standard/win-x64/latest.yml",
    `${FEED_URL}..%2fother`,
    `${FEED_URL}../other`,
    `${FEED_URL}latest.yml#part`,
    FEED_URL.replace(`${protocol}//`, `${protocol}//user@`),
    FEED_URL.replace("https:", "http:"),
    FEED_URL.replace(host, `${host}:444`),
    "latest.yml",
  ];
  for (const url of outside) expect(allowedUpdateUrl(url), url).toBe(false);
  // Parsing turns `/%2e%2e/` into a plain `/`, so that address is refused only because the
  // original text is examined as well.
  for (const url of ["http://a.example/", "https://a.example/x", "https://a.example/?a", "https://a.example/%2e%2e/", undefined]) {
    expect(() => normalizeFeedUrl(url), url).toThrow("Invalid bundled update feed");
  }
});

// The last case holds 429 inside 14290: the digits around it prevent a match, so it gets the
// general message about the connection.
it.each([
  [{ statusCode: 429, message: "" }, "下载服务暂时繁忙，请稍后重试。"],
  [{ code: "ERR_CHECKSUM_MISMATCH" }, "安装包完整性校验失败，请重新下载。"],
  [{ code: "ENOSPC" }, "磁盘空间不足，请清理空间后重试下载。"],
  [new Error("HTTP 404"), "更新版本暂未发布，请稍后重新检查。"],
  [new Error("port 14290 refused"), "连接更新服务器失败，请检查网络或代理后重试。"],
])("explains %o", (error, text) => {
  expect(friendlyError(error)).toBe(text);
});
