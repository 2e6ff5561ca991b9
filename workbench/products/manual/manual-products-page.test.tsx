// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { MemoryRouter } from "react-router-dom";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { ManualProductDraft } from "../../../contracts/core/manual-products";
import ManualProductsPage from "./manual-products-page";
import { sampleDraft, sampleRules } from "./sample-draft";

/**
 * Gets the request, so that an answer can read the body that was sent; it may reply at once or
 * with a promise that a test holds back.
 */
type Answer = (init: RequestInit) => Promise<Response> | Response;

/**
 * The fake server's copy of the draft. The handlers read this variable when they run, so a test
 * that assigns a new object changes the next answer.
 */
let stored: ManualProductDraft;
/**
 * Keyed by method and path, such as "PUT /d1". Tests replace single entries while the page is open
 * to make a request fail, wait or recover.
 */
let answers: Record<string, Answer>;
/**
 * What `store` accepted, in order, with the revision that the page sent. A save answered by
 * another handler does not show up here.
 */
let saves: { revision: number; data: ManualProductDraft["data"] }[];

/**
 * Timer callbacks and the promises they start change React state, so the clock is moved inside
 * `act` and awaited before anything is asserted.
 */
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
const click = async (name: string) => {
  fireEvent.click(screen.getByRole("button", { name }));
  await pass(50);
};
const title = () => screen.getByLabelText<HTMLInputElement>("* 商品标题");
/**
 * One change event with the whole new text, not one for each character.
 */
const type = (value: string) => fireEvent.change(title(), { target: { value } });
/**
 * Takes whatever revision arrives and answers with the next one. It does not compare it with
 * `stored`, so a test that cares about revisions has to look at `saves`.
 */
const store: Answer = (init) => {
  const { revision, data } = JSON.parse(String(init.body)) as ManualProductDraft;
  saves.push({ revision, data });
  stored = { ...stored, data, revision: revision + 1 };
  return Response.json(stored);
};
const enter = async () => {
  render(<MemoryRouter><App><ManualProductsPage /></App></MemoryRouter>);
  await pass(50);
};
/**
 * A promise that the test settles by hand, to hold an answer open while something else happens.
 * The executor runs at once, so `release` is already the real resolver when the object is
 * returned.
 */
const later = () => {
  let release = () => {};
  const opened = new Promise<void>((resolve) => (release = resolve));
  return { opened, release };
};

beforeEach(async () => {
  // Only these four are faked, which puts delays and animation frames under the control of `pass`;
  // the other timing functions stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "requestAnimationFrame", "cancelAnimationFrame"] });
  // jsdom has no layout and does not implement this method, so a call to it would throw.
  Element.prototype.scrollIntoView = () => undefined;
  stored = sampleDraft();
  saves = [];
  // Built anew for each test, as the tests overwrite entries. The list request has an empty path
  // after its prefix is removed, hence the key "GET " with its trailing space.
  answers = {
    "GET ": () => Response.json({ items: [stored], total: 1, page: 1 }),
    "GET /stores": () => Response.json({ items: [{ id: "s1", store_name: "一店", market_code: "US" }] }),
    "GET /d1": () => Response.json(stored),
    "PUT /d1": store,
    "GET /stores/s1/catalog": () => Response.json({ categories: [], warehouses: [], brands: [], market: "US", currency: "USD" }),
    "GET /stores/s1/categories/c1": () => Response.json({ category: {}, attributes: sampleRules }),
  };
  // The URL has to be absolute for `new URL`, and its query is dropped. A request without an entry
  // rejects with a TypeError, which the page meets as a failed fetch.
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const path = new URL(url).pathname.replace("/api/manual-products", "");
    return answers[`${init.method} ${path}`]!(init);
  });
  // Each test therefore starts with the draft d1 open in the editor; those about the list go back
  // first.
  await enter();
  await click("编辑");
});
// The page is unmounted while the timers are still fake, so what it clears or starts on leaving
// meets the same clock.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

