// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { useEffect } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { WindowBridge } from "../../contracts/bridge";
import { App } from "../app";
import { useUnsavedInput } from "../shared/page/unsaved-input";
import { memberName } from "../account/sidebar-account-panel";
import { sessionOf } from "../account/account-session";
import { selectedEntry } from "./shell-menu";

const built = vi.hoisted(() => vi.fn<(name: string) => void>());
const broken = vi.hoisted(() => ({ now: false, load: false }));
const typed = vi.hoisted(() => ({ on: "", busy: false, outlivesScreen: false }));

vi.mock("../routes", async (original) => {
  const routes = await original<typeof import("../routes")>();
  const screenOf = (name: string) => async () => {
    if (broken.load && name === "heat-maps") throw new Error("样式加载失败");
    return {
      default: function Screen() {
        useEffect(() => built(name), []);
        useUnsavedInput(() => typed.on === name, typed);
        if (broken.now && name === "orders") throw new Error("坏数据");
        return <p>屏幕 {name}</p>;
      },
    };
  };
  const icon = () => null;
  return {
    ...routes,
    HOME: "/orders",
    SCREENS: ["orders", "products", "generator", "heat-maps", "shein-stores", "shein-stores/:credentialId/products"].map(
      (path) => ({ path, load: screenOf(path), menu: { caption: `菜单 ${path}`, icon } }),
    ),
  };
});

const core = vi.fn<typeof fetch>();

beforeEach(() => {
  broken.now = false;
  Object.assign(typed, { on: "", busy: false, outlivesScreen: false });
  vi.stubGlobal("fetch", core);
  core.mockImplementation(async (_url, init) => new Response(String(init?.body ?? '{"market_code":"US"}')));
  window.location.hash = "";
});

afterEach(cleanup);

async function openAt(route: string) {
  window.location.hash = route;
  render(<App />);
  await screen.findByRole("button", { name: /切换站点/ });
}

async function switchTo(market: string) {
  fireEvent.click(screen.getByRole("button", { name: /切换站点/ }));
  fireEvent.click(await screen.findByText(market));
}

it.each([
  ["", "#/orders"],
  ["#/nothing", "#/orders"],
  ["#/imports", "#/products"],
  ["#/shein-stores/9/seller-analytics", "#/shein-stores"],
])("the address '%s' leads to %s", async (route, target) => {
  await openAt(route);
  await vi.waitFor(() => expect(window.location.hash).toBe(target));
});

it.each([
  ["#/orders", "#/orders"],
  ["#/generator?product=1", "#/products"],
  ["#/shein-stores/9/products", "#/shein-stores"],
])("a market switch on %s lands on %s with a fresh screen", async (route, target) => {
  await openAt(route);
  await vi.waitFor(() => expect(built).toHaveBeenCalledTimes(1));
  await switchTo("英国");
  await vi.waitFor(() => expect(window.location.hash).toBe(target));
  await vi.waitFor(() => {
    expect(built.mock.calls.length).toBeGreaterThan(1);
    expect(built.mock.lastCall).toEqual([target.slice(2)]);
  });
  expect(await screen.findByText("已切换至英国")).toBeTruthy();
});

it("a slow market switch leaves the member on the screen chosen meanwhile", async () => {
  await openAt("#/shein-stores/9/products");
  let saved = (_answer: Response) => {};
  core.mockReturnValueOnce(new Promise((resolve) => (saved = resolve)));
  await switchTo("英国");
  await act(async () => fireEvent.click(screen.getByText("菜单 orders")));
  await act(async () => saved(Response.json({ market_code: "GB" })));
  await screen.findByText("已切换至英国");
  expect(window.location.hash).toBe("#/orders");
});

it.each([
  ["the menu", "#/orders", () => fireEvent.click(screen.getByText("菜单 orders"))],
  ["a link or notice", "#/orders", () => (window.location.hash = "#/orders")],
  ["the way back", "#/generator", () => window.history.back()],
])("asks before %s leaves a screen with unsaved input", async (_way, target, leave) => {
  await openAt("#/generator");
  fireEvent.click(screen.getByText("菜单 products"));
  await screen.findByText("屏幕 products");
  typed.on = "products";
  for (const answer of ["接着填写", "放弃并离开"]) {
    await act(async () => void leave());
    fireEvent.click(await screen.findByText(answer));
    await vi.waitFor(() => expect(window.location.hash).toBe(answer === "接着填写" ? "#/products" : target));
    await vi.waitFor(() => expect(screen.queryByText(answer)).toBeNull());
  }
  expect(await screen.findByText(`屏幕 ${target.slice(2)}`)).toBeTruthy();
});

