// The member's notices from the member service: a button in the header, a list, a toast for new ones, a dialog for urgent ones.
import type { MemberMessage, WindowBridge } from "../../contracts/bridge";
import { closeDialog, openDialog } from "../shared/document/native-dialog";
import { createMessageElements } from "./message-elements";
import { MessageList, PAGE_SIZE } from "./message-list";
import "./member-message-center.css";

const TOAST_MS = 8000;
const LIST_FAILED = "消息暂时无法刷新，已有内容仍保留";

/**
 * Narrowed to the three calls used here, so a caller can pass an object that has just these.
 */
export type MessageBridge = Pick<WindowBridge, "getAuthorizationProfile" | "listMemberMessages" | "readMemberMessage">;

interface Options {
  bridge: MessageBridge;
  doc?: Document;
  setTimer?: (action: () => void, delayMs: number) => unknown;
  /**
   * The handle's type depends on the timer functions passed in, so handles are stored as unknown
   * and cast in one place, in stop.
   */
  clearTimer?: (timer: never) => void;
  pollMs?: number;
}

/**
 * Polling, clicks and page changes all work on the state held in this closure. A refresh settles
 * who is signed in, sends waiting read marks, then takes the newest page and announces it. The
 * member can switch, or the centre can be destroyed, while an answer is on its way, so late
 * answers are checked against alive, account or epoch before they reach the list.
 */
