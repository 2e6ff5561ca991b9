// @vitest-environment jsdom
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";

/**
 * Takes a single digit, so that the ids keep one length and differ in one place.
 */
const idOf = (index: number) => `20260101T01020300000${index}Z-0a1b2c3d`;
/**
 * Requests still waiting, by address. Each holds the function that answers it, so a test decides
 * the order in which answers arrive.
 */
const answers = new Map<string, (body: unknown) => void>();
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
/** Each button takes its place in a frame of its own, and the next one beside it. */
const settled = async () => {
  for (let frame = 0; frame < 4; frame += 1) await nextFrame();
};
/**
 * Answers the first waiting request whose address ends this way, then forgets it, so the same
 * address can be asked again later.
 */
const answer = async (end: string, body: unknown) => {
  const url = [...answers.keys()].find((address) => address.endsWith(end));
  answers.get(url!)?.(body);
  answers.delete(url!);
  await settled();
};
const dialog = () => document.getElementById("ai-opportunity-attribute-template-dialog");
const entry = () => document.getElementById("ai-opportunity-attribute-template-drawer-button")!;
/** The page scripts watch the page for as long as it lives; the test's page ends earlier. */
const observers: MutationObserver[] = [];
const Observer = window.MutationObserver;
// Has to be in place before beforeEach imports the page scripts, or their observers would be
// missing from the list.
vi.stubGlobal("MutationObserver", class extends Observer {
  constructor(callback: MutationCallback) {
    super(callback);
    observers.push(this);
  }
});
// Closes a dialog that a test has left open. The key bubbles from the button to the listener on
// the backdrop.
afterEach(() => void dialog()?.querySelector("button")?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true })));
afterAll(() => observers.forEach((observer) => observer.disconnect()));

const drawer = (title: string) =>
  `<div class="ant-drawer-header"><div class="ant-drawer-title">${title}</div><div class="ant-drawer-extra"><button>刷新</button></div></div>`;

beforeEach(async () => {
  vi.stubGlobal("fetch", (url: URL) => new Promise((resolve) => answers.set(String(url), (body) => resolve(Response.json(body)))));
  // jsdom does no layout and reports every size as zero; this size lets elements pass for visible
  // ones.
  vi.spyOn(Element.prototype, "getBoundingClientRect").mockReturnValue({ width: 10, height: 10 } as DOMRect);
  // Imported modules are cached, so the scripts start once for all tests, and later rounds only
  // renew the page.
  await import("../opportunity-category-tree-snapshots");
  await import("../attribute-template-snapshots");
  document.body.innerHTML = drawer("发布详情 · 半托管");
  await settled();
});

it("stands in the drawer of an opportunity publication, and nowhere else", async () => {
  expect(entry()).toBeNull();
  // The second round replaces the whole drawer, so the buttons must come back in the same order
  // and without doubles.
  for (let round = 0; round < 2; round += 1) {
    document.body.innerHTML = drawer("发布详情 · 机会商品发布");
    await settled();
    expect([...document.querySelectorAll(".ant-drawer-extra button")].map(({ textContent }) => textContent)).toEqual(["类目树快照", "属性模板快照", "刷新"]);
  }
});

it("shows the snapshot chosen last, whatever order the answers come in", async () => {
  document.body.innerHTML = drawer("发布详情 · 机会商品发布");
  await settled();
  entry().focus();
  entry().click();
  await answer("limit=100", [{ id: idOf(1) }, { id: idOf(2) }, { id: "坏" }]);
  const items = dialog()!.querySelectorAll<HTMLButtonElement>(".ai-attr-snapshot");
  // The third summary, whose id has another shape, must be left out.
  expect(items).toHaveLength(2);
  items[1]!.focus();
  items[1]!.click();
  await settled();
  // The second snapshot was chosen last but is answered first; the late answer for the first one
  // must then change nothing.
  await answer(idOf(2), { id: idOf(2), store_name: "二号店", attribute_index: [{ id: 1, name: "颜色" }], apiKey: "x" });
  await answer(idOf(1), { id: idOf(1), store_name: "一号店" });
  expect(dialog()!.querySelector(".ai-attr-summary")?.textContent).toContain("二号店");
  expect(dialog()!.querySelector("pre")?.textContent).not.toContain("apiKey");
  expect(dialog()!.querySelector(".ai-attr-snapshot.active")).toBe(dialog()!.querySelectorAll(".ai-attr-snapshot")[1]);
  // The list has been rebuilt since the click, so the focus must have moved to the new button in
  // the same position.
  expect(document.activeElement).toBe(dialog()!.querySelector(".ai-attr-snapshot.active"));

  const search = dialog()!.querySelector("input")!;
  search.value = "尺码";
  search.dispatchEvent(new Event("input"));
  // The only attribute is "颜色", which does not match "尺码", hence 0 of 1.
  expect(dialog()!.textContent).toContain("显示 0 / 1 个属性");
  expect(dialog()!.textContent).toContain("没有匹配的属性或固定值");

  const below = vi.fn();
  // Stands for whatever listens beneath the dialog; no call means that Escape stopped at the
  // dialog.
  window.addEventListener("keydown", below);
  search.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect([dialog(), document.activeElement, below.mock.calls.length]).toEqual([null, entry(), 0]);
});

it("refuses a snapshot other than the one asked for", async () => {
  document.body.innerHTML = drawer("发布详情 · 机会商品发布");
  await settled();
  entry().click();
  // The list comes wrapped in items here and as a bare array in the test above; both must work.
  await answer("limit=100", { items: [{ id: idOf(1) }] });
  await answer(idOf(1), { id: idOf(2) });
  expect(dialog()!.querySelector("[role=alert]")?.textContent).toBe("属性模板快照响应与请求 ID 不一致");
  expect(dialog()!.querySelector<HTMLButtonElement>("[data-attribute-action=copy]")?.disabled).toBe(true);
});
