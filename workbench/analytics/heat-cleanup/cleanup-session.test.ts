/*
 * Runs the clean-up session against a fake request that logs the last path segment of each call,
 * so a test can check what was sent and in which order. Each test opens a session that is already
 * loaded, changes its rows through the session's own methods and then reads the rows, the summary
 * or the log. Answers for the actions after the preview are given per test.
 */
import { expect, test, vi } from "vitest";
import type { HeatCleanupRow } from "../../../contracts/core/heat-cleanup";
import { createCleanupSession } from "./cleanup-session";

/**
 * Five pictures by default, one more than the candidate limit, so such a row can be ticked
 * automatically. It is editable but not retryable and has no plan, so it joins a submission only
 * through its ticks.
 */
function row(skc: string, imageTypes = [1, 2, 2, 2, 2], changes: Partial<HeatCleanupRow> = {}): HeatCleanupRow {
  return {
    label: skc, skc_name: skc, image_group_code: "group", fingerprint: "print", state: "ready", status_label: "待处理",
    images: imageTypes.map((image_type, index) => ({ key: `${index + 1}`, image_type, image_url: "" })),
    editable: true, retryable: false, blocked: false, can_replan: false, can_retry_after_correction: false,
    plan_id: "", delete_keys: [], reason: "", error_code: "", retry_after_ms: 0, ...changes,
  };
}

type Answer = (body: Record<string, unknown>) => unknown;

/**
 * The preview is answered here with the given items; an action without an answer resolves to
 * undefined. The returned rows are the live objects of the session state, so assertions see later
 * changes without fetching them again.
 */
async function open(items: HeatCleanupRow[], answers: Record<string, Answer> = {}) {
  const actions: string[] = [];
  const request = vi.fn(async (path: string, _method: string, body?: unknown) => {
    const action = path.split("/").at(-1) ?? "";
    actions.push(action);
    if (action === "preview") return { spu_name: "spu", title: "杯子", items };
    return answers[action]?.(body as Record<string, unknown>);
  });
  // The slash in the store id makes the encoding visible: the expected path holds "store%2F1".
  const session = createCleanupSession({ request, storeId: "store/1", products: [{ spu_name: "spu" }], language: "en" }, () => {});
  await session.load();
  return { session, rows: session.state.products[0]!.items, actions, request };
}

/**
 * Mimics a created plan: the row becomes retryable and is no longer editable. The id is "plan-"
 * plus the name, which is why slice(5) gets the name back.
 */
const planned: Answer = ({ skc_name, delete_keys }) => ({ plan_id: `plan-${skc_name}`, delete_keys, retryable: true, editable: false });

test("the colours of one product are planned one by one and sent together", async () => {
  const { session, rows, actions, request } = await open([row("红"), row("蓝"), row("绿", [1, 2, 2, 2])], {
    plan: planned,
    "execute-group": ({ plan_ids }) => ({ items: (plan_ids as string[]).map((id) => ({ skc_name: id.slice(5), state: "submitted", retryable: false })) }),
  });
  session.selectCandidates();
  // The third colour has exactly four pictures, so it gets no ticks and no plan later on.
  expect(rows.map(({ selected }) => [...selected].join(""))).toEqual(["1234", "1234", ""]);
  await session.submit();
  expect(actions, "nothing without the acknowledgement").toEqual(["preview"]);

  session.acknowledge(true);
  await session.submit();
  expect(actions).toEqual(["preview", "plan", "plan", "execute-group"]);
  expect(request).toHaveBeenLastCalledWith(
    "/api/shein/stores/store%2F1/products/spu/heat-cleanup/execute-group", "POST",
    { language: "en", plan_ids: ["plan-红", "plan-蓝"], confirm_live_edit: true },
  );
  expect(session.state.summary).toContain("本轮处理结束。已提交待审核 2 ·");
  expect(session.state.acknowledged).toBe(false);
});

test.each([
  ["nothing", [1, 2], ["1", "2"]],
  ["a square picture first", [1, 5, 2], ["1"]],
])("leaving %s sends nothing", async (_name, types, keys) => {
  const { session, rows, actions } = await open([row("红", types)]);
  // In the second case the square picture of type 5 moves to the front once "1" is ticked, which
  // is refused although two pictures remain.
  for (const key of keys) session.toggleImage(rows[0]!, key);
  session.acknowledge(true);
  await session.submit();
  expect(actions).toEqual(["preview"]);
  expect(session.state.summary).toBe("红：必须保留一张普通商品图作为主图，请调整勾选。");
});

test("every change of the choice asks for a new look", async () => {
  const { session, rows } = await open([row("红")]);
  session.acknowledge(true);
  session.toggleImage(rows[0]!, "1");
  expect(session.state.acknowledged).toBe(false);
});

test("ticked pictures are given up only when asked for twice", async () => {
  const { session, rows } = await open([row("红")]);
  expect(session.mayClose()).toBe(true);
  session.toggleImage(rows[0]!, "1");
  expect(session.mayClose()).toBe(false);
  // The second tick withdraws the first warning, so closing is refused once more before it is
  // allowed.
  session.toggleImage(rows[0]!, "2");
  expect([session.mayClose(), session.mayClose()]).toEqual([false, true]);
});

test("after a failure nothing of the product is sent again", async () => {
  const { session, rows, actions } = await open([row("红"), row("蓝")], {
    plan: (body) => {
      if (body.skc_name === "蓝") throw new Error("请求超时，请稍后重试");
      return planned(body);
    },
  });
  session.selectCandidates();
  session.acknowledge(true);
  await session.submit();
  // The first colour already had its plan when the second failed, hence "unknown" against "stale".
  // Both lose use and retryable, so the second submission finds nothing pending.
  expect(rows.map(({ state, use, retryable, reason }) => ({ state, use, retryable, reason }))).toEqual([
    { state: "unknown", use: false, retryable: false, reason: "请求超时，请稍后重试" },
    { state: "stale", use: false, retryable: false, reason: "请求超时，请稍后重试" },
  ]);
  session.acknowledge(true);
  await session.submit();
  expect(actions).toEqual(["preview", "plan", "plan"]);
});

test("a corrected row is taken up again only with its own plan", async () => {
  const refused = { state: "failed", can_retry_after_correction: true, editable: false };
  const { session, rows } = await open([row("红", [1, 2], { ...refused, plan_id: "a" }), row("蓝", [1, 2], { ...refused, plan_id: "b" })], {
    "retry-corrected": ({ plan_id }) => ({ skc_name: "红", plan_id, retryable: true, state: "ready" }),
  });
  // Both rows are chosen, but the reply names the first one each time, so the second fails the
  // comparison.
  session.selectCorrections();
  await session.retrySelected();
  expect(session.state.batchArmed).toBe(true);
  await session.retrySelected();
  expect(session.state.summary).toContain("已重新准备 1 项，失败 1 项，未处理 0 项。");
  expect(rows.map(({ use, correctionSelected, correctionError }) => [use, correctionSelected, correctionError])).toEqual([
    [true, false, ""],
    [false, true, "返回计划与所选项目不一致，请重新检查状态"],
  ]);
});
