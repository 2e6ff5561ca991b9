/*
 * Tests for the three steps between a picked or downloaded file and its use: reading a snapshot,
 * finding the store it belongs to, and checking the reader archive against its checksum. They run
 * on files, stores and bytes built here, without any request.
 */
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import { readSnapshot, storeOfSnapshot, unpackReader } from "./sample-negotiation-import";

const file = (content: string) => new File([content], "核样单.json");
/**
 * The supplier id is a number here and a string in the stores below, so a match needs both sides
 * compared as strings.
 */
const snapshot = { kind: "sample_negotiation", supplier_id: 7100001 } as const;

test.each([
  ["x".repeat(2_000_001), "文件超过 2 MB，请分页面读取后导入"],
  ["x".repeat(2_000_000), "请选择读取助手导出的核样单 JSON 文件"],
  ["null", "请选择“核样单”JSON；读取诊断文件不能作为单据导入"],
  [`{"kind":"diagnostics"}`, "请选择“核样单”JSON；读取诊断文件不能作为单据导入"],
])("refuses a file that is no snapshot (%#)", async (content, message) => {
  // The first two cases sit on either side of the size limit: 2,000,001 bytes fail on size, while
  // 2,000,000 pass that check and fail as JSON.
  await expect(readSnapshot(file(content))).rejects.toThrow(message);
});

test("a snapshot goes to the store it was read from", async () => {
  const store = (id: string, supplier_id: string) => ({ id, supplier_id, store_name: id, market_code: "US" });
  // Stores b and c share a supplier id, which leaves a snapshot of theirs without a single owner
  // until one is chosen.
  const stores = [store("a", "7100001"), store("b", "7100002"), store("c", "7100002")];
  const read = await readSnapshot(file(JSON.stringify(snapshot)));
  expect(storeOfSnapshot(read, stores, "").id).toBe("a");
  expect(storeOfSnapshot(read, stores, "a").id).toBe("a");
  expect(() => storeOfSnapshot(read, stores, "b")).toThrow("文件与所选店铺不一致，请先切换店铺");
  expect(() => storeOfSnapshot({ ...snapshot, supplier_id: "7100002" }, stores, "")).toThrow("未匹配到唯一的可用店铺");
});

test("the reader add-on is offered only with its own checksum", async () => {
  // Values such as 0 and 255 show that the decoding keeps raw bytes and doesn't treat them as
  // text.
  const bytes = Buffer.from([80, 75, 0, 255]);
  const archive = { content_base64: bytes.toString("base64"), sha256: createHash("sha256").update(bytes).digest("hex") };
  expect(Buffer.from(await (await unpackReader(archive)).arrayBuffer())).toEqual(bytes);
  await expect(unpackReader({ ...archive, sha256: archive.sha256.toUpperCase() })).rejects.toThrow("读取工具文件校验失败，请重试");
  await expect(unpackReader({ ...archive, content_base64: "A".repeat(700_004) })).rejects.toThrow("读取工具文件不完整");
});
