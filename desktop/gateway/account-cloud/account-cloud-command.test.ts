/*
 * Checks which commands and answers of the account cloud pass the normalizers and which come back
 * as undefined. Small builders make a valid command and let a case override just the piece it is
 * about. The first group covers commands on their way out, including the removal of Google
 * settings; the second covers answers and the rule that a result must belong to the member it was
 * asked for.
 */
import { describe, expect, it } from "vitest";
import { normalizeCloudData, normalizeCloudInput, normalizeCloudResult } from "./account-cloud-command";

/**
 * Two valid ids that differ in their first digit, so a mismatch is refused for the comparison and
 * not for the form.
 */
const MEMBER = "6f9619ff-8b86-4d01-b42d-00cf4fc964ff";
const OTHER = "7f9619ff-8b86-4d01-b42d-00cf4fc964ff";

const remote = (operation: string, payload: unknown) => ({ operation, payload, expectedDataId: MEMBER });
/**
 * The given settings are spread after the schema version, so a case names only the section it
 * tests.
 */
const put = (settings: object) => remote("put_settings", { requestId: MEMBER, expectedRevision: 0, settings: { schemaVersion: 1, ...settings } });
const event = { eventId: MEMBER, recordId: "r1", occurredAt: "2026-01-01T00:00:00Z", productTitle: "衬衫", status: "success" };
const post = (...events: unknown[]) => remote("post_publish_records", { events });
const withHistory = (history: object) =>
  post({ ...event, history: { capturedAt: "2026-01-01", priceBasis: "manual_cost", ...history } });
/**
 * The index makes both the snapshot id and the seller SKU unique; the number is padded to 64
 * digits. Later fields override, which is how a case brings in a duplicate SKU or a bad amount.
 */
const row = (index: number, more: object = {}) => ({
  sourceSnapshotId: `source-price-${String(index).padStart(64, "0")}`,
  supplierSku: `S${index}`,
  sourceVariantId: "v",
  amount: "0.5",
  currency: "CNY",
  ...more,
});
/**
 * The total follows the number of items, so the purchase is consistent unless a case overrides it.
 */
const purchase = (items: unknown[], more: object = {}) =>
  withHistory({ purchase: { schemaVersion: 1, basis: "manual_cost", totalSkuCount: items.length, complete: true, items, ...more } });
/**
 * Wraps a 1 in the given number of lists. The value of activeMarket already sits at depth 2, so
 * nested(8) puts the 1 at depth 10, the deepest that passes, and nested(9) puts it at 11.
 */
const nested = (depth: number): unknown => (depth === 0 ? 1 : [nested(depth - 1)]);
const textModel = (more: object) => ({ models: { text: { provider: "custom", model: "m", baseUrl: "", ...more } } });

describe("commands of the account cloud", () => {
  // Several cases sit right on a limit: the cursor is the largest signed 64-bit number, and page
  // lengths of 1 and 100 are the ends of their range.
  it.each<[string, unknown]>([
    ["identity", { operation: "identity", payload: {} }],
    ["settings read", remote("get_settings", {})],
    ["first page of the records", remote("get_publish_records", { cursor: "0", limit: 1 })],
    ["last possible cursor", remote("get_publish_records", { cursor: "9223372036854775807", limit: 100, schemaVersion: 4 })],
    ["model with an address", put(textModel({ baseUrl: "https://models.example/v1" }))],
    ["preferences ten levels deep", put({ preferences: { activeMarket: nested(8) } })],
    ["event", post(event)],
    ["event with its source", withHistory({ sourceUrl: "https://shop.example/p?Goods_ID=1" })],
    ["purchase prices", purchase([row(1), row(2, { capturedAt: "2026-01-01T00:00:00+08:00" })])],
    ["messages", remote("get_messages", { before: "0", limit: 50 })],
  ])("accepts: %s", (_name, command) => {
    // Equality with the input also shows that no field is dropped or rewritten on the way.
    expect(normalizeCloudInput(command)).toEqual(command);
  });

  // "toString" exists on the prototype of plain objects, so it would slip through a lookup that
  // did not ask for own keys. The oversized setting has 65,536 characters before its quotes and
  // keys are counted, which breaks the limit for settings while the whole command stays below its
  // own. The selector inside a list shows that the search for refused keys goes down into lists as
  // well.
  it.each<[string, unknown]>([
    ["identity for a named member", { operation: "identity", payload: {}, expectedDataId: MEMBER }],
    ["identity with a payload", { operation: "identity", payload: { a: 1 } }],
    ["no member named", { operation: "get_settings", payload: {} }],
    ["unknown operation", remote("toString", {})],
    ["further key", { ...remote("get_settings", {}), url: "https://x" }],
    ["settings too large", put({ preferences: { activeMarket: "x".repeat(65_536) } })],
    ["a token among the preferences", put({ preferences: { activeMarket: { accessToken: "x" } } })],
    ["an account selector", put({ preferences: { activeMarket: [{ userId: 1 }] } })],
    ["too deeply nested", put({ preferences: { activeMarket: nested(9) } })],
    ["address with a query", put(textModel({ baseUrl: "https://models.example/?key=1" }))],
    ["address with a user name", put(textModel({ baseUrl: "https://a@models.example/" }))],
    ["lower-case currency", put({ currencyRates: { usd: 1 } })],
    ["rate of nothing", put({ currencyRates: { USD: 0 } })],
    ["long brand word", put({ titleSettings: { brandWords: ["x".repeat(81)] } })],
    ["cursor beyond 64 bits", remote("get_publish_records", { cursor: "9223372036854775808", limit: 1 })],
    ["page too long", remote("get_publish_records", { cursor: "0", limit: 101 })],
    ["no events", post()],
    ["event that carries a cursor", post({ ...event, cursor: "1" })],
    ["source with a tracking parameter", withHistory({ sourceUrl: "https://shop.example/p?ref=1" })],
    ["same seller SKU twice", purchase([row(1), row(2, { supplierSku: "S1" })])],
    ["complete with rows missing", purchase([row(1)], { totalSkuCount: 2 })],
    ["amount of nothing", purchase([row(1, { amount: "0.000" })])],
    ["amount with a leading zero", purchase([row(1, { amount: "01.5" })])],
    ["capture time without a zone", purchase([row(1, { capturedAt: "2026-01-01T00:00:00" })])],
    ["messages without a place", remote("get_messages", { limit: 20 })],
    ["no messages asked for", remote("get_messages", { before: "0", limit: 0 })],
  ])("refuses: %s", (_name, command) => {
    expect(normalizeCloudInput(command)).toBeUndefined();
  });

  it("keeps retired Google connections from travelling in either direction", () => {
    // The only model is a Google one, so the whole models section disappears instead of staying
    // behind empty.
    const google = { provider: "google", model: "g", baseUrl: "" };
    const settings = {
      schemaVersion: 1,
      models: { text: google },
      aiRedesign: { instruction: "", mode: "model", provider: "google", googleApiKey: "k" },
    };
    // In the redesign section the key goes and the provider falls back to agnes, while instruction
    // and mode stay as they were.
    const retired = { schemaVersion: 1, aiRedesign: { instruction: "", mode: "model", provider: "agnes" } };
    expect(normalizeCloudInput(put(settings))?.payload.settings).toEqual(retired);
    // The same settings come back as an answer: the fields around them must survive, and only the
    // settings change.
    const answer = { schemaVersion: 1, revision: 3, settings, updatedAt: null };
    expect(normalizeCloudData("get_settings", answer)).toEqual({ ...answer, settings: retired });
  });
});

