// @vitest-environment jsdom
import "../../test-page";
import { App } from "antd";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import type { WindowBridge } from "../../../contracts/bridge";
import { useMiaoshouExport } from "./use-miaoshou-export";

const filters = { search: "裙", workflowStatus: "all", sourcePlatform: "all" };
/**
 * Answers as if the seller had cancelled in the host, so an export that gets through ends without
 * the success dialog.
 */
const exportMiaoshou = vi.fn<WindowBridge["exportMiaoshou"]>(async () => ({ canceled: true }));

/**
 * Nothing is ticked, so the hook has to collect the products through the stored tag.
 */
function Export() {
  const { startExport, exportDialog } = useMiaoshouExport("US", [], () => filters);
  return (
    <>
      <button onClick={startExport}>导出</button>
      {exportDialog}
    </>
  );
}

afterEach(() => {
  // Unmounting comes before the bridge is removed, because the hook's cleanup may still call it to
  // cancel a running export.
  cleanup();
  delete window.zarorEzudiro;
  sessionStorage.clear();
});

it("exports the products under the chosen tag, and none when it was cancelled while they were collected", async () => {
  sessionStorage.setItem("ai-catalog-tag:US", "夏季");
  // Each request waits here until the test releases it, which leaves time to cancel while products
  // are being collected.
  const answers: (() => void)[] = [];
  const products = () => Response.json({ items: [{ id: "product-1" }], total: 1, page: 1, page_size: 1000 });
  vi.stubGlobal("fetch", () => new Promise((resolve) => answers.push(() => resolve(products()))));
  window.zarorEzudiro = { exportMiaoshou, cancelMiaoshouExport: async () => false, onMiaoshouExportProgress: () => () => {} } as unknown as WindowBridge;
  render(
    <App>
      <Export />
    </App>,
  );

  fireEvent.click(screen.getByText("导出"));
  fireEvent.click(screen.getByText("取消导出"));
  // The products arrive only after the cancellation, so start must notice it before it calls the
  // host.
  await act(async () => answers[0]?.());
  expect(await screen.findByText("已取消妙手导出")).toBeTruthy();
  expect(exportMiaoshou).not.toHaveBeenCalled();

  // The second run also shows that the first one's cancellation does not linger. Its request is
  // the second to be held, hence answers[1].
  fireEvent.click(screen.getByText("导出"));
  await act(async () => answers[1]?.());
  await vi.waitFor(() => expect(exportMiaoshou).toHaveBeenCalledTimes(1));
  expect(exportMiaoshou.mock.calls[0]?.[0]).toMatchObject({ selection: ["product-1"], filters: { target_market: "US", search: "裙" } });
});
