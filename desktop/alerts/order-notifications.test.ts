/*
 * Tests the notifier against a simulated Core, with fake time and real preference files in a
 * temporary directory. `notifierOf` builds a notifier whose Core replies and permission to run can
 * be changed during a test, and it records requests and pushes. Time moves only through `wait`, so
 * the polling pauses can be checked to the second. What has to outlast a notifier is read back
 * from the file with `saved`.
 */
import { mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createOrderNotifier } from "./order-notifications";
import { preferenceFile } from "./order-alert-preferences";

const accountId = "11111111-2222-4333-8444-555555555555";
const START = Date.parse("2026-05-01T08:00:00.000Z");
/**
 * Pads the hex number to the 64 characters of a valid id: 10 becomes 63 zeros and an "a". A bare
 * "1" is refused, as a test below shows.
 */
const eventId = (index: number) => index.toString(16).padStart(64, "0");
const events = (...indexes: number[]) => indexes.map((index) => ({ id: eventId(index) }));
/**
 * Leaves out `events` on purpose: used alone, it is the reply without events that must be refused.
 */
const answer = { checked_at: "2026-05-01T08:00:01Z", store_count: 2, synced_stores: 2, failed_stores: 0, busy: false };

let directory: string;

beforeEach(() => {
  // Pins the clock as well, so the `enabledSince` of a newly created file equals `START`.
  vi.useFakeTimers({ now: START });
  directory = mkdtempSync(join(tmpdir(), "alerts-"));
});
afterEach(() => void vi.useRealTimers());

/**
 * Every call shares the directory of the running test, so a second notifier finds the file of the
 * first, as after a restart.
 */
function notifierOf() {
  const core = { poll: { ...answer, events: events() } as unknown, ackStatus: 200, requests: [] as { path: string; body: unknown }[] };
  const host = { canRun: true };
  const pushes: [string, unknown][] = [];
  const notification = { close: vi.fn(), onClicked: vi.fn(), onClosed: vi.fn(), onFailed: vi.fn() };
  const speaker = { speak: vi.fn(async () => {}), stop: vi.fn() };
  const notifier = createOrderNotifier({
    directory,
    accountId,
    baseUrl: "http://127.0.0.1:17891",
    localToken: "token",
    push: (channel, value) => void pushes.push([channel, value]),
    notifications: { supported: () => true, show: () => notification },
    canRun: () => host.canRun,
    speaker,
    audioState: () => ({ mode: "system", fileName: "", format: null, durationSeconds: null }),
    onOpenOrders: () => {},
    fetchImpl: async (url, init) => {
      const path = String(url).split("/").at(-1) ?? "";
      core.requests.push({ path, body: JSON.parse(String(init?.body)) });
      // `core.poll` may be a promise, which lets a test hold the reply back and change the
      // conditions meanwhile.
      const reply = path === "poll" ? await core.poll : {};
      // Behaves like a real fetch, which rejects when its signal is aborted before the reply
      // arrives.
      init?.signal?.throwIfAborted();
      return new Response(JSON.stringify(reply), { status: path === "ack" ? core.ackStatus : 200 });
    },
  });
  const alerts = () => pushes.filter(([channel]) => channel === "app:new-order-alert").map(([, value]) => (value as { count: number }).count);
  const polls = () => core.requests.filter(({ path }) => path === "poll").length;
  return { notifier, core, host, pushes, alerts, polls, notification, speaker };
}

const saved = () => JSON.parse(readFileSync(preferenceFile(directory, accountId), "utf8")) as { seen: string[]; enabledSince: string };
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

it("announces each order once, though the Core tells it again, also after a restart", async () => {
  const first = notifierOf();
  first.core.poll = { ...answer, events: events(1, 2, 1) };
  first.core.ackStatus = 500;
  first.notifier.start();
  await wait(3);
  // The value is a count of orders, not an id: 1, 2, 1 contains two different orders.
  expect(first.alerts()).toEqual([2]);
  expect(first.speaker.speak).toHaveBeenCalledWith(2, { test: false });
  expect(first.notifier.state()).toMatchObject({ phase: "retrying" });
  first.notifier.stop();
  expect(first.notification.close).toHaveBeenCalled();
  expect(first.notifier.state()).toMatchObject({ phase: "waiting", message: "等待登录、网络或本地服务恢复" });

  // The acknowledgement failed with 500, so this Core still tells orders 1 and 2. The saved file
  // must keep them from being announced again, which leaves one alert for order 3.
  const second = notifierOf();
  second.core.poll = { ...answer, events: events(1, 2, 3) };
  second.notifier.start();
  await wait(3);
  expect(second.alerts()).toEqual([1]);
  // All three ids are acknowledged, including the two announced earlier, because the Core never
  // had them confirmed. `not_before` is still the first start although 3 s have passed, which
  // shows that it came from the file.
  expect(second.core.requests).toEqual([
    { path: "poll", body: { not_before: "2026-05-01T08:00:00.000Z" } },
    { path: "ack", body: { event_ids: [eventId(1), eventId(2), eventId(3)] } },
  ]);
  expect(second.pushes).toContainEqual(["app:orders-synced", { at: answer.checked_at }]);
  expect(second.notifier.state()).toMatchObject({ phase: "ready", lastCheckedAt: answer.checked_at });
});

