// @vitest-environment jsdom
import "../test-page";
import { act, renderHook, waitFor } from "@testing-library/react";
import { App } from "antd";
import type { ReactNode } from "react";
import { MemoryRouter, type InitialEntry } from "react-router-dom";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Product } from "../../contracts/core/products";
import { useLibraryList } from "./use-library-list";

/**
 * The fake Core's records. A test changes or replaces them between two loads to play a change made
 * on the server, and beforeEach builds them anew.
 */
let products: Product[];
/**
 * While true, each request gets a 503 with a detail text, which the hook is expected to show as
 * its failure.
 */
let refuse: boolean;
/**
 * Path and query of the list requests in the order they came. A refused request is not noted,
 * because the refusal returns first.
 */
const addresses: string[] = [];

/**
 * The titles overlap on purpose: a search for 商品4 finds 商品4, 商品40 and 商品41. Number 5 alone carries
 * a trend.
 */
const product = (number: number) =>
  ({ id: `product-${number}`, title: `商品${number}`, image_count: 0, trend_keyword_id: number === 5 ? "trend-5" : "" }) as Product;

/** The Core's library, twenty to a page. */
async function core(input: string): Promise<Response> {
  // The order of the answers matters: a refusal goes before everything, a single product before
  // the list. A list request has nothing after /products, so `one` stays undefined and the slice
  // is taken: page 3 of 41 is slice(40, 60), one record.
  const { pathname, search, searchParams } = new URL(input);
  if (refuse) return Response.json({ detail: "数据库忙" }, { status: 503 });
  if (pathname.endsWith("/products")) addresses.push(pathname + search);
  const one = /\/products\/(.+)$/.exec(pathname)?.[1];
  const record = products.find(({ id }) => id === one);
  if (one?.startsWith("product-")) return record ? Response.json(record) : Response.json({ detail: "商品不存在" }, { status: 404 });
  const page = Number(searchParams.get("page"));
  const found = products.filter(({ title }) => title.includes(searchParams.get("search") ?? ""));
  return Response.json({ items: found.slice((page - 1) * 20, page * 20), total: found.length, page, page_size: 20 });
}

