// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { LocalStoreRow } from "../store-management-model";
import { BitBrowserPanel } from "./bitbrowser-panel";

const store = { id: "c1", store_name: "一号店", supplier_id: "71", supplier_business_mode: "SEMI_MANAGED" } as LocalStoreRow;
const binding = { credential_id: "c1", supplier_id: "71", profile_id: "p1", profile_name: "", state: "verified", extension_connected: true };
/**
 * The expiry lies far ahead, so it does not come due while the tests advance the clock.
 */
const pending = { operation_id: "0b7e6d5c-0000-4000-8000-000000000001", status: "pending", profile_id: "p1", expires_at: "2999-01-01T00:00:00Z" };

/**
 * Keyed by the part of the address after "/bitbrowser/". A test swaps an entry to change what the
 * next request gets.
 */
let answers: Record<string, object>;
const core = vi.fn<typeof fetch>();
/**
 * Requests without a body are left out, so "config" yields the PUT alone and not the GETs around
 * it.
 */
const bodies = (path: string) =>
  core.mock.calls.filter(([url, init]) => String(url).endsWith(path) && init?.body).map(([, init]) => JSON.parse(String(init?.body)) as object);

beforeEach(() => {
  vi.useFakeTimers();
  // There is no entry for "health". A connection test therefore runs into the 502 below, which the
  // last test relies on.
  answers = {
    config: { base_url: "http://127.0.0.1:1", api_key_configured: true },
    bindings: { items: [] },
    profiles: { items: [{ id: "p1", name: "环境一" }, { id: "p2", name: "环境二" }], total: 2, page: 0, page_size: 100, has_more: false },
    "authorization/start": pending,
    "authorization/status": pending,
  };
  core.mockReset().mockImplementation(async (url) => {
    const answer = answers[String(url).split("/bitbrowser/")[1]!];
    // The detail carries a token on purpose, so that the masking of error texts can be seen in the
    // page.
    return answer ? Response.json(answer) : Response.json({ detail: "端口 token=abc 拒绝连接" }, { status: 502 });
  });
  vi.stubGlobal("fetch", core);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const onChanged = vi.fn();
/**
 * The async act lets the first reading of settings and bindings settle before the test goes on.
 */
const open = () => act(async () => void render(<App><BitBrowserPanel store={store} onChanged={onChanged} /></App>));
const button = (caption: string) => screen.getByText(caption).closest("button")!;
const press = (caption: string) => act(async () => fireEvent.click(button(caption)));
/**
 * The list has to be read first, because the radio buttons exist only once a page is loaded.
 */
const choose = async (id: string) => {
  await press("读取环境列表");
  await act(async () => fireEvent.click(screen.getByLabelText(`选择比特环境 ${id}`)));
};

it("forgets the profiles with the first change of the connection", async () => {
  await open();
  await choose("p1");
  expect(button("核对店铺并绑定此环境").disabled).toBe(false);
  // One typed character makes the settings dirty. The loaded page goes, and the list cannot be
  // read again until they are saved.
  fireEvent.change(screen.getByLabelText("比特 API 密钥"), { target: { value: "k" } });
  expect(screen.queryByLabelText("选择比特环境 p1")).toBeNull();
  expect(button("读取环境列表").disabled).toBe(true);
  // Ticking the box empties the key typed above, which is why the saved body has clear_api_key but
  // no api_key.
  fireEvent.click(screen.getByLabelText("清除已保存的 API 密钥"));
  await press("保存连接设置");
  expect(bodies("config")).toEqual([{ base_url: "http://127.0.0.1:1", clear_api_key: true }]);
});

it("follows an authorization for a minute, then waits for the seller", async () => {
  await open();
  await choose("p1");
  await press("在此环境中重新授权");
  expect(bodies("authorization/start")).toEqual([{ profile_id: "p1", business_mode: "SEMI_MANAGED", credential_id: "c1" }]);
  // A pending authorization locks the panel, even though the profile is still chosen.
  expect(button("打开店铺登录环境").disabled).toBe(true);
  // Twenty steps of 5 seconds make 100 seconds, but only 12 readings are expected: the automatic
  // following ends by itself.
  for (let reads = 0; reads < 20; reads += 1) await act(() => vi.advanceTimersByTimeAsync(5_000));
  expect(bodies("authorization/status")).toHaveLength(12);
  expect(screen.getByText("自动核对已暂停，可手动刷新结果。")).toBeTruthy();

  // All the fields must agree, or checkAuthorization refuses the reply: complete, binding_state
  // and the state of the binding itself.
  answers["authorization/status"] = { ...pending, status: "succeeded", complete: true, binding_state: "verified", binding };
  answers.bindings = { items: [binding] };
  await press("刷新授权结果");
  expect(screen.getByText("官方授权与环境绑定已完成")).toBeTruthy();
  // Pending answers do not report a change; only the completed one does.
  expect(onChanged).toHaveBeenCalledTimes(1);
  expect(button("打开已绑定环境").disabled).toBe(false);
});

it("tells a failure without the secrets in it", async () => {
  await open();
  await press("检测连接");
  // The mask takes the name together with its value, from "token" up to the next space, and leaves
  // the rest of the sentence readable.
  expect(screen.getByRole("alert").textContent).toBe("端口 [已隐藏] 拒绝连接");
  expect(screen.getByText("尚未连接")).toBeTruthy();
});
