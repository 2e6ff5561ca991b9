/*
 * Runs a real account session in tests against a desktop, session file and member service held in
 * memory. A test names the service's answers by path, lets the session act, and then looks at the
 * recorded calls, saves, opened windows and handlers. Time starts at NOW and by default moves only
 * through passSeconds, so expiry can be tested without waiting.
 */
import { pathToFileURL } from "node:url";
import { vi } from "vitest";
import type { ChannelHandler, HostPage, HostWindow, WindowOptions } from "../platform/types";
import { createAccountSession, type AccountSessionOptions } from "./account-session";
import type { SessionStorage } from "./session-storage";
import type { StoredSession } from "./stored-session";
import type { AccountPlatform } from "./types";

export const MEMBER = "6f9619ff-8b86-4d01-b42d-00cf4fc964ff";
export const NOW = Date.parse("2026-06-01T08:00:00.000Z");
/**
 * ISO time relative to the fixed start: inSeconds(900) is 2026-06-01T08:15:00.000Z.
 */
export const inSeconds = (seconds: number) => new Date(NOW + seconds * 1_000).toISOString();

const UI_PATH = "/app/sign-in-page/index.html";

export const storedSession: StoredSession = {
  username: "demo", refreshToken: "refresh-0", refreshExpiresAt: inSeconds(86_400), accountId: MEMBER, dataUsername: "demo", dataId: MEMBER,
};

/** What the service answers to a sign-in or a renewal; the tokens carry the number. */
export const tokens = (number: number, lifetime = 900) => ({
  accessToken: `access-${number}`,
  accessExpiresAt: inSeconds(lifetime),
  refreshToken: `refresh-${number}`,
  refreshExpiresAt: inSeconds(86_400),
});

export const identity = { username: "demo", dataId: MEMBER, accountId: MEMBER, dataUsername: "demo" };

/**
 * The key "code" alone marks a failure, so success data must not contain a field of that name.
 */
type Answer = Record<string, unknown> | { status: number; code: string };
/**
 * Keyed by the path after api/v1/plugin/, such as login. A function gets the parsed body and may
 * return a promise, which lets a test hold an answer back.
 */
export type Service = Record<string, Answer | ((body: Record<string, unknown>) => Answer | Promise<Answer>)>;

/** An account session on a small stand-in for the desktop, the session file and the member service. */
export function startTestHost(options: { stored?: StoredSession; service?: Service } & Partial<AccountSessionOptions> = {}) {
  const { stored, service = {}, ...sessionOptions } = options;
  const calls: { path: string; authorization: string | undefined; body: Record<string, unknown> }[] = [];
  const fetchImpl = async (url: string, init: RequestInit) => {
    const path = url.replace("https://member.test/api/v1/plugin/", "");
    const body = JSON.parse(String(init.body ?? "{}")) as Record<string, unknown>;
    calls.push({ path, authorization: (init.headers as Record<string, string>).Authorization, body });
    const rule = service[path];
    // Thrown instead of answered, so a path without a rule looks like a broken connection to the
    // client.
    if (!rule) throw new Error("no route to 10.0.0.1");
    const answer = typeof rule === "function" ? await rule(body) : rule;
    if ("code" in answer) {
      const error = { code: answer.code, message: "server words" };
      return Response.json({ ok: false, error }, { status: answer.status as number });
    }
    return Response.json({ ok: true, data: answer });
  };

  // Stands for the session file: content is what the next load returns, while saves and clears
  // keep the history.
  const file = { content: stored as StoredSession | undefined, saves: [] as StoredSession[], clears: 0 };
  const storage: SessionStorage = {
    filePath: "",
    loadSession: async () => file.content,
    saveSession: vi.fn(async (session: unknown) => {
      file.content = session as StoredSession;
      // push returns the new length, so the revisions run 1, 2, 3.
      return { revision: file.saves.push(file.content) };
    }),
    clearSession: vi.fn(async () => {
      file.content = undefined;
      file.clears += 1;
    }),
  };

  const desktop = testDesktop();
  const logger = { warn: vi.fn(), error: vi.fn() };
  const onAuthorizationLost = vi.fn();
  let now = NOW;
  const session = createAccountSession({
    platform: desktop.platform,
    config: { apiBaseUrl: "https://member.test", requestTimeoutMs: 5_000 },
    fetchImpl,
    appVersion: "1.2.3",
    userDataDir: "/data",
    uiPath: UI_PATH,
    storage,
    logger,
    onAuthorizationLost,
    // Reads now at each call, so passSeconds takes effect in a running session. The options spread
    // after it win over these defaults; a test that passes its own clock is not moved by
    // passSeconds.
    clock: () => now,
    ...sessionOptions,
  });
  return {
    session, storage, file, calls, logger, onAuthorizationLost, ...desktop,
    callsTo: (path: string) => calls.filter((call) => call.path === path),
    passSeconds: (seconds: number) => void (now += seconds * 1_000),
  };
}

function testDesktop() {
  const handlers = new Map<string, ChannelHandler>();
  const opened: { options: WindowOptions; window: HostWindow; sent: unknown[]; tryClose(): boolean }[] = [];

  function createWindow(options: WindowOptions): HostWindow {
    let exists = true;
    const sent: unknown[] = [];
    // Until the session registers its own reactions, a close request is granted and nobody hears
    // of the closing.
    const reactions: { closeRequested: () => boolean; closed: () => void } = { closeRequested: () => true, closed: () => undefined };
    const page = { load: async () => undefined, isDestroyed: () => !exists, send: (_channel: string, value: unknown) => void sent.push(value) };
    // Returns false when the window is gone or the session refuses to close. exists turns false
    // before the closed reaction runs, so a close called from there ends at once instead of
    // recursing.
    const tryClose = () => {
      if (!exists || !reactions.closeRequested()) return false;
      exists = false;
      reactions.closed();
      return true;
    };
    const window = {
      page: page as unknown as HostPage,
      exists: () => exists,
      show: vi.fn(),
      close: () => void tryClose(),
      // Calls back at once, as nothing is rendered here.
      onFirstRendered: (reaction: () => void) => reaction(),
      onCloseRequested: (reaction: () => boolean) => void (reactions.closeRequested = reaction),
      onClosed: (reaction: () => void) => void (reactions.closed = reaction),
    } as unknown as HostWindow;
    opened.push({ options, window, sent, tryClose });
    return window;
  }

  const platform: AccountPlatform = {
    channels: { handle: (name, handler) => void handlers.set(name, handler), remove: (name) => void handlers.delete(name) },
    createWindow,
    displays: { primary: () => ({ workArea: { x: 0, y: 0, width: 900, height: 560 }, scaleFactor: 1 }) } as AccountPlatform["displays"],
    encryption: { available: () => true, encrypt: (text) => Buffer.from(text), decrypt: String },
  };

  /** A request of the sign-in page, or of another sender. */
  async function ask(channel: string, input?: unknown, sender: object = {}) {
    // Requests come from the newest window, so one must have been opened before.
    const page = opened.at(-1)!.window.page;
    // sender is spread last, so a test can replace page, frameUrl or isTopFrame to pose as another
    // sender. A channel without a handler throws.
    const answer = handlers.get(channel)!({ page, frameUrl: pathToFileURL(UI_PATH).href, isTopFrame: true, ...sender }, input);
    return (await answer) as { ok: boolean; state: { phase: string; message: string; canLogin: boolean }; requiresPasswordChange?: boolean };
  }

  return { platform, handlers, opened, ask };
}
