/*
 * Assembles the Electron implementation of the platform interface, which is all that the host's
 * units see of the runtime. Larger areas come from their own factories, and the small ones are
 * mapped here directly. Application, channels and dialogs are created once per call, whereas
 * windows, sessions and notifications are made or looked up on demand.
 */
import { join } from "node:path";
import { app, clipboard, crashReporter, Menu, Notification, safeStorage, screen, shell, type MenuItemConstructorOptions } from "electron";
import type { Display, MenuItem, Platform } from "../types";
import { createApplication } from "./application";
import { createChannels } from "./channels";
import { createDialogs } from "./dialogs";
import { createHostWindow } from "./host-window";
import { networkSession } from "./network-session";
import { createUpdateClient } from "./update-client";

/** The runtime of installed builds: every operation maps to one of the runtime's own. */
export function createElectronPlatform(unitsFolder: string): Platform {
  const displayOf = ({ workArea, scaleFactor }: Electron.Display): Display => ({ workArea, scaleFactor });
  return {
    app: createApplication(),
    channels: createChannels(),
    dialogs: createDialogs(),
    encryption: {
      available: () => safeStorage.isEncryptionAvailable(),
      encrypt: (text) => safeStorage.encryptString(text),
      decrypt: (bytes) => safeStorage.decryptString(bytes),
    },
    // The window adds the script's name to this folder, so "window-bridge" is loaded from
    // bridges/electron/window-bridge.cjs below the units folder.
    createWindow: (options) => createHostWindow(options, join(unitsFolder, "bridges", "electron")),
    setMenu: (menus) => Menu.setApplicationMenu(Menu.buildFromTemplate(menus.map(({ label, items }) => ({ label, submenu: items.map(menuItem) })))),
    session: networkSession,
    notifications: {
      supported: () => Notification.isSupported(),
      show(options) {
        const notification = new Notification(options);
        notification.show();
        return {
          close: () => notification.close(),
          onClicked: (reaction) => void notification.on("click", () => reaction()),
          // A notification that timed out has only left the screen and can still be clicked, so it
          // does not count as closed. Where the system gives no reason, the comparison holds and
          // the reaction runs.
          onClosed: (reaction) => void notification.on("close", ({ reason }) => reason !== "timedOut" && reaction()),
          onFailed: (reaction) => void notification.on("failed", () => reaction()),
        };
      },
    },
    clipboard: { writeText: (text) => clipboard.writeText(text) },
    shell: { openFolder: (folder) => shell.openPath(folder), openExternal: (url) => shell.openExternal(url) },
    displays: {
      primary: () => displayOf(screen.getPrimaryDisplay()),
      matching: (rectangle) => displayOf(screen.getDisplayMatching(rectangle)),
    },
    // Without an upload the dumps stay on this computer, and no server address is needed.
    startCrashCapture: (productName, globalExtra) => crashReporter.start({ productName, globalExtra, uploadToServer: false }),
    ...(app.isPackaged && process.platform === "win32" ? { updateClient: createUpdateClient } : {}),
  };
}

/**
 * The kinds of item are told apart by the key that only they have, since a label occurs in three
 * of them. What remains is a submenu, whose items go through the same function to any depth.
 */
function menuItem(item: MenuItem): MenuItemConstructorOptions {
  if ("separator" in item) return { type: "separator" };
  if ("command" in item) return { role: item.command, label: item.label };
  if ("action" in item) return { label: item.label, click: () => item.action() };
  return { label: item.label, submenu: item.items.map(menuItem) };
}
