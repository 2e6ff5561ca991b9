import { rmSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import type { BrowserContext, CDPSession, Page } from "playwright-core";
import type { Rectangle } from "../types";

// Required rather than imported: an import reads the whole package twice, which costs the start a tenth of a second.
const { chromium } = createRequire(import.meta.url)("playwright-core") as typeof import("playwright-core");

export interface LaunchRequest {
  /** Names the profile folder; only the default profile is kept after the window has closed. */
  profile: string;
  keepProfile: boolean;
  bounds: Partial<Rectangle> & { width: number; height: number };
  title: string;
  background: string;
}

export interface LaunchedWindow {
  context: BrowserContext;
  page: Page;
  session: CDPSession;
  /** Ends the browser of this window without asking its page. */
  end(): Promise<void>;
}

/** Gives the windows the pictures of the sample data, which lie under names that no real host has. */
export interface DevelopmentService {
  /** Hash of the key that its certificate holds. */
  key: string;
  /** Host and port. */
  address: string;
}

export type LaunchBrowser = (request: LaunchRequest) => Promise<LaunchedWindow>;

/** Every host window is a browser of its own with one application window: no tabs, no address line. */
export function createBrowserLauncher(collaborators: {
  browserFile: string;
  headless: boolean;
  remoteDebugging: boolean;
  developmentService?: DevelopmentService;
  profilesFolder: () => string;
}): LaunchBrowser {
  return async ({ profile, keepProfile, bounds, title, background }) => {
    const folder = join(collaborators.profilesFolder(), profile);
    if (!keepProfile) rmSync(folder, { recursive: true, force: true });

    const firstPage = `<title>${escapeHtml(title)}</title><body style="background:${background}">`;
    const args = [
      `--app=data:text/html;charset=utf-8,${encodeURIComponent(firstPage)}`,
      `--window-size=${bounds.width},${bounds.height}`,
      "--lang=zh-CN",
      "--no-proxy-server",
      // Without it no module loads from a file, so no screen either. What the page may read is in its own policy.
      "--allow-file-access-from-files",
      // The page's own file address may call the local service, and no question about that appears.
      "--disable-features=LocalNetworkAccessChecks,Translate,MediaRouter,AutofillServerCommunication",
      "--autoplay-policy=no-user-gesture-required",
    ];
    if (bounds.x !== undefined && bounds.y !== undefined) args.push(`--window-position=${bounds.x},${bounds.y}`);
    const service = collaborators.developmentService;
    // The last one keeps the browser from warning the member of the two before.
    if (service) args.push(`--ignore-certificate-errors-spki-list=${service.key}`, `--host-resolver-rules=MAP *.example ${service.address}`, "--test-type");
    // Without it the screen that is not there has 800 pixels, less than the smallest window.
    if (collaborators.headless) args.push("--screen-info={1600x1000}");
    if (collaborators.remoteDebugging) args.push("--remote-debugging-port=0");

    const launching = chromium.launchPersistentContext(folder, {
      executablePath: collaborators.browserFile,
      headless: collaborators.headless,
      args,
      ignoreDefaultArgs: ["--enable-automation"],
      chromiumSandbox: process.getuid?.() !== 0,
      viewport: null,
      colorScheme: null,
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
    });
    const context = await launching.catch((error: unknown) => {
      // Without a window only the terminal is left to say so.
      console.error(`浏览器无法启动，请检查它能否单独打开：${collaborators.browserFile}`);
      throw error;
    });
    const page = context.pages()[0] ?? (await context.waitForEvent("page"));
    await page.waitForURL((url) => url.protocol === "data:"); // a later arrival would replace what comes next
    const session = await context.newCDPSession(page);
    const end = async (): Promise<void> => {
      await context.close();
      if (!keepProfile) rmSync(folder, { recursive: true, force: true });
    };
    return { context, page, session, end };
  };
}

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}
