/*
 * Supplies the application-level facilities of a host that runs on plain Node and shows its
 * windows through browsers. Quitting is the central path: a request is deferred, may be vetoed by
 * a reaction, then asks every window to close, and only then runs the exit reactions and leaves
 * with the stored code. The quitting flag and exit code are shared by the facilities and the
 * returned object.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { ApplicationFacilities } from "../types";
import type { ChromiumWindow } from "./host-window";
import { createReactions } from "./reactions";

/** Tells the start script to start the application again. */
const RELAUNCH_EXIT_CODE = 75;

export interface ChromiumApplication {
  facilities: ApplicationFacilities;
  userDataFolder(): string;
  allWindowsClosed(): void;
}

export function createApplication(collaborators: {
  applicationFolder: string;
  dataFolder: string;
  onSecondLaunch(reaction: () => void): void;
  windows: ReadonlySet<ChromiumWindow>;
  exit(code: number): void;
}): ChromiumApplication {
  const { applicationFolder, dataFolder, onSecondLaunch, windows, exit } = collaborators;
  const quitRequested = createReactions<[], boolean>();
  const exiting = createReactions();
  const allWindowsClosed = createReactions();
  let userDataFolder = dataFolder;
  let exitCode = 0;
  let isQuitting = false;

  const quit = async (): Promise<void> => {
    // One reaction that returns false is enough to stop the quit; other results let it go on.
    if (isQuitting || quitRequested.run().includes(false)) return;
    isQuitting = true;
    // The spread takes a snapshot, so windows that leave the set while closing don't disturb the
    // round.
    const closed = await Promise.all([...windows].map((window) => window.requestClose()));
    if (closed.includes(false)) {
      // One window that refuses ends the attempt, and clearing the flag lets a later quit try
      // again.
      isQuitting = false;
      return;
    }
    exiting.run();
    exit(exitCode);
  };
  // Deferred so that the caller's current work finishes before any reaction or window is asked.
  const requestQuit = (): void => void setImmediate(quit);

  return {
    userDataFolder: () => userDataFolder,
    allWindowsClosed: () => {
      // During a quit the windows close on purpose, so the reactions stay silent.
      if (!isQuitting) allWindowsClosed.run();
    },
    facilities: {
      isPackaged: false,
      version: (JSON.parse(readFileSync(join(applicationFolder, "..", "package.json"), "utf8")) as { version: string }).version,
      folders: {
        appData: dataFolder,
        resources: applicationFolder,
        executable: process.execPath,
        crashDumps: join(dataFolder, "crash-dumps"),
      },
      gpuStatus: "left to the browser",
      setName: (name) => {
        process.title = name;
      },
      // Moves only what userDataFolder() returns; appData and crashDumps keep the folder given at
      // creation.
      setUserDataFolder: (folder) => {
        userDataFolder = folder;
      },
      setUserModelId: () => {},
      takeSingleInstanceLock: async () => true, // whoever starts this runtime starts one alone
      whenReady: async () => {},
      quit: requestQuit,
      // Only stores the code: the process ends with 75 once a quit goes through.
      relaunch: () => {
        exitCode = RELAUNCH_EXIT_CODE;
      },
      onSecondLaunch,
      onQuitRequested: quitRequested.add,
      onExiting: exiting.add,
      onAllWindowsClosed: allWindowsClosed.add,
      // Only macOS activates an application without a window, and there this runtime has no dock icon.
      onActivated: () => {},
    },
  };
}
