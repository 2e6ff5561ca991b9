/*
 * Maps the application facilities onto Electron's app object. Plain values are read once on
 * creation, while getters ask Electron on each access, and the reactions are attached as listeners
 * to app events.
 */
import { mkdirSync } from "node:fs";
import { app } from "electron";
import type { ApplicationFacilities } from "../types";

export function createApplication(): ApplicationFacilities {
  return {
    isPackaged: app.isPackaged,
    version: app.getVersion(),
    folders: {
      appData: app.getPath("appData"),
      resources: process.resourcesPath,
      executable: app.getPath("exe"),
      get crashDumps() {
        return app.getPath("crashDumps"); // moves with the user-data folder
      },
    },
    get gpuStatus() {
      return JSON.stringify(app.getGPUFeatureStatus());
    },
    setName: (name) => app.setName(name),
    setUserDataFolder(folder) {
      mkdirSync(folder, { recursive: true }); // the runtime refuses a folder that is missing
      app.setPath("userData", folder);
    },
    setUserModelId: (id) => app.setAppUserModelId(id),
    // Electron answers at once; async only fits the answer to a promise, as a lock taken over a
    // socket needs.
    takeSingleInstanceLock: async () => app.requestSingleInstanceLock(),
    whenReady: () => app.whenReady(),
    quit: () => app.quit(),
    // Only schedules the new start: the running instance still has to quit.
    relaunch: () => app.relaunch(),
    onSecondLaunch: (reaction) => void app.on("second-instance", () => reaction()),
    onQuitRequested: (reaction) =>
      void app.on("before-quit", (event) => {
        // A reaction that returns false keeps the application running.
        if (!reaction()) event.preventDefault();
      }),
    onExiting: (reaction) => void app.on("quit", () => reaction()),
    // Having a listener here also turns off Electron's default of quitting after the last window.
    onAllWindowsClosed: (reaction) => void app.on("window-all-closed", () => reaction()),
    onActivated: (reaction) => void app.on("activate", () => reaction()),
  };
}