it("asks before a reload, unless the host asks about the window already; a newer question takes its place", async () => {
  await openAt("#/products");
  await screen.findByText("屏幕 products");
  const unload = () => {
    const event = new Event("beforeunload", { cancelable: true });
    window.dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect(unload()).toBe(false);
  typed.on = "products";
  const host = (event: Event) => event.preventDefault();
  window.addEventListener("beforeunload", host, { capture: true, once: true });
  unload();
  expect(screen.queryByText("放弃并刷新")).toBeNull();
  expect(unload()).toBe(true);
  await screen.findByText("放弃并刷新");
  fireEvent.click(screen.getByText("菜单 orders"));
  await screen.findByText("放弃并离开");
  await vi.waitFor(() => expect(screen.queryByText("放弃并刷新")).toBeNull());
  fireEvent.click(screen.getByText("接着填写"));
  expect(window.location.hash).toBe("#/products");
});

it("whoever leaves during a save goes on once it has succeeded", async () => {
  typed.busy = true;
  await openAt("#/products");
  await screen.findByText("屏幕 products");
  typed.on = "products";
  fireEvent.click(screen.getByText("菜单 orders"));
  await act(async () => void (await new Promise((resolve) => setTimeout(resolve, 300))));
  expect([window.location.hash, screen.queryByText("放弃并离开")]).toEqual(["#/products", null]);
  typed.on = "";
  expect(await screen.findByText("屏幕 orders")).toBeTruthy();
});

it("stays on the market when the switch fails", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  await openAt("#/orders");
  core.mockResolvedValue(new Response('{"detail":"站点正在同步"}', { status: 409 }));
  await switchTo("德国");
  expect(await screen.findByText("站点正在同步")).toBeTruthy();
  expect(screen.getByRole("button", { name: "切换站点，当前美国（US）" })).toBeTruthy();
  log.mockRestore();
});

it("works on the American market when the stored one cannot be read", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  core.mockRejectedValue(new TypeError("refused"));
  await openAt("#/orders");
  expect(await screen.findByText("当前站点加载失败，已暂用美国站")).toBeTruthy();
  log.mockRestore();
});

it("keeps the frame usable when a screen fails", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  broken.now = true;
  await openAt("#/orders");
  expect(await screen.findByText("坏数据")).toBeTruthy();
  await act(async () => fireEvent.click(screen.getByText("菜单 products")));
  expect(await screen.findByText("屏幕 products")).toBeTruthy();
  expect(screen.queryByText("页面渲染失败")).toBeNull();
  log.mockRestore();
});

it("asks again for a screen that could not be loaded when it is next entered", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  broken.load = true;
  await openAt("#/heat-maps");
  expect(await screen.findByText("样式加载失败")).toBeTruthy();
  broken.load = false;
  fireEvent.click(screen.getByText("菜单 products"));
  await screen.findByText("屏幕 products");
  fireEvent.click(screen.getByText("菜单 heat-maps"));
  expect(await screen.findByText("屏幕 heat-maps")).toBeTruthy();
  log.mockRestore();
});

it("signs the member out only when the host agrees, and no input is lost with it", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  const logoutAuthorization = vi.fn<WindowBridge["logoutAuthorization"]>().mockRejectedValueOnce(new Error("busy")).mockResolvedValue(true);
  const profile = { authorized: true, mode: "online", connectionStatus: "ready", username: "小林", dataId: "" };
  window.zarorEzudiro = {
    getAuthorizationProfile: async () => profile,
    logoutAuthorization,
    getAppInfo: async () => ({ version: "3.1", tenant: { appName: "Corvel ERP" } }),
    getSoftwareUpdateStatus: async () => ({ status: "idle" }),
    onSoftwareUpdateStatus: () => () => undefined,
  } as unknown as WindowBridge;
  await openAt("#/orders");
  expect(await screen.findByText("数据 ID：待同步")).toBeTruthy();
  expect(await screen.findByText("当前版本 V3.1")).toBeTruthy();
  const leave = () => act(async () => fireEvent.click(screen.getByRole("button", { name: "退出登录" })));
  Object.assign(typed, { on: "orders", outlivesScreen: true });
  await leave();
  fireEvent.click(await screen.findByText("接着填写"));
  expect(logoutAuthorization).not.toHaveBeenCalled();
  typed.on = "";
  await leave();
  expect(await screen.findByText("退出登录失败")).toBeTruthy();
  expect(screen.queryByText(/请重启软件/)).toBeNull();
  // The host may have let the member go before it failed.
  profile.authorized = false;
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "刷新个人中心" })));
  expect(await screen.findByText(/请重启软件/)).toBeTruthy();
  // A page that is loaded anew has never known the member.
  cleanup();
  await openAt("#/orders");
  expect(await screen.findByText(/请重启软件/)).toBeTruthy();
  await leave();
  await vi.waitFor(() => expect(screen.queryByText("个人中心")).toBeNull());
  delete window.zarorEzudiro;
  log.mockRestore();
});

it("selects the menu entry that a path belongs to", () => {
  const keys = ["/products", "/shein-stores"];
  expect(["/products/manual", "/shein-stores/42/products", "/productsX", "/trends"].map((path) => selectedEntry(keys, path)))
    .toEqual(["/products", "/shein-stores", undefined, undefined]);
});

it("shows no e-mail address as a name, and no session without a sign-in", () => {
  expect([memberName("小林"), memberName("a@b.cn"), memberName("")]).toEqual(["小林", "用户", "用户"]);
  const profile = { authorized: false, mode: "online", connectionStatus: "ready", username: "a", dataId: "b" } as const;
  expect(sessionOf(profile)).toEqual({ authenticated: false });
});
