// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { MemoryRouter } from "react-router-dom";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import ExportsPage from "./exports-page";

/**
 * Takes the place of fetch, so the tests run the real API code and look at the requests it would
 * send.
 */
const core = vi.fn<typeof fetch>();
const openWindow = vi.fn();
/**
 * Read by the fetch mock at each request, so a test can replace the list before it opens the page.
 */
let stores: object[];

/**
 * Waits 20 ms inside act, so the mocked answers and the renders they cause are done before a test
 * looks at the page.
 */
const settled = (change: () => unknown) =>
  act(async () => {
    change();
    await new Promise((resolve) => setTimeout(resolve, 20));
  });
const open = (route: string) =>
  settled(() => render(<MemoryRouter initialEntries={[route]}><App><ExportsPage /></App></MemoryRouter>));
/**
 * Keeps only the POST bodies; the page's own loading requests do not disturb the comparison.
 */
const sent = () => core.mock.calls.filter(([, init]) => init?.method === "POST").map(([, init]) => JSON.parse(String(init?.body)));

beforeEach(() => {
  stores = [{ id: "s1", name: "一号店", status: "停用" }, { id: "s2", name: "二号店", status: "启用" }];
  const candidate = (pack_id: string) => ({ pack_id, title: pack_id, product_id: "", image_count: 7, checks: [], status: "已生成", ready: true });
  core.mockReset().mockImplementation(async (url, init) => {
    const path = String(url);
    // Comes before the path checks, so each POST gets the id "new", which the archive address must
    // then contain.
    if (init?.method === "POST") return Response.json({ id: "new" });
    if (path.endsWith("/candidates")) return Response.json([candidate("pack-1"), candidate("pack-2")]);
    return Response.json(path.endsWith("/stores") ? stores : []);
  });
  vi.stubGlobal("fetch", core);
  vi.stubGlobal("open", openWindow.mockReset());
});
afterEach(cleanup);

// Uses the second candidate on purpose: a page that ignored the address and took the first would
// send "pack-1" and fail.
it("exports the pack of the address, and opens its archive", async () => {
  await open("/exports?pack_id=pack-2");
  await settled(() => fireEvent.click(screen.getByText("导出采集素材包")));
  expect(sent()).toEqual([
    { pack_id: "pack-2", formats: ["zip", "json", "xlsx", "csv", "markdown"], include_images: true, include_checks: true },
  ]);
  expect(openWindow).toHaveBeenCalledWith(expect.stringMatching(/\/api\/exports\/records\/new\/file$/), "_blank", "noopener");
});

// The lists are functions because this table is built before beforeEach fills stores. Store s1
// comes first but is "停用", so s2 is expected; with no stores the body must lack store_id
// altogether.
it.each([
  ["the first store in use", () => stores, { store_id: "s2" }],
  ["no store", () => [], {}],
])("prechecks with %s", async (_case, listed, store) => {
  stores = listed();
  await open("/exports");
  // Each candidate row has this button; the first belongs to pack-1.
  await settled(() => fireEvent.click(screen.getAllByText("发布预检")[0]!));
  expect(sent()).toEqual([{ pack_id: "pack-1", provider_name: "mock-shein-publisher", dry_run: true, ...store }]);
});
