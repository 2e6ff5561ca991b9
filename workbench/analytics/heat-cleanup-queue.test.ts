/*
 * Checks waiting, pausing and stopping without real time. run gives two groups prepared answers,
 * taken in order of the calls and not by group; when they run out, each call succeeds.
 */
import { expect, test, vi } from "vitest";
import { cooldownMs, runHeatQueue, type SteeringRow } from "./heat-cleanup-queue";

/**
 * The combination that may be sent again: skipped, retryable and the quota code.
 */
const refused: SteeringRow = { state: "skipped", retryable: true, error_code: "GATEWAY_RATE_LIMITED", retry_after_ms: 1000 };
const done: SteeringRow = { state: "submitted" };

/** Runs on a clock of its own, which only sleeping moves. */
async function run(answers: SteeringRow[], stopAt = Infinity) {
  let time = 0;
  const sent: string[] = [];
  const onCooldown = vi.fn();
  const outcome = await runHeatQueue({
    pending: ["A", "B"],
    processRow: async (group) => {
      sent.push(group);
      return answers.shift() ?? done;
    },
    shouldStop: () => time >= stopAt,
    onProgress: () => {},
    onCooldown,
    now: () => time,
    // Moves the clock that now reads, so a wait ends at once.
    sleep: async (milliseconds) => void (time += milliseconds),
  });
  return { outcome, sent: sent.join(""), time, onCooldown };
}

test("a full quota is waited for, and the same product goes out again", async () => {
  const { outcome, sent, time, onCooldown } = await run([refused, done]);
  // A waits four ticks of 250 and goes out again before B.
  expect({ outcome, sent, time }).toEqual({ outcome: { completed: true }, sent: "AAB", time: 1000 });
  expect(onCooldown).toHaveBeenCalledWith(1, 0, 2, "A");
});

// Three waits are allowed by default, so A is sent four times and the fourth refusal pauses.
test.each([
  ["the fourth refusal", [refused, refused, refused, refused], "AAAA", { paused: true }],
  ["a refusal that may have sent something", [{ ...refused, state: "unknown" }], "A", { paused: true }],
  ["a limit of unknown source", [done, { error_code: "SHEIN_RATE_LIMITED" }], "AB", { paused: true, unverifiedLimit: true }],
])("%s pauses the queue", async (_name, answers, sent, outcome) => {
  expect(await run(answers)).toMatchObject({ sent, outcome });
});

test("stopping ends a wait within a quarter of a second", async () => {
  // At 250 the stop is not yet due; the next tick ends at 500, where it is noticed.
  expect(await run([refused], 300)).toMatchObject({ outcome: { stopped: true }, sent: "A", time: 500 });
});

test("the suggested wait is kept within bounds", () => {
  // Too short is raised, too long is cut, and no usable number means a minute.
  expect([500, 300_000, undefined, Number.NaN, 5000].map(cooldownMs)).toEqual([1000, 120_000, 60_000, 60_000, 5000]);
});
