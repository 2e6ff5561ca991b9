// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { orderCopy } from "./order-copy";

// Removes the stubbed fetch so it can't leak into another test.
afterEach(() => void vi.unstubAllGlobals());

test("after a lost answer, also on a page loaded anew, the tasks tell whether the order had arrived; only another one is sent", async () => {
  const tasks = [{ id: "old", pack_id: "pack-p1" }];
  let orders = 0;
  let arrives = true;
  // Each order is counted and, while arrives is true, creates a task before the answer is lost, so
  // the caller can't tell success from failure.
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const { pathname } = new URL(url);
    if (pathname === "/api/tasks") return Response.json(tasks);
    if (init.method === "GET") {
      return Response.json({ product_id: pathname.split("pack-")[1], images: [], variants: [], variant_summary: {}, localizations: [] });
    }
    orders += 1;
    if (arrives) tasks.push({ id: `new${orders}`, pack_id: "pack-p1" });
    throw new TypeError("Failed to fetch");
  });
  await expect(orderCopy(["p1", "p2"], "US")).rejects.toMatchObject({ isOutcomeUnknown: true });
  // A task for a different pack must not be mistaken for the lost order.
  tasks.push({ id: "another's", pack_id: "pack-p9" });
  // A fresh import drops what the module held in memory, like a reloaded page.
  vi.resetModules();
  const reloaded = await import("./order-copy");
  expect(await reloaded.orderCopy(["p2", "p1"], "US")).toMatchObject({ task_ids: ["new1"] });
  expect(orders).toBe(1);

  // Now no task appears, so both attempts really send: 1 + 2 = 3 orders.
  arrives = false;
  for (const _attempt of [1, 2]) await expect(orderCopy(["p1"], "US")).rejects.toMatchObject({ isOutcomeUnknown: true });
  expect(orders).toBe(3);
});
