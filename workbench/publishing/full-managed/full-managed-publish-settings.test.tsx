// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { FullManagedPublishView } from "../../../contracts/core/full-managed-publish";
import type { PublishDraft } from "../../../contracts/core/publication";
import { FullManagedPublishSettings } from "./full-managed-publish-settings";

const values = ["春", "夏", "秋"].map((attribute_value, index) => ({ attribute_value_id: index + 1, attribute_value }));
/**
 * `attribute_input_num` allows two of the three shown values, and value 9 is hidden by `is_show:
 * 0`. S2 has its own empty rule list. The stored row for attribute 8 has no rule here, so it can
 * show that a save keeps what the form doesn't offer.
 */
const VIEW: FullManagedPublishView = {
  rules_digest: "",
  form_fingerprint: "f1",
  skcs: [{ supplier_code: "A-1", shelf_way: "2", hope_on_sale_date: "2026-01-02 10:00:00", kept: true }],
  sample_options: [{ code: "S1", label: "黑色" }, { code: "S2", label: "白色" }],
  sku_attribute_rules: [{ attribute_id: 7, attribute_mode: 1, attribute_input_num: 2, attribute_value_info_list: [...values, { attribute_value_id: 9, is_show: 0 }] }],
  sku_attribute_rules_by_sku: { S2: [] },
  sku_attributes: { S1: [{ attribute_id: 8, attribute_extra_value: "3" }] },
};

const core = vi.fn<typeof fetch>();
const onSaved = vi.fn();
beforeEach(() => {
  // A GET gives the stored view; other methods answer as if the rules had been read, with a digest
  // and one open issue.
  core.mockReset().mockImplementation(async (_url, init) => Response.json(init?.method === "GET" ? VIEW : { ...VIEW, rules_digest: "r1", issues: [{ message: "缺少样品" }] }));
  vi.stubGlobal("fetch", core);
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * Its own mode is not full-managed, so the panel appears when the prop overrides it.
 */
const draft = { id: "d1", business_mode: "SEMI_MANAGED" } as PublishDraft;
/**
 * The async `act` lets the first answer reach the page. Without an argument the prop is left out
 * altogether, so the draft's mode applies.
 */
const open = (businessMode?: string) =>
  act(async () => void render(<App><FullManagedPublishSettings draft={draft} onSaved={onSaved} {...(businessMode && { businessMode })} /></App>));
const press = (element: HTMLElement) => act(async () => fireEvent.click(element));

it("asks nothing about stores of another mode", async () => {
  await open();
  expect(core).not.toHaveBeenCalled();
});

it("opens for editing with the store's rules and saves what was acknowledged", async () => {
  await open("FULL_MANAGED");
  const acknowledge = () => screen.getByLabelText<HTMLInputElement>(/^我已核对各 SKU 供货价/);
  expect(screen.getByText("尚未读取当前店铺规则")).toBeTruthy();
  expect(acknowledge().disabled).toBe(true);
  await press(screen.getByText("读取最新店铺规则"));
  expect(screen.getByText("缺少样品")).toBeTruthy();

  // S1 falls under the general rule and S2 under its own empty list, so one editor remains.
  expect(document.querySelectorAll("[data-sku-attribute]")).toHaveLength(1);
  expect(screen.queryByLabelText("S1 7 9")).toBeNull();
  await press(acknowledge());
  await press(screen.getByLabelText("S1 7 1"));
  await press(screen.getByLabelText("S1 7 2"));
  // Two picks reach the limit of two, so the third value can't be added.
  expect(screen.getByLabelText<HTMLInputElement>("S1 7 3").disabled).toBe(true);
  // An edit withdraws the acknowledgement given before it.
  expect(acknowledge().checked).toBe(false);

  await press(acknowledge());
  await press(screen.getByText("保存并校验全托管设置"));
  // The two picks are appended after the untouched row for attribute 8, and the unset sample and
  // spot flag are sent as their defaults.
  expect(JSON.parse(String(core.mock.lastCall?.[1]?.body))).toEqual({
    rules_digest: "r1", form_fingerprint: "f1", skcs: VIEW.skcs, sample_sku: "", spot_flag: null, confirmed: true,
    sku_attributes: { S1: [{ attribute_id: 8, attribute_extra_value: "3" }, { attribute_id: 7, attribute_value_id: 1 }, { attribute_id: 7, attribute_value_id: 2 }] },
  });
  // Once for reading the rules and once for saving; the opening GET doesn't call it.
  expect(onSaved).toHaveBeenCalledTimes(2);
  expect(acknowledge().checked).toBe(false);
});

it("shows a wanted time as stored, and an empty field while none is set", async () => {
  for (const hope_on_sale_date of ["2026-01-02 10:00:00", null]) {
    // The null for `sku_attributes` is dropped on reading, but the one inside `skcs` reaches the
    // date field.
    core.mockImplementation(async () => Response.json({ ...VIEW, sku_attributes: null, skcs: [{ ...VIEW.skcs[0], hope_on_sale_date }] }));
    await open("FULL_MANAGED");
    expect(screen.getByLabelText<HTMLInputElement>("期望上架时间（北京时间）").value).toBe(hope_on_sale_date ?? "");
    // Removes the first page before the second is rendered, or the label would match twice.
    cleanup();
  }
});

it("saves beside a value that can't be read but was left alone", async () => {
  // The date and the typed value are unreadable but equal to what was opened, so neither check in
  // `save` stops them.
  const stored = { ...VIEW, rules_digest: "r1", skcs: [{ ...VIEW.skcs[0], hope_on_sale_date: "待定" }], sku_attributes: { S1: [{ attribute_id: 8, attribute_extra_value: "约3" }] } };
  core.mockImplementation(async () => Response.json(stored));
  await open("FULL_MANAGED");
  await press(screen.getByLabelText(/^我已核对各 SKU 供货价/));
  await press(screen.getByText("保存并校验全托管设置"));
  // A refused save sends nothing, which would leave the opening GET as the last call.
  expect(core.mock.lastCall?.[1]?.method).toBe("PUT");
});
