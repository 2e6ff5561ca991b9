// @vitest-environment jsdom
import "../../test-page";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { App, ConfigProvider } from "antd";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { RedesignChoiceOrder } from "../../../contracts/core/redesign";
import { RedesignPackBadges } from "./pack-badges";
import { notify } from "./redesign-signals";
import { ReviewDialog } from "./review-dialog";

const candidate = (id: string, verdict: string) => ({ id, url: "/c", verdict, can_adopt: true, issues: [], metadata: { review_method: "manual" } });
/**
 * By default the second candidate has the verdict "fail". Image C below keeps this default, which
 * leaves it out of the adoption request although can_adopt is true.
 */
const image = (id: string, changes: object = {}) => ({
  id, pack_id: "P", image_id: id, scope_key: "red", scope_label: "红", title: id, revision: 1, state: "review", choice: null,
  choice_current: false, source_available: true, source_url: "/s", candidates: [candidate(`${id}-1`, "review"), candidate(`${id}-2`, "fail")],
  ...changes,
});

/**
 * Read by the stubbed fetch at the time of each request. A test sets it before open() and may set
 * it again later to play a change on the server.
 */
let images: ReturnType<typeof image>[];
/**
 * Holds the POST requests with their bodies, while asked holds the paths of the others, so a test
 * can check both what was saved and how often something was read.
 */
let sent: { path: string; body: { items?: RedesignChoiceOrder[] } }[];
let asked: string[];

beforeEach(() => {
  sent = [];
  asked = [];
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const path = url.replace(/^.*\/api\/ai-redesign/, "");
    if (init.method === "POST") {
      const body = JSON.parse(String(init.body)) as { items: RedesignChoiceOrder[] };
      sent.push({ path, body });
      // Item B is made to fail and the others succeed, which gives a mixed result. The counts in
      // the reply are fixed and don't follow the items sent.
      const items = body.items?.map(({ item_id }) => ({ item_id, status: item_id === "B" ? "failed" : "adopted", message: "图片结果已变化" }));
      return Response.json({ adopted: 1, skipped: 0, failed: 1, items });
    }
    asked.push(path);
    // The order matters: the product status path also begins with "/runs", so it is matched before
    // the last line, which answers every other path with the run.
    if (path.startsWith("/connections")) return Response.json({ provider: "agnes" });
    if (path.startsWith("/runs/product-status")) return Response.json({ items: { p1: { run_id: "R", state: "completed" } } });
    // As the Core may name it as well.
    return Response.json({ run_id: "R", state: "completed", entry: "pack", mode: "background", instruction: "", items: images });
  });
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * Awaiting the change inside an async act lets the promises and state updates it sets off settle,
 * so a test can look at the screen right after.
 */
const settled = (change: () => unknown) => act(async () => void (await change()));
/**
 * Ant Design puts a space between the characters of a button that has exactly two Chinese ones.
 * Turning this off keeps button names as they are written.
 */
const open = () =>
  settled(() =>
    render(<ConfigProvider button={{ autoInsertSpace: false }}><App><ReviewDialog runId="R" onClose={() => undefined} /></App></ConfigProvider>),
  );
const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>("button", { name });
const confirmation = () => screen.getByRole<HTMLInputElement>("checkbox", { name: /我已检查每张图/ });

it("one decision for many: only what qualifies is sent, and what failed stays ticked with its reason", async () => {
  // Four images but three ticks: D is stale and can't be selected. A and B each have one candidate
  // that may be adopted.
  images = [image("A", { candidates: [candidate("A-1", "review")] }), image("B", { candidates: [candidate("B-1", "pass")] }), image("C"), image("D", { stale: true })];
  await open();
  fireEvent.click(button("全选当前筛选的未处理图片"));
  screen.getByText("已勾选 3 张");
  expect(button(/批量使用原图/).textContent).toBe("批量使用原图（3）");
  await settled(() => fireEvent.click(button(/批量采用新图/)));
  expect(sent).toEqual([
    {
      path: "/runs/R/choices",
      body: {
        items: ["A", "B"].map((id) => ({ item_id: id, choice: "candidate", expected_revision: 1, candidate_id: `${id}-1` })),
      },
    },
  ]);
  screen.getByText("已处理 1 张，保留已有选择 0 张，失败 1 张。");
  screen.getByText("红 · B：图片结果已变化");
  // From three ticks to two: A was adopted, B failed, and C was never sent.
  screen.getByText("已勾选 2 张");
});

it("a confirmation holds only for the images as they were seen", async () => {
  // The single image already has a current choice, so only the confirmation still stands between
  // the seller and the last button.
  images = [image("A", { choice: { type: "candidate" }, choice_current: true })];
  await open();
  expect(button("确认验收").disabled).toBe(true);
  fireEvent.click(confirmation());
  expect(button("确认验收").disabled).toBe(false);

  // The same image with another choice and revision 2 instead of 1, so the tick given for the
  // earlier state must not carry over.
  images = [image("A", { choice: "original", choice_current: true, revision: 2 })];
  // Makes the open dialog read the run again without being mounted anew.
  await settled(notify);
  expect([confirmation().checked, button("确认验收").disabled]).toEqual([false, true]);
});

it("the badges of a list ask together", async () => {
  await settled(() => render(<App>{["p1", "p2", "p3"].map((id) => <RedesignPackBadges key={id} productId={id} />)}</App>));
  // Gives the badges 40 ms of real time to gather their ids and send one request for the three of
  // them.
  await settled(() => new Promise((resolve) => setTimeout(resolve, 40)));
  expect(asked).toEqual(["/runs/product-status?product_ids=p1%2Cp2%2Cp3"]);
  // The stubbed status knows p1 only, so p2 and p3 show the text for "not started" and p1 alone
  // gets a button.
  expect([screen.getAllByText("AI 新流程未开始").length, button("待验收").textContent]).toEqual([2, "待验收"]);
});
