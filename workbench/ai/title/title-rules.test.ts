/*
 * Checks the pure functions behind the title tool without rendering anything: the text for a state
 * and result, the splitting of the word field and the choice of the first store.
 */
import { expect, it } from "vitest";
import type { TitleSensitiveStatus } from "../../../contracts/core/title-sensitive";
import { titleStatusText } from "./status-text";
import { initialStore, wordsOf } from "./use-title-order";

// Rows with complete set to true pin the order of the rules: a deferred field or a changed one
// must win over it.
it.each([
  ["running", { removed: ["NIKE", "最好"] }, "已删除：NIKE、最好；正在检查敏感词与标题字数"],
  ["partial", { title_length: { complete: false } }, "标题字数处理未完成"],
  ["partial", {}, "部分检查未完成"],
  ["done", { title_length: { complete: true, fields: [{ state: "deferred" }] } }, "敏感词检查完成；标题长度待店铺规则校验"],
  ["done", { title_length: { complete: true, changed_fields: 1, fields: [] } }, "标题已压缩至上限内"],
  ["done", { title_length: { complete: true, fields: [{ source: "preparation" }] } }, "敏感词与标题字数预检完成"],
  ["done", { title_length: { complete: true, fields: [{ source: "official" }] } }, "敏感词与标题字数检查通过"],
  ["done", { removed: ["NIKE"] }, "已删除：NIKE"],
  ["done", undefined, "已检测无敏感词"],
  ["unheard", {}, "检查状态待核对"],
])("%s with %j reads %s", (state, result, text) => {
  // The cast admits partial results and a state such as "unheard".
  expect(titleStatusText({ state, result } as TitleSensitiveStatus)).toBe(text);
});

it("takes one word a line, and a store only when there is no doubt", () => {
  // The blank line goes, while the inner space and the repeated NIKE stay.
  expect(wordsOf(" NIKE \r\n\r\n限时 抢购\nNIKE")).toEqual(["NIKE", "限时 抢购", "NIKE"]);
  const stores = ["A", "B"].map((id) => ({ id, store_name: id, market_code: "US" }));
  // The slice leaves A alone, so it is taken although the saved id is unknown.
  expect([initialStore(stores, "B"), initialStore(stores, "gone"), initialStore(stores.slice(0, 1), "gone")]).toEqual(["B", "", "A"]);
});
