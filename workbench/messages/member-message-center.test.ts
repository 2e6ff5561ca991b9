// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { MemberMessage, MemberMessagePage } from "../../contracts/bridge";
import { createMemberMessageCenter, type MessageBridge } from "./member-message-center";

/**
 * The account signed in at the fake bridge; an empty string means signed out.
 */
let member: string;
let store: MemberMessage[];
let center: ReturnType<typeof createMemberMessageCenter> | undefined;
/**
 * Collects the timers that the centre sets without ever running them, so refreshes happen when a
 * test asks for them.
 */
const timers = new Set<() => void>();

/**
 * The number gives id, texts and cursor alike, and a higher number is a newer message. Messages
 * are unread unless the change says otherwise.
 */
const message = (number: number, change: Partial<MemberMessage> = {}): MemberMessage => ({
  id: `m${number}`,
  title: `标题${number}`,
  body: `正文${number}`,
  priority: "normal",
  createdAt: "2026-05-01T16:30:00Z",
  readAt: null,
  cursor: String(number),
  ...change,
});

/**
 * Imitates the service's paging. With 30 messages and a limit of 20, the first page holds 30 to 11
 * with nextCursor "11" and hasMore true; asking before "11" gives 10 to 1 and hasMore false.
 * Urgent messages and the unread count come from the whole store, not from the page.
 */
const page = (before: string, limit: number): MemberMessagePage => {
  // Compared as numbers, since as text "9" would sort above "10".
  const newestFirst = [...store].sort((left, right) => Number(right.cursor) - Number(left.cursor));
  // A before of "0" asks for the newest page; any other cursor excludes its own message, so pages
  // don't overlap.
  const rest = newestFirst.filter((item) => before === "0" || Number(item.cursor) < Number(before));
  const items = rest.slice(0, limit);
  return {
    items,
    urgent: newestFirst.filter((item) => item.priority === "urgent" && !item.readAt),
    unreadCount: store.filter((item) => !item.readAt).length,
    nextCursor: items.at(-1)?.cursor ?? "0",
    hasMore: rest.length > items.length,
  };
};

const bridge = {
  getAuthorizationProfile: vi.fn<MessageBridge["getAuthorizationProfile"]>(),
  listMemberMessages: vi.fn<MessageBridge["listMemberMessages"]>(),
  readMemberMessage: vi.fn<MessageBridge["readMemberMessage"]>(),
};

// The bridge's behaviour is set up for each test, because the reset after each one removes it.
beforeEach(() => {
  member = "A";
  store = [];
  timers.clear();
  document.body.innerHTML = `<header class="app-header"></header>`;
  bridge.getAuthorizationProfile.mockImplementation(async () => ({
    authorized: member !== "",
    mode: "online",
    connectionStatus: "ready",
    username: member,
    dataId: member,
  }));
  bridge.listMemberMessages.mockImplementation(async ({ payload, expectedDataId }) => ({
    ok: true,
    dataId: expectedDataId,
    data: page(payload.before, payload.limit),
  }));
  bridge.readMemberMessage.mockImplementation(async ({ payload, expectedDataId }) => {
    // Replaces the message instead of changing it, as pages already handed out hold the same
    // objects and would otherwise appear read by themselves.
    store = store.map((item) => (item.id === payload.messageId ? { ...item, readAt: "2026-05-02" } : item));
    return { ok: true, dataId: expectedDataId, data: { messageId: payload.messageId, readAt: "2026-05-02" } };
  });
});

afterEach(() => {
  center?.destroy();
  vi.resetAllMocks();
});

/**
 * Starts the centre on the present store and member, so a test fills them beforehand. It returns
 * once the first loading has had time to finish.
 */
async function start() {
  center = createMemberMessageCenter({
    bridge,
    // The action serves as its own timer handle, which lets clearTimer remove it from the set.
    setTimer: (action) => {
      timers.add(action);
      return action;
    },
    clearTimer: (timer) => timers.delete(timer),
  });
  await center.ready;
  await settled();
  return center;
}

