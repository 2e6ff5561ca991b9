// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { CollectionPublishRules } from "./collection-publish-rules";

const core = vi.fn<typeof fetch>();
/**
 * What the fake server holds, rebuilt for each test. Deleting an entry makes later requests for
 * that policy fail with 503, while the others still answer.
 */
let policies: Record<string, object>;
/**
 * The bodies of the PUT requests in the order they were sent; reads are left out.
 */
const saved = () => core.mock.calls.filter(([, init]) => init?.method === "PUT").map(([, init]) => JSON.parse(String(init?.body)) as object);

beforeEach(() => {
  policies = {
    "blocked-category-policy": { women_wedding: false },
    "publish-size-policy": { value: 0, fill_missing: false, first_skc: false, version: 3 },
    "publish-material-policy": { fabric_fallback: false },
  };
  // The last part of the path picks the policy, so "/api/publish-size-policy" finds
  // "publish-size-policy". A PUT answers with the body laid over the entry but does not store it,
  // so a later read would return the old values.
  core.mockReset().mockImplementation(async (url, init) => {
    const name = String(url).split("/").at(-1)!;
    const policy = policies[name];
    if (!policy) return new Response('{"detail":"磁盘繁忙"}', { status: 503 });
    return Response.json(init?.method === "PUT" ? { ...policy, ...(JSON.parse(String(init.body)) as object) } : policy);
  });
  vi.stubGlobal("fetch", core);
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * The async act lets the replies and the state updates they cause settle before the test goes on.
 */
const open = () => act(async () => void render(<App><CollectionPublishRules /></App>));
const press = (text: string | RegExp) => act(async () => fireEvent.click(screen.getByText(text)));
/**
 * The text may sit in an element inside the button, while disabled has to be read from the button
 * itself.
 */
const button = (caption: string) => screen.getByText(caption).closest("button")!;
const summaries = () => [...document.querySelectorAll("[data-rule-summary]")].map((summary) => summary.textContent);

it("tells the rules in one line each, a failed one with its reason", async () => {
  // Removed before rendering, so the very first read fails and there is no earlier data to show.
  delete policies["publish-size-policy"];
  await open();
  expect(summaries()).toEqual(["禁采/禁发：大码女士婚礼服饰", "尺码规则：读取失败", "Fabric：关闭 · 上架前须人工核对"]);
  expect(screen.getByText("尺码规则：磁盘繁忙。请展开设置核对或重试。")).toBeTruthy();
  policies["publish-size-policy"] = { value: 0, fill_missing: true, first_skc: false };
  await press("展开设置");
  await press(/^重 ?试$/); // Outside the application the kit puts a blank into it.
  // The stored value 0 appears as 48 cm, the size used when none is set.
  expect(summaries()[1]).toBe("尺码：缺失兜底开（48 cm） · 完整参考色关");
});

it("applies substituted measurements only once they are acknowledged as they stand", async () => {
  await open();
  await press(/兜底值：/);
  const apply = button("确认并应用到全部包");
  expect(apply.disabled).toBe(false);
  await press(/^多颜色共用尺码/);
  // Turning on the shared sizes makes the acknowledgement necessary; with both options off,
  // applying was allowed without it.
  expect(apply.disabled).toBe(true);
  await press(/^我确认使用上述发布补值规则/);
  await act(async () => fireEvent.change(screen.getByLabelText("兜底值（cm）"), { target: { value: "50" } }));
  // The new number voids the tick given for the old one, so it has to be given again.
  expect(apply.disabled).toBe(true);
  await press(/^我确认使用上述发布补值规则/);
  await press("确认并应用到全部包");
  // One request only: the value goes out as the typed string, with the version that was read and
  // the confirmation added.
  expect(saved()).toEqual([{ value: "50", fill_missing: false, first_skc: true, version: 3, confirmed: true }]);
  expect(summaries()[1]).toBe("尺码：缺失兜底关（50 cm） · 完整参考色开");
});

it("keeps the stored material rule when a change is refused", async () => {
  await open();
  await press(/^服装材质匹配失败时使用 Fabric/);
  expect(button("确认启用").disabled).toBe(true);
  // Removed after the read succeeded, so only the save fails and the stored rule stays known.
  delete policies["publish-material-policy"];
  await press(/^我确认后续服装发布按此规则兜底/);
  await press("确认启用");
  expect(screen.getByText("磁盘繁忙")).toBeTruthy();
  expect(screen.getByLabelText<HTMLInputElement>(/^服装材质匹配失败时使用 Fabric/).checked).toBe(false);
});
