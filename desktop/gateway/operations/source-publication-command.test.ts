/*
 * Changes one valid source publication in single points and checks which variants are accepted.
 * The rows cover the page address of each platform, the round id and the part list; the last test
 * covers the order of the parts.
 */
import { expect, test } from "vitest";

import type { JsonRecord } from "../../../contracts/checks/contract-values";
import { normalizeSourcePublication } from "./source-publication-command";
import { HASH, REQUEST_ID, sourcePublication } from "../test-samples";

/**
 * The four fields are replaced together, because the address is checked against the platform,
 * market and product id.
 */
const from = (sourcePlatform: string, sourceMarket: string, sourceProductId: string, sourceUrl: string) => ({
  sourcePlatform, sourceMarket, sourceProductId, sourceUrl,
});
/**
 * Platform, market and id 1729 stay fixed, so only the end of the address decides.
 */
const tikTok = (end: string) => from("TIKTOK_SHOP", "US", "1729", `https://shop.tiktok.com/us/pdp/${end}`);

// SA and AE share one storefront host, so the same address holds for both. The list with only "cd"
// parts fails because it lacks the publication's own partId.
test.each<[JsonRecord, boolean]>([
  [from("SHEIN", "SA", "12", "https://ar.shein.com/p-p-12.html"), true],
  [from("SHEIN", "AE", "12", "https://ar.shein.com/p-p-12.html"), true],
  [from("SHEIN", "CN", "12", "https://cn.shein.com/p-p-12.html"), false],
  [from("SHEIN", "US", "12", "https://us.shein.com/p-p-12.html?a=1"), false],
  [from("SHEIN", "US", "12", "https://US.shein.com/p-p-12.html"), false],
  [from("TEMU", "US", "6010", "https://www.temu.com/us/goods.html?goods_id=6010"), true],
  [from("TEMU", "US", "6010", "https://www.temu.com/US/goods.html?goods_id=6010"), false],
  [from("1688", "US", "12", "https://detail.1688.com/offer/12.html"), false],
  [from("AMAZON", "US", "B0ABCDEF12", "https://www.amazon.com/dp/B0ABCDEF12"), true],
  [from("AMAZON", "GB", "B0ABCDEF12", "https://www.amazon.com/dp/B0ABCDEF12"), false],
  [from("AMAZON", "US", "b0abcdef12", "https://www.amazon.com/dp/b0abcdef12"), false],
  [tikTok("cotton-shirt/1729"), true],
  [tikTok("cotton-shirt/1729/"), false],
  [tikTok("Cotton/1729"), false],
  [tikTok("cotton/1730"), false],
  [tikTok("1729"), false],
  [tikTok("a/../b/1729"), false],
  [tikTok("cotton/1729?x=1"), false],
  [from("MANUAL", "", REQUEST_ID, ""), true],
  [from("MANUAL", "", REQUEST_ID.toUpperCase(), ""), false],
  [{ ...from("MANUAL", "", REQUEST_ID, ""), roundId: REQUEST_ID }, false],
  [from("constructor", "", REQUEST_ID, ""), false],
  [{ protocol: "1" }, false],
  [{ roundId: REQUEST_ID }, true],
  [{ roundId: "" }, false],
  [{ partIds: [HASH, HASH] }, false],
  [{ partIds: ["cd".repeat(32)] }, false],
  [{ partIds: [HASH.toUpperCase(), HASH] }, false],
])("source %#: %j", (change, accepted) => {
  expect(normalizeSourcePublication({ ...sourcePublication, ...change }) !== null).toBe(accepted);
});

test("the parts come back sorted", () => {
  // The list is deliberately out of order and includes HASH, since the sample's partId has to be
  // among the parts.
  const partIds = ["ff".repeat(32), HASH, "0".repeat(64)];
  expect(normalizeSourcePublication({ ...sourcePublication, partIds })?.partIds).toEqual(["0".repeat(64), HASH, "ff".repeat(32)]);
});
