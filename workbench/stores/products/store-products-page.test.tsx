// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { MemoryRouter, Route, Routes } from "react-router-dom";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import SheinStoreProductsPage from "./store-products-page";

// Fixes the market to US, which matches the site of the price rows below, so the price dialog
// opens with that site already chosen.
vi.mock("../../market/active-market", () => ({ useActiveMarket: () => ({ activeMarket: "US" }) }));

/**
 * One listed product with a single price of 20 USD; the same object also serves as the base of the
 * detail answers.
 */
const product = {
  spu_name: "p1", title: "连衣裙", image_url: "", category_id: 1, shelf_status: 1, latest_review: null,
  skc_count: 1, sku_count: 2, price_min: 20, price_max: 20, currency: "USD", inventory_total: 5,
};
/**
 * Has no special price, so the base price of 20 is the current one that typed prices are compared
 * with.
 */
const priceRow = (sku: string, kind = "selling") => ({ price_kind: kind, skc_name: "c1", sku_code: sku, site: "US", currency: "USD", base_price: 20 });
const scope = { scope_type: "skc", scope_id: "c1", label: "红色", image_group_code: "g", images: [{ image_item_id: "i1", image_type: 1, image_url: "https://img/1" }] };

type Answer = (body: Record<string, unknown>) => Response | Promise<Response>;
/**
 * Fake replies by the last part of the request path. A test swaps single entries, even halfway
 * through, to change what the server says next.
 */
let answers: Record<string, Answer>;
const core = vi.fn<typeof fetch>();
/**
 * The parsed bodies of the requests whose address ends in the path, in the order they were sent.
 */
const sent = (path: string) =>
  core.mock.calls.filter(([url]) => String(url).endsWith(path)).map(([, init]) => JSON.parse(String(init?.body)) as Record<string, unknown>);

beforeEach(() => {
  answers = {
    // Repeats the requested page and reports 40 products, enough for the list to offer a second
    // page.
    search: ({ page_num, page_size }) => Response.json({ items: [product], total: 40, page_num, page_size }),
    detail: () => Response.json({ ...product, image_scopes: [scope], price_rows: [priceRow("s1"), priceRow("s2")] }),
    "source-reference": () => Response.json({ matches: [] }),
    sync: () => Response.json({ synced_count: 0, pending_count: 0 }),
    prices: () => Response.json({ pending_count: 0 }),
  };
  // Looks the reply up at the time of the call, so entries replaced after rendering take effect.
  // The reset also clears the recorded calls, which would otherwise be counted by the next test. A
  // path without an entry gets a 404.
  core.mockReset().mockImplementation(async (url, init) => {
    const answer = answers[String(url).split("/").at(-1)!];
    return answer ? answer(JSON.parse(String(init?.body ?? "{}")) as Record<string, unknown>) : Response.json({}, { status: 404 });
  });
  vi.stubGlobal("fetch", core);
});
afterEach(cleanup);

/**
 * Waits inside act until the first replies have been worked into the page, so tests can query it
 * right away.
 */
const open = () =>
  act(async () => {
    const routes = <Routes><Route path="/:credentialId" element={<SheinStoreProductsPage />} /></Routes>;
    render(<App><MemoryRouter initialEntries={["/store"]}>{routes}</MemoryRouter></App>);
  });
/**
 * Finds the control by its text. Patterns with an optional space are used for two-character button
 * captions because antd puts a space between the characters.
 */
const press = (caption: string | RegExp) => act(async () => fireEvent.click(screen.getByText(caption)));
/**
 * Sets the whole value in one change event, as a paste would, and not key by key.
 */
const type = (field: HTMLElement, value: string) => act(async () => void fireEvent.change(field, { target: { value } }));

it("reads the page shown when the reviews have come, and calls no failed search a success", async () => {
  await open();
  await press("2");
  // Takes the resolver of the pending sync, so the test decides when the reviews arrive: after the
  // seller has moved on to another shelf filter.
  let finish = (_reply: Response) => {};
  answers.sync = () => new Promise<Response>((resolve) => (finish = resolve));
  await press(/^刷 ?新$/);
  await press("已下架");
  answers.search = () => Response.json({ detail: "SHEIN 忙" }, { status: 500 });
  await act(async () => finish(Response.json({ synced_count: 0, pending_count: 0 })));
  // The search that follows the sync must use the filter shown now, on page 1, and not page 2 from
  // when the refresh was pressed.
  expect(sent("/search").at(-1)).toMatchObject({ page_num: 1, shelf_status: 0 });
  expect(screen.getByText("下面仍是上次读取的内容：SHEIN 忙")).toBeTruthy();
  expect(screen.queryByText("商品与审核状态已刷新")).toBeNull();
});

it("shows the last page when there are no longer as many", async () => {
  await open();
  answers.search = ({ page_num, page_size }) => Response.json({ items: page_num === 1 ? [product] : [], total: 1, page_num, page_size });
  await press("2");
  // Page 2 comes back empty with a total of 1, so the page goes back to the last one that exists
  // and reads it again.
  expect(sent("/search").map(({ page_num }) => page_num)).toEqual([1, 2, 1]);
  expect(screen.getByText("连衣裙")).toBeTruthy();
});