export function createMemberMessageCenter({
  bridge,
  doc = document,
  setTimer = (action, delayMs) => setTimeout(action, delayMs),
  clearTimer = clearTimeout,
  pollMs = 15_000,
}: Options) {
  const view = createMessageElements(doc);
  let alive = true;
  let workspaceReady = false;
  let account = "";
  // Raised whenever earlier answers must no longer count.
  let epoch = 0;
  let messages = new MessageList();
  let shownUrgent: MemberMessage | undefined;
  let toasted: MemberMessage | undefined;
  // Each flag limits one kind of request to one at a time; a second call returns at once and does
  // not wait for the first.
  let refreshing = false;
  let flushing = false;
  let loadingOlder = false;
  let pollTimer: unknown;
  let toastTimer: unknown;
  // A closed message stays in messages.urgent until its read mark is accepted. Without this set it
  // would pop up again straight after closing.
  const closedUrgent = new Set<string>();
  /** Message id to the account under which it was read. */
  const readQueue = new Map<string, string>();

  const stop = (timer: unknown) => clearTimer(timer as never);

  const paint = () => {
    view.showUnread(messages.unreadCount);
    if (!view.center.open) return; // the list is made when it is opened
    view.showList(messages.items, showMessage);
    view.showOlderButton(messages.hasMore, loadingOlder);
  };

  const hideToast = () => {
    stop(toastTimer);
    view.hideToast();
  };

  // Drops everything that belongs to the former member. The account is set before placeToggle
  // runs, because visibility depends on it; an empty account hides the whole centre.
  const reset = (nextAccount: string) => {
    account = nextAccount;
    epoch += 1;
    messages = new MessageList();
    shownUrgent = undefined;
    closedUrgent.clear();
    readQueue.clear();
    view.closeDialogs();
    hideToast();
    view.showDetail(undefined);
    placeToggle();
    paint();
  };

  // Runs on every change of the page's elements, so it must settle when nothing has moved. Leaving
  // the workspace forgets the urgent message on show without marking it closed, so it comes back
  // later. Entering it with a known account refreshes at once instead of waiting for the poll.
  const placeToggle = () => {
    const header = doc.querySelector(".app-header");
    const wasReady = workspaceReady;
    workspaceReady = header !== null && !doc.querySelector(".workspace-loading-screen");
    view.placeToggleIn(workspaceReady ? header : null);
    if (!workspaceReady && wasReady) {
      view.closeDialogs();
      shownUrgent = undefined;
      hideToast();
    }
    view.setVisible(workspaceReady && account !== "");
    if (workspaceReady && !wasReady && account) void refresh();
  };

  const currentMember = async () => {
    const profile = await bridge.getAuthorizationProfile();
    return profile.authorized ? profile.dataId : "";
  };

  const listMessages = (before: string) =>
    bridge.listMemberMessages({ expectedDataId: account, payload: { before, limit: PAGE_SIZE } });

  const refresh = async () => {
    if (refreshing || !alive) return;
    refreshing = true;
    try {
      const member = await currentMember();
      if (!alive) return;
      // The reset comes before the list is asked for, so messages of two accounts do not mix in
      // one list.
      if (member !== account) reset(member);
      if (!account || !workspaceReady) return;

      const asked = { account, epoch };
      const isCurrent = () => alive && epoch === asked.epoch && account === asked.account && workspaceReady;
      // Marks go out before the list is asked for, so that the answer can already reflect them.
      await flushReads();
      const reply = await listMessages("0");
      if (!isCurrent()) return;
      if (!reply.ok || reply.dataId !== account) {
        if (!reply.ok && reply.error.code === "ACCOUNT_CHANGED") reset("");
        else view.showStatus(LIST_FAILED);
        return;
      }
      // The member may have changed while the list was on its way.
      const stillSignedIn = (await currentMember()) === asked.account;
      if (!alive) return;
      if (!stillSignedIn || epoch !== asked.epoch) {
        reset("");
        return;
      }
      // Older pages are kept only while the centre is open, where the member may be scrolling
      // through them.
      const fresh = messages.takeNewest(reply.data, view.center.open);
      paint();
      if (fresh[0]) showToast(fresh[0], fresh.length);
      showNextUrgent();
    } catch (error) {
      console.warn("The member's messages could not be refreshed", error);
      if (alive) view.showStatus(LIST_FAILED);
    } finally {
      refreshing = false;
    }
  };

  const flushReads = async () => {
    if (flushing || !alive || !account) return;
    flushing = true;
    try {
      // A mark leaves the queue once it is accepted or its message no longer exists; other
      // refusals end the round. A Map loop also visits entries added while it runs, so a mark
      // queued during an await is still sent in this round.
      for (const [messageId, reader] of readQueue) {
        if (reader !== account) {
          readQueue.delete(messageId);
          continue;
        }
        const reply = await bridge.readMemberMessage({ expectedDataId: reader, payload: { messageId } });
        if (!alive || account !== reader) return;
        if (reply.ok && reply.dataId === reader) {
          messages.markRead(messageId, reply.data.readAt);
          paint();
        } else if (reply.ok || reply.error.code !== "MESSAGE_NOT_FOUND") {
          return; // This mark and the following ones wait for the next flush.
        }
        readQueue.delete(messageId);
      }
    } catch {
      // The marks stay queued and go out before the next list.
    } finally {
      flushing = false;
    }
  };

  const queueRead = (messageId: string) => {
    readQueue.set(messageId, account);
    void flushReads();
  };

  const showMessage = (message: MemberMessage) => {
    view.showDetail(message);
    if (!message.readAt) queueRead(message.id);
  };

  const open = (message?: MemberMessage) => {
    if (!workspaceReady || !account) return;
    openDialog(view.center);
    paint();
    if (message) showMessage(message);
  };

  const showToast = (first: MemberMessage, count: number) => {
    view.showToast(first, count);
    toasted = first;
    // A newer toast gets its full 8 seconds; the timer of the one before would hide it too early.
    stop(toastTimer);
    toastTimer = setTimer(hideToast, TOAST_MS);
  };

  const showNextUrgent = () => {
    if (shownUrgent || !alive || !workspaceReady || !account) return;
    shownUrgent = messages.urgent.find((message) => !closedUrgent.has(message.id));
    if (shownUrgent) view.showUrgent(shownUrgent);
  };

  const closeUrgent = () => {
    if (!shownUrgent) return;
    const { id } = shownUrgent;
    // The id must be noted before showNextUrgent searches again. With messages A and B waiting,
    // closing A then finds B.
    closedUrgent.add(id);
    shownUrgent = undefined;
    closeDialog(view.urgent);
    queueRead(id);
    showNextUrgent();
  };

  const loadOlder = async () => {
    if (loadingOlder || !messages.hasMore || !account) return;
    loadingOlder = true;
    paint();
    // Remembers whom the page was asked for. If a refresh switches the account meanwhile, the
    // answer is dropped.
    const asked = { account, epoch };
    let failed = false;
    try {
      const reply = await listMessages(messages.nextCursor);
      const isCurrent = alive && epoch === asked.epoch && account === asked.account;
      if (isCurrent && reply.ok && reply.dataId === account) messages.takeOlder(reply.data);
    } catch (error) {
      console.warn("Older messages could not be read", error);
      failed = true;
    }
    // Cleared before painting, so that the button is enabled again, also after a failure.
    loadingOlder = false;
    if (!alive) return;
    paint();
    // Must follow paint, which writes the unread count into the same status line.
    if (failed) view.showStatus("更早消息读取失败，请重试");
  };

  // The next delay starts only after the refresh has ended, so slow answers do not pile up.
  // refresh handles its own failures, which keeps the chain going.
  const poll = () => {
    pollTimer = setTimer(() => {
      void refresh().then(() => alive && poll());
    }, pollMs);
  };

  view.toggle.addEventListener("click", () => open());
  view.closeCenter.addEventListener("click", () => closeDialog(view.center));
  view.toastOpen.addEventListener("click", () => {
    view.toggle.focus(); // Where the centre gives the focus back; the toast is gone by then.
    hideToast();
    open(toasted);
  });
  view.toastClose.addEventListener("click", hideToast);
  view.older.addEventListener("click", () => void loadOlder());
  for (const button of view.closeUrgent) button.addEventListener("click", closeUrgent);

  const observer = new MutationObserver(placeToggle);
  observer.observe(doc.body, { childList: true, subtree: true });
  placeToggle();
  paint();
  const ready = refresh();
  poll();

  return {
    ready,
    refresh,
    open,
    destroy() {
      // Set first: requests already under way cannot be cancelled, but they find this flag when
      // they return and leave the page alone.
      alive = false;
      epoch += 1;
      observer.disconnect();
      stop(pollTimer);
      stop(toastTimer);
      view.closeDialogs();
      view.toggle.remove();
      view.root.remove();
      readQueue.clear();
    },
    getState: () => ({
      account,
      unreadCount: messages.unreadCount,
      urgentId: shownUrgent?.id,
      messages: messages.items.map((message) => ({ ...message })),
    }),
  };
}

export function startMemberMessages(): void {
  const bridge = window.zarorEzudiro;
  if (!bridge?.listMemberMessages) return;
  const center = createMemberMessageCenter({ bridge });
  window.addEventListener("pagehide", () => center.destroy(), { once: true });
}
