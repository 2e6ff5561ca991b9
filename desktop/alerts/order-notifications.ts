/*
 * Polls the local service on a timer and turns order ids not seen before into a message to the
 * page, a system notification and, with voice on, speech. A single chain of ticks drives this: a
 * tick polls, announces, acknowledges and then plans its successor, further away after failures.
 * The preferences hold the switches, the start time sent with a poll and the ids already told, and
 * reach the disk before memory changes. `start`, `stop` and `configure` steer the chain, and
 * raising `epoch` lets work already under way end without touching the status.
 */
import type { NewOrderAlert, OrderAlertStatus, OrderAudioState } from "../../contracts/bridge";
import type { Platform, SystemNotification } from "../platform/types";
import type { RunState } from "../run/run-state";
import { LOCAL_API_BASE_URL } from "../run/run-values";
import { loadPreferences, type OrderAlertPreferences, preferenceFile, withSeen, writePreferences } from "./order-alert-preferences";
import { createOrderEventClient, type OrderPoll } from "./order-event-client";
import type { OrderSpeaker } from "./order-speaker";
import { systemTimers, type Timers } from "./timers";

export interface OrderNotifierOptions extends Partial<Timers> {
  /** The user-data folder. */
  directory: string;
  /** The member's data id. */
  accountId: string;
  /** Origin of the local Core, the only one that may be given the token. */
  baseUrl: string;
  localToken: string;
  /** Sends to the page of the main window, when there is one. */
  push: RunState["push"];
  notifications: Platform["notifications"];
  /** Whether polls and tests may happen now. */
  canRun(): boolean;
  speaker: OrderSpeaker;
  audioState(): OrderAudioState;
  /** The member has clicked a system notification. */
  onOpenOrders(): void;
  fetchImpl?: typeof fetch;
  now?(): number;
}

export type OrderNotifier = ReturnType<typeof createOrderNotifier>;

const PERIOD = 60_000;
const LONGEST_PERIOD = 600_000;
/**
 * Caps the exponent of the delay, not the number of attempts: polling goes on after the fourth
 * failure.
 */
const MAX_FAILURES = 4;
const FIRST_POLL_MS = 3000;
const AFTER_CHANGE_MS = 1000;
const POLL_LIMIT_MS = 180_000;