// Runs the same steps through both price dialogs, which differ in labels, bulk field and save
// button; the supply prices also need a reason before they can be saved.
it.each([
  ["buyers' prices", "selling", "售价", "批量设置售价", /^保存售价$/],
  ["supply prices", "cost", "价格", "固定价格", /^保 ?存$/],
])("sends %s as they were meant, and none while one can't be read or waits to be applied", async (_name, kind, label, bulk, save) => {
  answers.detail = () => Response.json({ ...product, image_scopes: [], price_rows: [priceRow("s1", kind), priceRow("s2", kind)] });
  answers.reasons = () => Response.json({ items: [{ skc_name: "c1", reason_code: "R1", reason_desc: "成本变化" }] });
  await open();
  await press("修改售价");
  if (kind === "cost") {
    await press("进入供货价修改（非买家售价）");
    // An antd Select opens on mouse down, so a click event alone would not show its options.
    await act(async () => void fireEvent.mouseDown(screen.getByLabelText("调价原因 c1")));
    await press("成本变化");
  }
  // Full-width digits and a Chinese comma are read as 12.5. The other row has a unit in its text
  // and can't be read, which must hold back the whole save, including the good price.
  await type(screen.getByLabelText(`${label} s1`), "１2，5");
  await type(screen.getByLabelText(`${label} s2`), "15元");
  await press(save);
  expect(sent("/prices")).toEqual([]);
  await type(screen.getByLabelText(`${label} s2`), "15。9");
  // Both rows are valid by now, so it is the bulk price, typed but not applied, that stops this
  // save.
  await type(screen.getByLabelText(bulk), "9");
  await press(save);
  expect(sent("/prices")).toEqual([]);
  // Emptying the bulk field counts as giving it up, and the same save then goes through with the
  // two typed prices.
  await type(screen.getByLabelText(bulk), "");
  await press(save);
  expect(sent("/prices")).toMatchObject([{ items: [{ product_code: "s1", price: 12.5 }, { product_code: "s2", price: 15.9 }] }]);
});

it("saves no images while one is still being added, and asks before they are lost", async () => {
  // The promise never settles, which keeps the new image in the state of being added for the rest
  // of the test.
  answers.transform = () => new Promise<Response>(() => {});
  await open();
  await press("修改图片");
  const save = () => screen.getByText(/^保 ?存$/).closest("button")!;
  expect(save().disabled).toBe(false);
  await type(screen.getByPlaceholderText("粘贴 HTTP/HTTPS 图片链接"), "https://img/2");
  await press("链接换取并新增");
  expect(save().disabled).toBe(true);
  await press(/^取 ?消$/);
  expect(screen.getAllByText("放弃未保存的修改？")).not.toHaveLength(0);
});

// The second row has a current price of 0 and is never typed in; it must not block the save of the
// first.
it("compares the typed prices with what is current once the answer to a save was lost, and refuses none that was left alone", async () => {
  let current = 20;
  const row = (sku: string, base_price: number) => ({ ...priceRow(sku), base_price });
  answers.detail = () => Response.json({ ...product, image_scopes: [], price_rows: [row("s1", current), row("s2", 0)] });
  // Changes the price and then throws, like a server that did the work but whose answer got lost
  // on the way.
  answers.prices = () => {
    current = 20.7;
    throw new TypeError("lost");
  };
  await open();
  await press("修改售价");
  await type(screen.getByLabelText("售价 s1"), "20.7");
  await press(/^保存售价$/);
  // The current price was read again after the failure. The typed 20.7 now equals it, so the
  // second save finds no change and the count of requests stays at one.
  expect(screen.getByText("USD 20.70")).toBeTruthy();
  await press(/^保存售价$/);
  expect(await screen.findByText("售价未发生变化")).toBeTruthy();
  expect(sent("/prices")).toHaveLength(1);
});

it("sends pictures once whose answer was lost, and closes without a question", async () => {
  const second = { ...scope.images[0], image_item_id: "i2", image_type: 2, image_url: "https://img/2" };
  let images = [scope.images[0], second];
  answers.detail = () => Response.json({ ...product, image_scopes: [{ ...scope, images }], price_rows: [] });
  // Drops the second picture from later details before it throws, so the edit has taken effect
  // although the page sees an error.
  answers.edit = () => {
    images = [scope.images[0]];
    throw new TypeError("lost");
  };
  await open();
  await press("修改图片");
  await act(async () => void fireEvent.click(screen.getAllByLabelText("删除图片").at(-1)!));
  await press(/^保 ?存$/);
  await press(/^保 ?存$/);
  // After the lost answer the pictures match what is stored, so the second save has nothing to
  // send and closing has nothing to ask about.
  expect(sent("/edit")).toHaveLength(1);
  await press(/^取 ?消$/);
  expect(screen.queryByText("放弃未保存的修改？")).toBeNull();
});
