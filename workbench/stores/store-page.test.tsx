// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import { App } from "antd";
import { MemoryRouter } from "react-router-dom";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { CloudStoreBinding, StoreCredential } from "../../contracts/core/stores";
import SheinStoresPage from "./store-page";

// Fixes the active market at US for the whole file; choosing GB in a test thus means another site.
vi.mock("../market/active-market", () => ({ useActiveMarket: () => ({ activeMarket: "US" }) }));

const store = (id: string, supplier: string, changes: object = {}): StoreCredential => ({
  id, store_name: `店铺 ${id}`, supplier_id: supplier, market_code: "US", site_currency: "USD", supplier_business_mode: "SEMI_MANAGED",
  auth_status: "已授权", available: true, error_message: "", remark: "", ...changes,
});
const binding = (id: string, changes: object = {}): CloudStoreBinding => ({
  externalStoreId: id, displayName: `账号店 ${id}`, siteCode: "US", status: "active", configured: true, businessMode: "SEMI_MANAGED", ...changes,
});
/**
 * The defaults fit together: 3 remaining and 7 used are shown as "3 / 10". `checked_at` is the
 * moment of the call, so a default reading counts as fresh.
 */
const reading = (changes: object) => ({
  status: "succeeded", valid: true, unlimited: false, remaining: 3, used: 7, display_text: "3 / 10", detail: "", checked_at: new Date().toISOString(), cached: false, ...changes,
});

/**
 * A plain object is sent as the JSON body; a function lets a test hold back its reply or change
 * other answers when asked.
 */
type Answer = object | (() => Promise<Response>);
let answers: Record<string, Answer>;
const core = vi.fn<typeof fetch>();
/**
 * A call without a method counts as GET. `path` may be any part of the address, so a short
 * fragment is enough.
 */
const requests = (method: string, path: string) =>
  core.mock.calls.filter(([url, init]) => String(url).includes(path) && (init?.method ?? "GET") === method);

