import type { HeatCleanupRow } from "../../contracts/core/heat-cleanup";

/** What the queue reads of a group's outcome. */
export type SteeringRow = Partial<Pick<HeatCleanupRow, "state" | "retryable" | "error_code" | "retry_after_ms">>;

export type QueueOutcome = { completed: true } | { stopped: true } | { paused: true; unverifiedLimit?: true };

interface Queue<Group> {
  pending: readonly Group[];
  processRow: (group: Group) => Promise<SteeringRow>;
  shouldStop: () => boolean;
  onProgress: (index: number, total: number, group: Group) => void;
  onCooldown: (seconds: number, index: number, total: number, group: Group) => void;
  sleep?: (milliseconds: number) => Promise<void>;
  now?: () => number;
  maxCooldowns?: number;
}

/** The member service's own refusal: nothing has reached SHEIN, so the same group may go out again. */
export const QUOTA_REFUSAL = "GATEWAY_RATE_LIMITED";
/** Limits whose source is not known to have stopped the submission. */
export const UNVERIFIED_LIMITS: readonly string[] = ["RATE_LIMITED", "SHEIN_RATE_LIMITED"];

const TICK_MS = 250;
const DEFAULT_WAIT_MS = 60_000;

export function cooldownMs(suggested: unknown): number {
  const isNumber = typeof suggested === "number" && Number.isFinite(suggested);
  return isNumber ? Math.min(120_000, Math.max(1000, suggested)) : DEFAULT_WAIT_MS;
}

/** One group after the other. Only a confirmed refusal for a full quota is sent again, after its wait. */
export async function runHeatQueue<Group>({
  pending,
  processRow,
  shouldStop,
  onProgress,
  onCooldown,
  sleep = (milliseconds) => new Promise((resolve) => void setTimeout(resolve, milliseconds)),
  now = Date.now,
  maxCooldowns = 3,
}: Queue<Group>): Promise<QueueOutcome> {
  const total = pending.length;
  for (const [index, group] of pending.entries()) {
    for (let cooldowns = 1; ; cooldowns += 1) {
      if (shouldStop()) return { stopped: true };
      onProgress(index, total, group);
      const { state, retryable, error_code = "", retry_after_ms } = await processRow(group);
      if (UNVERIFIED_LIMITS.includes(error_code)) return { paused: true, unverifiedLimit: true };
      if (error_code !== QUOTA_REFUSAL) break;
      if (state !== "skipped" || !retryable || cooldowns > maxCooldowns) return { paused: true };

      const until = now() + cooldownMs(retry_after_ms);
      for (let left = until - now(); left > 0; left = until - now()) {
        if (shouldStop()) return { stopped: true };
        onCooldown(Math.ceil(left / 1000), index, total, group);
        await sleep(Math.min(TICK_MS, left));
      }
    }
  }
  return { completed: true };
}
