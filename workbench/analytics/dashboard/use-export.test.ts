/*
 * Pins which export replies may be saved: a reply matching the snapshot comes back as the same
 * object, while a foreign, missing or non-CSV one throws before anything is written.
 */
import { expect, test } from "vitest";
import { snapshot } from "../test-snapshot";
import { checkExport, safeFilename } from "./use-export";

const reply = {
  account_id: "member", owner_token: "owner", scope_key: "scope", content: "a", mime_type: "text/csv; charset=utf-8", filename: "", row_count: 1,
};

test("only the file of the shown figures is saved", () => {
  expect(checkExport(reply, snapshot())).toBe(reply);
  expect(() => checkExport({ ...reply, scope_key: "other" }, snapshot())).toThrow("导出账号或统计范围与当前视图不一致，本次未保存文件");
  expect(() => checkExport(undefined, snapshot())).toThrow("本次未保存文件");
  expect(() => checkExport({ ...reply, mime_type: "text/html" }, snapshot())).toThrow("导出内容无效或过大，请缩小日期范围");
  // An empty name takes the default one.
  expect(["", "a/b:c.csv"].map(safeFilename)).toEqual(["经营数据.csv", "a_b_c.csv"]);
});
