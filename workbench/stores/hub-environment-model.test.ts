/*
 * Checks how a stored binding maps to the choice it opens on, to its description and back to its
 * provider, and how a list of environments is divided among the browsers.
 */
import { expect, it, test } from "vitest";
import type { StoreHubBinding } from "../../contracts/core/stores";
import { browserDescription, choiceOf, QNTA_FILTER, QNTA_PROVIDER } from "./hub-environment-model";

const binding = (provider: StoreHubBinding["provider"], code: string): StoreHubBinding => ({
  store_credential_id: "a", provider, container_code: code, container_name: "环境", group_name: "一组",
});

test.each([
  [binding("hubstudio", "10"), "hubstudio", "Hubstudio", "10 · 一组"],
  [binding("zhanfu", "20"), "zhanfu", "站斧", "一组"],
  [binding("zhanfu", "chrome-1"), "chrome", "Chrome / Edge", "一组"],
  [binding("zhanfu", "varno-1"), "zhanfu", "历史 VARNO（已停用）", "一组"],
])("%j opens on %s and reads %s", (bound, choice, provider, detail) => {
  // The way back must hold too: "chrome-1" opens on "chrome", which has to be saved as "zhanfu"
  // again.
  expect(choiceOf(bound)).toBe(choice);
  expect(QNTA_PROVIDER(choiceOf(bound))).toBe(bound.provider);
  expect(browserDescription(bound)).toMatchObject({ provider, detail });
});

it("names a store's BitBrowser profile, and opens on what can be chosen here", () => {
  // Has neither a container code nor a profile name, so the name falls back to the placeholder.
  const bound = { ...binding("bitbrowser", ""), profile_id: "p-7" };
  expect(browserDescription(bound)).toMatchObject({ provider: "比特浏览器", name: "待核对环境", detail: "环境 ID：p-7" });
  expect(choiceOf(bound)).toBe("hubstudio");
});

it("offers each browser its own environments, and the former one's to none", () => {
  // The shared id shows the order of the codes: "20" wins over "chrome-2", and only the empty code
  // lets the id decide.
  const items = ["20", "chrome-1", "varno-1", ""].map((container_code) => ({ container_code, id: "chrome-2" }));
  expect(QNTA_FILTER(items, "chrome").map(({ container_code }) => container_code)).toEqual(["chrome-1", ""]);
  expect(QNTA_FILTER(items, "zhanfu").map(({ container_code }) => container_code)).toEqual(["20"]);
});
