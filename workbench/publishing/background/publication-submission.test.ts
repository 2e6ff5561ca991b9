// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { WindowBridge } from "../../../contracts/bridge";
import type { PublicationBatchOptions, PublicationBatchRequest } from "../../../contracts/core/publication";
import { enqueuePublicationBatch, publicationEvents } from "./publication-submission";

const ACCOUNT = "0f8fad5b-d9cb-469f-a165-70867728950e";
/**
 * Unsorted product ids and a repeated store, so the first test can show that order and duplicates
 * do not make another batch.
 */
const OPTIONS: PublicationBatchOptions = {
  product_ids: ["product-2", "product-1"],
  store_credential_ids: ["b", "a", "b"],
  mode: "normal",
  publish_inventory_rule: "source",
  minimum_source_stock: 1,
  publish_inventory: null,
  publish_price_multiplier: 2.5,
};
/**
 * The id's prefix matters: submission refuses an answer whose id does not begin with
 * "publication-batch-".
 */
const ACCEPTED = { accepted: true, id: "publication-batch-7", total: 4 };

const core = vi.fn<typeof fetch>();
const profile = vi.fn();
/**
 * Reads the bodies back from the fetch calls, so the tests compare what really went out, in the
 * order of sending.
 */
const sent = () => core.mock.calls.map(([, init]) => JSON.parse(String(init?.body)) as PublicationBatchRequest);
const storedIntents = () => Object.keys(sessionStorage);

beforeEach(() => {
  core.mockReset().mockImplementation(async () => Response.json(ACCEPTED));
  profile.mockReset().mockResolvedValue({ dataId: ACCOUNT });
  vi.stubGlobal("fetch", core);
  window.zarorEzudiro = { getAuthorizationProfile: profile } as unknown as WindowBridge;
  sessionStorage.clear();
});
afterEach(() => vi.unstubAllGlobals());

it("sends one batch for the same choice, whatever its order, and announces it", async () => {
  // The answer takes 30 ms, which leaves the first submission running when the second call looks
  // for it. An immediate answer could end it first and let a second request out.
  core.mockImplementation(() => new Promise((answer) => setTimeout(() => answer(Response.json(ACCEPTED)), 30)));
  const announced = vi.fn();
  publicationEvents.addEventListener("accepted", announced, { once: true });
  const reordered = { ...OPTIONS, product_ids: ["product-1", "product-2"], store_credential_ids: ["a", "b"] };
  const answers = await Promise.all([enqueuePublicationBatch(OPTIONS), enqueuePublicationBatch(reordered)]);
  expect(answers).toEqual([ACCEPTED, ACCEPTED]);
  // One body for two calls, with the ids sorted and the repeated "b" gone.
  expect(sent()).toEqual([{ ...reordered, request_id: expect.stringMatching(/^[0-9a-f-]{36}$/), confirm_live_submit: true }]);
  expect(announced.mock.calls[0]?.[0]).toMatchObject({ detail: "publication-batch-7" });
  expect(storedIntents()).toEqual([]);
});

// Five calls follow: a lost connection, an answer with a wrong id, other options, then the first
// options twice. Calls one, two and four share a request id, because nothing was confirmed until
// the fourth. The fifth comes after that acceptance and gets a new one.
it("tries again under the same request id until the batch is accepted, and under a new one for other options", async () => {
  core.mockRejectedValueOnce(new TypeError("connection lost"));
  // This answer says accepted, but "batch-7" lacks the expected prefix, so it counts as
  // unconfirmed and the stored intent has to stay.
  core.mockResolvedValueOnce(Response.json({ ...ACCEPTED, id: "batch-7" }));
  await expect(enqueuePublicationBatch(OPTIONS)).rejects.toThrow("无法连接本地服务");
  await expect(enqueuePublicationBatch(OPTIONS)).rejects.toThrow("批次接收结果未确认，请用相同选项重试查询，勿改变发布范围");
  expect(storedIntents()).toEqual([expect.stringMatching(new RegExp(`^publication-intent-v1:${ACCOUNT}:[0-9a-f]{64}$`))]);
  await enqueuePublicationBatch({ ...OPTIONS, publish_price_multiplier: 3 });
  await enqueuePublicationBatch(OPTIONS);
  await enqueuePublicationBatch(OPTIONS);
  const [first, second, changed, accepted, later] = sent().map((batch) => batch.request_id);
  expect([second, accepted]).toEqual([first, first]);
  expect(new Set([first, changed, later]).size).toBe(3);
});

it("never sends or confirms a batch under another account", async () => {
  // Only the first "0" is replaced, so the id still has the valid form and is refused for being
  // another account, not for being malformed.
  const other = { dataId: ACCOUNT.replace("0", "1") };
  const mine = { dataId: ACCOUNT };
  profile.mockResolvedValueOnce({ dataId: "" });
  await expect(enqueuePublicationBatch(OPTIONS)).rejects.toThrow("请先在线验证当前会员账号");
  // Two readings of the profile: the first sets the owner, the second comes just before sending.
  // The change is noticed there, so nothing reaches the Core.
  profile.mockResolvedValueOnce(mine).mockResolvedValueOnce(other);
  await expect(enqueuePublicationBatch(OPTIONS)).rejects.toThrow("账号已变化，请重新确认发布范围");
  expect(core).not.toHaveBeenCalled();
  // Here the third reading differs, the one after the answer. The batch may already exist under
  // the first account, so the call fails but its intent remains stored.
  profile.mockResolvedValueOnce(mine).mockResolvedValueOnce(mine).mockResolvedValueOnce(other);
  await expect(enqueuePublicationBatch(OPTIONS)).rejects.toThrow("账号已变化，请回原账号查看后台批次，勿重复提交");
  expect(storedIntents()).toHaveLength(1);
});
