// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { AgnesMode, AgnesSetup, AgnesSetupOrder } from "../../../contracts/core/agnes-setup";
import { validateTextConnection } from "../text-validation";
import { AgnesQuickSetup } from "./quick-setup";

const sizes = { "1K": 7 };
/**
 * Differs from the selection in SETUP in text model, size, budget and time limit, so a test can
 * see that a profile was taken over.
 */
const profile = { vision_model: "agnes-2.5-flash", model: "agnes-image-2.1-flash", size: "2K" as const, daily_budget: null, timeout_seconds: 90, max_concurrency: 3 };
/**
 * Marks the given quota types as having a stored key and the others as having none.
 */
const keys = (configured: AgnesMode[]) =>
  Object.fromEntries(["free", "tokenplan", "agentplan"].map((mode) => [mode, { configured: configured.includes(mode as AgnesMode) }])) as AgnesSetup["key_states"]["cn"];

/**
 * Only the free type of the cn region has a key. Tests that switch to another type rely on this.
 */
const SETUP: AgnesSetup = {
  selected: { region: "cn", mode: "free", tier: "lite", text_model: "agnes-3.0-flash", image_model: "agnes-image-2.5-flash", size: "1K", daily_budget: 5, timeout_seconds: 60, max_concurrency: 1 },
  revision: 4, key_states: { cn: keys(["free"]), global: keys([]) }, recommended_active: true, is_new: false,
  summary: { image_workspace_provider: "agnes" }, regions: { cn: "国内", global: "海外" },
  profiles: { free: profile, tokenplan: profile, agentplan: profile, rates: { free: sizes, tokenplan: sizes, agentplan: sizes } },
  agent_tiers: { lite: { text: 60 }, plus: { text: 120 }, pro: { text: 180 }, max: { text: 240 } },
};

const orders: AgnesSetupOrder[] = [];
/**
 * Any text here makes the stub answer a save with status 409 and that text as the detail.
 */
let refusal: string;

beforeEach(() => {
  // Emptied in place, because the stub and the tests share this one array.
  orders.length = 0;
  refusal = "";
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    // Reading the setup yields SETUP; other requests that are not a PUT get an empty object.
    if (init.method !== "PUT") return Response.json(url.endsWith("model-setup") ? SETUP : {});
    orders.push(JSON.parse(String(init.body)) as AgnesSetupOrder);
    return refusal ? Response.json({ detail: refusal }, { status: 409 }) : Response.json({ settings: SETUP, text_verified: true });
  });
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * The asynchronous act also lets the answer of the first read arrive before the test goes on.
 */
const open = () => act(async () => void render(<AgnesQuickSetup />));
const press = (element: HTMLElement) => act(async () => void fireEvent.click(element));
const keyInput = () => screen.getByLabelText<HTMLInputElement>("API Key");
const type = (text: string) => act(async () => void fireEvent.change(keyInput(), { target: { value: text } }));
/**
 * The caption may sit in an element within the button. Without a button around it the result is
 * undefined, not false.
 */
const isDisabled = (caption: string) => screen.getByText(caption).closest("button")?.disabled;

it("a double click saves once; a blank key keeps the stored one; a refusal keeps what was typed", async () => {
  await open();
  // Two spaces differ from the empty field and so count as an unsaved change, which locks the
  // image test.
  await type("  ");
  expect(isDisabled("验证图片连接")).toBe(true);
  refusal = "配置已变化";
  await act(async () => {
    const save = screen.getByText("验证文字并保存");
    // No waiting between the two clicks, so the second cannot depend on an answer to the first.
    fireEvent.click(save);
    fireEvent.click(save);
  });
  // The blank key is sent as null. Everything else is the untouched selection with revision 4.
  expect(orders).toEqual([{ ...SETUP.selected, revision: 4, api_key: null, confirmed: true, validate_text: true }]);
  expect(screen.getByRole("alert").textContent).toContain("配置已变化");
  expect(keyInput().value).toBe("  ");
});

