import { EventEmitter } from "node:events";
import type { Readable, Writable } from "node:stream";
import type { CDPSession } from "playwright-core";

/** The way to the browser as a whole, or to one of its pages. */
export type BrowserSession = Pick<CDPSession, "on" | "once" | "off" | "send">;

export interface BrowserConnection {
  browser: BrowserSession;
  session(id: string): BrowserSession;
  closed: Promise<void>;
}

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

/** Speaks the browser's own protocol over its two pipes: JSON messages, each ended by a zero character. */
export function connectToBrowser(toBrowser: Writable, fromBrowser: Readable): BrowserConnection {
  const listeners = new Map<string, EventEmitter>();
  const waiting = new Map<number, { resolve: (result: unknown) => void; reject: (error: Error) => void }>();
  let isOpen = true;
  let calls = 0;
  let unfinished: Buffer[] = [];

  const createSession = (sessionId?: string): BrowserSession => {
    const send = (method: string, params: object = {}): Promise<unknown> =>
      new Promise((resolve, reject) => {
        if (!isOpen) {
          reject(new Error(`${method}: the browser has been closed`));
          return;
        }
        const id = ++calls;
        waiting.set(id, { resolve, reject });
        toBrowser.write(`${JSON.stringify({ id, sessionId, method, params })}\0`);
      });
    const events = new EventEmitter().setMaxListeners(0);
    listeners.set(sessionId ?? "", events);
    return Object.assign(events, { send }) as unknown as BrowserSession; // typed by method and event name
  };

  const receive = ({ id, sessionId = "", method, params, result, error }: Message): void => {
    if (id === undefined) {
      if (method) listeners.get(sessionId)?.emit(method, params);
      return;
    }
    const call = waiting.get(id);
    waiting.delete(id);
    if (error) call?.reject(new Error(error.message));
    else call?.resolve(result);
  };

  // A request with an upload comes in thousands of pieces, so they are joined once, when their message ends.
  fromBrowser.on("data", (piece: Buffer) => {
    let start = 0;
    for (let end = piece.indexOf(0); end >= 0; end = piece.indexOf(0, start)) {
      const message = Buffer.concat([...unfinished, piece.subarray(start, end)]);
      unfinished = [];
      start = end + 1;
      receive(JSON.parse(message.toString()) as Message);
    }
    unfinished.push(piece.subarray(start));
  });
  toBrowser.on("error", () => {}); // the other pipe tells that the browser is gone
  const closed = new Promise<void>((resolve) => {
    fromBrowser.on("error", () => {}).on("close", () => {
      isOpen = false;
      for (const { reject } of waiting.values()) reject(new Error("The browser has been closed"));
      waiting.clear();
      resolve();
    });
  });
  return { browser: createSession(), session: createSession, closed };
}
