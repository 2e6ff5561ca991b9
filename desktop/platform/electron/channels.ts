/*
 * Registers request handlers with ipcMain and tells each one which page and frame is asking.
 */
import { ipcMain } from "electron";
import type { ChannelRegistrar } from "../types";
import { hostPageOf } from "./host-page";

export function createChannels(): ChannelRegistrar {
  return {
    handle: (channel, handler) =>
      ipcMain.handle(channel, (event, ...args: unknown[]) => {
        const frame = event.senderFrame;
        // Without a sender frame the URL is empty and isTopFrame false, so it does not pass as the
        // top frame.
        const sender = { page: hostPageOf(event.sender), frameUrl: frame?.url ?? "", isTopFrame: frame !== null && frame.parent === null };
        return handler(sender, ...args);
      }),
    remove: (channel) => ipcMain.removeHandler(channel),
  };
}
