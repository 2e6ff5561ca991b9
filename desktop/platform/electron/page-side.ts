import { contextBridge, ipcRenderer } from "electron";
import type { BridgeTransport } from "../../../contracts/bridge";

/** Runs as the window's preload script, in a script world of its own. */
export function provide(expose: (transport: BridgeTransport) => { name: string; object: object }): void {
  const { name, object } = expose({
    invoke: (channel, ...args) => ipcRenderer.invoke(channel, ...args),
    subscribe: (channel, listener) => {
      const forward = (_event: unknown, value: unknown): void => listener(value);
      ipcRenderer.on(channel, forward);
      return () => void ipcRenderer.removeListener(channel, forward);
    },
  });
  contextBridge.exposeInMainWorld(name, object);
}