beforeEach(() => {
  // Stores 71 and 72 exist on both sides, 72 with a failed authorization. 73 is known to the
  // account alone and has neither mode nor site, which makes it the one waiting to be connected.
  answers = {
    "GET /api/shein/stores": [store("a", "71", { remark: "周一上新" }), store("b", "72", { auth_status: "授权失败", available: false })],
    "GET /api/shein/stores/hub-bindings": [],
    "GET /api/shein/cloud-bindings/status": { stores: [binding("71"), binding("72"), binding("73", { businessMode: null, siteCode: "" })] },
    "GET /api/shein/quota-readings": { items: [{ credential_id: "a", readings: { product: reading({}), shelf: reading({ remaining: 0, display_text: "0 / 9" }) } }] },
  };
  core.mockReset().mockImplementation(async (url, init) => {
    // Looked up at each request, so a test can change `answers` between two steps. The key leaves
    // out the query string.
    const answer = answers[`${init?.method ?? "GET"} ${new URL(String(url)).pathname}`];
    if (typeof answer === "function") return (answer as () => Promise<Response>)();
    // Whatever has no entry fails with 503, so removing an answer, or not setting one, is how the
    // tests bring about a failure.
    return answer ? Response.json(answer) : Response.json({ detail: "本地服务繁忙" }, { status: 503 });
  });
  vi.stubGlobal("fetch", core);
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * The awaited `act` lets the first reads and the renders they cause settle before a test looks at
 * the page.
 */
const open = () => act(async () => void render(<App><MemoryRouter><SheinStoresPage /></MemoryRouter></App>));
const press = (caption: string | RegExp) => act(async () => fireEvent.click(screen.getByText(caption)));
const row = (id: string) => within(document.querySelector<HTMLElement>(`tr[data-store-external-id="${id}"]`)!);
/**
 * Gives the SHEIN ids in the order of the rows on screen, not the local ids "a" and "b".
 */
const shown = () => [...document.querySelectorAll<HTMLElement>("tr[data-store-external-id]")].map((line) => line.dataset.storeExternalId);
/**
 * The caption may sit in an element inside the button, so the button itself is found by going up
 * from it.
 */
const button = (scope: ReturnType<typeof row>, caption: string) => scope.getByText(caption).closest("button")!;

it("searches when asked to, and lists every store again once the field is empty", async () => {
  await open();
  expect(shown()).toEqual(["71", "72", "73"]);
  const field = screen.getByPlaceholderText("搜索店铺名称或店铺 ID");
  fireEvent.change(field, { target: { value: "周一" } });
  // Typing alone must not filter; the list narrows with Enter.
  expect(shown()).toHaveLength(3);
  fireEvent.keyDown(field, { key: "Enter" });
  // "周一" stands in the remark of store 71 and in no name, so this also shows that remarks are
  // searched.
  expect(shown()).toEqual(["71"]);
  fireEvent.change(field, { target: { value: "" } });
  expect(shown()).toHaveLength(3);
});

it("saves a remark into the row; a refused one stays in the dialog", async () => {
  await open();
  // antd puts a space between the two characters of a button's caption; the patterns such as `保
  // ?存` accept it with and without.
  await act(async () => fireEvent.click(button(row("71"), "编 辑")));
  const field = screen.getByPlaceholderText("请输入店铺备注") as HTMLTextAreaElement;
  fireEvent.change(field, { target: { value: " 改名 " } });
  // No PATCH answer is set yet, so this first attempt gets the 503 and its message.
  await press(/^保 ?存$/);
  expect(screen.getByText("本地服务繁忙")).toBeTruthy();
  // The draft is still there as typed, spaces included; trimming shows up in the request body
  // below.
  expect(field.value).toBe(" 改名 ");
  answers["PATCH /api/shein/stores/a/remark"] = store("a", "71", { remark: "改名" });
  await press(/^保 ?存$/);
  // The last PATCH is the second attempt, after the refused one.
  expect(JSON.parse(String(requests("PATCH", "/remark").at(-1)![1]!.body))).toEqual({ remark: "改名" });
  expect(row("71").getByText("改名")).toBeTruthy();
});

it("shows stored quotas, and has only stale ones of usable stores probed", async () => {
  await open();
  expect(row("71").getByText("0 / 9").className).toBe("is-used-up");
  // The stored readings are fresh, so opening the page causes no probe.
  expect(requests("POST", "quota-readings")).toHaveLength(0);
  // A failed probe that still carries values and the time of the last good one; the page must show
  // these as former values.
  answers["POST /api/shein/quota-readings/a/refresh"] = {
    credential_id: "a",
    readings: { product: reading({ status: "failed", data_at: "2026-01-05T01:02:03Z" }) },
  };
  await press("刷新额度");
  // One request, for store "a": "b" has a failed authorization and 73 is not connected, so neither
  // is probed even when forced.
  expect(requests("POST", "quota-readings").map(([url]) => new URL(String(url)).search)).toEqual(["?force=true"]);
  expect(row("71").getByText("上次：3 / 10")).toBeTruthy();
  expect(row("71").getByText("本次读取失败")).toBeTruthy();
  // The pattern stops after the year, so the test does not depend on how the time is written or on
  // the time zone.
  expect(row("71").getByText(/^已用额度 7 · 上次成功 2026/)).toBeTruthy();
});

it("takes a store of the account in once its mode is chosen", async () => {
  await open();
  const pending = row("73");
  // A mode has to be chosen first, as the account sent null.
  expect(button(pending, "确认并接入本机").disabled).toBe(true);
  fireEvent.change(pending.getByLabelText("经营模式 73"), { target: { value: "SELF_OPERATED" } });
  fireEvent.change(pending.getByLabelText("接入站点 73"), { target: { value: "GB" } });
  // GB is supported but not the active market, so the page asks for a switch and keeps the button
  // disabled despite the chosen mode.
  expect(pending.getByText("请先切换至 GB 站点。")).toBeTruthy();
  expect(button(pending, "确认并接入本机").disabled).toBe(true);
  fireEvent.change(pending.getByLabelText("接入站点 73"), { target: { value: "US" } });
  // The reply names 71 alone. Afterwards 73 is gone, as nothing else knows it, while 72 stays
  // because it is a local store.
  answers["POST /api/shein/cloud-bindings/mode"] = { stores: [binding("71")] };
  await act(async () => fireEvent.click(button(pending, "确认并接入本机")));
  expect(JSON.parse(String(requests("POST", "/mode")[0]![1]!.body))).toEqual({
    externalStoreId: "73", businessMode: "SELF_OPERATED", siteCode: "US", confirm: true,
  });
  expect(screen.getByText("店铺接入信息已提交")).toBeTruthy();
  expect(shown()).toEqual(["71", "72"]);
});

it("synchronises once at a time, again after a removal meanwhile, and never calls a reported problem a success", async () => {
  await open();
  // Replaced by each sync request with the means to answer it, so `finish` belongs to the latest
  // request.
  let finish = (_reply: Response) => {};
  answers["POST /api/shein/cloud-bindings/sync"] = () => new Promise<Response>((resolve) => (finish = resolve));
  await press("同步账号店铺");
  // The removal arrives while the first sync is still open; it must not start a second one
  // alongside.
  await act(async () => void window.dispatchEvent(new CustomEvent("ai-store-binding-removed", { detail: { externalStoreId: "71" } })));
  expect(requests("POST", "/sync")).toHaveLength(1);
  await act(async () => finish(Response.json({ stores: [binding("71"), binding("72")] })));
  // Once the first reply is in, the sync is repeated on account of the removal. That first reply
  // is not announced as a success.
  expect(requests("POST", "/sync")).toHaveLength(2);
  expect(screen.queryByText("账号店铺已同步")).toBeNull();
  // This reply has stores and an error together; the error is shown and no success is claimed.
  await act(async () => finish(Response.json({ stores: [binding("71")], error: "账号服务暂不可用" })));
  expect(screen.getByRole("alert").textContent).toBe("账号服务暂不可用");
  expect(screen.queryByText("账号店铺已同步")).toBeNull();
});

// Both replies lack a list of stores, so the outcome is unknown. The page must neither empty its
// list nor claim success, and its warning must outlast reads that the seller did not ask for.
it.each([null, { stores: null }])("keeps the stores and the word of a sync answered with %j until the seller looks for himself, and shows what it has connected", async (reply) => {
  await open();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  answers["POST /api/shein/cloud-bindings/sync"] = async () => {
    // Stands for a sync that did its work although its reply is unusable: 73 now exists locally as
    // store "c".
    answers["GET /api/shein/stores"] = [store("a", "71"), store("b", "72"), store("c", "73")];
    return Response.json(reply);
  };
  await press("同步账号店铺");
  // Still three rows, because the placeholder of 73 has given way to the local store, not joined
  // it.
  expect(shown()).toHaveLength(3);
  expect(row("73").getByText("店铺 c")).toBeTruthy();
  // An authorization announced elsewhere makes the page read again, but the warning stays; the
  // seller's own refresh below removes it.
  await act(async () => void window.dispatchEvent(new CustomEvent("ai-store-authorization-result", { detail: { externalStoreId: "71" } })));
  expect(screen.getByRole("alert").textContent).toMatch(/^暂时无法确认同步结果/);
  await press(/^刷 ?新$/);
  expect(screen.queryByRole("alert")).toBeNull();
});

it("keeps the account's list when a later read fails", async () => {
  await open();
  // An answer without `stores` and without `pending`, which must not pass for an account with no
  // stores.
  answers["GET /api/shein/cloud-bindings/status"] = { synced_at: "2026-01-05T01:02:03Z" };
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const announce = (detail: object) => act(async () => void window.dispatchEvent(new CustomEvent("ai-store-authorization-result", { detail })));
  // "0" is no valid store id, so the event is ignored and the one status request from opening the
  // page remains the only one.
  await announce({ externalStoreId: "0" });
  expect(requests("GET", "/status")).toHaveLength(1);
  await announce({ externalStoreId: "71" });
  expect(requests("GET", "/status")).toHaveLength(2);
  expect(screen.getByText(/^账号店铺状态暂时无法刷新/)).toBeTruthy();
  expect(shown()).toHaveLength(3);
});

it("keeps a store's dialog when what was settled in it takes the row off the list", async () => {
  await open();
  // The selector restricts the search to buttons, in case the same words appear elsewhere on the
  // page.
  await act(async () => fireEvent.click(screen.getByText("需要核对", { selector: "button" })));
  await act(async () => fireEvent.click(button(row("72"), "比特环境")));
  // Without the failed status, "b" falls back to "已授权" and no longer belongs in the view of stores
  // that need checking.
  answers["GET /api/shein/stores"] = [store("a", "71"), store("b", "72")];
  await act(async () => void window.dispatchEvent(new CustomEvent("ai-store-authorization-result", { detail: { externalStoreId: "72" } })));
  expect(shown()).not.toContain("72");
  // The dialog must not hang on the row's being listed, or it would close in the middle of the
  // seller's work.
  expect(screen.getByText("比特浏览器 · 店铺环境")).toBeTruthy();
});

it("says that the stores shown are the former ones when they can't be read again", async () => {
  await open();
  delete answers["GET /api/shein/stores"];
  await press(/^刷 ?新$/);
  expect(shown()).toHaveLength(3);
  // Set before the notice is checked, but without effect on it: nothing is requested until the
  // retry is pressed.
  answers["GET /api/shein/stores"] = [store("a", "71")];
  expect(screen.getByText("下面仍是上次读取的内容：本地服务繁忙")).toBeTruthy();
  await press(/^重 ?试$/);
  expect(screen.queryByText(/^下面仍是上次读取的内容/)).toBeNull();
});
