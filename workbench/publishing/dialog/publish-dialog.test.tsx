// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { WindowBridge } from "../../../contracts/bridge";
import { usePublishDialog } from "./use-publish-dialog";

// Fixes the market to US, which the address of the store reply below has to match.
vi.mock("../../market/active-market", () => ({ useActiveMarket: () => ({ activeMarket: "US" }) }));

const store = (id: string, available = true) => ({ id, store_name: `店铺${id}`, remark: "", market_code: "US", available, auth_status: "已授权" });
const onBatchAccepted = vi.fn();
const core = vi.fn<typeof fetch>();
/**
 * Replies by the end of the address. A test changes or deletes an entry before opening the dialog
 * to alter what the Core says.
 */
let replies: Record<string, unknown>;

/**
 * The bodies of all writing requests to one address. GET requests are left out, since the stock
 * setting is both read and written under the same path.
 */
const sent = (path: string) =>
  core.mock.calls.filter(([url, init]) => String(url).endsWith(path) && init?.method !== "GET").map(([, init]) => JSON.parse(String(init?.body)));

beforeEach(() => {
  // Store c is unavailable though it has a browser environment, and a has none, so b alone meets
  // both conditions.
  replies = {
    "stores?market_code=US": [store("a"), store("b"), store("c", false)],
    "hub-bindings": [{ store_credential_id: "b" }, { store_credential_id: "c" }],
    "settings/model": { model_service_options: [], publish_inventory_rule: "custom", publish_inventory: 50, publish_price_multiplier: 2 },
    "normal-publish-inventory": { minimum_source_stock: 4 },
    "publish/batches": { accepted: true, id: "publication-batch-1", total: 2 },
  };
  // An address without a reply is answered with status 500 and the detail 坏了, so deleting an entry
  // is enough to simulate a failure.
  core.mockReset().mockImplementation(async (url) => {
    const reply = Object.entries(replies).find(([path]) => String(url).endsWith(path))?.[1];
    return reply === undefined ? new Response('{"detail":"坏了"}', { status: 500 }) : Response.json(reply);
  });
  onBatchAccepted.mockReset();
  vi.stubGlobal("fetch", core);
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  window.zarorEzudiro = {
    getAuthorizationProfile: async () => ({ dataId: "0f8fad5b-d9cb-469f-a165-70867728950e" }),
  } as unknown as WindowBridge;
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * A small host page with one button for two products and one for a single product, since the hook
 * needs a component to render its dialog.
 */
function Library() {
  const publish = usePublishDialog({ onBatchAccepted });
  const products = [{ id: "product-1", title: "连衣裙" }, { id: "product-2", title: "花瓶" }];
  return (
    <>
      <button onClick={() => publish.openPublishDialog(products, true)}>多件</button>
      <button onClick={() => publish.openPublishDialog(products.slice(0, 1))}>单件</button>
      {publish.dialog}
    </>
  );
}

async function open(caption: "多件" | "单件") {
  render(<App><Library /></App>);
  await act(async () => fireEvent.click(screen.getByText(caption)));
}
/** The kit tells a form's watchers of a change a moment later. */
const settled = (change: () => void) =>
  act(async () => {
    // The empty timeout lets callbacks that are already queued run inside act, so the next line of
    // a test sees the updated form.
    change();
    await new Promise((resolve) => setTimeout(resolve));
  });
const choose = (label: string) => settled(() => fireEvent.click(screen.getByLabelText(label)));
const confirm = () => settled(() => fireEvent.click(confirmButton()));
/**
 * The text sits in an element inside the button, while disabled can be read only from the button
 * itself.
 */
const confirmButton = () => screen.getByText("确认发布").closest("button")!;

it("publishes ticked products to the chosen stores and remembers the stock threshold", async () => {
  await open("多件");
  await screen.findByLabelText("店铺b");
  // Store a is already chosen when the dialog opens, so this click adds b and the request carries
  // both.
  await choose("店铺b");
  expect(screen.queryByLabelText("店铺c")).toBeNull();
  await settled(() => fireEvent.change(screen.getByLabelText("最低采集库存"), { target: { value: "6" } }));
  expect(screen.getByText(/采集库存少于 6 件/)).toBeTruthy();
  await confirm();
  expect(await screen.findByText(/已接收 2 个组合/)).toBeTruthy();
  // The threshold was loaded as 4 and changed to 6. The new value must reach the remembered
  // setting as well as the batch.
  expect(sent("normal-publish-inventory")).toEqual([{ minimum_source_stock: 6 }]);
  expect(sent("publish/batches")).toEqual([
    expect.objectContaining({
      product_ids: ["product-1", "product-2"], store_credential_ids: ["a", "b"], mode: "normal",
      publish_inventory_rule: "custom", minimum_source_stock: 6, publish_inventory: 50, publish_price_multiplier: 2,
    }),
  ]);
  expect(onBatchAccepted).toHaveBeenCalledTimes(1);
});

it("offers opportunity products only stores with a browser environment", async () => {
  await open("单件");
  await screen.findByLabelText("店铺a");
  await choose("机会商品发布");
  // Changing the mode also replaces the chosen store: a was preselected for normal publishing, and
  // the request below carries only b.
  expect(screen.queryByLabelText("店铺a")).toBeNull();
  await choose("采集库存");
  expect(screen.getByText(/按每个 SKU 的实际采集数量发布/)).toBeTruthy();
  await confirm();
  // The batch carries a threshold of 3, not the remembered 4, and publish_inventory is null
  // because the source rule takes the quantity from the collected stock.
  await vi.waitFor(() =>
    expect(sent("publish/batches")).toEqual([
      expect.objectContaining({ store_credential_ids: ["b"], mode: "opportunity", publish_inventory_rule: "source", minimum_source_stock: 3, publish_inventory: null }),
    ]));
  // The remembered threshold belongs to normal publishing, so this mode must not write it.
  expect(sent("normal-publish-inventory")).toEqual([]);
  expect(onBatchAccepted).not.toHaveBeenCalled();
});

it("keeps the form after a refusal", async () => {
  // The batch request now fails with status 500. The dialog must show the detail, leave the button
  // usable for another try and report no accepted batch.
  delete replies["publish/batches"];
  await open("多件");
  await screen.findByLabelText("店铺a");
  await confirm();
  expect(await screen.findByText("坏了")).toBeTruthy();
  expect([confirmButton().disabled, onBatchAccepted.mock.calls.length]).toEqual([false, 0]);
});

it("needs its settings and a store, but no browser environments", async () => {
  // Zero lies below the lower limit of 1, so the check on the loaded setting throws and the dialog
  // has nothing to build its form on.
  replies["normal-publish-inventory"] = { minimum_source_stock: 0 };
  await open("单件");
  expect(await screen.findByText("发布配置或 SHEIN 店铺加载失败，请重试：最低采集库存须为 1–999999 的整数")).toBeTruthy();
  expect(confirmButton().disabled).toBe(true);
  // Removes the first page, or the second one would put every label and button in the document
  // twice.
  cleanup();

  replies["normal-publish-inventory"] = { minimum_source_stock: 1 };
  // Failing to read the browser environments must not stop normal publishing. It only leaves the
  // opportunity mode without a store, which disables the button.
  delete replies["hub-bindings"];
  await open("单件");
  await screen.findByLabelText("店铺a");
  expect(confirmButton().disabled).toBe(false);
  await choose("机会商品发布");
  expect(confirmButton().disabled).toBe(true);
});
