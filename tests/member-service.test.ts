/*
 * Runs the desktop host's own cloud client against a member service started in this process, to
 * show that the client accepts what the service answers. The setup goes in a fixed order: the
 * service first, then a client with its address and certificate, then a login whose access token
 * the calls share. The tables cover single calls; the last test covers a write whose outcome stays
 * unknown.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createCloudClient } from "../desktop/account/cloud-client";
import { DEMO_ACCOUNT } from "../services/member/accounts";
import { type MemberService, startMemberService } from "../services/member/service";
import { trustingFetch } from "./support/trusting-fetch";

let folder: string;
let service: MemberService;
let client: ReturnType<typeof createCloudClient>;
let accessToken: string;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), "member-"));
  service = await startMemberService({ folder, port: 0 });
  // NODE_EXTRA_CA_CERTS would come too late in a process that already runs, so the certificate
  // reaches the client through its fetch.
  client = createCloudClient({ config: { apiBaseUrl: service.baseUrl, requestTimeoutMs: 25_000 }, fetchImpl: trustingFetch(service.caFile) });
  const { username, password } = DEMO_ACCOUNT;
  accessToken = (await client.login({ username, password, deviceName: "测试电脑", appVersion: "1.0.0" })).accessToken as string;
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

const expectedDataId = DEMO_ACCOUNT.dataId;
const nonce = "n".repeat(43);

// The calls are wrapped in functions because Vitest reads the table while the file loads, before
// beforeAll has set client and accessToken. Used directly, both would still be undefined.
test.each<[string, () => Promise<unknown>]>([
  ["Core token", () => client.getCoreAuthorization({ accessToken, instanceNonce: nonce, requestNonce: nonce, appVersion: "1.0.0" })],
  ["bound stores", () => client.syncSheinStoreBindings({ accessToken, bindings: { stores: [] } })],
  ["authorization", () => client.createSheinOAuthAuthorization({ accessToken, businessMode: "SEMI_MANAGED" })],
  ["capabilities", () => client.getSheinOAuthCapabilities({ accessToken })],
  ["write guard", () => client.storeWrite({ accessToken, command: { action: "inspect", storeId: "7100001" } })],
  ["negotiations", () => client.negotiation({ accessToken, command: { storeId: "7100001", action: "sync", data: {} } })],
  ["cloud settings", () => client.executeAccountCloud({ accessToken, command: { operation: "get_settings", payload: {}, expectedDataId } })],
  ["publication events", () => client.executeAccountCloud({ accessToken, command: { operation: "get_publish_records", payload: { cursor: "0", limit: 50 }, expectedDataId } })],
  ["messages", () => client.executeAccountCloud({ accessToken, command: { operation: "get_messages", payload: { before: "0", limit: 20 }, expectedDataId } })],
])("the host's client accepts the answer: %s", async (_, call) => {
  // A call that rejects fails the test here, before its type is looked at.
  expect(await call()).toBeTypeOf("object");
});

// Plain values suffice in this table, as client and token are read only when the test runs. The
// full-managed operations go to store 7100004, the others to 7100001.
test.each([
  ["7100001", "query_store_info", {}],
  ["7100001", "query_category_tree", {}],
  ["7100001", "search_products", { pageNum: 1, pageSize: 10 }],
  ["7100001", "query_order_detail", { orderNoList: ["GSO0001N1011"] }],
  ["7100004", "query_full_managed_purchase_orders", { orderNos: "PO00041001", pageNumber: 1, pageSize: 20 }],
  ["7100004", "list_full_managed_delivery_attempts", { orderNo: "PO00041001" }],
])("the host relays for store %s: %s", async (storeId, operation, payload) => {
  expect(await client.executeSheinCommand({ accessToken, command: { storeId, operation, payload } })).toBeTypeOf("object");
});

test("the host's client tells a repeated unknown write from a new one", async () => {
  // The fixed requestId makes the second send a repeat of the first and not a new write.
  const command = { storeId: "7100001", operation: "partial_edit_product", requestId: "00000000-0000-4000-8000-000000000001", payload: { spu_name: "g2500010008", skc_list: [] } };
  // A function, so that each call sends a request of its own; a stored promise would be one
  // request awaited twice.
  const send = () => client.executeSheinCommand({ accessToken, command });
  await expect(send()).rejects.toMatchObject({ code: "UPSTREAM_OUTCOME_UNKNOWN", statusCode: 409 });
  // Sent only after the first has been refused. The repeat must report the same unknown outcome,
  // not a success or another error.
  await expect(send()).rejects.toMatchObject({ code: "UPSTREAM_OUTCOME_UNKNOWN", statusCode: 409 });
});
