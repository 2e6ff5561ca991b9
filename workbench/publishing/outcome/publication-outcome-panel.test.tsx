// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { PublishDraft } from "../../../contracts/core/publication";
import { PublicationOutcomePanel } from "./publication-outcome-panel";

const core = vi.fn<typeof fetch>();
const onChanged = vi.fn();
/**
 * An outcome must be present, or the panel renders nothing.
 */
const draft = (id: string) => ({ id, form: { _publication_outcome: { state: "unknown", can_retry: false, message: "等待核对" } } }) as PublishDraft;
const panel = (id: string) => <App><PublicationOutcomePanel draft={draft(id)} onChanged={onChanged} /></App>;
const press = (caption: string) => act(async () => fireEvent.click(screen.getByText(caption)));

beforeEach(() => {
  core.mockReset();
  onChanged.mockReset();
  vi.stubGlobal("fetch", core);
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

it("records the seller's confirmation with the state that was confirmed", async () => {
  // Reads return the snapshot of three groups with its fingerprint; the write answers 204 without
  // a body.
  core.mockImplementation(async (_url, init) =>
    init?.method === "POST" ? new Response(null, { status: 204 }) : Response.json({ group_count: 3, fingerprint: "f1" }));
  render(panel("a"));
  await press("已确认发布成功");
  const question = await screen.findByText(/的全部 3 个颜色分组/);
  // Only the snapshot has been read so far: opening the question must not record anything.
  expect(core).toHaveBeenCalledTimes(1);
  // The dialog's last button agrees. It carries the same caption as the button on the panel, so a
  // search by text would find both.
  const agree = [...question.closest('[role="dialog"]')!.querySelectorAll("button")].at(-1)!;
  await act(async () => fireEvent.click(agree));
  expect(await screen.findByText("发布成功（人工确认）")).toBeTruthy();
  expect(JSON.parse(String(core.mock.lastCall?.[1]?.body))).toEqual({ confirmed: true, fingerprint: "f1" });
  expect(onChanged).toHaveBeenCalledTimes(1);
});

it("tells an unknown receipt, and drops an answer that belongs to another draft", async () => {
  // Readings stay open until the test resolves them. The first is started by the check itself, the
  // second by the button that reads the original data.
  const answers: ((response: Response) => void)[] = [];
  core.mockImplementation(async (url) => {
    if (String(url).endsWith("/check")) return Response.json({ state: "unknown" });
    return new Promise((resolve) => answers.push(resolve));
  });
  const { rerender } = render(panel("a"));
  await press("核对原请求结果");
  await act(async () => answers[0]?.(Response.json({ candidate: { requestId: "", storeId: "1", payload: {} } })));
  expect(screen.getByText(/^尚未取得可验证的成功回执/)).toBeTruthy();
  expect(screen.getByText(/^这是旧版历史记录/)).toBeTruthy();

  await press("读取原请求资料");
  // A new draft id mounts a new panel while the reading for "a" is still open. Its late answer
  // must not appear under "b", nor may the earlier check's sentence remain.
  rerender(panel("b"));
  await act(async () => answers[1]?.(Response.json({ original: { request_id: "r-1", store_id: "1", payload: {} } })));
  expect(screen.queryByText("r-1")).toBeNull();
  expect(screen.queryByText(/^尚未取得/)).toBeNull();
});