describe("answers of the account cloud", () => {
  const message = {
    id: OTHER, title: "通知", body: "内容", priority: "urgent", createdAt: "2026-01-01T00:00:00Z", readAt: null, cursor: "1",
  };
  // One unread urgent message may stand in both lists.
  const page = { items: [message], urgent: [message], unreadCount: 1, nextCursor: "0", hasMore: false };

  // The last column tells whether the data comes back or undefined does. An event with a cursor
  // passes here though it is refused when sent. Revision 0 is refused after a write, while reading
  // settings allows it. In the case that is too large, updatedAt takes any value, so the byte
  // limit alone refuses it.
  it.each<[string, string, unknown, boolean]>([
    ["message page", "get_messages", page, true],
    ["urgent message that was read", "get_messages", { ...page, urgent: [{ ...message, readAt: message.createdAt }] }, false],
    ["message without a title", "get_messages", { ...page, items: [{ ...message, title: "" }] }, false],
    ["eleven urgent messages", "get_messages", { ...page, urgent: Array.from({ length: 11 }, () => message) }, false],
    ["listed event", "get_publish_records", { events: [{ ...event, cursor: "1" }], nextCursor: "1", hasMore: false }, true],
    ["revision 0 after a write", "put_settings", { revision: 0, updatedAt: "", replayed: false }, false],
    ["more accepted than sent", "post_publish_records", { accepted: 101, duplicates: 0 }, false],
    ["too large", "get_settings", { schemaVersion: 1, revision: 1, settings: null, updatedAt: "x".repeat(1_048_576) }, false],
  ])("%s", (_name, operation, data, valid) => {
    expect(normalizeCloudData(operation, data)).toEqual(valid ? data : undefined);
  });

  it("belongs to the member it was asked for", () => {
    // The payload may be empty because the result check reads only the operation and the expected
    // member.
    const command = { operation: "post_publish_records", payload: {}, expectedDataId: MEMBER };
    const data = { accepted: 1, duplicates: 0 };
    expect(normalizeCloudResult(command, { dataId: MEMBER, data })).toEqual({ dataId: MEMBER, data });
    expect(normalizeCloudResult(command, { dataId: OTHER, data })).toBeUndefined();

    // An identity command names no member, so the id around the data is compared with the one
    // inside it.
    const identity = { operation: "identity", payload: {} };
    const member = { dataId: MEMBER, accountId: MEMBER, authorized: true, online: true };
    expect(normalizeCloudResult(identity, { dataId: MEMBER, data: member })?.data).toEqual(member);
    expect(normalizeCloudResult(identity, { dataId: OTHER, data: member })).toBeUndefined();
    // Both data ids agree here; the differing account id alone spoils the answer.
    expect(normalizeCloudResult(identity, { dataId: MEMBER, data: { ...member, accountId: OTHER } })).toBeUndefined();
  });
});