// The keys come at 0, 300 and 600 ms. Nothing may be sent by 900 ms, but the save must be running
// by 1300 ms, so each key has to start the delay anew.
it("saves once after a burst of keys, and what is typed during the save with the new revision", async () => {
  const { opened, release } = later();
  answers["PUT /d1"] = async (init) => {
    await opened;
    return store(init);
  };
  for (const text of ["长", "长衬", "长衬衫"]) {
    type(text);
    await pass(300);
  }
  expect(screen.getByText("待保存")).toBeTruthy();
  await pass(400);
  expect(screen.getByText("正在保存…")).toBeTruthy();
  // Typed while the first save is still held open: the answer brings back the older title, which
  // must not replace this one in the field.
  type("长衬衫裙");
  release();
  await pass(10);
  expect(title().value).toBe("长衬衫裙");
  expect(screen.getByText("待保存")).toBeTruthy();
  await pass(750);
  expect(screen.getByText("✓ 已自动保存")).toBeTruthy();
  // The second save has to carry revision 2, taken from the answer to the first; the burst itself
  // leads to one save only.
  expect(saves.map(({ revision, data }) => [revision, data.title])).toEqual([[1, "长衬衫"], [2, "长衬衫裙"]]);
});

it("shows why a save was refused, waits for the next edit, and does not close over it", async () => {
  const refuse = vi.fn(() => Response.json({ detail: "版本已变化" }, { status: 409 }));
  answers["PUT /d1"] = refuse;
  type("新标题");
  // Many times the save delay, so a refused save that was repeated by itself would be counted
  // here.
  await pass(5000);
  expect(screen.getByRole("alert").textContent).toContain("版本已变化");
  expect(refuse).toHaveBeenCalledTimes(1);
  // Leaving is tried with the refused text still unsaved; the title field is still there, so the
  // editor stayed open.
  await click("← 商品列表");
  expect(title().value).toBe("新标题");
  answers["PUT /d1"] = store;
  type("新标题二");
  await pass(750);
  // Still revision 1, because the refusal stored nothing. The array must also match in length, so
  // there is one save.
  expect(saves).toMatchObject([{ revision: 1, data: { title: "新标题二" } }]);
});

it("saves the last words when the screen is left before the timer has run", async () => {
  type("刚刚输入");
  // Unmounts with no time passed since the key. The 50 ms that follow are shorter than the save
  // delay, so the save has to come from the unmounting itself.
  cleanup();
  await pass(50);
  expect(stored.data.title).toBe("刚刚输入");
});

// The server moves to revision 2 while the page knows only revision 1. The two cases differ in
// whether the draft can be read back right after the failure or not before the next save.
it.each([
  ["at once", false],
  ["only with the next attempt", true],
])("goes on after a lost answer to a save that was stored, when that shows %s", async (_case, isAway) => {
  // Stores first and throws afterwards, as when a connection breaks before the answer arrives. It
  // puts `store` back before throwing, so only one answer is lost.
  answers["PUT /d1"] = (init) => {
    store(init);
    answers["PUT /d1"] = store;
    throw new TypeError("connection lost");
  };
  let away = isAway;
  answers["GET /d1"] = () => {
    if (away) throw new TypeError("connection lost");
    return Response.json(stored);
  };
  type("已存标题");
  await pass(750);
  // An alert is due only when reading the draft fails as well; otherwise the page finds its own
  // save and carries on silently.
  expect(screen.queryAllByRole("alert")).toHaveLength(isAway ? 1 : 0);
  away = false;
  type("后来的标题");
  await pass(750);
  expect(screen.getByText("✓ 已自动保存")).toBeTruthy();
  // The first title is not sent twice, and the later one goes out with revision 2 although no
  // answer to the first save ever arrived.
  expect(saves.map(({ revision, data }) => [revision, data.title])).toEqual([[1, "已存标题"], [2, "后来的标题"]]);
});

