/*
 * Uses a fake session whose first switch fails and whose later ones succeed.
 */
import { expect, it, vi } from "vitest";
import { ensureDirectSession } from "./direct-network";

it("switches a session once, and again only after a failure", async () => {
  const direct = vi.fn<() => Promise<void>>().mockRejectedValueOnce(new Error("busy")).mockResolvedValue();
  const session = { direct };
  // The second call finds the first one's pending promise, so a single failure rejects both.
  const first = [ensureDirectSession(session), ensureDirectSession(session)];
  expect(await Promise.allSettled(first)).toMatchObject([{ status: "rejected" }, { status: "rejected" }]);
  await ensureDirectSession(session);
  await ensureDirectSession(session);
  // One shared failure and one success, which the last call reuses.
  expect(direct).toHaveBeenCalledTimes(2);
  await expect(ensureDirectSession(undefined)).rejects.toThrow("ERP 直连网络初始化失败");
});
