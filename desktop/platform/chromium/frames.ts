/*
 * Follows the browser's events to keep two maps, from script context to frame id and from frame id
 * to address. A lookup goes through both, so a context that has ended finds no frame. The address
 * of the top frame is also kept apart for quick reading.
 */
import type { BrowserSession } from "./browser-connection";

export interface FrameOfCall {
  url: string;
  isTop: boolean;
}

/** Knows which frame a script context belongs to, as the browser reports it and whatever a page claims. */
export function trackFrames(session: BrowserSession): { ofContext: (contextId: number) => FrameOfCall | undefined; topUrl: () => string } {
  const frames = new Map<string, FrameOfCall>();
  const contexts = new Map<number, string>();
  let topUrl = "";

  const moved = (id: string, url: string, isTop: boolean): void => {
    frames.set(id, { url, isTop });
    if (isTop) topUrl = url;
  };
  session.on("Page.frameNavigated", ({ frame }) => moved(frame.id, frame.url + (frame.urlFragment ?? ""), frame.parentId === undefined));
  // This event does not say whether the frame has a parent, so that is taken from the frame's last
  // navigation.
  session.on("Page.navigatedWithinDocument", ({ frameId, url }) => moved(frameId, url, frames.get(frameId)?.isTop ?? false));
  session.on("Page.frameDetached", ({ frameId }) => void frames.delete(frameId));
  session.on("Runtime.executionContextCreated", ({ context }) => {
    const frameId = (context.auxData as { frameId?: string } | undefined)?.frameId;
    if (frameId) contexts.set(context.id, frameId);
  });
  session.on("Runtime.executionContextDestroyed", ({ executionContextId }) => void contexts.delete(executionContextId));
  session.on("Runtime.executionContextsCleared", () => contexts.clear());

  return {
    ofContext: (contextId) => frames.get(contexts.get(contextId) ?? ""),
    topUrl: () => topUrl,
  };
}
