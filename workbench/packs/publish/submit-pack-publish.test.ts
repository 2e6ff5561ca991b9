/*
 * Runs publishPack and publishOutcome against a fake fetch, so the request code below them takes
 * part too. Each test fills drafts with one answer per store, and the stub picks its response from
 * the path and the store id in the body. The requests are recorded in sent, which lets a test
 * check their order and content.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { StoreCredential } from "../../../contracts/core/stores";
import { publishOutcome, publishPack, type PackPublishOrder } from "./submit-pack-publish";

const order: PackPublishOrder = {
  packId: "pack-1",
  skcCount: 3,
  stores: ["a", "b", "c"].map((id) => ({ id, store_name: `店铺${id}` }) as StoreCredential),
  storeIds: ["a", "b", "c"],
  inventory: undefined,
  priceMultiplier: 2,
};
/** What the Core answers to a store's draft; a number is a refused preflight. */
let drafts: Record<string, string>;
const sent: { path: string; body: Record<string, unknown> }[] = [];

beforeEach(() => {
  // The array is shared by the tests, and the indexes used below count from the first request of
  // the current one.
  sent.length = 0;
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const path = new URL(url).pathname;
    const body = JSON.parse(String(init.body)) as Record<string, unknown>;
    sent.push({ path, body });
    // A store without an entry gets the empty answer, which means accepted at both steps.
    const answer = drafts[String(body.store_credential_id)] ?? "";
    // A rejected fetch stands for a lost connection. It happens at the draft, after the preflight
    // has let the store through.
    if (answer === "lost" && path.endsWith("/drafts")) throw new TypeError("connection lost");
    // Only "blocked" refuses here; other texts pass and come back as a 409 from the draft request.
    if (path.endsWith("/preflight")) return Response.json(answer === "blocked" ? { allowed: false, reason: "额度不足" } : { allowed: true, reason: "" });
    if (path.endsWith("/drafts")) return answer ? Response.json({ detail: answer }, { status: 409 }) : Response.json({ id: `draft-${String(body.store_credential_id)}` });
    return Response.json({ pipeline: { draft: { id: "", form: {} }, steps: [] } });
  });
});

it("creates and queues one draft after another for the stores that take the pack", async () => {
  drafts = { b: "blocked" };
  const result = await publishPack(order);
  expect(result.blocked).toEqual([{ storeId: "b", storeName: "店铺b", reason: "额度不足" }]);
  expect(result.submitted.map(({ storeName }) => storeName)).toEqual(["店铺a", "店铺c"]);
  expect(sent[0]?.body).toMatchObject({ required_product_count: 1, required_skc_count: 3 });
  // The three preflights fill places 0 to 2, so the drafts start at 3. Store a is queued before
  // the draft for c is made.
  expect(sent.slice(3).map(({ path }) => path.split("publish/")[1])).toEqual([
    "drafts", "drafts/draft-a/pipeline/queue", "drafts", "drafts/draft-c/pipeline/queue",
  ]);
  expect(sent[3]?.body).toEqual({ pack_id: "pack-1", store_credential_id: "a", publish_price_multiplier: 2 });
});

// The rows fix which result wins when several occur. In the fifth, a is lost, b fails and c
// succeeds: the text counts c and a and leaves the failure out.
it.each([
  [{}, "success", "已提交 3 个 SHEIN 发布任务"],
  [{ a: "商品正在发布" }, "success", "已提交 2 个任务，跳过 1 个重复店铺"],
  [{ a: "商品正在发布", b: "类目缺失" }, "warning", "已提交 1 个任务，1 个店铺失败"],
  [{ a: "不能重复发布", b: "正在发布", c: "类目缺失" }, "error", "类目缺失"],
  [{ a: "lost", b: "类目缺失" }, "warning", "已提交 1 个任务，1 个店铺没有收到处理结果，请先在发布商品记录中核对"],
  [{ a: "不能重复发布", b: "正在发布", c: "正在发布" }, "info", "所选店铺均已发布或正在发布，无需重复提交"],
])("tells after the refusals %o", async (refusals, kind, text) => {
  drafts = refusals;
  expect(publishOutcome(await publishPack(order))).toEqual({ kind, text });
});
