/*
 * Follows one manual product through the API, from an empty draft to a published record and a
 * second attempt that fails. The steps build on each other: the revision of each save feeds the
 * next request, and the id and fingerprint from a preview are what publishing accepts. Work is run
 * between publishing and reading the result, since the publish request only queues the draft. The
 * last part saves the draft again to check the fixed code and the limit for titles.
 */
import { expect, test } from "vitest";
import type { ManualPreview, ManualProductDraft } from "../../../../contracts/core/manual-products";
import type { PublicationRecord } from "../../../../contracts/core/publication";
import type { HistoryPage } from "../../../../contracts/core/publication-history";
import { storeAsset } from "../../assets";
import { openTestCore, work } from "../../test-core";

const PNG = Buffer.concat([Buffer.from("89504e470d0a1a0a0000000d49484452000000640000006408020000", "hex"), Buffer.alloc(20)]);

test("a draft is published once, as it was checked, under a code that stays, and is listed with all others", async () => {
  const { call, core, pass } = openTestCore();
  const draft = await call<ManualProductDraft>("POST", "/api/manual-products");
  const address = `/api/manual-products/${draft.id}`;
  // Every save must name the revision it started from. The optional status is the answer expected
  // in place of a normal success.
  const save = (revision: number, data: object, status?: number) => call<ManualProductDraft>("PUT", address, { revision, data }, status);
  const picture = storeAsset(core, draft.product_id, "红.png", PNG, "reference");
  const sku = {
    id: "s1", name: "M", price: "9.9", stock: 5, cost: "21", cost_currency: "CNY", weight: "300", length: "30", width: "20", height: "4", measurements: [{ attribute_id: "20", name: "胸围", value: "88.5", unit: "cm" }],
    attributes: [{ attribute_id: "87", attribute_value_id: "411" }],
  };
  // One stored picture fills all three roles, with the square one deliberately not last, so the
  // image order expected in the payload cannot simply come from the input.
  const skcs = [{ id: "c1", name: "红", sale_attribute: { attribute_id: "27", attribute_value_id: "112" }, pictures: ["square", "detail", "gallery"].map((role) => ({ asset_id: picture.id, role })), skus: [sku] }];
  const data = { ...draft.data, language: "pt", warehouse_id: "YW01", title: "原创连衣裙", description: "亚麻", category_id: "1727", product_type_id: "2104", store_id: "store-us-1", skcs };
  const saved = await save(draft.revision, data);
  // The save before raised the revision, so sending the old one again must be refused.
  await save(draft.revision, data, 409);

  // Checking has the same guard: a preview of an outdated revision is refused.
  await call("POST", `${address}/prepare?revision=${draft.revision}`, undefined, 409);
  const preview = await call<ManualPreview>("POST", `${address}/prepare?revision=${saved.revision}`);
  // The draft was saved without a merchant code, so this is the one that prepare assigned.
  const code = preview.draft.form.supplier_code;
  const order = { draft_id: preview.draft.id, fingerprint: preview.fingerprint, confirmed: true };
  // A fingerprint that doesn't belong to the latest preview must not publish anything.
  await call("POST", `${address}/publish`, { ...order, fingerprint: "other" }, 409);
  await call("POST", `${address}/publish`, order, 204);
  // The same order again is a conflict, because the first publication has neither failed nor been
  // cancelled.
  await call("POST", `${address}/publish`, order, 409);
  await work({ pass }, 15);
  const published = await call<ManualProductDraft>("GET", address);
  expect(published.publications).toEqual([{ status: "发布成功", error_message: "" }]);
  const { items } = await call<{ items: PublicationRecord[] }>("GET", `/api/shein/publish/records?keyword=${code}`);
  expect(items).toMatchObject([{ product_title: "原创连衣裙", display_status: "成功", draft: { form: { _manual_product: true } } }]);
  expect(await call("GET", `/api/products/${draft.product_id}/source-category`)).toEqual({ product_id: draft.product_id, source_category_path: [] });

  expect(items[0]?.draft?.payload).toMatchObject({
    multi_language_name_list: [{ language: "pt" }],
    size_attribute_list: [{ attribute_id: "20", size: "M", attribute_extra_value: "88.5" }],
    skc_list: [{
      sale_attribute: { attribute_value_id: "112", attribute_value: "红" },
      // The main picture leads and the square one follows last, wherever the seller put them.
      image_info: { image_info_list: [{ image_type: 1 }, { image_type: 2 }, { image_type: 5 }] },
      sku_list: [{ stock_info_list: [{ warehouse_code: "YW01", inventory_num: 5 }] }],
    }],
  });

  const history = await call<HistoryPage>("GET", `/api/account-cloud/history?search=${code}`);
  expect(history.items).toMatchObject([{ history: { sourcePrice: "21", sourceCurrency: "CNY" } }]);

  // The account knows it also after its record here is gone.
  await call("DELETE", `/api/shein/publish/drafts/${items[0]?.source_id}`, undefined, 204);
  // Data and code are unchanged, so prepare gives back the same draft id and fingerprint. With the
  // record deleted, nothing blocks the new publication at the request itself.
  const again = await call<ManualPreview>("POST", `${address}/prepare?revision=${saved.revision}`);
  await call("POST", `${address}/publish`, { draft_id: again.draft.id, fingerprint: again.fingerprint, confirmed: true }, 204);
  await work({ pass }, 15);
  // This time the refusal comes while the draft is processed. Just one publication is listed,
  // since the reused draft id is kept only once.
  expect((await call<ManualProductDraft>("GET", address)).publications).toMatchObject([{ status: "发布失败", error_message: expect.stringContaining("不会重复发送") }]);

  // Neither the check nor the publication counts as a save.
  const renamed = await save(saved.revision, { ...data, merchant_code: "" });
  // The save sent a blank merchant code, yet the assigned one wins over whatever a save contains.
  expect(renamed.data.merchant_code).toBe(code);

  // The store's own limit for the category, told before anything is published.
  const issuesOf = async (revision: number, title: string) => {
    // Each call saves and so raises the revision by one, which is why the second call below starts
    // from renamed.revision + 1.
    const { revision: current } = await save(revision, { ...data, title });
    const { draft: checked } = await call<ManualPreview>("POST", `${address}/prepare?revision=${current}`);
    // Issues about picture addresses are set aside, so that the lists below show only what the
    // title causes.
    return checked.validation.issues.filter(({ field }) => !field.includes("shein_image_url"));
  };
  // Both sides of the limit are tested: 1000 characters pass and 1001 give the error.
  expect(await issuesOf(renamed.revision, "长".repeat(1000))).toEqual([]);
  expect(await issuesOf(renamed.revision + 1, "长".repeat(1001))).toMatchObject([{ level: "error", location: "商品标题", message: "标题最多 1000 个字符" }]);
});