beforeEach(() => {
  products = Array.from({ length: 41 }, (_, index) => product(index + 1));
  refuse = false;
  addresses.length = 0;
  sessionStorage.clear();
  vi.stubGlobal("fetch", core);
  vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

/**
 * The hook needs antd's App for its messages and a router for its location. `list` is a function
 * because result.current is replaced with each render, and `load` runs inside act so that its
 * state is applied before a test looks.
 */
async function open(entry: InitialEntry = "/products") {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <App>
      <MemoryRouter initialEntries={[entry]}>{children}</MemoryRouter>
    </App>
  );
  const { result, unmount } = renderHook(() => useLibraryList("US"), { wrapper });
  // The first load starts in an effect that renderHook has already run, so loading is true here
  // and turns false with the first answer.
  await waitFor(() => expect(result.current.loading).toBe(false));
  return { list: () => result.current, load: (...options: Parameters<typeof result.current.load>) => act(() => result.current.load(...options)), unmount };
}

it("shows the last page that is left when its own page has gone", async () => {
  const { list, load } = await open();
  await load({ page: 3 });
  expect(list().items.map(({ title }) => title)).toEqual(["商品41"]);
  // With 40 products left the third page is empty, so the repeated load must end on page 2, which
  // is full.
  products.pop();
  await load();
  expect(list()).toMatchObject({ page: 2, total: 40 });
  expect(list().items).toHaveLength(20);
});

it("keeps an unchanged page as it is, and follows the open product and the ticks", async () => {
  const { list, load } = await open("/products?product_id=product-3");
  expect(list().openProduct?.title).toBe("商品3");
  const { items, openProduct } = list();
  act(() => list().setTickedIds(["product-3", "product-4"]));
  await load({ background: true });
  // toBe compares identity: equal data from a new answer must not replace the array or the open
  // record.
  expect(list().items).toBe(items);
  expect(list().openProduct).toBe(openProduct);

  products = products.map((entry) => (entry.id === "product-3" ? { ...entry, title: "改过" } : entry));
  await load({ background: true });
  expect(list().openProduct?.title).toBe("改过");
  // The search leaves 商品4, 商品40 and 商品41. Product 3 is off the list but still exists, so its
  // drawer stays open while its tick goes.
  act(() => list().setTyped({ ...list().typed, search: "商品4" }));
  await load();
  expect(list().items).toHaveLength(3);
  expect([list().openProduct?.title, list().tickedIds]).toEqual(["改过", ["product-4"]]);
  products = products.filter(({ id }) => id !== "product-3");
  await load({ background: true });
  // The open product is read by a request of its own that load doesn't wait for, hence the
  // waitFor.
  await waitFor(() => expect(list().openProduct).toBeNull());
});

it("leaves the rows in their places while it refreshes by itself, with new ones first", async () => {
  const { list, load } = await open();
  const shown = () => list().items.slice(0, 4).map(({ title }) => title);
  const [first, second, third, ...others] = products;
  // The Core now answers new, 3, 1, 2. The background load keeps 1, 2, 3 in their places behind
  // the new one; the plain load after it takes the Core's order.
  products = [{ ...first!, id: "new", title: "新" }, { ...third!, title: "改过" }, first!, second!, ...others];
  await load({ background: true });
  expect(shown()).toEqual(["新", "商品1", "商品2", "改过"]);
  await load();
  expect(shown()).toEqual(["新", "改过", "商品1", "商品2"]);

  // What moves here from a neighbouring page isn't new.
  products.splice(3, 1);
  // Without 商品2 the page has room for one more row from page 2, which belongs at its end and not
  // among the first four.
  await load({ background: true });
  expect(shown()).toEqual(["新", "改过", "商品1", "商品4"]);
  await load({ page: 2 });
  const before = shown();
  // The last product moves to the front, which pushes the last row of page 1 to the head of page
  // 2. On page 2 such a row goes to the end, so the first four stay.
  products.unshift(products.pop()!);
  await load({ background: true });
  expect(shown()).toEqual(before);
});

it("refreshes with the applied filters, whatever has been typed since", async () => {
  sessionStorage.setItem("ai-catalog-tag:US", "新品");
  sessionStorage.setItem("ai-catalog-tag:GB", "夏季");
  // The full-width digit matches no title, so the product of trend-5 isn't on the page and no
  // drawer opens.
  const { list, load } = await open("/products?search=商品４&trend_id=trend-5");
  expect(list().openProduct).toBeNull();
  act(() => list().setTyped({ search: "商品1", workflowStatus: "all", sourcePlatform: "TEMU" }));
  await load({ background: true });
  await load({ page: 1 });
  // A filter set to "all" is left out of the query, and the tag is the one stored for US, not for
  // GB.
  const query = (search: string, source = "") =>
    `/api/catalog-management/products?search=${encodeURIComponent(search)}${source}&target_market=US&tag=${encodeURIComponent("新品")}&page=1&page_size=20`;
  expect(addresses).toEqual([query("商品４"), query("商品４"), query("商品1", "&source_platform=TEMU")]);
});

it("keeps its rows when a load fails, and tries again for the page that was asked for", async () => {
  const { list, load } = await open();
  refuse = true;
  await load({ page: 2 });
  expect(list()).toMatchObject({ loading: false, failure: "数据库忙", page: 1 });
  expect(list().items).toHaveLength(20);
  refuse = false;
  // Called without a page, it asks for page 2 again, although page 1 is still on show.
  await load();
  expect(list()).toMatchObject({ failure: "", page: 2 });
});

it("comes back as it was left, in its own market only", async () => {
  const first = await open();
  act(() => first.list().setTyped({ search: "商品", workflowStatus: "all", sourcePlatform: "all" }));
  await first.load({ page: 2 });
  // Typed but never loaded: after the return it must stand in the box, while the request still
  // carries the applied search.
  act(() => first.list().setTyped({ search: "未搜索", workflowStatus: "all", sourcePlatform: "all" }));
  first.unmount();
  const second = await open();
  expect(second.list()).toMatchObject({ page: 2, typed: { search: "未搜索" } });
  expect(addresses.at(-1)).toContain(encodeURIComponent("商品"));
  second.unmount();
  // The state handed over belongs to GB and the hook runs for US, so page 9 is ignored and the
  // address gives the search.
  const elsewhere = await open({ pathname: "/products", search: "?search=x", state: { restoreLibrary: { market: "GB", page: 9 } } });
  expect(elsewhere.list()).toMatchObject({ page: 1, typed: { search: "x" } });
});
