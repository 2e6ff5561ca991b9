/*
 * Drives the dashboard controller with a mocked `read` and checks what it keeps, clears or
 * ignores. Each test opens its own controller on the same scope, lets `read` succeed, fail or
 * hang, and then looks at `state()` or at the number of published states.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createDashboardController, type DashboardState } from "./dashboard-controller";
import { snapshot } from "./test-snapshot";

const { filters } = snapshot();
const read = vi.fn<(scope: unknown, signal: AbortSignal) => Promise<unknown>>();
const onState = vi.fn<(state: DashboardState) => void>();

function openController() {
  // A controller starts without an identity and would read nothing, so it is configured here.
  // "member" stands in the account list that the reply is checked against.
  const controller = createDashboardController({ read, onState });
  controller.configure("me", filters, ["member"]);
  return controller;
}

beforeEach(() => {
  // The reset also removes one-time answers left over from an earlier test; after it, reads
  // succeed by default.
  read.mockReset().mockResolvedValue(snapshot());
  onState.mockReset();
});

test("an answer to an earlier scope is dropped, and its read cancelled", async () => {
  const controller = openController();
  let answer = (_value: unknown) => {};
  // Keeps the first read open until `answer` is called, so the scope can change while it is still
  // running.
  read.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const first = controller.load();
  // The same scope again must not disturb the read in progress.
  expect(controller.configure("me", filters, ["member"])).toBe(false);
  expect(read.mock.calls[0]?.[1].aborted).toBe(false);

  expect(controller.configure("me", { ...filters, market: "MX" }, ["member"])).toBe(true);
  expect(read.mock.calls[0]?.[1].aborted).toBe(true);
  // Counted after `configure`, which publishes a cleared state itself; the late answer must add
  // nothing to this number.
  const published = onState.mock.calls.length;
  answer(snapshot());
  await first;
  expect(onState).toHaveBeenCalledTimes(published);
  expect(controller.state()).toMatchObject({ data: null, loading: false });
});

// Status 0 is not among the clearing statuses, and an empty object has no status at all, so both
// keep the old figures as stale. 409 clears them.
test.each([
  ["a time-out keeps the figures", Object.assign(new Error("请求超时，请稍后重试"), { status: 0 }), true],
  ["a failure without words keeps them", {}, true],
  ["a conflict clears them", Object.assign(new Error("账号已切换"), { status: 409 }), false],
])("%s", async (_name, failure, keeps) => {
  const controller = openController();
  await controller.load();
  read.mockRejectedValueOnce(failure);
  await controller.load();
  const message = failure instanceof Error ? failure.message : "读取经营数据失败，请稍后重试";
  expect(controller.state()).toMatchObject({ data: keeps ? snapshot() : null, stale: keeps, error: message });
  await controller.load();
  expect(controller.state()).toMatchObject({ data: snapshot(), stale: false, error: "" });
});

test("figures of another owner are shown only after the screen was cleared", async () => {
  const controller = openController();
  await controller.load();
  // Stays in force for both loads below. The first meets the old owner's data and clears it; the
  // second finds nothing to compare with and is accepted.
  read.mockResolvedValue(snapshot({ owner_token: "next" }));
  await controller.load();
  expect(controller.state()).toMatchObject({ data: null, error: "当前账号已变化，请重新进入数据大屏" });
  await controller.load();
  expect(controller.state().data?.owner_token).toBe("next");
});

test("nothing is read without an identity or after disposal", async () => {
  const controller = openController();
  controller.dispose();
  await controller.load();
  // Lifts the disposal, so that the second load is stopped by the empty identity alone.
  controller.activate();
  controller.configure("", filters);
  await controller.load();
  expect(read).not.toHaveBeenCalled();
});
