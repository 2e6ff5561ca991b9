// @vitest-environment jsdom
import "../../test-page";
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, it, vi } from "vitest";
import { useFulfillment } from "./use-fulfillment";

/**
 * Just the fields that identify an order; they are spread into the expected request bodies and the
 * review replies.
 */
const order = { credential_id: "s1", order_no: "A1" };
const shipment = { carrier: "USPS", channel: "GA", tracking: "9400", goods_ids: ["g1"] };

const OPEN = { enabled: true, reasons: [] };
/**
 * The draft names "gone", which is not among the eligible goods, so the hook has to drop it: the
 * tests expect a shipment with g1 alone.
 */
const optionsAt = (status_code: string, changes: object = {}) => ({
  order: { ...order, status_code, items: [] },
  capabilities: { route: "self_shipping", address: OPEN, prepare: OPEN, place: OPEN, self_entry: OPEN, eligible_goods: ["g1", "g2"], issues: [] },
  reviewed: false,
  self_draft: { ...shipment, goods_ids: ["g1", "gone"] },
  ...changes,
});

/**
 * The attempt_id tells the plans apart, so a test can see which one was executed.
 */
const planOf = (attempt_id: string, action: string) => ({ attempt_id, action, order_no: "O1", label: action, display: {} });

/** Operations that the Core was asked for, and what it answers; a list is answered in turn. */
let calls: { operation: string; body: Record<string, unknown> }[];
let replies: Record<string, object[]>;
/**
 * Shared by the tests and not cleared in beforeEach, so a count read from it includes calls made
 * by earlier tests.
 */
const onUpdated = vi.fn();

// Rebuilt for each test because answering takes entries out of these lists.
beforeEach(() => {
  calls = [];
  replies = {
    options: [optionsAt("1")],
    review: [{ items: [{ ...order, ok: true }] }],
    "self-draft": [{ message: "已保存" }],
    preview: [planOf("t1", "prepare"), planOf("t2", "tracking")],
    execute: [{ status: "succeeded", message: "已接单" }, { status: "succeeded", message: "单号已上传" }],
  };
  // Stands in for the server: the last part of the address names the operation, and each call is
  // recorded before it is answered.
  vi.stubGlobal("fetch", async (address: string, init: RequestInit) => {
    const operation = address.split("/").at(-1)!;
    calls.push({ operation, body: JSON.parse(String(init.body)) });
    // There is no default for "quote", so a test that asks for one must add the reply itself.
    const answers = replies[operation]!;
    // The last answer of a list is never removed and repeats: preview gives t1, then t2 for every
    // later call.
    return new Response(JSON.stringify(answers.length > 1 ? answers.shift() : answers[0]));
  });
});

/**
 * Waits for the first options and then empties the record, so that tests count only what they
 * trigger themselves.
 */
async function openDialog() {
  const { result } = renderHook(() => useFulfillment({ order, initialView: "shipping", onUpdated }));
  await vi.waitFor(() => expect(result.current.options).toBeDefined());
  calls = [];
  return result;
}

const operations = () => calls.map(({ operation }) => operation);

it("accepts the order and uploads its number with one confirmation", async () => {
  const dialog = await openDialog();
  expect(dialog.current.shipment).toEqual(shipment);
  await act(() => dialog.current.previewShipment());
  // The draft is saved before the review, and the preview comes last, so a refused review leaves
  // nothing to confirm.
  expect(operations()).toEqual(["self-draft", "review", "preview"]);
  expect(calls[2]!.body).toEqual({ ...order, action: "prepare", ...shipment, self_shipping_intent: true });

  // Set between preview and execution, so that the options read after the acceptance show the
  // order moved on from "1" to "2".
  replies.options = [optionsAt("2")];
  calls = [];
  await act(() => dialog.current.execute());
  // One confirmation runs two plans: t1 accepts, the options are read again, a second review and
  // preview yield t2, which uploads the number, and a last reading shows the result.
  expect(operations()).toEqual(["execute", "options", "review", "preview", "execute", "options"]);
  expect(calls.filter(({ operation }) => operation === "execute").map(({ body }) => body.attempt_id)).toEqual(["t1", "t2"]);
  expect(dialog.current).toMatchObject({ notice: "单号已上传", error: "", plan: undefined });
  // Once for the whole run, although two plans were executed.
  expect(onUpdated).toHaveBeenCalledOnce();
});

