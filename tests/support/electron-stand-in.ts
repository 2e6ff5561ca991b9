// Takes the place of the `electron` package, whose program is no part of a test machine: the calls of `desktop/platform/electron`
// as the package's typings describe them, with one Chromium for each window. Whoever started it answers the message boxes.
import { EventEmitter, once } from "node:events";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { chromium, type BrowserContext, type Frame, type Page } from "playwright-core";
import { findBrowser } from "../../scripts/lib/browser.mjs";

/**
 * Both functions exist in the page, not in this process: `#open` exposes `callHost` as a binding,
 * and `runPreload` puts `deliver` on the page's `window`.
 */
declare function callHost(channel: string, args: unknown[]): Promise<{ value?: unknown; error?: string }>;
declare function deliver(channel: string, value: unknown): void;

const folder = process.env.STAND_IN_FOLDER!;
const windows = new Set<BrowserWindow>();
const nothing = (): void => {};

/** Emits an event that a listener can prevent; true when none did. */
function isAllowed(emitter: EventEmitter, name: string): boolean {
  // `emit` calls its listeners synchronously, so the flag is final when it is read. A listener
  // that prevents the event after an `await` comes too late.
  const event = { defaultPrevented: false, preventDefault: () => void (event.defaultPrevented = true) };
  emitter.emit(name, event);
  return !event.defaultPrevented;
}

class Application extends EventEmitter {
  readonly isPackaged = false;
  readonly #paths: Record<string, string> = {};
  #isQuitting = false;

  getVersion = () => "1.0.0";
  getPath = (name: string) => this.#paths[name] ?? join(folder, name);
  setPath(name: string, path: string): void {
    if (!existsSync(path)) throw new Error(`Failed to set path '${name}'`);
    this.#paths[name] = path;
  }
  getGPUFeatureStatus = () => ({});
  setName = nothing;
  requestSingleInstanceLock = () => true;
  whenReady = () => new Promise<void>((resolve) => setImmediate(resolve));
  quit(): void {
    if (!isAllowed(this, "before-quit")) return;
    // Set before the windows close, because `windowClosed` reads it to choose between ending the
    // process and emitting `window-all-closed`.
    this.#isQuitting = true;
    for (const window of windows) window.close();
    // Windows leave the set asynchronously, so with any open this call returns at once and the
    // last one to close ends the process. With none open, it ends here.
    this.windowClosed();
  }
  windowClosed(): void {
    if (windows.size > 0) return;
    if (!this.#isQuitting) return void this.emit("window-all-closed");
    this.emit("quit");
    process.exit(0);
  }
}
export const app = new Application();

class Session {
  headerRules: { urls: string[]; listener: HeaderListener }[] = [];
  webRequest = {
    // Replaces the list, so a session has at most one rule, the latest.
    onBeforeSendHeaders: ({ urls }: { urls: string[] }, listener: HeaderListener) => void (this.headerRules = [{ urls, listener }]),
  };
  setProxy = async () => {};
  closeAllConnections = async () => {};
  setPermissionRequestHandler = nothing;
  setPermissionCheckHandler = nothing;
  fetch = fetch;
}
type Headers = Record<string, string>;
type HeaderListener = (details: { requestHeaders: Headers }, proceed: (changes: { requestHeaders: Headers }) => void) => void;
const partitions = new Map<string, Session>();
export const session = {
  defaultSession: new Session(),
  // `Map.set` returns the map, so a new session is stored and returned in one expression. The same
  // name gives the same session each time.
  fromPartition: (name: string) => partitions.get(name) ?? partitions.set(name, new Session()).get(name)!,
};

const handlers = new Map<string, (event: unknown, ...args: unknown[]) => unknown>();
export const ipcMain = {
  handle: (channel: string, handler: (event: unknown, ...args: unknown[]) => unknown) => void handlers.set(channel, handler),
  removeHandler: (channel: string) => void handlers.delete(channel),
};

/** Runs before the page's first script: the module that the preload script imports, and then that script. */
function runPreload(preload: (require: () => object) => void): void {
  // Init scripts run in every frame; frames below the top one get no bridge.
  if (window !== top) return;
  const listeners = new Map<string, Set<(event: object, value: unknown) => void>>();
  const listenersOf = (channel: string) => listeners.get(channel) ?? listeners.set(channel, new Set()).get(channel)!;
  const ipcRenderer = {
    async invoke(channel: string, ...args: unknown[]) {
      const { value, error } = await callHost(channel, args);
      if (error !== undefined) throw new Error(`Error invoking remote method '${channel}': ${error}`);
      return value;
    },
    // The one call of a page that waits for its answer.
    sendSync: (...message: unknown[]) => JSON.parse(prompt(JSON.stringify(message)) ?? "null") as unknown,
    on: (channel: string, listener: () => void) => listenersOf(channel).add(listener),
    removeListener: (channel: string, listener: () => void) => listenersOf(channel).delete(listener),
  };
  const contextBridge = {
    // Without `writable` or `configurable`, the page can neither reassign nor delete the global.
    // The members of `value` are not frozen by this.
    exposeInMainWorld: (name: string, value: object) => Object.defineProperty(window, name, { value }),
    // Preload script and page share one JavaScript world here, so the function is simply called.
    executeInMainWorld: ({ func, args }: { func: (...args: unknown[]) => unknown; args: unknown[] }) => func(...args),
  };
  Object.assign(window, { deliver: (channel: string, value: unknown) => listenersOf(channel).forEach((listener) => listener({}, value)) });
  // This `require` ignores the module name and hands out the same two objects for whatever is
  // imported.
  preload(() => ({ contextBridge, ipcRenderer }));
}

class WebContents extends EventEmitter {
  readonly ipc = new EventEmitter();
  readonly session: Session;
  readonly #page: Promise<Page>;
  #url = "";