it("another quota type takes its profile over, drops the typed key and needs one of its own", async () => {
  await open();
  await type("sk-free");
  await press(screen.getByText("Agent Plan"));
  expect(keyInput().value).toBe("");
  // No key is stored for this type and the typed one is gone, so there is nothing to save with.
  expect(isDisabled("验证文字并保存")).toBe(true);
  await type(" sk-agent ");
  await press(screen.getByText("验证文字并保存"));
  // The tier is still that of the old selection, while models, size and budget come from the
  // profile. The key has lost its spaces.
  expect(orders[0]).toMatchObject({ mode: "agentplan", tier: "lite", text_model: "agnes-2.5-flash", size: "2K", daily_budget: null, api_key: "sk-agent" });
});

it("a number out of range is named and not sent", async () => {
  await open();
  await press(screen.getByText("模型选择与高级参数"));
  // 5 lies below the lowest permitted value, 60.
  await act(async () => void fireEvent.change(screen.getByLabelText("请求超时（秒）"), { target: { value: "5" } }));
  await press(screen.getByText("验证文字并保存"));
  expect(screen.getByText("请求超时（秒）：请输入 60–360 的整数")).toBeTruthy();
  expect(orders).toEqual([]);
});

it("a change that is taken back leaves nothing to save, so the image can be tested", async () => {
  await open();
  expect(isDisabled("验证图片连接")).toBe(false);
  await type("x");
  screen.getByText("有修改未保存");
  await type("");
  expect(isDisabled("验证图片连接")).toBe(false);
});

it("callers share a text check that is under way", async () => {
  const requests = vi.fn(async () => Response.json({ title: "t" }));
  vi.stubGlobal("fetch", requests);
  // Both calls start before an answer has come, so one request must serve them both.
  await Promise.all([validateTextConnection(), validateTextConnection()]);
  expect(requests).toHaveBeenCalledTimes(1);
  // The result is not kept: once the check is over, the next call asks again.
  await validateTextConnection();
  expect(requests).toHaveBeenCalledTimes(2);
});

it("a save whose answer is lost is not made twice, and locks nothing, whenever it turns out to have arrived", async () => {
  // Plays the Core's stored state, which changes only when finish is called.
  let stored = SETUP;
  let finish = () => {};
  const revisions: number[] = [];
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    if (init.method !== "PUT") return Response.json(url.endsWith("model-setup") ? stored : {});
    // Takes out what is not part of the selection; the remaining fields are what the Core would
    // store.
    const { revision, api_key: _key, confirmed: _confirmed, validate_text: _validate, ...selected } = JSON.parse(String(init.body)) as AgnesSetupOrder;
    revisions.push(revision);
    if (revision !== stored.revision) return Response.json({ detail: "已在其他窗口修改" }, { status: 409 });
    // Lets the test choose the moment at which the save takes effect, even after the page has
    // given up on its answer.
    finish = () => void (stored = { ...stored, selected, revision: revision + 1 });
    // fetch rejects with a TypeError when the connection fails.
    throw new TypeError("Failed to fetch");
  });
  await open();
  await type("sk-new");
  await press(screen.getByText("验证文字并保存"));
  expect(screen.getByRole("alert").textContent).toContain("没有收到处理结果");
  // The first save arrives only now and raises the revision from 4 to 5. The next press must
  // discover this by reading and send no second PUT.
  finish();
  await press(screen.getByText("验证文字并保存"));
  // The answer with the result of the check was lost, so the setup counts as saved but not as
  // verified.
  screen.getByText("配置已保存，尚未验证连接。");
  expect(revisions).toEqual([4]);

  await type("sk-other");
  await press(screen.getByText("验证文字并保存"));
  // The save of sk-other, sent with revision 5, arrives and makes revision 6. The third key must
  // go out with 6, or the stub would refuse it with 409.
  finish();
  await type("sk-third");
  await press(screen.getByText("验证文字并保存"));
  expect(revisions, "another key goes out with the revision that the one before made").toEqual([4, 5, 6]);
});
