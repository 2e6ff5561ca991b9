// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, expect, it, vi } from "vitest";
import { pack, slot } from "../test-packs";
import { ImageVersionBrowser } from "./image-version-browser";

// Pages and the replaced fetch are global, so both are removed before another test can meet them.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

it("starts every opening at the current version, also after an older one was taken into use", async () => {
  const version = (number: number) => ({ id: `v${number}`, image_id: "a", version_no: number, operation_type: "", created_at: "" });
  // Number of versions the fake server holds. Each POST adds one, and the highest number is always
  // the current version: 1 and 2 at first, then 3 after the rollback.
  let count = 2;
  vi.stubGlobal("fetch", async (_url: string, init: RequestInit) => {
    if (init.method === "POST") {
      count += 1;
      return Response.json(pack());
    }
    // Every reading builds new objects, so a version kept from an earlier reading is never
    // identical to one of a later reading.
    return Response.json(Array.from({ length: count }, (_, index) => ({ ...version(index + 1), is_current: index + 1 === count })));
  });
  const onPackUpdate = vi.fn();
  const browser = (open: boolean) => (
    <App>
      <ImageVersionBrowser open={open} packId="pack-1" slot={slot("a")} title="主图" onClose={() => undefined} onPackUpdate={onPackUpdate} />
    </App>
  );
  const { rerender } = render(browser(true));
  const useButton = () => screen.getByRole<HTMLButtonElement>("button", { name: "使用此版本" });
  fireEvent.click(await screen.findByRole("button", { name: /版本 1/ }));
  // Awaiting act lets the POST and the state updates after it finish before the callback is
  // checked.
  await act(async () => fireEvent.click(useButton()));
  expect(onPackUpdate).toHaveBeenCalledOnce();

  // The component stays mounted while closed, so its state survives; a leftover choice of version
  // 1 would show up here.
  rerender(browser(false));
  rerender(browser(true));
  const newest = await screen.findByRole("button", { name: /版本 3/ });
  expect(newest.getAttribute("aria-pressed")).toBe("true");
  expect(useButton().disabled).toBe(true);
});