/** Watches for new orders of the signed-in member and announces each once, also across restarts. */
export function createOrderNotifier(options: OrderNotifierOptions) {
  const { push, canRun, speaker, notifications, baseUrl, localToken, fetchImpl = fetch, now = Date.now } = options;
  const { schedule, cancel } = { ...systemTimers, ...options };
  if (baseUrl !== LOCAL_API_BASE_URL || !localToken) throw new Error("Local notification service unavailable");
  const file = preferenceFile(options.directory, options.accountId);
  const events = createOrderEventClient({ baseUrl, localToken, fetchImpl });

  let preferences = loadPreferences(file, now());
  let status = { phase: preferences.enabled ? "waiting" : "disabled", lastCheckedAt: "", message: "首次同步历史订单不提醒" };
  let running = false;
  let polling: AbortController | undefined;
  let timer: unknown;
  let failures = 0;
  /** Raised to make the end of an older poll or sound change nothing. */
  let epoch = 0;
  const shown = new Set<SystemNotification>();

  // Built anew on each call, so the switches and the audio state are current even when `status`
  // itself has not changed.
  const state = (): OrderAlertStatus => ({
    ...status,
    enabled: preferences.enabled,
    voice: preferences.voice,
    pollSeconds: PERIOD / 1000,
    audio: options.audioState(),
  });

  function publish(change: Partial<typeof status>): OrderAlertStatus {
    status = { ...status, ...change };
    const current = state();
    push("app:order-alert-status", current);
    return current;
  }

  // Writes before it assigns, so a failed write throws and leaves the preferences in memory as
  // they were.
  function save(changed: OrderAlertPreferences): void {
    writePreferences(file, changed);
    preferences = changed;
  }

  // Replaces the planned tick, so at most one timer is outstanding. When stopped it just cancels,
  // which lets a poll that ends after `stop` call it without reviving the chain.
  function planTick(delayMs: number): void {
    cancel(timer);
    if (running) timer = schedule(() => void tick(), delayMs);
  }

  function notify(title: string, body: string): void {
    if (!notifications.supported()) return;
    try {
      const notification = notifications.show({ title, body, silent: true });
      // Kept so that `stop` can close it. Membership also tells the callbacks whether the
      // notification still matters.
      shown.add(notification);
      notification.onClicked(options.onOpenOrders);
      notification.onClosed(() => shown.delete(notification));
      notification.onFailed(() => {
        // `delete` returns false once the notification was closed or `stop` emptied the set, so a
        // late failure does not replace the status message.
        if (shown.delete(notification)) publish({ message: "系统通知未显示，请检查 Windows 通知设置；软件内仍会提示" });
      });
    } catch {
      publish({ message: "系统通知暂不可用；软件内仍会显示提醒" });
    }
  }

  function deliver(count: number, test: boolean): void {
    const alert: NewOrderAlert = { count, voice: preferences.voice, test, at: new Date(now()).toISOString() };
    push("app:new-order-alert", alert);
    if (test) notify("Corvel ERP · 提醒测试", "这是一条测试提醒，没有新增真实订单。");
    else notify("Corvel ERP · 新订单", `您有 ${count} 个新的 SHEIN 订单，点击查看。`);
    if (!preferences.voice) return;
    const started = epoch;
    // Not awaited: a poll can be acknowledged while the sound still plays. A failure changes the
    // message only if neither `stop` nor `configure` has raised `epoch` since; both do so before
    // they stop the speaker, so a deliberate stop is not reported as a fault.
    speaker.speak(count, { test }).catch(() => {
      if (running && epoch === started) publish({ message: "新订单已提醒；语音未播放，请检查系统音量或语音组件" });
    });
  }

  /** Announces what is new. The ids are on disk first: an order is never told twice, whatever fails afterwards. */
  function announce(ids: string[]): void {
    // Ids come again when an earlier acknowledgement failed, and this filter then keeps them
    // quiet.
    const fresh = ids.filter((id) => !preferences.seen.includes(id));
    if (fresh.length === 0) return;
    save(withSeen(preferences, fresh));
    deliver(fresh.length, false);
  }

  function finishPoll(poll: OrderPoll): void {
    const { failedStores, checkedAt } = poll;
    // Counts polls in a row with a failed store, not the stores: three failed stores in one poll
    // add 1.
    failures = failedStores ? Math.min(failures + 1, MAX_FAILURES) : 0;
    publish({
      ...(checkedAt && { lastCheckedAt: checkedAt }),
      ...(failedStores
        ? { phase: "retrying", message: `${failedStores} 个店铺暂时同步失败，将自动重试` }
        : {
            phase: poll.busy ? "checking" : "ready",
            message: poll.storeCount ? "运行中 · 首次历史静默，新增订单去重提醒" : "没有可同步的已授权店铺",
          }),
    });
    if (poll.syncedStores) push("app:orders-synced", { at: checkedAt });
  }

  function publishPause(): void {
    publish(
      preferences.enabled
        ? { phase: "waiting", message: "等待登录、网络或本地服务恢复" }
        : { phase: "disabled", message: "新订单提醒已关闭" },
    );
  }

  // Runs one poll at most at a time. While alerts are off or `canRun` refuses, it still plans
  // itself every PERIOD and so notices when work may resume.
  async function tick(): Promise<void> {
    if (!running || polling) return;
    if (!preferences.enabled || !canRun()) {
      publishPause();
      planTick(PERIOD);
      return;
    }

    const started = epoch;
    const isCurrent = () => running && epoch === started;
    const abort = new AbortController();
    // One limit for poll and acknowledgement together. It does not raise `epoch`, so running out
    // of time counts as a failure and delays the next tick.
    const limit = schedule(() => abort.abort(), POLL_LIMIT_MS);
    polling = abort;
    publish({ phase: "checking", message: "正在检查新订单" });
    try {
      const poll = await events.poll(preferences.enabledSince, abort.signal);
      // The member may have signed out or changed the settings during the wait. Returning here
      // leaves the ids unacknowledged, and `finally` still runs.
      if (!isCurrent() || !canRun()) return;
      announce(poll.eventIds);
      // Acknowledges all ids of the poll, including those filtered out as seen, and only after
      // `announce` has saved them. If the save throws, this line is not reached.
      if (poll.eventIds.length) await events.acknowledge(poll.eventIds, abort.signal);
      if (isCurrent()) finishPoll(poll);
    } catch {
      // After `stop` or `configure` the status already shows their message, and their abort must
      // not count as a failure.
      if (!isCurrent()) return;
      failures = Math.min(failures + 1, MAX_FAILURES);
      publish({ phase: "retrying", message: "订单提醒同步暂不可用，将自动重试；已同步订单保留" });
    } finally {
      cancel(limit);
      polling = undefined;
      // The delay doubles with each failure: 60 s, 120 s, 240 s, 480 s, then 600 s, because 960 s
      // exceeds LONGEST_PERIOD.
      planTick(Math.min(PERIOD * 2 ** failures, LONGEST_PERIOD));
    }
  }

  return {
    start(): void {
      if (running) return;
      running = true;
      planTick(FIRST_POLL_MS);
    },
    stop(): void {
      running = false;
      epoch += 1;
      cancel(timer);
      polling?.abort();
      speaker.stop();
      const open = [...shown];
      // Emptied before closing, so callbacks set off by `close` find nothing left to report.
      shown.clear();
      for (const notification of open) notification.close();
      publishPause();
    },
    state,
    audioChanged: (message?: string) => publish(message ? { message } : {}),
    configure(value: unknown): OrderAlertStatus {
      const { enabled, voice } = readSwitches(value);
      const isSwitchedOn = enabled && !preferences.enabled;
      // `enabledSince` moves only on the change from off to on. Switching just the voice keeps it,
      // so the range of orders asked for stays the same.
      save({ ...preferences, enabled, voice, ...(isSwitchedOn && { enabledSince: new Date(now()).toISOString() }) });
      epoch += 1;
      // The end of a poll under way plans the next tick itself.
      if (polling) polling.abort();
      else planTick(AFTER_CHANGE_MS);
      if (!enabled || !voice) speaker.stop();
      return publish(
        enabled ? { phase: "waiting", message: "设置已保存，等待下一次检查" } : { phase: "disabled", message: "新订单提醒已关闭" },
      );
    },
    /** Works with alerts switched off as well. */
    test(): { tested: true } {
      if (!canRun()) throw new Error("请等待软件登录并启动完成");
      // Leaves the seen ids alone, so a test cannot silence a real order.
      deliver(1, true);
      return { tested: true };
    },
    tick,
  };
}

/**
 * Accepts exactly two booleans. Null becomes an empty object and fails the type check; an extra
 * key such as `{ enabled: true, voice: true, x: 1 }` is refused too.
 */
function readSwitches(value: unknown): Pick<OrderAlertPreferences, "enabled" | "voice"> {
  const { enabled, voice, ...others } = (value ?? {}) as Record<string, unknown>;
  if (typeof enabled !== "boolean" || typeof voice !== "boolean" || Object.keys(others).length) throw new TypeError("提醒设置无效");
  return { enabled, voice };
}
