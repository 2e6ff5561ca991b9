// The small interface between the host's units and the desktop runtime they run in.
// Units import only this file; `main` receives an implementation.

import type { PushChannel } from "../../contracts/bridge";

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface ApplicationFacilities {
  readonly isPackaged: boolean;
  readonly version: string;
  readonly folders: { appData: string; resources: string; executable: string; crashDumps: string };
  /** Free text on the GPU for one log line. */
  readonly gpuStatus: string;
  setName(name: string): void;
  setUserDataFolder(folder: string): void;
  setUserModelId(id: string): void;
  takeSingleInstanceLock(): Promise<boolean>;
  whenReady(): Promise<void>;
  quit(): void;
  /** Starts the application again once this process has ended. */
  relaunch(): void;
  onSecondLaunch(reaction: () => void): void;
  /** Runs on every way of quitting, before any window closes. Answering false refuses the quit. */
  onQuitRequested(reaction: () => boolean): void;
  onExiting(reaction: () => void): void;
  onAllWindowsClosed(reaction: () => void): void;
  onActivated(reaction: () => void): void;
}

export interface PageFailure {
  errorCode: number;
  errorDescription: string;
  url: string;
}

export interface PageConsoleError {
  line: number;
  message: string;
  source: string;
}

export interface ProcessGone {
  reason: string;
  exitCode: number;
}

export interface HostPage {
  load(target: { file: string } | { url: string }): Promise<void>;
  reload(): void;
  url(): string;
  isLoading(): boolean;
  isDestroyed(): boolean;
  run(script: string): Promise<unknown>;
  send(channel: PushChannel | "signin:state", value?: unknown): void;
  onLoaded(reaction: () => void): void;
  onLoadFailed(reaction: (failure: PageFailure) => void): void;
  onConsoleError(reaction: (entry: PageConsoleError) => void): void;
  onProcessGone(reaction: (details: ProcessGone) => void): void;
  onDestroyed(reaction: () => void): void;
}

export interface WindowState {
  bounds: Rectangle;
  normalBounds: Rectangle;
  isMaximized: boolean;
}

export interface HostWindow {
  readonly page: HostPage;
  exists(): boolean;
  /** Restores a minimised window, shows it and gives it the focus. */
  show(): void;
  hide(): void;
  minimize(): void;
  maximize(): void;
  close(): void;
  state(): WindowState;
  /** Progress on the task bar: 0 to 1, or -1 for none. */
  setProgress(value: number): void;
  onFirstRendered(reaction: () => void): void;
  /** Answering false keeps the window open. */
  onCloseRequested(reaction: () => boolean): void;
  onClosed(reaction: () => void): void;
  onUnresponsive(reaction: () => void): void;
  onResponsive(reaction: () => void): void;
}

/** What shows of a window before its page. */
export interface WindowFrame {
  bounds: Partial<Rectangle> & { width: number; height: number };
  title: string;
  background: string;
}

export interface WindowOptions extends WindowFrame {
  minimum: { width: number; height: number };
  /** With true the page's own document title never reaches the window. */
  fixedTitle: boolean;
  icon: string;
  /** The script that gives the page its bridge object before the page's first script. */
  bridge: "window-bridge" | "sign-in-bridge";
  /** A named, in-memory session; the default session when absent. */
  partition?: string;
  allowNavigation(url: string): boolean;
  onNewWindow(url: string): void;
  /** A small window without maximising, full screen, developer tools, permissions or embedded views. */
  restricted?: boolean;
  /** Asked while the page wants to keep its window: true overrules the page and closes it all the same. */
  overrulesUnload(): boolean;
}

/** Who sent a request on a channel. */
export interface ChannelSender {
  page: HostPage;
  frameUrl: string;
  isTopFrame: boolean;
}

export type ChannelHandler = (sender: ChannelSender, ...args: unknown[]) => unknown;

export interface ChannelRegistrar {
  handle(channel: string, handler: ChannelHandler): void;
  remove(channel: string): void;
}

export interface MessageBox {
  parent?: HostWindow | undefined;
  type: "question" | "error" | "warning" | "info";
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  defaultId: number;
  cancelId: number;
}

export interface FileFilter {
  name: string;
  extensions: string[];
}

