/*
 * Drives the drag controller through its public calls with mocked services, so no page, browser
 * event or network takes part. A typical test gets a configured and loaded controller from ready,
 * starts a drag with begin, passes the token to drop and then looks at state and at the calls the
 * mocks received. The map behind the pending store and the id counter are shared by the
 * controllers of one test, which lets a second controller play the page after a reload. beforeEach
 * empties both and restores the answers of a successful run.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { ImageLayoutOperation, ImageLayoutPlan, MaterialPack } from "../../../contracts/core/packs";
import { pack, slot } from "../test-packs";
import type { ImageDragContext } from "./drag-context";
import { createImageDragController, type DragRef, type ImageDragServices } from "./image-drag-controller";

const page = pack({ images: [slot("a"), slot("b"), slot("c")] });
const context: ImageDragContext = { identityKey: "u|US", pack: page, scopeKey: "__default__", blocked: false };
const image = (id: string): DragRef => ({ type: "image", id });
const source = (key: string): DragRef => ({ type: "source", key });

/**
 * The differences between the entries carry the refusal tests: c may be dragged but not swapped
 * with, source s fits b alone, and nowhere has no target at all. Changes replace whole top-level
 * fields; they are not merged into them.
 */
const plan = (changes: Partial<ImageLayoutPlan> = {}): ImageLayoutPlan => ({
  pack_id: "pack-1",
  scope_key: "",
  fingerprint: "f1",
  can_edit: true,
  issues: [],
  slots: ["a", "b", "c"].map((image_id) => ({ image_id, can_drag: true, can_swap: image_id !== "c", can_drop: true, reason: "" })),
  sources: [
    { key: "s", title: "", preview_url: "", can_drag: true, allowed_target_ids: ["b"], reason: "" },
    { key: "nowhere", title: "", preview_url: "", can_drag: true, allowed_target_ids: [], reason: "" },
  ],
  ...changes,
});

const stored = new Map<string, ImageLayoutOperation>();
const services = {
  readPlan: vi.fn<ImageDragServices["readPlan"]>(),
  save: vi.fn<ImageDragServices["save"]>(),
  readPack: vi.fn<ImageDragServices["readPack"]>(),
  onChange: vi.fn<(changed: MaterialPack) => void>(),
  pendingStore: {
    get: (key: string) => stored.get(key) ?? null,
    set: vi.fn((key: string, body: ImageLayoutOperation) => void stored.set(key, body)),
    remove: (key: string) => void stored.delete(key),
  },
};
let ids = 0;
const httpError = (status: number, text: string) => Object.assign(new Error(text), { status });
/**
 * Echoes request id and action and answers with the same pack, the three things the controller
 * compares before it takes a save as confirmed.
 */
const confirmed: ImageDragServices["save"] = async (_, { request_id, action }) => ({ pack: page, operation: { request_id, action } });

beforeEach(() => {
  stored.clear();
  ids = 0;
  services.readPlan.mockReset().mockImplementation(async () => plan());
  services.save.mockReset().mockImplementation(confirmed);
  services.readPack.mockReset().mockResolvedValue(page);
  services.onChange.mockReset();
});

/**
 * Builds a new controller over the same mocks and the same map. The ids go on counting, so a
 * second controller in a test does not hand out id-1 again.
 */
async function ready(changes: Partial<ImageDragContext> = {}) {
  const controller = createImageDragController({ ...services, uid: () => `id-${++ids}` });
  controller.configure({ ...context, ...changes });
  await controller.load();
  return controller;
}

it("swaps two pictures and tells so after pack and plan have been read again", async () => {
  const controller = await ready();
  // The token takes id-1, which is why the request below carries id-2.
  const token = controller.begin(image("a"));
  expect(controller.over("b", token ?? "")).toBe(true);
  expect(controller.state().hover).toBe("b");
  expect(await controller.drop("b", token ?? "")).toBe(true);
  expect(services.save.mock.lastCall?.[1]).toEqual({
    request_id: "id-2", scope_key: "", fingerprint: "f1", action: "swap", source_image_id: "a", target_image_id: "b",
  });
  expect(services.onChange).toHaveBeenCalledWith(page);
  // One read comes from ready, the other follows the save. drop resolves after that second read,
  // so the test needs no further waiting.
  expect(services.readPlan).toHaveBeenCalledTimes(2);
  expect(controller.state()).toMatchObject({ notice: "图片位置已保存。", error: "", working: false, pending: null });
  expect(stored.size).toBe(0);
});

it.each<[string, DragRef, string, string?]>([
  ["itself", image("a"), "a"],
  ["a slot that may not swap", image("a"), "c"],
  ["a slot that the source may not fill", source("s"), "a"],
  ["a foreign token", image("a"), "b", "foreign"],
])("refuses a drop on %s and lets go", async (_, ref, target, token) => {
  const controller = await ready();
  const own = controller.begin(ref);
  expect(own).toBeTruthy();
  expect(await controller.drop(target, token ?? own ?? "")).toBe(false);
  expect(controller.state().drag).toBeNull();
  expect(services.save).not.toHaveBeenCalled();
});

it("offers only what the plan allows", async () => {
  const controller = await ready();
  // x has no slot in the plan; nowhere has can_drag set but an empty target list, and that alone
  // rules it out.
  expect([image("a"), image("x"), source("s"), source("nowhere")].map(controller.canStart)).toEqual([true, false, true, false]);
  expect((await ready({ blocked: true })).canStart(image("a"))).toBe(false);
  services.readPlan.mockResolvedValue(plan({ can_edit: false }));
  expect((await ready()).canStart(image("a"))).toBe(false);
});

