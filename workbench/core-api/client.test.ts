/*
 * Checks the client of the local service against a stubbed fetch: how failures are worded, when an
 * exchange ends, what is sent, and which lost answers leave a write in doubt. Fake timers let the
 * time limits pass without waiting. The last groups check the addresses built by the modules on
 * top of the client, and one filter on stores.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { errorMessageOr } from "../shared/requests/error-message";
import { ask, get, isAbortedRequest, onLostAnswer, request, requestCoreApi, upload } from "./client";
import { listProducts, listProductThumbnails, getProductVariants } from "./products";
import { listPublishRecords } from "./publication";
import { listSheinStores } from "./stores";
import { runPending } from "./tasks";

const fetchMock = vi.fn<typeof fetch>();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", fetchMock);
});

// The reset also drops the answers set by a test, which the next one would otherwise receive.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  fetchMock.mockReset();
});

/**
 * A response can be read only once, so a test that sends several times has to build one for each
 * call.
 */
const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status });

/** Fails with the signal's reason when the exchange is cancelled, like the browser's own. */
function neverAnswering(_url: unknown, init?: RequestInit): Promise<Response> {
  // Settles through the signal alone. An already aborted signal fires no further event, so it has
  // to be looked at first.
  return new Promise((_resolve, reject) => {
    const stop = () => reject(init?.signal?.reason);
    if (init?.signal?.aborted) stop();
    else init?.signal?.addEventListener("abort", stop);
  });
}

describe("failures of the Core", () => {
  // A list is joined with "; ", and an entry that is no text appears as JSON. Without a usable
  // sentence the status has to serve as the message.
  it.each([
    ["its own sentence", json({ detail: "商品不存在" }, 404), "商品不存在"],
    ["a list", json({ detail: ["标题过长", { field: "sku" }] }, 422), '标题过长; {"field":"sku"}'],
    ["a blank sentence", json({ detail: "  " }, 422), "API request failed: 422"],
    ["no JSON", new Response("oops", { status: 500 }), "API request failed: 500"],
  ])("reports %s", async (_name, response, message) => {
    fetchMock.mockResolvedValue(response);
    await expect(get("/api/x", undefined)).rejects.toMatchObject({ message, code: "http", status: response.status });
  });

  // The second answer arrives with status 200, but its empty body is no JSON. It counts as a lost
  // connection just like the refused one, with status 0.
  it("tells an unreachable Core and an unreadable answer as a lost connection", async () => {
    fetchMock.mockRejectedValueOnce(new TypeError("refused")).mockResolvedValueOnce(new Response(""));
    const lost = { code: "network", status: 0, message: "无法连接本地服务，请确认应用服务已启动" };
    await expect(get("/api/x", undefined)).rejects.toMatchObject(lost);
    await expect(get("/api/x", undefined)).rejects.toMatchObject(lost);
  });

  // Each row gives an answer and the shape it is held against. The shape reaches into lists: with
  // a sample entry of { titles: [] }, an entry whose titles are null spoils the whole answer.
  it.each([
    ["null", null, []],
    ["no list", {}, []],
    ["an empty place", [{ id: "1" }, null], []],
    ["a missing list", { total: 3 }, { items: [] }],
    ["a record for a list", { items: {} }, { items: [] }],
    ["an entry without its own", { items: [{ titles: null }] }, { items: [{ titles: [] }] }],
    ["a missing record", { order: null }, { order: {} }],
  ])("takes an answer for lost that is %s", async (_name, answer, shape) => {
    fetchMock.mockResolvedValue(json(answer));
    await expect(get<unknown>("/api/x", shape)).rejects.toMatchObject({ code: "network", message: "本地服务返回的数据不完整，请稍后重试" });
  });

  // Response accepts only a null body with 204. As no shape is asked for, the missing value is a
  // result and not an incomplete answer.
  it("gives no value for 204", async () => {
    fetchMock.mockResolvedValue(new Response(null, { status: 204 }));
    await expect(get("/api/x", undefined)).resolves.toBeUndefined();
  });
});

describe("the end of an exchange", () => {
  it.each([
    ["a request", 60_000, () => get("/api/x", undefined)],
    ["an upload", 120_000, () => upload("/api/x", new FormData(), { shape: {} })],
  ])("gives up %s after its time", async (_name, limit, send) => {
    fetchMock.mockImplementation(neverAnswering);
    const settled = vi.fn();
    // Caught at once, since the rejection comes while the timers advance and would count as
    // unhandled until someone awaited it. The error becomes the value that is checked at the end.
    const outcome = send().catch((error: unknown) => {
      settled();
      return error;
    });
    // Stops one millisecond early, at 59,999 for a request, to show that the limit is neither
    // shorter nor longer than stated.
    await vi.advanceTimersByTimeAsync(limit - 1);
    expect(settled).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(await outcome).toMatchObject({ code: "timeout", status: 0, message: "请求超时，请稍后重试" });
  });

  it("sends nothing that the Core would refuse for its size", async () => {
    const form = new FormData();
    // Comes to 102 MiB in all. The failure carries 413 as if the service had answered, yet fetch
    // is not called.
    for (const name of ["a", "b"]) form.append("files", new File([new Uint8Array(51 * 1024 * 1024)], name));
    await expect(upload("/api/x", form, { shape: {} })).rejects.toMatchObject({ status: 413, message: "上传内容过大" });
    expect(fetchMock).not.toHaveBeenCalled();
  });

  it("covers a body that is still arriving", async () => {
    fetchMock.mockImplementation(async (_url, init) => {
      // The answer itself is there at once, but its body stays open until the signal aborts. The
      // time limit must therefore last beyond the arrival of the headers, and the stream's own
      // error must still come out as a timeout.
      const body = new ReadableStream({
        start: (stream) => init?.signal?.addEventListener("abort", () => stream.error(new Error("cut"))),
      });
      return new Response(body);
    });
    const outcome = requestCoreApi("/api/x", { timeoutMs: 10 }).catch((error: unknown) => error);
    await vi.advanceTimersByTimeAsync(10);
    expect(await outcome).toMatchObject({ code: "timeout" });
  });

  it("knows a cancelled request, also one cancelled beforehand", async () => {
    fetchMock.mockImplementation(neverAnswering);
    const controller = new AbortController();
    const running = get("/api/x", undefined, controller.signal).catch((error: unknown) => error);
    // The reason is a plain text and not an error object, so a cancelled request has to be known
    // by something other than the type of what was thrown.
    controller.abort("superseded");
    const late = get("/api/x", undefined, controller.signal).catch((error: unknown) => error);
    expect([isAbortedRequest(await running), isAbortedRequest(await late)]).toEqual([true, true]);
  });
});

