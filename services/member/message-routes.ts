/*
 * Gives each member a message box in the "messages" section of the state, with the oldest message
 * first. The first use of a box, by a read or by an announcement, fills it with the first notices.
 * A message's cursor is its place in the box, counted from 1. Messages are only ever appended
 * here, so cursors rise with age order and reading can go backwards from any of them.
 */
import { randomUUID } from "node:crypto";
import type { MemberMessage } from "../../contracts/bridge";
import { isBoundedInteger, matches, UUID } from "../../contracts/checks/contract-values";
import { DEVELOPMENT_ACCOUNTS } from "./accounts";
import { type ServiceContext, timeText } from "./context";
import type { ControlHandler } from "./controls";
import { refuse } from "./errors";
import type { Route } from "./routes";

type Notice = Pick<MemberMessage, "title" | "body" | "priority">;

const FIRST_NOTICES: Notice[] = [
  { title: "欢迎使用跨境商品运营工作台", body: "采集商品后，可在资料包中整理图片与文案，再发布到已授权的店铺。\n发布结果会记录在发布记录中。", priority: "normal" },
  { title: "节假日物流安排", body: "节假日期间部分物流商暂停揽收，请提前安排待发货订单，以免超过平台要求的发货时间。", priority: "normal" },
  { title: "店铺授权即将到期", body: "「远帆配饰店」的平台授权已失效。请在店铺管理中重新授权，否则无法发布商品和同步订单。", priority: "urgent" },
];

export function createMessages({ state, now }: ServiceContext): { routes: Route[]; announce: ControlHandler } {
  const boxes = state.section<Record<string, MemberMessage[]>>("messages", () => ({}));
  // Each notice is dated a day after the one before: the three get times three, two and one day
  // back from the first use.
  const boxOf = (memberId: string) =>
    (boxes[memberId] ??= FIRST_NOTICES.map((notice, index) => message(notice, index + 1, now() - (FIRST_NOTICES.length - index) * 86_400_000)));

  const routes: Route[] = [
    {
      method: "GET",
      path: "messages",
      access: "member",
      handle({ member, query }) {
        const before = Number(query.get("before"));
        const limit = Number(query.get("limit"));
        // A missing "before" reads as 0 and starts from the newest message, whereas a missing
        // limit is refused.
        if (!isBoundedInteger(before, 0, Number.MAX_SAFE_INTEGER) || !isBoundedInteger(limit, 1, 50)) refuse("MESSAGE_INVALID_REQUEST");
        const newestFirst = boxOf(member.dataId).toReversed();
        // Taken from the whole box and not from the page, so the count and the urgent messages do
        // not depend on how far one has read.
        const unread = newestFirst.filter((entry) => entry.readAt === null);
        const older = newestFirst.filter((entry) => before === 0 || Number(entry.cursor) < before);
        const items = older.slice(0, limit);
        // With cursors 3, 2 and 1 and a limit of 2, the page ends at 2 and the next one holds what
        // lies below it. The last page answers "0", which as a request would start again from the
        // newest.
        const hasMore = older.length > items.length;
        return {
          items,
          urgent: unread.filter((entry) => entry.priority === "urgent").slice(0, 10),
          unreadCount: unread.length,
          nextCursor: hasMore ? items.at(-1)!.cursor : "0",
          hasMore,
        };
      },
    },
    {
      method: "POST",
      path: "messages/read",
      access: "member",
      handle({ member, body }) {
        if (!matches(body.messageId, UUID)) refuse("MESSAGE_INVALID_REQUEST");
        // Stored ids come from randomUUID in lower case, while the check may let capitals through.
        const id = body.messageId.toLowerCase();
        const entry = boxOf(member.dataId).find((candidate) => candidate.id === id) ?? refuse("MESSAGE_NOT_FOUND");
        entry.readAt ??= timeText(now());
        return { messageId: entry.id, readAt: entry.readAt };
      },
    },
  ];

  return {
    routes,
    /** A new notice for every member. */
    announce({ priority }) {
      // A priority other than "urgent", or none, makes a normal notice.
      const notice: Notice = { title: "新的平台通知", body: "平台更新了商品发布要求，请在下次发布前核对类目属性。", priority: priority === "urgent" ? "urgent" : "normal" };
      for (const { dataId } of DEVELOPMENT_ACCOUNTS) {
        const box = boxOf(dataId);
        // The box has its first notices by now, so in a new one the announcement gets cursor 4.
        box.push(message(notice, box.length + 1, now()));
      }
      return {};
    },
  };
}

function message(notice: Notice, sequence: number, createdAt: number): MemberMessage {
  return { id: randomUUID(), ...notice, createdAt: timeText(createdAt), readAt: null, cursor: String(sequence) };
}
