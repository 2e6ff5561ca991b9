import { type ChildProcess, spawn } from "node:child_process";
import { rmSync } from "node:fs";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import type { WindowFrame } from "../types";
import { connectToBrowser, type BrowserSession } from "./browser-connection";
import { browserSwitches } from "./browser-switches";

const CLOSE_PATIENCE_MS = 5000;

/** How a browser ends at once when another one still holds its profile: it hands its window over, or gives up. */
const PROFILE_HELD: readonly unknown[] = [0, 21];
/** The browser of a host that was killed needs some seconds to notice. */
const PROFILE_PATIENCE_MS = 10_000;

export interface LaunchRequest extends WindowFrame {
  /** Names the profile folder; only the default profile is kept after the window has closed. */
  profile: string;
  keepProfile: boolean;
}

export interface LaunchedWindow {
  browser: BrowserSession;
  /** The one page of the window. */
  session: BrowserSession;
  targetId: string;
  /** The window, or its whole browser, is gone. */
  closed: Promise<void>;
  /** Holds what the browser keeps for this window. */
  folder: string;
  /** Ends the browser of this window without asking its page. */
  end(): Promise<void>;
}

/** Gives the windows the pictures of the sample data, which lie under names that no real host has. */
export interface DevelopmentService {
  /** Hash of the key that its certificate holds. */
  key: string;
  baseUrl: string;
}

export type LaunchBrowser = (request: LaunchRequest) => Promise<LaunchedWindow>;

export interface BrowserLauncher {
  launch: LaunchBrowser;
  /** Starts the browser of a window that will be asked for soon; it ends when another window is asked for instead. */
  prepare(request: LaunchRequest): void;
}

/** Every host window is a browser of its own with one application window: no tabs, no address line. */
export function createBrowserLauncher(collaborators: {
  browserFile: string;
  headless: boolean;
  remoteDebugging: boolean;
  developmentService?: DevelopmentService;
  profilesFolder: () => string;
}): BrowserLauncher {
  let prepared: { profile: string; window: Promise<LaunchedWindow>; ended?: Promise<void> } | undefined;
  const open = async (request: LaunchRequest, patientUntil = Date.now() + PROFILE_PATIENCE_MS): Promise<LaunchedWindow> => {
    const { profile, keepProfile, bounds, title, background } = request;
    const folder = join(collaborators.profilesFolder(), profile);
    if (!keepProfile) rmSync(folder, { recursive: true, force: true });

    const firstPage = `<title>${escapeHtml(title)}</title><body style="background:${background}">`;
    const args = [
      ...browserSwitches(collaborators.headless),
      `--user-data-dir=${folder}`,
      `--app=data:text/html;charset=utf-8,${encodeURIComponent(firstPage)}`,
      `--window-size=${bounds.width},${bounds.height}`,
    ];
    if (bounds.x !== undefined && bounds.y !== undefined) args.push(`--window-position=${bounds.x},${bounds.y}`);
    const service = collaborators.developmentService;
    // The last one keeps the browser from warning the member of the two before.
    if (service) args.push(`--ignore-certificate-errors-spki-list=${service.key}`, `--host-resolver-rules=MAP *.example ${new URL(service.baseUrl).host}`, "--test-type");
    if (collaborators.remoteDebugging) args.push("--remote-debugging-port=0");

    // A group of its own: Ctrl+C on the terminal reaches the host alone, which closes its windows in order.
    const child = spawn(collaborators.browserFile, args, {
      stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
      detached: process.platform !== "win32",
    });
    const exited = new Promise<void>((resolve) => {
      child.once("exit", () => resolve());
      child.once("error", () => resolve());
    });
    // It would take its time to notice, and write into its folder until then.
    const kill = (): void => killGroup(child);
    process.once("exit", kill);
    void exited.then(() => process.off("exit", kill));
    const { browser, session: sessionOf, closed: disconnected } = connectToBrowser(child.stdio[3] as Writable, child.stdio[4] as Readable);
    const end = async (): Promise<void> => {
      await browser.send("Browser.close").catch(() => {}); // gone already
      await Promise.race([exited, wait(CLOSE_PATIENCE_MS, undefined, { ref: false })]);
      kill();
      await exited;
      if (!keepProfile) rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    };
    try {
      const targetId = await firstPageOf(browser);
      const { sessionId } = await browser.send("Target.attachToTarget", { targetId, flatten: true });
      const session = sessionOf(sessionId);
      await arrival(session);
      const pageClosed = new Promise<void>((resolve) => {
        browser.on("Target.targetDestroyed", (gone) => gone.targetId === targetId && resolve());
      });
      return { browser, session, targetId, folder, closed: Promise.race([pageClosed, disconnected]), end };
    } catch (error) {
      await end();
      if (PROFILE_HELD.includes(child.exitCode) && Date.now() < patientUntil) {
        await wait(500);
        return open(request, patientUntil);
      }
      // Without a window only the terminal is left to say so.
      console.error(`浏览器无法启动，请检查它能否单独打开：${collaborators.browserFile}`);
      throw error;
    }
  };
  return {
    async launch(request) {
      const ready = prepared;
      if (ready && ready.profile !== request.profile) {
        ready.ended ??= ready.window.then((window) => window.end(), () => {});
      } else if (ready) {
        prepared = undefined;
        if (!ready.ended) return ready.window;
        await ready.ended; // two browsers cannot share a profile
      }
      return open(request);
    },
    prepare(request) {
      prepared = { profile: request.profile, window: open(request) };
      prepared.window.catch(() => {}); // told to whoever asks for the window
    },
  };
}

function killGroup(child: ChildProcess): void {
  if (child.pid === undefined) return;
  if (process.platform === "win32") {
    child.kill();
    return;
  }
  try {
    process.kill(-child.pid, "SIGKILL");
  } catch {
    // The whole group has ended.
  }
}

async function firstPageOf(browser: BrowserSession): Promise<string> {
  const found = new Promise<string>((resolve) => {
    browser.on("Target.targetCreated", ({ targetInfo }) => targetInfo.type === "page" && resolve(targetInfo.targetId));
  });
  await browser.send("Target.setDiscoverTargets", { discover: true });
  return found;
}

/** Waits for the window's first document; a later arrival would replace what comes next. */
async function arrival(session: BrowserSession): Promise<void> {
  const arrived = new Promise<void>((resolve) => void session.once("Page.frameNavigated", () => resolve()));
  await session.send("Page.enable");
  const { frameTree } = await session.send("Page.getFrameTree");
  if (!frameTree.frame.url.startsWith("data:")) await arrived;
}

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}
