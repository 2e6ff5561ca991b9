// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import { App } from "antd";
import { MemoryRouter, Route, Routes } from "react-router-dom";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { MaterialPack } from "../../contracts/core/packs";
import GeneratorPage from "./generator-page";
import { pack, sku, slot } from "./test-packs";

// The page compares the product's market with this one, so a product for "mx" counts as foreign
// here.
vi.mock("../market/active-market", () => ({ useActiveMarket: () => ({ activeMarket: "US" }) }));
vi.mock("../account/account-session", () => ({ useAccount: () => ({ session: { user: { id: "u" } } }) }));

type Answer = unknown | Promise<unknown>;
/**
 * Keyed by method and path without the query. Each test replaces or adds entries, also halfway
 * through, because the entry is looked up anew for every request.
 */
let answers: Record<string, (body: unknown) => Answer>;
const sent = vi.fn<(request: string, body?: unknown) => void>();
/**
 * Counts and inspects the calls of one kind, such as "GET /api/tasks", since the test began.
 */
const requests = (name: string) => sent.mock.calls.filter(([request]) => request === name);

const packA = pack({ id: "pack-a", title: "包 A", variants: [sku("1")], images: [slot("a", { pack_id: "pack-a" })] });
const packB = pack({ id: "pack-b", title: "包 B", variants: [sku("1")], images: [slot("b", { pack_id: "pack-b" })] });

