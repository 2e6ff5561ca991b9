/*
 * Exercises the routes of a signed-in member through a test client that is started before and
 * closed after every test. Answers are checked by their code and data, and for store routes also
 * through the desktop gateway's normalizers, so that a shape the desktop would turn down fails
 * here too. The tests count on their starting state: a cloud revision of 0, no publication events
 * and three unread messages. Within a test the order of calls matters, as later steps build on
 * what earlier ones stored.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { normalizeBindingsResult } from "../../desktop/gateway/member/cloud-store-bindings";
import { normalizeSheinOAuthAuthorizationResult, normalizeSheinOAuthExchangeResult } from "../../desktop/gateway/member/shein-oauth";
import { startTestService, type TestClient } from "./test-client";

let client: TestClient;
beforeEach(async () => {
  client = await startTestService();
  await client.signIn();
});
afterEach(() => client.close());

/**
 * Gives undefined when the normalizer yields nothing, which the length check below then rejects.
 */
const boundStores = async () => normalizeBindingsResult((await client.call("GET", "shein/stores/bindings")).data)?.stores;

test("a store authorization binds the store that the seller agreed to, once", async () => {
  const { data } = await client.call("POST", "shein/oauth/authorization", { businessMode: "SEMI_MANAGED" });
  const authorization = normalizeSheinOAuthAuthorizationResult(data);
  expect(authorization).not.toBeNull();
  const exchange = (tempToken: unknown) => client.call("POST", "shein/oauth/exchange", { state: authorization?.state, tempToken });
  // Before the seller's consent the grant has no store, so any token is refused. The refusal does
  // not use up the grant, and the same state still works below.
  expect((await exchange("guess")).code).toBe("SHEIN_OAUTH_GRANT_INVALID");
  const consent = await client.call("POST", "__dev/empower", { state: authorization?.state, storeId: "7100020" });
  const result = await exchange(consent.data.tempToken);
  expect(normalizeSheinOAuthExchangeResult(result.data)).toMatchObject({ externalStoreId: "7100020" });
  // The right token fails the second time because the first exchange marked the grant as used.
  expect((await exchange(consent.data.tempToken)).code).toBe("SHEIN_OAUTH_GRANT_INVALID");
  // Nine in all, counting the stores that the member had before, so a change to the sample stores
  // changes this number too.
  expect(await boundStores()).toHaveLength(9);
});

test("a store's mode is set once, and an unbound store is gone", async () => {
  const confirm = (externalStoreId: string, businessMode: string) =>
    client.call("POST", "shein/stores/binding-metadata", { stores: [{ externalStoreId, businessMode, siteCode: "CA" }] });
  expect((await confirm("7100005", "SEMI_MANAGED")).data).toEqual({ updated: 1 });
  // The first confirmation settled the mode, so another one for the same store is a conflict and
  // not an update.
  expect((await confirm("7100005", "SELF_OPERATED")).code).toBe("STORE_BUSINESS_MODE_CONFLICT");
  expect((await client.call("POST", "shein/stores/7100005/unbind", { reason: "停用" })).data).toEqual({ externalStoreId: "7100005", bindingStatus: "unbound" });
  expect((await boundStores())?.map((store) => store.externalStoreId)).not.toContain("7100005");
});

test("an uploaded picture can be fetched", async () => {
  // The eight bytes of the PNG signature and one more: not a whole picture, but enough for the
  // upload. These nine bytes are the size expected below.
  const png = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10, 0]).toString("base64");
  const { data } = await client.call("POST", "shein/stores/7100001/images/upload", { imageType: 1, contentType: "image/png", dataBase64: png });
  expect(await client.fetchFile(data.image_url as string)).toEqual({ contentType: "image/png", size: 9 });
});

test("cloud settings keep a revision and recognise a repeated write", async () => {
  // Takes one digit only: 10 would make the first group nine characters long, and the id would no
  // longer be a UUID.
  const id = (digit: number) => `0000000${digit}-0000-4000-8000-000000000000`;
  const put = (requestId: string, expectedRevision: number, instruction: string) =>
    client.call("PUT", "cloud/settings", { requestId, expectedRevision, settings: { schemaVersion: 1, preferences: { instruction } } });
  expect((await client.call("GET", "cloud/settings")).data).toMatchObject({ revision: 0, settings: null });
  expect((await put(id(1), 0, "a")).data).toMatchObject({ revision: 1, replayed: false });
  // The same id with the same content is answered from the stored write, although the expected
  // revision 0 is out of date by now.
  expect((await put(id(1), 0, "a")).data).toMatchObject({ revision: 1, replayed: true });
  expect((await put(id(1), 0, "b")).code).toBe("CLOUD_REQUEST_CONFLICT");
  // A new id passes the check for repeats and then fails on the revision, which is 1 and not 0.
  expect((await put(id(2), 0, "b")).code).toBe("CLOUD_REVISION_CONFLICT");
});

test("publication events are kept once and read page by page", async () => {
  const event = (digit: number, title = "商品") => ({ eventId: `0000000${digit}-0000-4000-8000-000000000000`, productTitle: title });
  const post = (...events: object[]) => client.call("POST", "cloud/publish-records", { events });
  expect((await post(event(1), event(2), event(3))).data).toEqual({ accepted: 3, duplicates: 0 });
  // Event 3 is sent again unchanged and only counted, while event 4 of the same request is still
  // added.
  expect((await post(event(3), event(4))).data).toEqual({ accepted: 1, duplicates: 1 });
  expect((await post(event(3, "改名"))).code).toBe("CLOUD_EVENT_CONFLICT");
  const read = (cursor: unknown) => client.call("GET", `cloud/publish-records?cursor=${cursor}&limit=3`);
  const first = await read(0);
  expect(first.data).toMatchObject({ nextCursor: "3", hasMore: true });
  // The cursor "3" means that three events have been read, so this page starts with the fourth.
  expect((await read(first.data.nextCursor)).data).toMatchObject({ events: [{ ...event(4), cursor: "4" }], nextCursor: "4", hasMore: false });
});

test("messages are read newest first, and a first reading time stays", async () => {
  const page = (before: unknown) => client.call("GET", `messages?before=${before}&limit=2`);
  const first = await page(0);
  expect(first.data).toMatchObject({ unreadCount: 3, hasMore: true });
  // Of the cursors 3, 2 and 1, the first page took two, which leaves 1 for this page.
  expect((await page(first.data.nextCursor)).data).toMatchObject({ items: [{ cursor: "1" }], nextCursor: "0", hasMore: false });
  const messageId = (first.data.urgent as { id: string }[])[0]!.id;
  const read = () => client.call("POST", "messages/read", { messageId });
  const { readAt } = (await read()).data;
  // Without this step a reading time that was overwritten could equal the first one by chance.
  client.advance(1000);
  expect((await read()).data.readAt).toBe(readAt);
  expect((await page(0)).data).toMatchObject({ urgent: [], unreadCount: 2 });
});
