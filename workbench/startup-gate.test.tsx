// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { DataLocationProgress, StartupStatus, WindowBridge } from "../contracts/bridge";
import { StartupGate } from "./startup-gate";
import { startupView } from "./workbench-visuals";

vi.mock("./kit-styles", () => ({ loadKitStyles: async () => undefined }));
vi.mock("./app", () => ({ firstScreen: Promise.resolve(), App: () => <p>工作台内容</p> }));

/**
 * The gate tells a status from a progress report by the presence of `timestamp`, so the key must
 * be there.
 */
const status = (phase: StartupStatus["phase"], message = ""): StartupStatus => ({ phase, message, timestamp: "" });

/**
 * Both are set when the gate subscribes in an effect, so a test may call them only after `render`.
 */
let push: (next: StartupStatus) => void;
let tell: (progress: DataLocationProgress) => void;
const bridge = {
  onStartupStatus: vi.fn((listener: (next: StartupStatus) => void) => {
    push = listener;
    return () => undefined;
  }),
  onDataLocationProgress: (listener: typeof tell) => {
    tell = listener;
    return () => undefined;
  },
  getStartupStatus: vi.fn<WindowBridge["getStartupStatus"]>(),
  retryApi: vi.fn<WindowBridge["retryApi"]>(),
  openLogs: vi.fn<WindowBridge["openLogs"]>(),
};

beforeEach(() => {
  window.zarorEzudiro = bridge as unknown as WindowBridge;
});

afterEach(() => {
  cleanup();
  delete window.zarorEzudiro;
});

it("shows the workbench at once without the host", async () => {
  // Has to come before `render`, because the gate asks for the bridge while rendering.
  delete window.zarorEzudiro;
  render(<StartupGate />);
  expect(await screen.findByText("工作台内容")).toBeTruthy();
});

it("follows the Core from start to failure and back", async () => {
  bridge.getStartupStatus.mockResolvedValue(status("starting"));
  render(<StartupGate />);
  expect(await screen.findByText("正在启动本地服务…")).toBeTruthy();

  act(() => push(status("ready")));
  expect(await screen.findByText("工作台内容")).toBeTruthy();

  // Unlike a new start, an error closes the workbench at once, without a delay.
  act(() => push(status("error", "本地服务已停止")));
  expect(screen.queryByText("工作台内容")).toBeNull();
  expect(screen.getByRole("alert").textContent).toContain("本地服务已停止");

  // The retry is held open by hand, so that the button can be seen while the answer is still on
  // its way.
  let settle: (next: StartupStatus) => void = () => undefined;
  bridge.retryApi.mockReturnValue(new Promise((resolve) => (settle = resolve)));
  fireEvent.click(screen.getByText("重试启动"));
  // This click falls on a disabled button, which is why the count below stays at one.
  fireEvent.click(screen.getByText("正在重试…"));
  expect(bridge.retryApi).toHaveBeenCalledTimes(1);
  await act(async () => settle(status("ready")));
  expect(await screen.findByText("工作台内容")).toBeTruthy();
});

it("keeps the workbench through a short start, and leaves it for a long one", async () => {
  bridge.getStartupStatus.mockResolvedValue(status("ready"));
  render(<StartupGate />);
  const workbench = await screen.findByText("工作台内容");
  // Switched on only after the workbench has loaded, so that just the gate's own patience timer is
  // under control.
  vi.useFakeTimers();
  // The `ready` in between cancels the first timer, and the second start gets its full 2000 ms:
  // 1900 ms is too early, 1900 + 200 = 2100 ms is past it.
  for (const phase of ["starting", "ready", "starting"] as const) act(() => push(status(phase)));
  act(() => void vi.advanceTimersByTime(1900));
  // Compares the very same element: a workbench that was closed and rebuilt would have lost what
  // was typed.
  expect(screen.getByText("工作台内容")).toBe(workbench);
  act(() => void vi.advanceTimersByTime(200));
  vi.useRealTimers();
  expect(screen.queryByText("工作台内容")).toBeNull();
});

it("tells how a move of the data goes and why it failed, until the seller has read it", async () => {
  bridge.getStartupStatus.mockResolvedValue(status("ready"));
  render(<StartupGate />);
  await screen.findByText("工作台内容");
  // One that fails before the Core has stopped leaves the screen that it was started on.
  act(() => tell({ phase: "waiting" }));
  // The workbench is still open here, so the gate drops the move instead of showing its failure.
  act(() => tell({ phase: "failed", message: "请先完成任务" }));
  expect(screen.getByText("工作台内容")).toBeTruthy();

  act(() => tell({ phase: "waiting" }));
  // With a move under way a start closes the workbench immediately; the two seconds of patience do
  // not apply.
  act(() => push(status("starting", "正在安全迁移数据，请勿退出…")));
  act(() => tell({ phase: "copying", message: "正在复制数据", completed: 120, total: 400 }));
  expect(screen.getByRole("status").textContent).toContain("正在复制并校验文件 120/400");
  // `ready` does not reopen the workbench while a move is remembered, so the failure that follows
  // can still be read.
  act(() => push(status("ready")));
  act(() => tell({ phase: "failed", message: "目标磁盘空间不足" }));
  expect(screen.getByRole("alert").textContent).toContain("目标磁盘空间不足");
  // Going back forgets the move and opens the workbench.
  fireEvent.click(screen.getByText("返回工作台"));
  expect(await screen.findByText("工作台内容")).toBeTruthy();
});

it("tells when neither the status nor a retry gets through", async () => {
  // Both calls reject, and the gate turns each into an error status with a sentence of its own.
  bridge.getStartupStatus.mockRejectedValue(new Error("gone"));
  bridge.retryApi.mockRejectedValue(new Error("gone"));
  render(<StartupGate />);
  expect(await screen.findByText("无法读取本地服务状态，请重新启动应用。")).toBeTruthy();
  fireEvent.click(screen.getByText("重试启动"));
  expect(await screen.findByText("无法重新启动本地服务，请重新启动应用。")).toBeTruthy();
});

// Step 5 lies beyond the two stages and still marks the last one as active; a missing step or
// `NaN` counts as the first.
it.each([
  [5, ["is-complete", "is-active"]],
  [undefined, ["is-active", ""]],
  [Number.NaN, ["is-active", ""]],
])("marks the stages for step %s", (activeStep, classes) => {
  const { container } = render(startupView({ message: "", ...(activeStep === undefined ? {} : { activeStep }) }));
  expect([...container.querySelectorAll("li")].map((item) => item.className)).toEqual(classes);
});
