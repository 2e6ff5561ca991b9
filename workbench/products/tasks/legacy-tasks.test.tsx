// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import { App, ConfigProvider } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { countsOf, progressOf } from "./core-task";
import { LegacyTasks } from "./legacy-tasks";

/**
 * The stub's server state. A DELETE replaces this list, so the page request after it sees the
 * shorter one.
 */
let tasks: { id: string; task_name: string; status: string }[];
/**
 * Method and path of each request in order, with the page where one was sent.
 */
let calls: string[];
/**
 * While true, each request gets a 409 and changes nothing.
 */
let broken: boolean;

beforeEach(() => {
  broken = false;
  calls = [];
  // 21 tasks make a full page of 20 and a second page with t20 alone. Only index 0 has failed, so
  // only its card offers a retry.
  tasks = Array.from({ length: 21 }, (_, index) => ({ id: `t${index}`, task_name: `任务${index}`, status: index ? "完成" : "失败" }));
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const { pathname, searchParams } = new URL(url);
    calls.push(`${init.method} ${pathname}${searchParams.has("page") ? `?page=${searchParams.get("page")}` : ""}`);
    if (broken) return Response.json({ detail: "任务正在运行" }, { status: 409 });
    if (init.method === "DELETE") tasks = tasks.filter(({ id }) => !pathname.endsWith(`/${id}`));
    const start = (Number(searchParams.get("page")) - 1) * 20;
    return Response.json({ items: tasks.slice(start, start + 20), total: tasks.length, status_counts: { all: tasks.length } });
  });
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * Runs a change inside act, then waits 20 ms of real time so that the stubbed requests and the
 * renders they cause are done before the next check.
 */
const settled = async (change: () => unknown) => {
  await act(async () => void (await change()));
  await act(() => new Promise<void>((resolve) => setTimeout(resolve, 20)));
};
/**
 * getByText throws when the name is absent, so a bare card(...) call also asserts that the task is
 * shown.
 */
const card = (name: string) => within(screen.getByText(name).closest("article") as HTMLElement);

it("goes back a page when the last task of a page is deleted; failures keep what is shown", async () => {
  // By default antd puts a space between the two Chinese characters of a button, and the exact
  // names below would not match.
  await settled(() => render(<ConfigProvider button={{ autoInsertSpace: false }}><App><LegacyTasks /></App></ConfigProvider>));
  expect(card("任务0").getAllByRole("button").map((button) => button.textContent)).toEqual(["详情", "重试", "删除"]);
  await settled(() => fireEvent.click(within(screen.getByTitle("2")).getByText("2")));
  await settled(() => fireEvent.click(card("任务20").getByRole("button", { name: "删除" })));
  await settled(() => fireEvent.click(within(screen.getByRole("dialog")).getByRole("button", { name: "删除" })));
  // The reading after the deletion finds 20 tasks, which fill one page, so the hook itself goes on
  // to ask for page 1.
  expect(calls.slice(-3)).toEqual(["DELETE /api/tasks/t20", "GET /api/tasks/page?page=2", "GET /api/tasks/page?page=1"]);
  card("任务19");

  broken = true;
  await settled(() => fireEvent.click(card("任务0").getByRole("button", { name: "重试" })));
  screen.getByText("任务正在运行");
  await settled(() => fireEvent.click(screen.getByRole("button", { name: "刷新" })));
  screen.getByText("任务暂时未能加载，请检查服务状态后刷新。");
  card("任务19");
});

it("reads counts and progress as the Core gives them", () => {
  // The cast gets a string past the types: countsOf does not parse "6", and the absent 取消 gives 0
  // as well.
  const counts = countsOf({ all: 4.7, 失败: -3, 完成: "6" as unknown as number });
  expect([counts.all, counts.失败, counts.完成, counts.取消]).toEqual([4, 0, 0, 0]);
  expect([null, "" as const, 140, 35].map((progress) => progressOf({ progress }))).toEqual([undefined, undefined, 100, 35]);
});