  constructor(page: Promise<Page>, ownSession: Session) {
    super();
    this.#page = page;
    this.session = ownSession;
  }
  setWindowOpenHandler = nothing;
  getURL = () => this.#url;
  isDestroyed = () => false;
  /**
   * True until the first load has finished; later loads do not make it true again, as `#url` is
   * never emptied.
   */
  isLoadingMainFrame = () => this.#url === "";
  loadURL = async (url: string) => {
    const page = await this.#page;
    await page.goto(url);
    this.#url = page.url();
    this.emit("did-finish-load");
  };
  executeJavaScript = async (script: string) => (await this.#page).evaluate(script);
  send(channel: string, value: unknown): void {
    // What is sent while the page changes is lost.
    this.#page.then((page) => page.evaluate((message) => deliver(...message), [channel, value] as const)).catch(nothing);
  }
  async answer(frame: Frame, channel: string, args: unknown[]): Promise<Awaited<ReturnType<typeof callHost>>> {
    try {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`No handler registered for '${channel}'`);
      // The `await` inside the `try` also catches handlers that reject. An `Error("x")` travels as
      // the text `Error: x`, and `invoke` in the page turns it back into a rejection.
      return { value: await handler({ sender: this, senderFrame: { url: frame.url(), parent: frame.parentFrame() } }, ...args) };
    } catch (error) {
      return { error: String(error) };
    }
  }
}

interface WindowSettings {
  width: number;
  height: number;
  webPreferences: { preload: string; partition?: string };
}

export class BrowserWindow extends EventEmitter {
  readonly webContents: WebContents;
  readonly #context: Promise<BrowserContext>;
  readonly #bounds: { x: number; y: number; width: number; height: number };
  #isDestroyed = false;

  constructor({ width, height, webPreferences: { preload, partition } }: WindowSettings) {
    super();
    windows.add(this);
    this.#bounds = { x: 0, y: 0, width, height };
    // Each partition has a profile folder of its own, and windows without one use `default`.
    // Debugging port 0 lets Chromium choose a free port.
    this.#context = chromium.launchPersistentContext(join(folder, "windows", partition ?? "default"), {
      executablePath: findBrowser(),
      headless: !process.env.DISPLAY,
      viewport: { width, height },
      args: ["--remote-debugging-port=0", "--allow-file-access-from-files", "--disable-features=LocalNetworkAccessChecks"],
    });
    const ownSession = partition ? session.fromPartition(partition) : session.defaultSession;
    // `#open` starts before `webContents` is assigned. That works because it first awaits
    // `#context`, which must be set above, and its callbacks read `webContents` only later.
    this.webContents = new WebContents(this.#open(preload, ownSession), ownSession);
    this.webContents.once("did-finish-load", () => this.emit("ready-to-show"));
  }

