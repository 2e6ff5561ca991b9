// @vitest-environment jsdom
import "../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { connectionChanges } from "../shared/requests/signals";
import { MarketProvider } from "./active-market";
import { MarketSwitcher } from "./market-switcher";

/**
 * The market that the fake Core holds. With loses set, a PATCH still changes it but its answer
 * never arrives.
 */
let stored: string;
let loses: boolean;
const onSwitched = vi.fn();

beforeEach(async () => {
  stored = "US";
  loses = false;
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The new market is stored before the error is thrown, which makes a save that succeeded look
  // like a lost connection.
  vi.stubGlobal("fetch", async (_url: string, init: RequestInit) => {
    if (init.method === "PATCH") {
      stored = (JSON.parse(String(init.body)) as { market_code: string }).market_code;
      if (loses) throw new TypeError("Failed to fetch");
    }
    return Response.json({ market_code: stored });
  });
  // The async act lets the first reading finish; until then the provider shows a spinner and no
  // switcher.
  await act(async () => void render(<App><MarketProvider><MarketSwitcher onSwitched={onSwitched} /></MarketProvider></App>));
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

// A signal without an origin must change nothing, although the Core already holds MX; only the one
// from the cloud triggers the new reading.
it("follows a market that the account cloud has brought", async () => {
  stored = "MX";
  await act(async () => connectionChanges.send());
  screen.getByLabelText("切换站点，当前美国（US）");
  await act(async () => connectionChanges.send("cloud"));
  screen.getByLabelText("切换站点，当前墨西哥（MX）");
});

// The failed PATCH is followed by a reading that answers GB, so the switch counts as done and
// onSwitched runs once.
it("takes a switch whose answer was lost for what the Core has stored", async () => {
  loses = true;
  await act(async () => fireEvent.click(screen.getByLabelText(/切换站点/)));
  await act(async () => fireEvent.click(await screen.findByText("英国")));
  await screen.findByText("已切换至英国");
  screen.getByLabelText("切换站点，当前英国（GB）");
  expect(onSwitched).toHaveBeenCalledOnce();
});