/**
 * A zero timeout runs after the promise callbacks that are already queued, so the fake bridge's
 * immediate answers are worked through by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 0));
const text = (name: string) => document.querySelector(`.corvel-message-${name}`)?.textContent;
const click = (selector: string) => document.querySelector<HTMLElement>(selector)!.click();
const isOpen = (name: string) => document.querySelector(`dialog.corvel-message-${name}`)!.hasAttribute("open");
const toast = () => document.querySelector<HTMLElement>(".corvel-message-toast")!;

// Several new messages share one toast with the newest body, while a single one shows its own
// title. The refresh after closing brings nothing new, so the toast must stay hidden. A hundred
// unread messages go past the badge's limit.
it("announces each new message once and counts the unread ones", async () => {
  store = [message(1), message(2), message(3)];
  const running = await start();
  expect(text("toast-open")).toBe("收到 3 条管理员通知正文3");
  expect(text("status")).toBe("有 3 条未读消息");
  click(".corvel-message-toast-close");
  await running.refresh();
  expect(toast().hidden).toBe(true);
  store.push(message(4));
  await running.refresh();
  expect(text("toast-open")).toBe("标题4正文4");
  store = Array.from({ length: 100 }, (_, index) => message(index));
  await running.refresh();
  expect(text("badge")).toBe("99+");
});

// The first attempt fails, so the message opens but still counts as unread. The later refresh ends
// with it read, though nobody clicked again, so the centre must have sent the mark once more. The
// time 16:30 UTC is shown eight hours ahead, as 00:30 of the next day.
it("marks a message read only when the service has taken it", async () => {
  store = [message(1)];
  const running = await start();
  bridge.readMemberMessage.mockRejectedValueOnce(new Error("offline"));
  click(".corvel-message-toggle");
  click(".corvel-message-row");
  await settled();
  expect(text("detail")).toContain("2026/05/02 00:30");
  expect(running.getState().unreadCount).toBe(1);
  await running.refresh();
  expect(running.getState()).toMatchObject({ unreadCount: 0, messages: [{ readAt: "2026-05-02" }] });
});

// The newest comes first, so m2 precedes m1. As every read fails, the service goes on listing both
// as urgent; the centre itself has to remember which ones were dismissed, while the unread count
// honestly stays at 2.
it("shows urgent messages one after the other, each once", async () => {
  store = [message(1, { priority: "urgent" }), message(2, { priority: "urgent" })];
  bridge.readMemberMessage.mockRejectedValue(new Error("offline"));
  const running = await start();
  expect(running.getState().urgentId).toBe("m2");
  click(".corvel-message-primary");
  expect(running.getState().urgentId).toBe("m1");
  click(".corvel-message-primary");
  await running.refresh();
  expect([running.getState().urgentId, isOpen("urgent"), running.getState().unreadCount]).toEqual([undefined, false, 2]);
});

// After one older page and a new arrival, the list must run from 31 to 1 without gap or repeat.
// Once the centre is closed, a refresh cuts it back to the first page of 20.
it("keeps older messages through a refresh while the centre is open", async () => {
  store = Array.from({ length: 30 }, (_, index) => message(index + 1, { readAt: "2026-05-01" }));
  const running = await start();
  click(".corvel-message-toggle");
  click(".corvel-message-older");
  await settled();
  store.push(message(31));
  await running.refresh();
  expect(running.getState().messages.map((item) => item.cursor)).toEqual(
    Array.from({ length: 31 }, (_, index) => String(31 - index)),
  );
  click(".corvel-message-heading button");
  await running.refresh();
  expect(running.getState().messages).toHaveLength(20);
});

it("never shows one member's messages to another", async () => {
  store = [message(1)];
  const running = await start();
  // The account changes while the list is being fetched, yet the answer still carries the old
  // account's id. The centre must therefore ask who is signed in after the answer too, not just
  // before it.
  bridge.listMemberMessages.mockImplementationOnce(async ({ expectedDataId, payload }) => {
    member = "B";
    return { ok: true, dataId: expectedDataId, data: page(payload.before, payload.limit) };
  });
  await running.refresh();
  // The list is emptied at once, and the new account's messages come with the next refresh.
  expect(running.getState()).toMatchObject({ account: "", messages: [] });
  expect(document.querySelector<HTMLElement>(".corvel-message-toggle")!.hidden).toBe(true);
  store = [message(9)];
  await running.refresh();
  expect(running.getState()).toMatchObject({ account: "B", messages: [{ id: "m9" }] });
});

// No list may be requested while the loading screen stands. When it goes and a header appears, the
// centre has to notice by itself, as the test calls no refresh; hence the waiting for the badge.
it("waits behind the start-up screen", async () => {
  document.body.innerHTML = `<main class="workspace-loading-screen"></main>`;
  store = [message(1)];
  await start();
  expect(bridge.listMemberMessages.mock.lastCall).toBe(undefined);
  document.body.firstElementChild!.className = "";
  document.body.insertAdjacentHTML("afterbegin", `<header class="app-header"></header>`);
  await vi.waitFor(() => expect(text("badge")).toBe("1"));
  expect(document.querySelector(".app-header .corvel-message-toggle")).toBeTruthy();
});

// A refusal arrives as an ok of false, not as an exception. The member sees a general text instead
// of the service's own message, and the loaded messages remain.
it("keeps the list when a refresh fails", async () => {
  store = [message(1)];
  const running = await start();
  bridge.listMemberMessages.mockResolvedValueOnce({ ok: false, error: { code: "UNAVAILABLE", message: "内部错误" } });
  await running.refresh();
  expect(text("status")).toBe("消息暂时无法刷新，已有内容仍保留");
  expect(running.getState().messages).toHaveLength(1);
});
