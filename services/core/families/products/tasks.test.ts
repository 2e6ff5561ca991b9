/*
 * Follows copy and image tasks through their life: queued, running, then finished, failed,
 * cancelled or retried. Each test opens its own core, queues work through the routes and moves it
 * on with `pass`, so nothing waits in real time. Apart from the task's status, the tests check
 * what reaches the pack, above all whether copy typed by hand survives.
 */
import { expect, test } from "vitest";
import type { MaterialPack } from "../../../../contracts/core/packs";
import type { CopyBatchStatus } from "../../../../contracts/core/products";
import type { CoreTask, CoreTaskPage } from "../../../../contracts/core/tasks";
import { openTestCore, type TestCore } from "../../test-core";

/**
 * Asks for a single product, so the first id is the one that matters. When nothing was queued the
 * result is "", and the test fails at its next step.
 */
async function queueCopy({ call }: TestCore, productId: string): Promise<string> {
  const { task_ids } = await call<{ task_ids: string[] }>("POST", "/api/packs/copy-batch", {
    product_ids: [productId], target_market: "US", mode: "all",
  });
  return task_ids[0] ?? "";
}
const taskOf = ({ call }: TestCore, id: string) => call<CoreTask>("GET", `/api/tasks/${id}`);
/**
 * The status is kept per product and not per task, which lets a test ask for it even after the
 * task has been deleted.
 */
const copyState = async ({ call }: TestCore, productId: string) =>
  (await call<{ items: Record<string, CopyBatchStatus> }>("GET", `/api/packs/copy-batch/status?product_id=${productId}`)).items[productId]?.state;

test("a copy task waits, runs, writes the pack's copy, and is known as edited afterwards", async () => {
  const core = openTestCore();
  const id = await queueCopy(core, "product-us-001");
  expect(await copyState(core, "product-us-001")).toBe("queued");
  // The steps add up: at 9 the task still waits, at 11 it runs and at 21 it is finished. The start
  // must therefore fall after 9 and no later than 11.
  core.pass(9);
  expect((await taskOf(core, id)).status).toBe("待处理");
  core.pass(2);
  expect((await taskOf(core, id)).status).toBe("运行中");
  core.pass(10);
  const task = await taskOf(core, id);
  expect(task).toMatchObject({ status: "完成", progress: 100 });
  const pack = await core.call<MaterialPack>("GET", "/api/packs/pack-us-001");
  // Compared with the task's own output and not with a fixed text, so the wording of the generated
  // copy may change freely.
  expect(pack.title).toBe(task.output_payload.title);
  expect(await copyState(core, "product-us-001")).toBe("success");
  await core.call("PATCH", "/api/packs/pack-us-001/copy", { title: "Mine", description: "Mine" });
  expect(await copyState(core, "product-us-001")).toBe("modified");
});

test("copy typed while the task runs is kept", async () => {
  const core = openTestCore();
  const id = await queueCopy(core, "product-us-001");
  // Typed after the task was queued but before it finishes. The task still ends as completed; it
  // only leaves the pack's title alone.
  await core.call("PATCH", "/api/packs/pack-us-001/copy", { title: "Mine", description: "Mine" });
  core.pass(20);
  expect((await taskOf(core, id)).status).toBe("完成");
  expect((await core.call<MaterialPack>("GET", "/api/packs/pack-us-001")).title).toBe("Mine");
});

test("a rewrite reaches the site's own copy, which a publication prefers, and no other site's", async () => {
  const core = openTestCore();
  const copy = { title: "Nordavo", description: "Nordavo", language: "en", source: "manual" };
  // Both sites get the same manual text, so whatever differs at the end was written by the task,
  // which is queued for US only.
  for (const market of ["MX", "US"]) await core.call("PUT", `/api/packs/pack-us-001/localizations/${market}`, copy);
  const id = await queueCopy(core, "product-us-001");
  core.pass(20);
  const { title } = (await taskOf(core, id)).output_payload;
  const pack = await core.call<MaterialPack>("GET", "/api/packs/pack-us-001");
  // The order is the pack itself, then MX, then US as they were put above. Only MX keeps
  // "Nordavo".
  expect([pack, ...pack.localizations].map((entry) => entry.title)).toEqual([title, "Nordavo", title]);
});