// A write may have been carried out although its answer never came. The user is told so, and the
// listeners get a chance to read the true state again.
it("marks a write whose answer was lost, and tells whoever shows what it was about", async () => {
  const readAgain = vi.fn();
  const stop = onLostAnswer(readAgain);
  // Three ways to lose an answer: the connection breaks, the body is no JSON, or the JSON does not
  // fit the shape.
  const lost = [() => Promise.reject(new TypeError("cut")), async () => new Response("<html>"), async () => json(null)];
  for (const answer of lost) {
    fetchMock.mockImplementation(answer);
    const failure = await request("/api/x", "PUT", {}, { shape: { id: "" } }).catch((error: unknown) => error);
    expect(failure).toMatchObject({ code: "network", isOutcomeUnknown: true });
    expect(errorMessageOr(failure, "保存失败")).toContain("没有收到处理结果");
  }
  expect(readAgain).toHaveBeenCalledTimes(lost.length);

  // The first answer is a refusal, so the outcome of that write is known. The cut connections
  // after it hit get and ask, which are not treated as writes, and the count of listener calls
  // stays at three.
  fetchMock.mockResolvedValueOnce(json({ detail: "价格无效" }, 422)).mockRejectedValue(new TypeError("cut"));
  await expect(request("/api/x", "PUT", {})).rejects.toMatchObject({ isOutcomeUnknown: false });
  await expect(get("/api/x", undefined)).rejects.toMatchObject({ isOutcomeUnknown: false });
  await expect(ask("/api/x", {}, undefined)).rejects.toMatchObject({ isOutcomeUnknown: false });
  expect(readAgain).toHaveBeenCalledTimes(lost.length);
  // Listeners outlive a test, so this one has to be taken off again.
  stop();
});

describe("what is sent", () => {
  it("names the content type only with a body", async () => {
    fetchMock.mockImplementation(async () => json({}));
    await request("/api/x", "POST");
    await request("/api/x", "POST", {});
    // Without a body the headers are absent altogether, not merely empty.
    expect(fetchMock.mock.calls[0]?.[1]).not.toHaveProperty("headers");
    expect(fetchMock.mock.calls[1]?.[1]).toMatchObject({
      body: "{}",
      headers: { "Content-Type": "application/json" },
    });
  });

  // The filters "all" and "" are left out of the address, and a tag moves the listing to another
  // path. An identifier is encoded, so that the slash in "a/b" does not start a new segment.
  it.each([
    [() => listProducts({ status: "all", category: "all", search: "" }), "/api/products"],
    [() => listProducts({ tag: "夏季", page: 2 }), "/api/catalog-management/products?tag=%E5%A4%8F%E5%AD%A3&page=2"],
    [() => listProductThumbnails(["a", "b"]), "/api/products/thumbnails?product_id=a&product_id=b"],
    [() => listProductThumbnails([]), "/api/products/thumbnails"],
    [() => getProductVariants("a/b"), "/api/products/a%2Fb/variants"],
    [() => runPending(), "/api/tasks/run-pending?limit=10"],
    [() => listPublishRecords({}), "/api/shein/publish/records?"],
  ])("address %#", async (send, path) => {
    fetchMock.mockResolvedValue(json([]));
    // The empty list does not suit every one of these calls, so their outcome is ignored; only the
    // address of the first fetch counts.
    await Promise.allSettled([send()]);
    expect(fetchMock.mock.calls[0]?.[0]).toBe(`http://127.0.0.1:17891${path}`);
  });
});

// Only a store that is retired and also carries the message about the lifted binding is left out.
// Store 2 has the status alone and store 3 the message alone, so both remain.
it("lists retired stores unless the account no longer binds them", async () => {
  const stores = [
    { id: "1", auth_status: "已停用", error_message: "云端账号已解除此店铺绑定" },
    { id: "2", auth_status: "已停用", error_message: "授权过期" },
    { id: "3", auth_status: "已授权", error_message: "云端账号已解除此店铺绑定" },
  ];
  fetchMock.mockResolvedValue(json(stores));
  expect((await listSheinStores("US")).map((store) => store.id)).toEqual(["2", "3"]);
});