// Each row breaks the chain after the acceptance at a different link: an unknown result, a status
// still at "1", or a refused second review. In the last case the notice of the acceptance stays
// beside the error, since that step did succeed.
it.each([
  ["the acceptance is uncertain", { execute: [{ status: "unknown" }] }, { warning: "结果待核对" }, ""],
  ["SHEIN does not confirm it", {}, { warning: "接单申请已处理，但平台尚未确认可自发货的待发货状态；没有上传单号。" }, ""],
  [
    "the second review fails",
    { options: [optionsAt("2")], review: [{ items: [{ ...order, ok: false }] }] },
    "已接单",
    "平台接单后订单核对未通过，尚未上传单号",
  ],
])("uploads nothing when %s", async (_case, changes, notice, error) => {
  const dialog = await openDialog();
  await act(() => dialog.current.previewShipment());
  // Changed only now, so that the first review and preview still pass with the default replies.
  Object.assign(replies, changes);
  calls = [];
  await act(() => dialog.current.execute());
  // The upload needs a plan of its own, so no second preview means that no number was sent.
  expect(operations()).not.toContain("preview");
  expect(dialog.current).toMatchObject({ notice, error });
});

it("previews nothing when the order's review fails, and names refused goods", async () => {
  replies.review = [{ items: [{ ...order, ok: false, error: "订单已取消" }] }];
  const refused = await openDialog();
  await act(() => refused.current.preview("prepare"));
  expect([operations(), refused.current.error]).toEqual([["review"], "订单已取消"]);

  // A second dialog with new replies, for an order that is already reviewed and at "2".
  replies.options = [optionsAt("2", { reviewed: true })];
  replies.preview = [planOf("t3", "tracking")];
  replies.execute = [{ status: "partial", message: "部分成功", result: { failed_items: [{ goodsId: "g1" }, { goodsId: "g2", errorMsg: "号码有误" }] } }];
  const partial = await openDialog();
  await act(() => partial.current.previewShipment());
  await act(() => partial.current.execute());
  // g1 came back without a message and gets the general wording, while g2 keeps the platform's
  // own.
  expect(partial.current).toMatchObject({ notice: { warning: "部分成功" }, error: "商品 g1：平台未接受此单号；商品 g2：号码有误" });
});

it("keeps what was typed when the platform's state is read again, until it is saved", async () => {
  const dialog = await openDialog();
  act(() => dialog.current.changeShipment({ tracking: "9500" }));
  await act(() => dialog.current.refresh());
  expect([dialog.current.shipment.tracking, dialog.current.hasInput()]).toEqual(["9500", true]);
  await act(() => dialog.current.saveDraft());
  expect(dialog.current.hasInput()).toBe(false);
  await act(() => dialog.current.refresh());
  // The stubbed options still hold the old draft, so the return to 9400 proves that after saving a
  // refresh takes over the server's values again.
  expect(dialog.current.shipment.tracking).toBe("9400");
});

it("places only on a quote for the parcel as it stands", async () => {
  replies.quote = [{ quote_id: "q1", channels: [{ expressChannelCode: "SX" }] }];
  const dialog = await openDialog();
  await act(() => dialog.current.askQuote());
  act(() => dialog.current.setPlatformChannel("SX"));
  expect(dialog.current).toMatchObject({ quote: { quote_id: "q1" }, platformChannel: "SX" });
  // A single changed measure must clear both the quote and the channel picked from it.
  act(() => dialog.current.changeParcel({ weight: "2" }));
  expect(dialog.current).toMatchObject({ quote: undefined, platformChannel: "" });
});
