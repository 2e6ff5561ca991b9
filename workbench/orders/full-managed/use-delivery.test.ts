// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { useDelivery } from "./use-delivery";

/**
 * Has to satisfy isAttemptId, or queryAttempt further down would stop before sending anything.
 */
const ATTEMPT = "aaaaaaaa-0000-0000-0000-000000000001";
const PREVIEW = "bbbbbbbb-0000-0000-0000-000000000001";

/**
 * Keyed by the last segment of the request path. The preview expires far in the future so that
 * confirm does not refuse it, and the label address is plain http so that askLabel does.
 */
const answers: Record<string, unknown> = {
  options: {
    credential_id: "s1",
    address_id: 7,
    order: { orderNo: "PO1", type: 2, orderExtends: [{ skuCode: "A", orderQuantity: 5, deliveryQuantity: 0 }] },
    basic: { addressList: [], supplierWarehouseList: [], expressCompanyList: [] },
  },
  preview: { previewId: PREVIEW, attemptId: ATTEMPT, expiresAt: "2999-01-01T00:00:00Z", summary: { orderNo: "PO1", batchNumber: 1 }, warnings: [] },
  attempt: { previewId: PREVIEW, attemptId: ATTEMPT, orderNo: "PO1", status: "succeeded", deliveryCode: "FD1", canContinue: true },
  label: { url: "http://labels.example/1.pdf" },
};

it("sends a confirmation once: after a lost answer the draft is locked until the outcome is known", async () => {
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    const operation = url.split("/").at(-1) ?? "";
    asked.push(operation);
    // Stands for a connection that breaks after sending: the caller cannot tell whether the
    // delivery was created. The operation is recorded before this, so even failed confirmations
    // are counted.
    if (operation === "confirm") throw new TypeError("connection lost");
    return new Response(JSON.stringify(answers[operation]));
  });
  const { result } = renderHook(() => useDelivery("s1"));
  const delivery = () => result.current;

  act(() => delivery().editOrderNo("PO1"));
  await act(() => delivery().readOptions("7"));
  act(() =>
    delivery().editForm({
      supplierWarehouseId: "9", expressId: "SF", expressCode: "SF1", packageNumber: "1", reserveParcelTime: "2999-01-01 10:00:00", adminName: "小林",
    }),
  );
  act(() => delivery().editQuantity("A", "3"));
  // Reading the options again blanks the warehouse and the carrier but keeps typed quantities.
  // That is why A is still "3" below and why the two choices are entered once more before the
  // preview.
  await act(() => delivery().readOptions("7"));
  expect(delivery()).toMatchObject({ quantities: { A: "3" }, hasInput: true });
  act(() => delivery().editForm({ supplierWarehouseId: "9", expressId: "SF" }));
  await act(() => delivery().askPreview());
  // The confirmation box is not ticked yet, so this call fails with the message below and sends
  // nothing.
  await act(() => delivery().confirm());
  expect(delivery().error).toBe("请重新生成预览并核对发货信息");
  act(() => delivery().setConfirmed(true));
  await act(() => delivery().confirm());
  expect(delivery()).toMatchObject({ locked: true, error: expect.stringContaining("没有收到处理结果"), draft: { receipt: { status: "unknown", attemptId: ATTEMPT } } });
  // Neither call reaches the network: the unknown receipt has removed the preview, and reading
  // options returns early while the draft is locked.
  await act(() => delivery().confirm());
  await act(() => delivery().readOptions("7"));
  // The single "confirm" is the point of the test. The refused attempt before it and the repeated
  // one after it leave no trace here.
  expect(asked).toEqual(["options", "options", "preview", "confirm"]);

  // The next visit knows which attempt to look up.
  expect(renderHook(() => useDelivery("s1")).result.current.attemptId).toBe(ATTEMPT);
  // The attempt is remembered for each store separately, so another store starts with none.
  expect(renderHook(() => useDelivery("s2")).result.current.attemptId).toBe("");
  // The lookup returns a succeeded receipt, which lifts the lock and gives askLabel a delivery
  // code to work with.
  await act(() => delivery().queryAttempt());
  await act(() => delivery().askLabel());
  expect(delivery()).toMatchObject({ error: "面单地址无效", draft: { labelUrl: "" } });
  // The receipt is succeeded and has canContinue set, so the new draft keeps the order number and
  // refers to the finished attempt.
  act(() => delivery().startDraft(delivery().draft.receipt));
  expect(delivery()).toMatchObject({ locked: false, draft: { orderNo: "PO1", previousAttemptId: ATTEMPT } });
});
