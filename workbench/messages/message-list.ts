/*
 * Holds the messages loaded so far, the urgent ones, the unread count and the cursor for older
 * pages. The newest page either replaces the list or is merged into it, older pages are added at
 * the end, and read marks change single entries. It makes no requests; the caller fetches pages
 * and must discard those of another account first.
 */
import type { MemberMessage, MemberMessagePage } from "../../contracts/bridge";

export const PAGE_SIZE = 20;

/** The member's messages as the page knows them. */
export class MessageList {
  items: MemberMessage[] = [];
  urgent: MemberMessage[] = [];
  unreadCount = 0;
  nextCursor = "0";
  hasMore = false;
  private readonly announced = new Set<string>();

  /** Takes the newest page and gives the normal messages that nobody has heard of yet. */
  takeNewest(page: MemberMessagePage, keepOlder: boolean): MemberMessage[] {
    // Worked out before the ids are added to announced below; the other way round nothing would
    // ever be fresh.
    const fresh = page.items.filter(
      (message) => message.priority === "normal" && !message.readAt && !this.announced.has(message.id),
    );
    if (keepOlder && this.items.length > PAGE_SIZE) {
      // Page entries come second and win for the same id, so a changed read state is taken over.
      // The cursor stays untouched, since it belongs to the oldest end: 40 held messages plus a
      // page with 2 new ones give 42.
      const merged = new Map([...this.items, ...page.items].map((message) => [message.id, message]));
      this.items = [...merged.values()].sort(newestFirst);
    } else {
      this.items = page.items;
      this.nextCursor = page.nextCursor;
      this.hasMore = page.hasMore;
    }
    this.urgent = page.urgent;
    this.unreadCount = page.unreadCount;
    for (const message of this.items) this.announced.add(message.id);
    return fresh;
  }

  takeOlder(page: MemberMessagePage): void {
    // Pages can overlap, and a message already held is not added twice.
    const known = new Set(this.items.map((message) => message.id));
    this.items = [...this.items, ...page.items.filter((message) => !known.has(message.id))];
    this.nextCursor = page.nextCursor;
    this.hasMore = page.hasMore;
  }

  markRead(messageId: string, readAt: string): void {
    // Marking the same message again must not lower the count a second time.
    const unread = this.items.some((message) => message.id === messageId && !message.readAt);
    if (unread) {
      this.items = this.items.map((message) => (message.id === messageId ? { ...message, readAt } : message));
      this.unreadCount = Math.max(0, this.unreadCount - 1);
    }
    this.urgent = this.urgent.filter((message) => message.id !== messageId);
  }
}

/** Cursors are decimal texts beyond the exact range of numbers. */
function newestFirst(left: MemberMessage, right: MemberMessage): number {
  // Subtracting as numbers could lose the last digit: 9007199254740993 and 9007199254740992 would
  // come out equal.
  const difference = BigInt(right.cursor) - BigInt(left.cursor);
  if (difference === 0n) return 0;
  return difference > 0n ? 1 : -1;
}