it("keeps an operation without a known outcome across a reload and checks it under the same id", async () => {
  // A 500 leaves open whether the Core has stored the change, unlike a status from 400 to 499.
  services.save.mockRejectedValue(httpError(500, "坏了"));
  const controller = await ready();
  const token = controller.begin(source("s")) ?? "";
  expect(await controller.drop("b", token)).toBe(false);
  expect(controller.state().error).toContain("核对保存结果");
  expect(controller.canStart(image("a"))).toBe(false);
  expect(await controller.refresh()).toBeNull();

  // The new controller starts with an empty memory; configure takes the operation up from the
  // shared map.
  const reloaded = await ready();
  expect(reloaded.state().pending?.body).toMatchObject({ request_id: "id-2", action: "replace", source_key: "s" });
  expect(reloaded.canStart(image("a"))).toBe(false);
  // An answer to another request settles nothing.
  services.save.mockResolvedValueOnce({ pack: page, operation: { request_id: "other", action: "replace" } });
  await reloaded.retry();
  expect(reloaded.state().pending).not.toBeNull();

  services.save.mockImplementation(confirmed);
  await reloaded.retry();
  // The id comes from the record: retry asks for no new one.
  expect(services.save.mock.lastCall?.[1].request_id).toBe("id-2");
  expect(reloaded.state()).toMatchObject({ pending: null, notice: "已用采集原图替换该图位。" });
  expect(reloaded.canStart(image("a"))).toBe(true);
});

it("drops a refused operation and keeps the Core's reason", async () => {
  // 409 counts as a refusal: the record goes, the pack is read again, and the error text survives
  // the plan read that follows.
  services.save.mockRejectedValue(httpError(409, "图片已变化"));
  const controller = await ready();
  await controller.drop("b", controller.begin(image("a")) ?? "");
  expect(controller.state()).toMatchObject({ pending: null, error: "图片已变化" });
  expect(services.onChange).toHaveBeenCalledWith(page);
  expect(controller.canStart(image("a"))).toBe(true);
});

it("sends nothing that it cannot put on record first", async () => {
  // Fails once only, because beforeEach does not reset this mock.
  services.pendingStore.set.mockImplementationOnce(() => {
    throw new Error("full");
  });
  const controller = await ready();
  expect(await controller.drop("b", controller.begin(image("a")) ?? "")).toBe(false);
  expect(services.save).not.toHaveBeenCalled();
  expect(controller.state()).toMatchObject({ pending: null, working: false });
  expect(controller.state().error).toContain("本次未提交");
});

it("asks for a new reading when the saved pack cannot be read", async () => {
  // The save itself succeeds and the first readPack after it fails; the one in refresh falls back
  // to the default answer.
  services.readPack.mockRejectedValueOnce(new Error("gone"));
  const controller = await ready();
  await controller.drop("b", controller.begin(image("a")) ?? "");
  expect(controller.state()).toMatchObject({ refreshRequired: true, error: "保存已完成，当前图片尚未刷新，请重新读取。" });
  expect(controller.canStart(image("a"))).toBe(false);
  await controller.refresh();
  expect(controller.state()).toMatchObject({ refreshRequired: false, error: "" });
  expect(controller.canStart(image("a"))).toBe(true);
});

it("drops a late plan of an older context and its failure", async () => {
  const controller = createImageDragController({ ...services, uid: () => "id" });
  controller.configure(context);
  let fail: (reason: Error) => void = () => {};
  services.readPlan.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  const late = controller.load();
  // An equal copy has the same signature and is no change. Another scope is one, and it makes the
  // running read count for nothing.
  expect(controller.configure({ ...context })).toBe(false);
  expect(controller.configure({ ...context, scopeKey: "red" })).toBe(true);
  services.readPlan.mockResolvedValueOnce(plan({ scope_key: "red" }));
  await controller.load();
  fail(new Error("late"));
  await late;
  expect(controller.state()).toMatchObject({ error: "", loading: false, plan: { scope_key: "red" } });
});

it.each([
  ["of another scope", async () => plan({ scope_key: "red" }), "图片布局与当前商品或款色不一致，请刷新后重试。"],
  ["with another product's pack", async () => plan({ pack: pack({ id: "pack-2" }) }), "图片布局返回了其他商品，已停止拖动。"],
  ["from a Core without the service", async () => Promise.reject(httpError(404, "x")), "图片拖动服务不可用，请更新配套客户端后刷新。"],
])("accepts no plan %s", async (_, answer, error) => {
  // The answer with another product's pack keeps the right pack_id and so passes the first check;
  // the id of the attached pack stops it.
  services.readPlan.mockImplementation(answer);
  const controller = await ready();
  expect(controller.state()).toMatchObject({ plan: null, error });
  expect(services.onChange).not.toHaveBeenCalled();
});

it("hands a newer pack to the page instead of using its plan", async () => {
  // Same id as the page's pack but other slots, so the signature differs while the product is
  // still the right one.
  const newer = pack({ images: [slot("a"), slot("b", { status: "已锁定" })] });
  services.readPlan.mockResolvedValue(plan({ pack: newer }));
  const controller = await ready();
  expect(services.onChange).toHaveBeenCalledWith(newer);
  expect(controller.state().plan).toBeNull();
});
