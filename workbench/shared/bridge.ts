import type { WindowBridge } from "../../contracts/bridge";

declare global {
  interface Window {
    zarorEzudiro?: WindowBridge;
  }
}

/** The desktop host's bridge; absent when the page runs in a plain browser. */
export function hostBridge(): WindowBridge | undefined {
  return window.zarorEzudiro;
}
