/*
 * Checks that a lost session suspends the host, shows one box and then ends the run, by recording
 * these steps in one list. The fake quit sequence accepts everything and notes only whether a
 * relaunch was asked for.
 */
import { expect, it, vi } from "vitest";
import type { AccountState } from "../account/types";
import type { MessageBox } from "../platform/types";
import { createSessionEnd } from "./session-end";

async function sessionEnd(state: Pick<AccountState, "phase" | "message">, answer: () => Promise<number>) {
  const events: string[] = [];
  let quitting = false;
  const messageBox = vi.fn((_box: MessageBox) => {
    events.push("box");
    return answer();
  });
  const handle = createSessionEnd({
    dialogs: { messageBox },
    quit: {
      isQuitting: () => quitting,
      accept: () => (quitting = true),
      quit: (_reason, options) => {
        events.push(options?.relaunch ? "relaunch" : "quit");
        return true;
      },
    },
    suspend: () => void events.push("suspend"),
  });
  // The first call accepts the quit before its first await, so the second finds the host quitting
  // and returns; hence one "suspend" and one "box". A rejected box adds "failed" after the quit.
  await Promise.all([handle(state), handle(state)]).catch(() => events.push("failed"));
  return { events, box: messageBox.mock.calls[0]![0] };
}

// Choice 1 declines the offered restart. For "blocked" the only button is the quit button, so
// choice 0 must not relaunch.
it.each([
  ["logged_out", "已被新的登录替换", 0, "需要重新登录", ["重启并重新登录", "退出应用"], "relaunch"],
  ["service_unavailable", "", 1, "联网验证中断", ["重启并重新验证", "退出应用"], "quit"],
  ["blocked", "账号已被禁用", 0, "暂时无法继续使用", ["退出应用"], "quit"],
] as const)("%s: stops first, asks once, then ends the run", async (phase, message, choice, title, buttons, end) => {
  const { events, box } = await sessionEnd({ phase, message }, async () => choice);
  expect(events).toEqual(["suspend", "box", end]);
  expect(box).toMatchObject({
    title, message: title, detail: message || "会员授权已失效，请重新登录后继续使用。", buttons, defaultId: 0, cancelId: buttons.length - 1,
  });
});

it("quits also when the box cannot be shown", async () => {
  const { events } = await sessionEnd({ phase: "logged_out", message: "" }, () => Promise.reject(new Error("no display")));
  expect(events).toEqual(["suspend", "box", "quit", "failed"]);
});
