/*
 * Takes one draft through the manual product routes of a test Core, from creation through save,
 * preparation and publication to a final rename. Each step feeds the next: the saved revision is
 * what gets prepared, and the preview's fingerprint is what gets published.
 */
import { expect, test } from "vitest";
import type { ManualPreview, ManualProductDraft } from "../../../contracts/core/manual-products";
import type { StoreCredential } from "../../../contracts/core/stores";
import { recordsOf } from "../records";
import { openTestCore } from "../test-core";
import { manualProductsFamily } from "./manual-products";

const STORE = { id: "store-1", store_name: "测试店", market_code: "US", site_currency: "USD" } as StoreCredential;
const sku = (price: string) => ({ id: "s1", name: "M", price, stock: 5 });

test("a draft is published once, as it was checked, under a code that stays", async () => {
  const { call, core, pass } = openTestCore({ manual: manualProductsFamily });
  recordsOf(core.store).stores.put(STORE);
  const draft = await call<ManualProductDraft>("POST", "/api/manual-products");
  const address = `/api/manual-products/${draft.id}`;
  const save = (revision: number, data: object, status?: number) => call<ManualProductDraft>("PUT", address, { revision, data }, status);
  const data = { ...draft.data, title: "连衣裙", store_id: STORE.id, skcs: [{ id: "c1", name: "红", pictures: [], skus: [sku("9.9")] }] };
  const saved = await save(draft.revision, data);
  // The save above used up the draft's first revision, so a second save and a preparation that
  // still name it both get 409.
  await save(draft.revision, data, 409);

  await call("POST", `${address}/prepare?revision=${draft.revision}`, undefined, 409);
  const preview = await call<ManualPreview>("POST", `${address}/prepare?revision=${saved.revision}`);
  const code = preview.draft.form.supplier_code;
  const order = { draft_id: preview.draft.id, fingerprint: preview.fingerprint, confirmed: true };
  // A wrong fingerprint is refused without spending the draft: the right order still gets 204
  // straight after, and only its repetition gets 409.
  await call("POST", `${address}/publish`, { ...order, fingerprint: "other" }, 409);
  await call("POST", `${address}/publish`, order, 204);
  await call("POST", `${address}/publish`, order, 409);
  pass(15);
  const published = await call<ManualProductDraft>("GET", address);
  expect(published.publications).toEqual([{ status: "发布成功", error_message: "" }]);

  // Neither the check nor the publication counts as a save.
  const renamed = await save(saved.revision, { ...data, merchant_code: "" });
  // The rename sent an empty merchant_code, yet the answer carries the code fixed by the preview.
  expect(renamed.data.merchant_code).toBe(code);
});