beforeEach(() => {
  sent.mockReset();
  answers = {
    "GET /api/products/product-1": () => ({ id: "product-1", title: "连衣裙", sku: "S1", target_market: "" }),
    "GET /api/products/product-1/assets": () => [],
    "GET /api/packs": () => [packA, packB],
    "GET /api/packs/pack-a": () => packA,
    "GET /api/packs/pack-b": () => packB,
    "GET /api/tasks": () => [],
  };
  // Stands in for the Core. The address has to be absolute, since new URL throws on a bare path.
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const request = `${init.method} ${new URL(url).pathname}`;
    const body: unknown = init.body ? JSON.parse(String(init.body)) : undefined;
    // Recorded before the answer is worked out, so an answer that counts its own requests sees 1
    // on the first call.
    sent(request, body);
    const answer = answers[request];
    // Awaiting the answer lets a test hold it back with a promise, and one that throws rejects the
    // fetch as a broken connection would. A request without an entry gets a 404 whose detail,
    // "没有", can be looked for on the page.
    return answer ? Response.json(await answer(body)) : Response.json({ detail: "没有" }, { status: 404 });
  });
  // Keeps expected failures, which the page logs, out of the test output.
  vi.spyOn(console, "error").mockImplementation(() => undefined);
});
afterEach(() => {
  cleanup();
  // One test switches to fake timers; left in place they would stall the waiting in the tests
  // after it.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The library route is a bare placeholder: its text appearing proves that the page navigated away.
 */
const open = (address = "/generator?product_id=product-1") =>
  render(
    <App>
      <MemoryRouter initialEntries={[address]}>
        <Routes>
          <Route path="/generator" element={<GeneratorPage />} />
          <Route path="/products" element={<p>商品库</p>} />
        </Routes>
      </MemoryRouter>
    </App>,
  );

/**
 * Gives a promise together with the function that settles it, so that a test decides when a
 * request is answered. The Promise constructor runs its callback at once, so the resolve function
 * is in place before later returns.
 */
function later() {
  let answer = (_value: MaterialPack | MaterialPack[] | object[]) => {};
  return { promise: new Promise<unknown>((resolve) => (answer = resolve)), answer: (value: MaterialPack | object[]) => answer(value) };
}

it("creates one pack for a product without any, also when the page is opened twice at once", async () => {
  const creation = later();
  answers["GET /api/packs"] = () => [];
  answers["POST /api/packs"] = () => creation.promise;
  open();
  await vi.waitFor(() => expect(requests("POST /api/packs")).toHaveLength(1));
  // Unmounts the first page while its creation is still unanswered, as a quick leave and return
  // would.
  cleanup();
  open();
  // The second product read shows that the second page has begun loading before the creation is
  // answered.
  await vi.waitFor(() => expect(requests("GET /api/products/product-1")).toHaveLength(2));
  creation.answer(packA);
  await screen.findByText("采集素材包已自动创建，可手动生成文案");
  // Comparing the whole list also proves the count: the second page waited for the first one's
  // request and sent none itself.
  expect(requests("POST /api/packs")).toEqual([
    ["POST /api/packs", expect.objectContaining({ product_id: "product-1", auto_generate_copy: false })],
  ]);
  expect(screen.getAllByText("包 A").length).toBeGreaterThan(0);
});

it("stays with the chosen pack when another one's copy is done", async () => {
  const run = later();
  const waiting = { pack_id: "pack-a", status: "待处理" };
  // The task waits on the first read alone. Later reads find none, so a second run could start
  // only by mistake.
  answers["GET /api/tasks"] = () => (requests("GET /api/tasks").length === 1 ? [waiting] : []);
  answers["POST /api/tasks/run-pending"] = () => run.promise;
  open();
  await vi.waitFor(() => expect(requests("POST /api/tasks/run-pending")).toHaveLength(1));
  // The kit's select opens on mouse down; a plain click event would not show its options.
  fireEvent.mouseDown(screen.getByLabelText("当前采集素材包"));
  fireEvent.click(await screen.findByTitle("包 B"));
  // Counted before the run is answered, so a further read of pack A must follow from the run's
  // end.
  const before = requests("GET /api/packs/pack-a").length;
  run.answer([{ ...waiting, status: "完成" }]);
  await vi.waitFor(() => expect(requests("GET /api/packs/pack-a").length).toBeGreaterThan(before));
  // Lets updates that are still pending reach the screen; otherwise a late jump back to pack A
  // would go unseen.
  await act(async () => {});
  expect(screen.getByText("包 B", { selector: ".pack-copy strong" })).toBeTruthy();
  expect(requests("POST /api/tasks/run-pending")).toHaveLength(1);
});

it("reads a pack at work again every three seconds, and no other", async () => {
  // The fake clock also moves with real time, which the library's own waiting needs to make
  // progress.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  answers["GET /api/packs"] = () => [pack({ ...packA, images: [slot("a", { pack_id: "pack-a", status: "生成中" })] })];
  let finished = false;
  answers["GET /api/packs/pack-a"] = () => (finished ? packA : pack({ ...packA, images: [slot("a", { pack_id: "pack-a", status: "生成中" })] }));
  open();
  await screen.findByText("生成中");
  // A picture in the making blocks publishing, since the pack would go out unfinished.
  expect(screen.getByRole("button", { name: "发布到 SHEIN" })).toHaveProperty("disabled", true);
  // Passes the marks at 3 and 6 seconds but stays short of 9. The count below takes in every read
  // of the pack since the page opened.
  await act(() => vi.advanceTimersByTimeAsync(6500));
  expect(requests("GET /api/packs/pack-a")).toHaveLength(3);
  finished = true;
  // One more interval brings the finished pack, which also has to end the reading.
  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(screen.getByText("已生成", { selector: ".image-slot-status" })).toBeTruthy();
  const count = requests("GET /api/packs/pack-a").length;
  // Ten seconds would hold three more reads if the timer were still going.
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(requests("GET /api/packs/pack-a")).toHaveLength(count);
});

it("leaves for the library when the product belongs to another market", async () => {
  // The market comes in lower case here and must still be recognised as Mexico.
  answers["GET /api/products/product-1"] = () => ({ id: "product-1", title: "连衣裙", target_market: "mx" });
  open();
  await screen.findByText("商品库");
  expect(screen.getByText("该商品属于墨西哥，请先切换对应站点")).toBeTruthy();
  // The market is checked before the packs are asked for, so no pack is read or created under the
  // wrong one.
  expect(requests("GET /api/packs")).toHaveLength(0);
});

it("shows the way back without a product", () => {
  // Without a product id there is nothing to load, so the page has to appear at once instead of
  // waiting for a first load.
  open("/generator");
  expect(screen.getByText("请先从采集商品库选择商品")).toBeTruthy();
  expect(screen.queryByText("修改文案")).toBeNull();
});

it("keeps the tools of a slot apart from those of the others", async () => {
  const lock = later();
  const images = [slot("a", { slot_key: "main" }), slot("b", { slot_key: "detail" })];
  answers["GET /api/packs"] = () => [pack({ images, variants: [sku("1")] })];
  answers["POST /api/packs/pack-1/images/b/lock"] = () => lock.promise;
  open();
  // Limits the queries to one slot's card, because the buttons carry the same names on every card.
  const card = async (name: string) => within(await screen.findByRole("article", { name }));
  const main = await card("主图");
  const detail = await card("细节图 3");
  // The main picture's slot offers no deletion, while the detail slot does, as the deletion test
  // relies on.
  expect(main.queryByRole("button", { name: "删除槽位" })).toBeNull();
  expect(detail.getByRole("button", { name: "对比" })).toHaveProperty("disabled", true);
  fireEvent.click(detail.getByRole("button", { name: "锁定图片" }));
  // While the lock request of slot b is unanswered, its other tools are disabled; the next check
  // shows that slot a's stay usable.
  await vi.waitFor(() => expect(detail.getByRole("button", { name: "清除图片" })).toHaveProperty("disabled", true));
  expect(main.getByRole("button", { name: "清除图片" })).toHaveProperty("disabled", false);
  lock.answer(pack({ images: [images[0] ?? slot("a"), slot("b", { slot_key: "detail", status: "已锁定" })], variants: [sku("1")] }));
  // The button turns into its opposite once the answer brings the status 已锁定.
  await detail.findByRole("button", { name: "解除锁定" });
});

it("asks again when the Core does not delete a slot, and closes once it has", async () => {
  const images = [slot("a"), slot("b", { slot_key: "detail" })];
  answers["GET /api/packs"] = () => [pack({ images, variants: [sku("1")] })];
  open();
  const card = within(await screen.findByRole("article", { name: "细节图 3" }));
  // No DELETE entry exists yet, so the first confirmation is refused with the 404.
  fireEvent.click(card.getByRole("button", { name: "删除槽位" }));
  await screen.findByText("删除细节图 3槽位");
  const confirm = screen.getByText(/^删 ?除$/); // The test has no shell that keeps the kit from spacing it.
  fireEvent.click(confirm);
  await screen.findByText("没有");
  // From here on the Core deletes. The same button is clicked again, which works only because the
  // dialog stayed open after the refusal.
  answers["DELETE /api/packs/pack-1/images/b"] = () => pack({ images: images.slice(0, 1), variants: [sku("1")] });
  fireEvent.click(confirm);
  await screen.findByText("图片槽位已删除");
  expect(screen.queryByRole("article", { name: "细节图 3" })).toBeNull();
  expect(screen.queryByText("删除细节图 3槽位")).toBeNull();
});

// Two changes overlap: the lock of slot a is sent first but answered last, with a pack from before
// slot b was cleared. Its updated_at ends in :01 against :02 for the clearing, so applying it
// would bring the removed picture back.
it("keeps a newer state when an older answer arrives late", async () => {
  const lock = later();
  const cleared = slot("b", { slot_key: "detail", status: "待生成", file_path: "" });
  answers["GET /api/packs"] = () => [pack({ images: [slot("a"), slot("b", { slot_key: "detail" })], updated_at: "2026-01-01T00:00:00Z" })];
  answers["POST /api/packs/pack-1/images/a/lock"] = () => lock.promise;
  answers["POST /api/packs/pack-1/images/b/clear"] = () => pack({ images: [slot("a", { status: "已锁定" }), cleared], updated_at: "2026-01-01T00:00:02Z" });
  open();
  const detail = within(await screen.findByRole("article", { name: "细节图 3" }));
  fireEvent.click(within(screen.getByRole("article", { name: "主图" })).getByRole("button", { name: "锁定图片" }));
  fireEvent.click(detail.getByRole("button", { name: "清除图片" }));
  // The newer state must be on screen before the older answer is released.
  await detail.findByText("待生成");
  lock.answer(pack({ images: [slot("a", { status: "已锁定" }), slot("b", { slot_key: "detail" })], updated_at: "2026-01-01T00:00:01Z" }));
  // The message shows that the late answer was handled; checking sooner would pass without testing
  // anything.
  await screen.findByText(/^图片已锁定/);
  expect(detail.getByText("待生成")).toBeTruthy();
});

it("shows what a change whose answer was lost has done", async () => {
  const images = [slot("a"), slot("b", { slot_key: "detail" })];
  answers["GET /api/packs"] = () => [pack({ images, variants: [sku("1")] })];
  // The Core does the work, so reading the pack again shows the cleared slot, but the reply breaks
  // off. The page can't learn the outcome from this request and has to read the pack itself.
  answers["POST /api/packs/pack-1/images/b/clear"] = () => {
    answers["GET /api/packs/pack-1"] = () => pack({ images: [images[0]!, slot("b", { slot_key: "detail", status: "待生成", file_path: "" })], variants: [sku("1")] });
    throw new TypeError("connection lost");
  };
  open();
  const detail = within(await screen.findByRole("article", { name: "细节图 3" }));
  fireEvent.click(detail.getByRole("button", { name: "清除图片" }));
  await detail.findByText("待生成");
  expect(screen.getByText(/^没有收到处理结果/)).toBeTruthy();
});

it("opens the copy editor on the pack's text of now, and not while it is being written", async () => {
  // The answer reads this variable at each request, so changing it alters what the Core reports
  // without the page knowing.
  let task = { pack_id: "pack-a", status: "完成" };
  answers["GET /api/packs"] = () => [packA];
  answers["GET /api/packs/pack-a"] = () => ({ ...packA, title: "新标题" });
  answers["GET /api/tasks"] = () => [task];
  open();
  // The page has to see the finished task first; otherwise the button might already be disabled
  // and the click would test nothing.
  await vi.waitFor(() => expect(requests("GET /api/tasks")).toHaveLength(1));
  task = { ...task, status: "运行中" };
  // The click itself must ask for the tasks again, as the page still believes the copy is done.
  fireEvent.click(screen.getByRole("button", { name: "修改文案" }));
  await screen.findByText("文案正在生成，完成后再修改");
  expect(screen.getByRole("button", { name: "修改文案" })).toHaveProperty("disabled", true);
  expect(screen.queryByLabelText("标题")).toBeNull();

  cleanup();
  task = { ...task, status: "完成" };
  // The list still gives the title 包 A and the single read gives 新标题, so the field's value tells
  // which of the two the editor used.
  open();
  fireEvent.click(await screen.findByRole("button", { name: "修改文案" }));
  expect(await screen.findByLabelText("标题")).toHaveProperty("value", "新标题");
});
