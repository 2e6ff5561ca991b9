// @vitest-environment jsdom
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { installSearchDiagnostics } from "./search-diagnostics";

/**
 * Only the end of the address, because the code under test reports to a full URL with host and
 * port.
 */
const REPORTS = "/api/support/search-diagnostics";
const network = vi.fn<typeof fetch>();
/**
 * The record of an answer is sent after its body has been read, without the caller waiting. One
 * timer turn lets those promises finish first.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 0));
const reports = () =>
  network.mock.calls
    .filter(([url]) => String(url).endsWith(REPORTS))
    .map(([, init]) => JSON.parse(String(init?.body)) as Record<string, unknown>);

beforeAll(() => {
  // Must come before the installation, which binds whatever fetch the window has at that moment.
  window.fetch = network;
  // Nothing is laid out here, and an input without a place on the page is not observed.
  vi.spyOn(HTMLElement.prototype, "offsetParent", "get").mockReturnValue(document.body);
  installSearchDiagnostics();
  const wrapped = window.fetch;
  // The second call must change nothing, or each request would pass through two wrappers and be
  // recorded twice.
  installSearchDiagnostics();
  expect(window.fetch).toBe(wrapped);
});

afterAll(() => vi.restoreAllMocks());

beforeEach(() => {
  network.mockReset();
  // mockReset has also removed the behaviour, so it is set again for every test.
  network.mockImplementation(async (url) =>
    String(url).endsWith(REPORTS) ? new Response(null, { status: 204 }) : new Response('{"total":7,"items":[1,2]}'),
  );
  window.location.hash = "#/products?x=1";
  // The spaces around the three characters show that lengths are taken after trimming. The
  // password field must not appear in input_lengths, and the space in the caption must not hide
  // the search button.
  document.body.innerHTML = `<div class="table-page-toolbar">
    <input placeholder="搜索商品标题、SKU" value=" 连衣裙 "><input type="password" value="secret"><button>搜 索</button></div>`;
});

const search = () => document.querySelector("button")!.click();
const list = (path: string, init?: RequestInit) => window.fetch(`http://127.0.0.1:17891${path}`, init);

it("reports lengths and counts of a search, never its words", async () => {
  document.querySelector("input")!.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
  const answer = await list("/api/products?search=%E8%BF%9E%E8%A1%A3%E8%A3%99");
  expect(await answer.json()).toEqual({ total: 7, items: [1, 2] });
  await settled();
  expect(reports()).toEqual([
    { interaction: expect.any(String), event: "enter", page: "products", input_lengths: [3] },
    {
      interaction: reports()[0]?.interaction,
      page: "products",
      input_lengths: [3],
      event: "response",
      endpoint: "products",
      keyword_length: 3,
      keyword_present: true,
      matches_visible_input: true,
      status: 200,
      total: 7,
      returned: 2,
      duration_ms: expect.any(Number),
    },
  ]);
  expect(JSON.stringify(reports())).not.toMatch(/连衣裙|secret/);
});

it("finds the keyword in a body and records three requests at most", async () => {
  search();
  const path = "/api/shein/stores/9/products/search";
  // The keyword has one character while the visible input holds three, so the two do not match.
  // The fourth request passes without a record.
  for (let count = 0; count < 4; count += 1) await list(path, { method: "POST", body: '{"title":"裙"}' });
  await settled();
  // The first report belongs to the click itself.
  const answers = reports().slice(1);
  expect(answers).toHaveLength(3);
  expect(answers[0]).toMatchObject({ endpoint: "store-products", keyword_length: 1, matches_visible_input: false });
});

it("hands a failure on and tells a cancelled request", async () => {
  search();
  const controller = new AbortController();
  controller.abort("superseded");
  // The click's own report has already gone out, so this single rejection meets the product
  // request. Its reason is a plain string, which leaves the signal as the only sign of a
  // cancellation.
  network.mockImplementationOnce(() => Promise.reject(controller.signal.reason));
  await expect(list("/api/products", { signal: controller.signal })).rejects.toBe("superseded");
  expect(reports().at(-1)).toMatchObject({ event: "failure", aborted: true, keyword_present: false });
});

it("records nothing else: other requests, late ones, and those without a search", async () => {
  search();
  await list("/api/settings/model");
  // One millisecond beyond the ten seconds for which a search is followed.
  const later = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 10_001);
  await list("/api/products");
  later.mockRestore();
  await settled();
  // What remains is the report of the click.
  expect(reports()).toHaveLength(1);
});
