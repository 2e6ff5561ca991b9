// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { SoftwareUpdateState, WindowBridge } from "../../contracts/bridge";
import { SoftwareUpdateCheck } from "./software-update-check";
import { describeUpdate, megabytes } from "./update-texts";

/**
 * Starts from an idle 1.2.0 host state and lets the change override any field, so each test names
 * just what matters to it.
 */
const state = (change: Partial<SoftwareUpdateState>): SoftwareUpdateState => ({
  status: "idle",
  currentVersion: "1.2.0",
  autoCheck: true,
  ...change,
});

/**
 * Set when the component subscribes in its effect, so a test has to render before it can push.
 */
let push: (next: SoftwareUpdateState) => void;
const bridge = {
  onSoftwareUpdateStatus: (listener: (next: SoftwareUpdateState) => void) => {
    push = listener;
    return () => undefined;
  },
  getSoftwareUpdateStatus: vi.fn<WindowBridge["getSoftwareUpdateStatus"]>(),
  checkForSoftwareUpdate: vi.fn<WindowBridge["checkForSoftwareUpdate"]>(),
  downloadSoftwareUpdate: vi.fn<WindowBridge["downloadSoftwareUpdate"]>(),
};

beforeEach(() => {
  // The cast lets a partial bridge pass for the full type; a test that installs, cancels or
  // toggles the checkbox must first add those methods here.
  window.zarorEzudiro = bridge as unknown as WindowBridge;
  bridge.getSoftwareUpdateStatus.mockResolvedValue(state({}));
  bridge.checkForSoftwareUpdate.mockResolvedValue(state({ status: "up_to_date" }));
});

afterEach(() => {
  cleanup();
  // A reset also drops the answers set above and inside a test, which is why they are given again
  // before each one.
  vi.resetAllMocks();
});

const entry = () => screen.getByRole("button", { name: "检查软件更新" });
const dialog = () => screen.queryByRole("dialog");
/**
 * The kit may put a space between the two characters of a short Chinese caption, so the pattern
 * accepts both spellings.
 */
const close = () => fireEvent.click(screen.getByRole("button", { name: /^关\s?闭$/ }));
/**
 * A closed modal stays in the document with its wrapper hidden, so this waits for the hidden style
 * instead of for the dialog's absence.
 */
const isClosed = () =>
  vi.waitFor(() => {
    const frame = document.querySelector(".halcy-update-modal")?.closest<HTMLElement>(".ant-modal-wrap");
    expect(frame?.style.display).toBe("none");
  });

it("opens by itself once for each new version", async () => {
  render(<SoftwareUpdateCheck version="1" />);
  await act(async () => push(state({ status: "available", version: "1.2.3" })));
  expect(dialog()?.textContent).toContain("当前 V1.2.0 → V1.2.3");
  close();
  await isClosed();
  // The same version again: the hook has already announced 1.2.3, so the dialog has to stay hidden
  // until 1.2.4 arrives.
  await act(async () => push(state({ status: "available", version: "1.2.3" })));
  await isClosed();
  await act(async () => push(state({ status: "available", version: "1.2.4" })));
  expect(dialog()?.textContent).toContain("V1.2.4");
});

it("prefers a pushed state to the answer of an earlier question", async () => {
  let answer: (current: SoftwareUpdateState) => void = () => undefined;
  // The answer is held back so that the push can overtake it.
  bridge.getSoftwareUpdateStatus.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  render(<SoftwareUpdateCheck version="1" />);
  await act(async () => push(state({ status: "downloading", version: "2", percent: 37.6 })));
  // The idle answer would turn the caption back to "检查更新" if it were accepted; 37.6 percent
  // staying on show as 38% proves it was dropped.
  await act(async () => answer(state({})));
  expect(entry().textContent).toContain("下载中 38%");
});

it("checks when opened, sends one download and reports a failed call", async () => {
  render(<SoftwareUpdateCheck version="1" />);
  await act(async () => fireEvent.click(entry()));
  expect(bridge.checkForSoftwareUpdate).toHaveBeenCalledTimes(1);

  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  let fail: (error: Error) => void = () => undefined;
  // The call stays pending through both clicks, so the hook's lock is still held at the second
  // one.
  bridge.downloadSoftwareUpdate.mockReturnValue(new Promise((_resolve, reject) => (fail = reject)));
  await act(async () => push(state({ status: "available", version: "2" })));
  const download = screen.getByText("下载更新");
  fireEvent.click(download);
  fireEvent.click(download);
  expect(bridge.downloadSoftwareUpdate).toHaveBeenCalledTimes(1);
  // The failure keeps version "2" in the state, and an error with a known version offers the
  // download again instead of a new check.
  await act(async () => fail(new Error("host")));
  expect(screen.getByText("暂时无法完成更新，请稍后重试。")).toBeTruthy();
  expect(screen.getByText("重新下载")).toBeTruthy();
  log.mockRestore();
});

it("describes sizes, limits and unknown figures", () => {
  // 104857600 bytes divided twice by 1024 is exactly 100; negative and unknown sizes both fall to
  // zero.
  expect([megabytes(104857600), megabytes(-1), megabytes(undefined)]).toEqual(["100.0 MB", "0.0 MB", "0.0 MB"]);
  expect(describeUpdate({ status: "downloading", percent: 130 })).toMatchObject({ percent: 100, busy: true });
  // A version in an up-to-date state doesn't count as an update.
  expect(describeUpdate({ status: "up_to_date", version: "2" })).toMatchObject({ hasUpdate: false, caption: "检查更新" });
});
