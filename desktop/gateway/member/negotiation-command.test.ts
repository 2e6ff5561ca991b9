/*
 * Pins down which negotiation commands and replies the normalizers let through. The two tables
 * send their data through accepts, which reports only whether a command came back. The last test
 * takes one valid reply, expects it back unchanged, and then expects null for spoiled variants of
 * it.
 */
import { expect, test } from "vitest";

import type { JsonRecord } from "../../../contracts/checks/contract-values";
import { type NegotiationCommand, normalizeNegotiationInput, normalizeNegotiationResult } from "./negotiation-command";
import { REQUEST_ID, STORE } from "../test-samples";

const accepts = (action: string, data: JsonRecord) => normalizeNegotiationInput({ storeId: STORE, action, data }) !== null;

// Amounts are strings with at most two decimals and no needless leading zero; zero is refused, and
// so is 12.5 given as a number.
test.each<[unknown, boolean]>([
  ["0.01", true],
  ["99999.99", true],
  ["0", false],
  ["0.00", false],
  ["100000", false],
  ["01", false],
  ["1.005", false],
  ["1.", false],
  [12.5, false],
])("an amount of %j: %s", (cost, accepted) => {
  expect(accepts("prepare", { discuss_sn: "N1", action: "requote", prices: [{ sku_code: "A", cost, currency: "CNY" }] })).toBe(accepted);
});

const price = { sku_code: "A", cost: "1", currency: "CNY" };
const requote = { discuss_sn: "N1", action: "requote", prices: [price] };
const file = { file_name: "a", object_key: "a", type: 1, url: "https://img.example.com/a" };
const sourcePrice = {
  sku_code: "A", source_snapshot_id: "s", source_price: "1", source_currency: "CNY", evidence_basis: "manual_cost_snapshot",
  source_url: "", source_market: "", captured_at: "", time_verified: false, unit: "", match_status: "unverified",
};

// The emoji cases count characters, not UTF-16 units: 255 emoji have a length of 510 and pass, 256
// are refused. The three upload bytes are the start of a JPEG, so the same data fails as image/png
// and passes as image/jpeg. Objects inherit toString, and it must not be taken for an action.
test.each<[string, JsonRecord, boolean]>([
  ["sync", { status: 7 }, false],
  ["prepare", { ...requote, prices: [price, price] }, false],
  ["prepare", { ...requote, prices: Array.from({ length: 1_000 }, (_, index) => ({ ...price, sku_code: `A${index}` })) }, true],
  ["prepare", { ...requote, files: [file, file] }, false],
  ["prepare", { ...requote, reason: "😀".repeat(255) }, true],
  ["prepare", { ...requote, reason: "😀".repeat(256) }, false],
  ["prepare", { discuss_sn: "N1", action: "accept", batch: true }, true],
  ["prepare", { discuss_sn: "N1", action: "accept", reason: "x" }, false],
  ["submit", { plan_id: REQUEST_ID, confirmed: "true" }, false],
  ["submit", { plan_id: REQUEST_ID }, false],
  ["source_prices", { items: [] }, true],
  ["source_prices", { items: [sourcePrice] }, true],
  ["source_prices", { items: [{ ...sourcePrice, source_market: "CN" }] }, false],
  ["source_prices", { items: [{ ...sourcePrice, evidence_basis: "offer_page" }] }, false],
  ["source_prices", { items: [{ ...sourcePrice, time_verified: true }] }, false],
  ["upload", { file_name: "a.png", content_type: "image/png", data_base64: Buffer.from([0xff, 0xd8, 0xff]).toString("base64") }, false],
  ["upload", { file_name: "a.jpg", content_type: "image/jpeg", data_base64: Buffer.from([0xff, 0xd8, 0xff]).toString("base64") }, true],
  ["toString", {}, false],
])("%s, data %#", (action, data, accepted) => {
  expect(accepts(action, data)).toBe(accepted);
});

test("a reply belongs to its command and hides no credential", () => {
  // The cast only removes null from the type; with a refused command, the result normalizer would
  // throw on reading command.action.
  const command = normalizeNegotiationInput({ storeId: STORE, action: "submit", data: { plan_id: REQUEST_ID, confirmed: true } }) as NegotiationCommand;
  const reply = { store_id: STORE, version: 1, plan_id: REQUEST_ID, attempt_id: "", state: "not_sent", message: "x".repeat(4_000) };
  expect(normalizeNegotiationResult(reply, command)).toEqual(reply);
  // Each change spoils one thing. The last two put a credential key inside message, once within a
  // list and once with other capitals, so the key check has to reach nested values.
  const changes = [
    { store_id: "71" }, { version: 2 }, { state: "done" }, { extra: 1 }, { message: "x".repeat(4_001) },
    { message: [{ sessionToken: "x" }] }, { message: { OpenKey: "x" } },
  ];
  for (const change of changes) expect(normalizeNegotiationResult({ ...reply, ...change }, command)).toBeNull();
});
