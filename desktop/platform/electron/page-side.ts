import { contextBridge, ipcRenderer } from "electron";
import type { BridgeTransport } from "../../../contracts/bridge";

/** What the runtime puts before the text of every failed call. */
const FAILURE_PREFIX = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

/** Runs as the window's preload script, in a script world of its own. */
export function provide(expose: (transport: BridgeTransport) => { name: string; object: object }): void {
  const { name, object } = expose({
    invoke: (channel, ...args) =>
      ipcRenderer.invoke(channel, ...args).catch((error: Error) => {
        throw new Error(error.message.replace(FAILURE_PREFIX, ""));
      }),
    subscribe: (channel, listener) => {
      const forward = (_event: unknown, value: unknown): void => listener(value);
      ipcRenderer.on(channel, forward);
      return () => void ipcRenderer.removeListener(channel, forward);
    },
  });
  contextBridge.exposeInMainWorld(name, object);
  askThroughHost();
}

/** Has the host show the page's questions. The page waits for the answer, as it does for the runtime's own boxes. */
function askThroughHost(): void {
  contextBridge.executeInMainWorld({
    // Runs in the page's world as text, so it may use nothing from here.
    func: (ask: (text: string, isQuestion: boolean) => boolean) => {
      window.alert = (text) => void ask(String(text ?? ""), false);
      window.confirm = (text) => ask(String(text ?? ""), true);
    },
    args: [(text: string, isQuestion: boolean) => ipcRenderer.sendSync("page:question", text, isQuestion) as boolean],
  });
}
