/*
 * Checks the loop of `readQueues` against scripted replies: which stores each call asks for, what
 * progress and notice come out, and when the loop ends or throws. The `read` helper records each
 * call in `asked` and keeps the latest progress and notice for the assertions.
 */
import { beforeEach, expect, test } from "vitest";
import type { NegotiationStoreSync, NegotiationSyncState } from "../../../../contracts/core/price-negotiation";
import type { Notice } from "../../shared/page-messages";
import type { SyncReply } from "../rules/negotiation-api";
import { readQueues } from "./negotiation-sync";

/**
 * The prefix matters: without it an incomplete store does not count as having more to read.
 */
const MORE = "SYNC_CONTINUE: 还有核价单未读取";
const store = (credential_id: string, scanned: number, sync: Partial<NegotiationSyncState> = {}): NegotiationStoreSync => ({
  credential_id,
  store_name: credential_id,
  sync: { state: "complete", complete: true, scanned, error: "", ...sync },
  source_warning: "",
});
const more = (credential_id: string, scanned: number) => store(credential_id, scanned, { state: "incomplete", complete: false, error: MORE });

let asked: string[][];
let progress: NegotiationStoreSync[];
let notice: Notice;
// Only `asked` accumulates and needs a reset; progress and notice are overwritten.
beforeEach(() => {
  asked = [];
});

const read = (scope: string[], answer: (call: number) => SyncReply | Promise<SyncReply>, signal = new AbortController().signal) =>
  readQueues(
    scope.map((credential_id) => ({ credential_id, store_name: credential_id })),
    {
      // `push` returns the new length, so `answer` gets the call's number starting at 1, and
      // scripted replies are read at `call - 1`.
      read: async (ids) => answer(asked.push(ids)),
      signal,
      onProgress: (entries) => (progress = entries),
      onNotice: (text) => (notice = text),
    },
  );
const states = () => progress.map(({ credential_id, sync }) => [credential_id, sync.state, sync.scanned]);

// Store a moves from 0 to 6, 12 and 14 and is asked three times; b is complete after the first
// call and drops out.
test("goes on with the stores that have more and moved on, until all are read", async () => {
  const replies: SyncReply[] = [{ stores: [more("a", 6), store("b", 3)] }, { stores: [more("a", 12)] }, { stores: [store("a", 14)] }];
  expect(await read(["a", "b"], (call) => replies[call - 1]!)).toBe(false);
  expect(asked).toEqual([["a", "b"], ["a"], ["a"]]);
  expect(states()).toEqual([["a", "complete", 14], ["b", "complete", 3]]);
  expect(notice).toBe("同步结束。可查看各店同步结果；未提交任何价格。");
});

// In the second call a stays at 6, so it stalls, while b completes. With c already failed, nothing
// is pending and no third call follows.
test("leaves a store that stalls or fails, and goes on with the others", async () => {
  const failed = { errors: [{ credential_id: "c", message: `${MORE}` }] };
  const replies: SyncReply[] = [{ stores: [more("a", 6), more("b", 6)], ...failed }, { stores: [more("a", 6), store("b", 8)] }];
  expect(await read(["a", "b", "c"], (call) => replies[call - 1]!)).toBe(false);
  expect(asked).toEqual([["a", "b", "c"], ["a", "b"]]);
  expect(states()).toEqual([["a", "incomplete", 6], ["b", "complete", 8], ["c", "failed", 0]]);
  expect(progress[2]?.sync.error).toBe("还有核价单未读取");
  expect(notice).toEqual({ warning: "部分店铺读取没有推进；其他店铺继续同步，异常可单独重试。" });
});

// The last reply is faultless, yet b's earlier failure remains in the progress, which is what
// decides between a plain notice and a warning.
test("the end is no success while a store that failed earlier is unread", async () => {
  const replies: SyncReply[] = [{ stores: [more("a", 6)], errors: [{ credential_id: "b", message: "店铺授权已失效" }] }, { stores: [store("a", 8)] }];
  await read(["a", "b"], (call) => replies[call - 1]!);
  expect(notice).toEqual({ warning: "同步结束。可查看各店同步结果；未提交任何价格。" });
});

// Store a moved on and has more, so only the unattributed error can explain the single call.
test("an error without a store ends every store's reading", async () => {
  await read(["a"], () => ({ stores: [more("a", 6)], errors: [{ message: "网关维护中" }] }));
  expect(asked).toHaveLength(1);
});

// The call number serves as the scanned count, so each call moves on and only the call limit can
// end the loop.
test("stops at 25 calls and says that there is more", async () => {
  expect(await read(["a"], (call) => ({ stores: [more("a", call)] }))).toBe(true);
  expect(asked).toHaveLength(25);
});

test("a stop does not wait for the call on its way", async () => {
  const stop = new AbortController();
  // This promise never settles; the test can finish only because the abort wins the race. The
  // first call is already recorded, since `readQueues` runs up to its first await before the
  // abort.
  const reading = read(["a"], () => new Promise(() => undefined), stop.signal);
  stop.abort("cancelled");
  await reading;
  expect(asked).toHaveLength(1);
});

// In turn: a store answered twice, a store that was not asked for, and a negative count.
test.each([
  [{ stores: [store("a", 1), store("a", 1)] }, "同步回执店铺范围不一致，已停止继续读取"],
  [{ stores: [store("z", 1)] }, "同步回执店铺范围不一致，已停止继续读取"],
  [{ stores: [store("a", -1)] }, "同步读取进度未返回，已停止继续读取"],
])("refuses a reply that does not fit what was asked (%#)", async (reply, message) => {
  await expect(read(["a", "b"], () => reply)).rejects.toThrow(message);
});