  /**
   * The rules are taken from the session when the window is constructed. A rule set afterwards
   * replaces the session's array and does not reach this window.
   */
  async #open(preload: string, { headerRules }: Session): Promise<Page> {
    const context = await this.#context;
    await context.exposeBinding("callHost", ({ frame }, channel: string, args: unknown[]) => this.webContents.answer(frame, channel, args));
    await context.exposeBinding("pressCloseButton", () => this.close());
    // The preload file becomes the body of a function that receives `require`. The newline before
    // the closing brace keeps a comment on the file's last line from swallowing it.
    await context.addInitScript({ content: `(${String(runPreload)})((require) => {${readFileSync(preload, "utf8")}\n})` });
    for (const { urls, listener } of headerRules) {
      const isMatch = ({ href }: URL) => urls.some((pattern) => href.startsWith(pattern.slice(0, -1)));
      await context.route(isMatch, async (route) => {
        const requestHeaders = await route.request().allHeaders();
        listener({ requestHeaders }, (changes) => void route.continue({ headers: changes.requestHeaders }).catch(nothing));
      });
    }
    const page = context.pages()[0]!;
    // The host's end of `sendSync`: `sendSync("a", 1)` arrives as a prompt with the text
    // `["a",1]`. The page stands still until a listener assigns `returnValue`, which accepts the
    // prompt with the answer as JSON.
    page.on("dialog", (dialog) => {
      const [channel, ...args] = JSON.parse(dialog.message()) as [string, ...unknown[]];
      this.webContents.ipc.emit(channel, { set returnValue(value: unknown) { void dialog.accept(JSON.stringify(value)); } }, ...args);
    });
    return page;
  }

  close(): void {
    if (this.#isDestroyed || !isAllowed(this, "close")) return;
    // Set at once, so a second `close` does nothing while the browser is still shutting down.
    this.#isDestroyed = true;
    void this.#context.then((context) => context.close()).finally(() => {
      // Must precede `app.windowClosed()`, which counts the windows left. `finally` gets here even
      // if closing the browser failed.
      windows.delete(this);
      this.emit("closed");
      app.windowClosed();
    });
  }
  isDestroyed = () => this.#isDestroyed;
  isMinimized = () => false;
  isMaximized = () => false;
  getBounds = () => this.#bounds;
  getNormalBounds = () => this.#bounds;
  removeMenu = nothing;
  show = nothing;
  focus = nothing;
}

export const dialog = {
  async showMessageBox(_owner: BrowserWindow, { title, message, buttons }: Electron.MessageBoxOptions) {
    // Needs a parent process with an IPC channel. The next message from it, whichever it is,
    // counts as the index of the pressed button, so boxes have to be answered one at a time.
    process.send!({ title, message, buttons });
    const [response] = (await once(process, "message")) as [number];
    return { response };
  },
  showErrorBox: (title: string, text: string) => console.error(`${title}: ${text}`),
};

export const safeStorage = {
  isEncryptionAvailable: () => true,
  // Reverses the bytes, which makes the stored form differ from the text and is undone by
  // reversing again. `decryptString` copies first, because `reverse` works in place and would
  // change the caller's buffer.
  encryptString: (text: string) => Buffer.from(text).reverse(),
  decryptString: (bytes: Buffer) => Buffer.from(bytes).reverse().toString(),
};
const display = { workArea: { x: 0, y: 0, width: 1600, height: 1000 }, scaleFactor: 1 };
export const screen = { getPrimaryDisplay: () => display, getDisplayMatching: () => display };
export const Menu = { buildFromTemplate: (template: unknown) => template, setApplicationMenu: nothing };
export const Notification = { isSupported: () => false };
export const crashReporter = { start: nothing };
export const clipboard = {};
export const shell = {};