it("opens a product again with what its last screen typed, stored or not", async () => {
  const { opened, release } = later();
  answers["PUT /d1"] = async (init) => {
    await opened;
    return store(init);
  };
  type("离开前输入");
  cleanup();
  await enter();
  // The save from the last screen is still held open, and until it ends the draft can't be opened,
  // which would show the old title.
  expect(screen.queryByRole("button", { name: "编辑" })).toBeNull();
  release();
  await pass(50);
  await click("编辑");
  expect(title().value).toBe("离开前输入");

  // Now the save on leaving is refused, so the text exists only in the page's own memory. Opening
  // the draft must bring it back and save it once the server accepts it.
  answers["PUT /d1"] = () => Response.json({ detail: "版本已变化" }, { status: 409 });
  type("未能保存");
  cleanup();
  await enter();
  answers["PUT /d1"] = store;
  await click("编辑");
  expect(title().value).toBe("未能保存");
  await pass(750);
  expect(stored.data.title).toBe("未能保存");
});

it("shows the pictures stored before a bad one, and names that one", async () => {
  // Adds to `stored` only for a good file, so the draft read afterwards shows which uploads got
  // through.
  answers["POST /d1/images"] = (init) => {
    const { name } = (init.body as FormData).get("file") as File;
    if (name === "坏.png") return Response.json({ detail: "不是图片" }, { status: 422 });
    stored = { ...stored, assets: [...stored.assets, { id: name, original_name: name }] };
    return Response.json({ asset_id: name, reused: false });
  };
  fireEvent.click(screen.getAllByRole("button", { name: /图片与规格/ })[0]!);
  const files = ["好.png", "坏.png", "后.png"].map((name) => new File(["x"], name));
  fireEvent.change(screen.getByLabelText("上传商品图片"), { target: { files } });
  await pass(50);
  // The files go up in order and stop at the bad one: 好.png is kept, 坏.png is named, and 后.png is
  // counted as the one not sent.
  expect(screen.getByRole("alert").textContent).toContain("图片“坏.png”未能添加：不是图片。其后 1 张尚未上传，请重新选择");
  expect(screen.getByText("素材库 2 张")).toBeTruthy();
});

it("stores amounts as they are meant, and leaves a stock that is none in its field", async () => {
  fireEvent.click(screen.getAllByRole("button", { name: /价格与库存/ })[0]!);
  // Returns the text left in the field beside the value that reached the server; the wait lets the
  // automatic save finish first.
  const write = async (name: string, value: string) => {
    const field = screen.getByLabelText<HTMLInputElement>(`Red M ${name}`);
    fireEvent.change(field, { target: { value } });
    await pass(750);
    return [field.value, stored.data.skcs[0]!.skus[0]![name as "price" | "stock"]];
  };
  // The full stop 。 is stored as a decimal point, "1x" becomes no stock at all, and full-width
  // digits become the number 12. The field keeps what was typed in all three cases.
  expect(await write("price", "15。9")).toEqual(["15。9", "15.9"]);
  expect(await write("stock", "1x")).toEqual(["1x", null]);
  expect(await write("stock", "１２")).toEqual(["１２", 12]);
});

it("forgets that the list could not be read once it has been", async () => {
  await click("← 商品列表");
  const list = answers["GET "]!;
  answers["GET "] = () => Response.json({ detail: "列表忙" }, { status: 503 });
  // antd puts a space between the two Chinese characters of a button, so the name has to be
  // written with it.
  await click("刷 新");
  expect(screen.getByRole("alert").textContent).toMatch(/^下面仍是上次读取的内容：列表忙/);
  answers["GET "] = list;
  await click("刷 新");
  expect(screen.queryByRole("alert")).toBeNull();
});