test("a task fails with its reason and can be tried again; only pending ones are taken up", async () => {
  const core = openTestCore();
  // The empty description is what makes the task fail further down.
  await core.call("PATCH", "/api/products/product-us-001", { title: "连衣裙", description: "" });
  const id = await queueCopy(core, "product-us-001");
  // Starts the task at once, without the usual wait, which is why a pass of 10 is enough to bring
  // it to its end.
  const taken = await core.call<CoreTask[]>("POST", "/api/tasks/run-pending?limit=1&pack_id=pack-us-001&task_type=文案生成");
  expect(taken.map((task) => [task.id, task.status])).toEqual([[id, "运行中"]]);
  // A running task cannot be retried; only a failed one can.
  await core.call("POST", `/api/tasks/${id}/retry`, undefined, 409);
  core.pass(10);
  expect(await taskOf(core, id)).toMatchObject({ status: "失败", error_message: "商品缺少基础描述，请补充后重试" });
  // This edit comes before the retry and not during the run, so it is not protected: the retried
  // task's title replaces it below.
  await core.call("PATCH", "/api/packs/pack-us-001/copy", { title: "Mine", description: "Filled in" });
  await core.call("PATCH", "/api/products/product-us-001", { title: "连衣裙", description: "雪纺" });
  await core.call("POST", `/api/tasks/${id}/retry`, undefined, 204);
  expect((await taskOf(core, id)).status).toBe("待处理");
  // The retry has put the task back to waiting, so the time has to cover both the wait and the run
  // again.
  core.pass(20);
  const { title } = (await taskOf(core, id)).output_payload;
  expect((await core.call<MaterialPack>("GET", "/api/packs/pack-us-001")).title).toBe(title);
  await core.call("DELETE", "/api/tasks");
  // The finished task is gone by now, so the state cannot depend on its record.
  expect(await copyState(core, "product-us-001"), "also when its task was cleared").toBe("success");
});

test("a cancelled image task gives its slot back, and the history keeps active tasks", async () => {
  const core = openTestCore();
  // Reads the pack anew on each call, because the slot's status changes on the server between the
  // checks.
  const slot = async () => (await core.call<MaterialPack>("GET", "/api/packs/pack-us-001")).images.find((image) => image.slot_key === "extra");
  const [task] = await core.call<CoreTask[]>("GET", "/api/tasks?pack_id=pack-us-001");
  const generating = await slot();
  expect(generating?.status).toBe("生成中");
  // A slot that is being generated cannot be cleared by hand. Its task has to be cancelled first,
  // and that returns the slot to waiting for a picture.
  await core.call("POST", `/api/packs/pack-us-001/images/${generating?.id}/clear`, undefined, 409);
  await core.call("POST", `/api/tasks/${task?.id}/cancel`, undefined, 204);
  expect((await slot())?.status).toBe("待生成");

  // The counts cover all tasks even though the page holds a single one, so they can serve to work
  // out what the deletion should report.
  const { status_counts } = await core.call<CoreTaskPage>("GET", "/api/tasks/page?page=1&page_size=1");
  const active = (status_counts.待处理 ?? 0) + (status_counts.运行中 ?? 0);
  // With 9 tasks of which 2 are active, for example, 7 would be deleted and 2 would be left.
  expect(await core.call("DELETE", "/api/tasks")).toEqual({ deleted_count: (status_counts.all ?? 0) - active });
  expect((await core.call<CoreTaskPage>("GET", "/api/tasks/page")).total).toBe(active);
});