it("keeps the last thousand announced orders", async () => {
  const { notifier, core } = notifierOf();
  notifier.start();
  // A reply may hold 500 events at most, so 1001 orders take three polls: 0 to 499, 500 to 999,
  // and 1000. Number 0 then falls out of the list and number 1 becomes the oldest.
  for (const start of [0, 500, 1000]) {
    core.poll = { ...answer, events: events(...Array.from({ length: start === 1000 ? 1 : 500 }, (_, index) => start + index)) };
    await wait(60);
  }
  expect(saved().seen).toHaveLength(1000);
  expect(saved().seen[0]).toBe(eventId(1));
});

it.each([
  ["too many events", { ...answer, events: events(...Array.from({ length: 501 }, (_, index) => index)) }],
  ["an unknown id", { ...answer, events: [{ id: "1" }] }],
  ["no events", answer],
  ["nothing", null],
])("refuses a whole reply with %s", async (_, poll) => {
  const { notifier, core, alerts } = notifierOf();
  core.poll = poll;
  notifier.start();
  await wait(3);
  expect(alerts()).toEqual([]);
  // The single request is the poll: nothing of a refused reply may be acknowledged.
  expect(core.requests).toHaveLength(1);
  expect(notifier.state()).toMatchObject({ phase: "retrying", message: "订单提醒同步暂不可用，将自动重试；已同步订单保留" });
});

it("asks less often while stores fail, and recovers", async () => {
  const { notifier, core, polls } = notifierOf();
  core.poll = { ...answer, events: [], failed_stores: 1 };
  notifier.start();
  await wait(3);
  // The pause doubles with each failing poll, from 120 s to 240 and 480, and stops at 600 where
  // doubling would give 960. Checking one second before the end and again at the end pins each
  // pause exactly.
  for (const pause of [120, 240, 480, 600]) {
    const before = polls();
    await wait(pause - 1);
    expect(polls()).toBe(before);
    await wait(1);
    expect(polls()).toBe(before + 1);
  }
  core.poll = { ...answer, events: [] };
  // The last long pause still has to run out; the good reply at its end brings the pause back to
  // 60 s.
  await wait(600);
  const before = polls();
  await wait(60);
  expect(polls()).toBe(before + 1);
});

it.each(["stopped", "switched off", "not allowed to run"])("drops the answer to a poll when it was %s meanwhile", async (change) => {
  const { notifier, core, host, alerts, speaker } = notifierOf();
  // The promise's executor runs at once, so `reply` is assigned before the first poll can wait for
  // it.
  let reply!: (value: unknown) => void;
  core.poll = new Promise((resolve) => (reply = resolve));
  notifier.start();
  await wait(3);
  if (change === "stopped") notifier.stop();
  else if (change === "switched off") notifier.configure({ enabled: false, voice: true });
  else host.canRun = false;
  reply({ ...answer, events: events(1) });
  await wait(600);
  expect(alerts()).toEqual([]);
  expect(core.requests).toHaveLength(1);
  // The dropped order must not be recorded as seen, or it would never be announced later.
  expect(saved().seen).toEqual([]);
  // Stopping and switching off silence the speaker; losing the permission to run does not call it.
  expect(speaker.stop).toHaveBeenCalledTimes(change === "not allowed to run" ? 0 : 1);
});

it("forgets the orders of a time without alerts", async () => {
  const { notifier } = notifierOf();
  notifier.configure({ enabled: false, voice: true });
  await wait(100);
  notifier.configure({ enabled: false, voice: false });
  // Saving again while alerts stay off does not move the date.
  expect(saved().enabledSince).toBe("2026-05-01T08:00:00.000Z");
  notifier.configure({ enabled: true, voice: false });
  // Switching on moves it to the present, 100 s after the start, so orders from the silent time
  // count as old.
  expect(saved().enabledSince).toBe("2026-05-01T08:01:40.000Z");
  // Both switches are required as booleans, and a further key such as `seen` is refused, so the
  // window cannot rewrite the list of announced orders.
  for (const wrong of [undefined, { enabled: true }, { enabled: true, voice: 1 }, { enabled: true, voice: true, seen: [] }]) {
    expect(() => notifier.configure(wrong)).toThrow("提醒设置无效");
  }
});

it("stays silent with a damaged file until the member saves the settings", () => {
  writeFileSync(preferenceFile(directory, accountId), "{");
  const { notifier } = notifierOf();
  expect(notifier.state()).toMatchObject({ phase: "disabled", enabled: false, voice: false });
  // Loading must not replace the damaged file; only the member's own choice does.
  expect(readFileSync(preferenceFile(directory, accountId), "utf8")).toBe("{");
  notifier.configure({ enabled: true, voice: true });
  expect(saved()).toMatchObject({ enabled: true });
});

it("tests an alert while alerts are off, without a request", () => {
  const { notifier, core, host, alerts, speaker } = notifierOf();
  notifier.configure({ enabled: false, voice: true });
  notifier.test();
  // A test alert counts as one order and ignores the switch for alerts.
  expect(alerts()).toEqual([1]);
  expect(speaker.speak).toHaveBeenCalledWith(1, { test: true });
  expect(core.requests).toEqual([]);
  host.canRun = false;
  // Even a test needs the permission to run, which a switched-off alert does not take away.
  expect(() => notifier.test()).toThrow("请等待软件登录并启动完成");
});