it("takes a preview only of what is on the screen, and publishes it only without errors", async () => {
  const { opened, release } = later();
  let issues = [{ field: "skc_list[0].shein_image_url", level: "error", location: "", message: "图片尚未上传" }];
  // Reads `issues` when called, so assigning a new list below changes the next check.
  const prepare = () =>
    Response.json({
      draft: { id: "x", form: { supplier_code: "OWN1", skc_list: [] }, validation: { issues } }, fingerprint: "f", skcs: 1, skus: 1, image_count: 3,
    });
  answers["POST /d1/prepare"] = async () => {
    await opened;
    return prepare();
  };
  await click("检查并预览");
  // The draft changes between the request and its answer, so the preview describes older data and
  // has to be turned down.
  type("检查期间的修改");
  release();
  await pass(50);
  expect(screen.getByRole("alert").textContent).toContain("资料在检查期间发生变化，请保存后重新生成预览");

  answers["POST /d1/prepare"] = prepare;
  const publishIsPossible = () => {
    fireEvent.click(screen.getByLabelText(/^我已核对/));
    return !screen.getByRole<HTMLButtonElement>("button", { name: "确认发布到该店铺" }).disabled;
  };
  await click("检查并预览");
  // This issue has the level "error" too, yet it must neither be shown nor block publishing; the
  // price error below must do both.
  expect(screen.queryByText(/图片尚未上传/)).toBeNull();
  expect(publishIsPossible()).toBe(true);
  issues = [{ field: "price", level: "error", location: "Red", message: "价格过低" }];
  await click("重新检查");
  expect(screen.getByText("Red：价格过低")).toBeTruthy();
  expect(publishIsPossible()).toBe(false);
});

it("asks before another store empties what was filled in for this one", async () => {
  fireEvent.click(screen.getAllByRole("button", { name: /店铺与类目/ })[0]!);
  // antd shows the chosen label beside the input, not as its value, so the text is read from the
  // surrounding select.
  const shown = (label: string) => screen.getByLabelText(label).closest(".ant-select")!;
  const clear = async (answer: string) => {
    fireEvent.click(shown("* 发布店铺").querySelector(".ant-select-clear")!);
    await pass(50);
    // An earlier dialog may still be in the document, so the last one is taken. The button text
    // loses its inserted space before it is compared.
    const question = [...document.querySelectorAll<HTMLElement>(".ant-modal-confirm")].at(-1)!;
    expect(question.textContent).toContain("类目、品牌、仓库、属性和实测尺寸会清空");
    fireEvent.click([...question.querySelectorAll("button")].find(({ textContent }) => textContent?.replace(" ", "") === answer)!);
    await pass(500);
    return [shown("* 发布店铺").textContent, shown("* 末级类目").textContent];
  };
  // Cancelling keeps store and category; confirming leaves only the placeholders of both.
  expect(await clear("取消")).toEqual(["一店 · US", "c1"]);
  expect(await clear("更换并清空")).toEqual(["搜索并选择店铺", "输入关键词搜索，例如：女士连衣裙"]);
});

it("leaves the store unchosen when its catalog cannot be read", async () => {
  await click("← 商品列表");
  // Changed on the server while the list is shown, so that the editor opens without a store.
  stored = { ...stored, data: { ...stored.data, store_id: "" } };
  await click("编辑");
  answers["GET /stores/s1/catalog"] = () => Response.json({ detail: "店铺授权已失效" }, { status: 409 });
  fireEvent.click(screen.getAllByRole("button", { name: /店铺与类目/ })[0]!);
  const picker = screen.getByLabelText("* 发布店铺");
  // An antd select opens on mouse down; a click event alone would not show the options.
  fireEvent.mouseDown(picker);
  await pass(50);
  fireEvent.click(document.querySelector(".ant-select-item-option")!);
  await pass(50);
  expect(screen.getByRole("alert").textContent).toContain("店铺授权已失效");
  // Only the placeholder is left, so the refused store was not kept as the choice.
  expect(picker.closest(".ant-select")!.textContent).toBe("搜索并选择店铺");
});
