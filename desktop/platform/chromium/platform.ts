import { join } from "node:path";
import { mayWriteTo } from "../replace-question";
import type { Dialogs, HostWindow, Platform } from "../types";
import { createApplication } from "./application";
import { createBrowserLauncher, type DevelopmentService } from "./browser-launcher";
import { createChannels } from "./channels";
import { createDialogOpener } from "./dialog-window";
import { createDialogs } from "./dialogs";
import { createDisplays } from "./displays";
import { openWithSystem } from "./open-with-system";
import { createNetworkSessions } from "./network-sessions";
import { createNotifications } from "./notifications";
import { createScriptedDialogs } from "./scripted-dialogs";
import { createStringEncryption } from "./string-encryption";
import { unattendedDialogs } from "./unattended-dialogs";
import { createHostWindow, DEFAULT_PROFILE, type ChromiumWindow, type MenuAction } from "./host-window";

export interface ChromiumPlatformOptions {
  /** The built folder with `desktop` and `workbench`. */
  applicationFolder: string;
  /** Stands for the per-user application-data folder of the system. */
  dataFolder: string;
  browserFile: string;
  headless: boolean;
  onSecondLaunch(reaction: () => void): void;
  /** A folder with the answers to the dialogs of a test; without it dialogs are shown. */
  scriptedAnswers?: string | undefined;
  remoteDebugging: boolean;
  developmentService?: DevelopmentService;
  exit(code: number): void;
}

/** The runtime of development runs and tests: host windows are application windows of an installed browser. */
export function createChromiumPlatform(options: ChromiumPlatformOptions): Platform {
  const windows = new Set<ChromiumWindow>();
  const application = createApplication({ ...options, windows });
  const { launch, prepare } = createBrowserLauncher({ ...options, profilesFolder: () => join(application.userDataFolder(), "browser") });
  const displays = createDisplays(join(options.dataFolder, "display.json"));
  const channels = createChannels();
  let menu: MenuAction[] = [];
  const sessions = createNetworkSessions();
  const openDialog = createDialogOpener({ launch, displays });
  const isUnattended = options.headless && !options.remoteDebugging;
  const shownDialogs = isUnattended ? unattendedDialogs : createDialogs(openDialog);
  const dialogs = askBeforeReplacing(options.scriptedAnswers ? createScriptedDialogs(options.scriptedAnswers) : shownDialogs);

  return {
    app: application.facilities,
    channels: channels.registrar,
    dialogs,
    encryption: createStringEncryption(join(options.dataFolder, "encryption.key")),
    createWindow(windowOptions): HostWindow {
      const window = createHostWindow({
        options: windowOptions,
        launch,
        bridgeFolder: join(options.applicationFolder, "desktop", "bridges", "chromium"),
        answer: channels.answer,
        headerRules: sessions.headerRules(windowOptions.partition),
        menu,
        dialogs,
        displays,
      });
      windows.add(window);
      window.onClosed(() => {
        windows.delete(window);
        if (windows.size === 0) application.allWindowsClosed();
      });
      return window;
    },
    prepareWindow: (frame) => prepare({ profile: DEFAULT_PROFILE, keepProfile: true, ...frame }),
    // Set before the windows that show it. The browser's own keys serve the standard commands.
    setMenu: (menus) => {
      menu = menus.flatMap(({ items }) => items.filter((item) => "action" in item));
    },
    session: sessions.session,
    notifications: createNotifications(openDialog),
    clipboard: {
      async writeText(text) {
        const [window] = windows;
        if (!window) throw new Error("没有可用的窗口，无法复制。");
        await window.copyText(text);
      },
    },
    shell: {
      openFolder: (folder) => openWithSystem(folder).then(() => "", (error: Error) => error.message),
      openExternal: (url) => openWithSystem(url),
    },
    displays: displays.facilities,
    startCrashCapture: () => {
      // Node's own report takes the place of a native dump.
      process.report.directory = application.facilities.folders.crashDumps;
      process.report.reportOnFatalError = true;
    },
  };
}

/** A path that is taken comes back only when its file may be replaced; else the member chooses again. */
function askBeforeReplacing(dialogs: Dialogs): Dialogs {
  return {
    ...dialogs,
    async chooseSavePath(options) {
      let path = await dialogs.chooseSavePath(options);
      while (path && !(await mayWriteTo(path, dialogs, options.parent))) {
        path = await dialogs.chooseSavePath({ ...options, defaultPath: path });
      }
      return path;
    },
  };
}