export interface Dialogs {
  /** Resolves with the index of the chosen button. */
  messageBox(box: MessageBox): Promise<number>;
  errorBox(title: string, text: string): Promise<void>;
  chooseFolder(options: { parent?: HostWindow | undefined; title: string; createFolder?: boolean }): Promise<string | undefined>;
  chooseFile(options: { parent?: HostWindow | undefined; title: string; filters?: FileFilter[] }): Promise<string | undefined>;
  /** Has asked already when the path belongs to a file that would be replaced. */
  chooseSavePath(options: {
    parent?: HostWindow | undefined;
    title: string;
    defaultPath: string;
    filters?: FileFilter[];
  }): Promise<string | undefined>;
}

export type MenuCommand =
  | "about" | "services" | "hide" | "hideOthers" | "unhide" | "close" | "undo" | "redo" | "cut" | "copy" | "paste"
  | "pasteAndMatchStyle" | "delete" | "selectAll" | "startSpeaking" | "stopSpeaking" | "reload" | "forceReload"
  | "toggleDevTools" | "resetZoom" | "zoomIn" | "zoomOut" | "togglefullscreen" | "minimize" | "zoom" | "front";

export type MenuItem =
  | { separator: true }
  | { command: MenuCommand; label: string }
  | { label: string; action: () => void }
  | { label: string; items: MenuItem[] };

/** A network session of the host: no cookies, no cache, redirects fail unless asked for. */
export interface NetworkSession {
  /** Switches the session to connections without any proxy. */
  direct(): Promise<void>;
  fetch(url: string, init?: RequestInit): Promise<Response>;
  /** Every request to the address pattern carries the header, whatever the page sets. */
  setHeaderRule(pattern: string, name: string, value: string): void;
  setRequestFilter(allows: (url: string) => boolean): void;
}

export interface StringEncryption {
  available(): boolean;
  encrypt(text: string): Buffer;
  /** Throws when the bytes cannot be decrypted. */
  decrypt(bytes: Buffer): string;
}

export interface SystemNotification {
  close(): void;
  onClicked(reaction: () => void): void;
  /** Not when it merely leaves the screen: in the system's notification centre it can still be clicked. */
  onClosed(reaction: () => void): void;
  onFailed(reaction: () => void): void;
}

export interface Display {
  workArea: Rectangle;
  scaleFactor: number;
}

/** The release metadata and events of an installer-based update client. */
export interface UpdateCancellation {
  cancel(): void;
  readonly cancelled: boolean;
}

export interface UpdateClient {
  session: NetworkSession;
  configure(settings: { feedUrl: string; isSupported: (release: unknown) => void; onError: () => void }): void;
  check(): Promise<{ updateInfo: unknown } | undefined>;
  download(cancellation: UpdateCancellation): Promise<string[]>;
  createCancellation(): UpdateCancellation;
  /** Starts the downloaded installer and quits the application. */
  quitAndInstall(): void;
  onAvailable(reaction: (release: unknown) => void): void;
  onNotAvailable(reaction: (release: unknown) => void): void;
  onProgress(reaction: (progress: { percent: number; transferred: number; bytesPerSecond: number }) => void): void;
  onError(reaction: (error: unknown) => void): void;
}

export interface Platform {
  app: ApplicationFacilities;
  channels: ChannelRegistrar;
  dialogs: Dialogs;
  encryption: StringEncryption;
  createWindow(options: WindowOptions): HostWindow;
  /** Gets ready for a window of the default session that will most likely open next. Absent where windows open at once. */
  prepareWindow?(frame: WindowFrame): void;
  setMenu(menus: { label: string; items: MenuItem[] }[]): void;
  /** The default session is that of the main window's page. */
  session(partition?: string): NetworkSession;
  notifications: {
    supported(): boolean;
    /** Its events come only as long as the caller keeps what it is given. */
    show(options: { title: string; body: string; silent: boolean }): SystemNotification;
  };
  clipboard: { writeText(text: string): void | Promise<void> };
  shell: {
    /** Resolves with an error text, empty on success. */
    openFolder(folder: string): Promise<string>;
    openExternal(url: string): Promise<void>;
  };
  displays: { primary(): Display; matching(rectangle: Rectangle): Display };
  startCrashCapture(product: string, fields: Record<string, string>): void;
  /** Absent where the installed build cannot update itself. */
  updateClient?(): UpdateClient;
}
