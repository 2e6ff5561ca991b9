/*
 * Tests size filling and pack splitting through the routes of a test core. The flow is the same
 * throughout: ask for a preview, send its hash back with the order, then read packs or products
 * again to see what was really written. Each test opens its own core, and a number at the end of a
 * call is the status it expects.
 */
import { expect, test } from "vitest";
import type { MaterialPack } from "../../../../contracts/core/packs";
import type { FillPlan, Measurement } from "../../packs/measurements";
import { openTestCore } from "../../test-core";

/**
 * One type for the answers of three previews. donor_key comes only from the colour preview and
 * template_id only from the template preview; the split test reads just preview_hash.
 */
type Preview = FillPlan & { preview_hash: string; can_apply: boolean; donor_key: string; pack_id: string; template_id: string };

test("missing measurements come from a measured colour, once for each request", async () => {
  const { call } = openTestCore();
  const order = { product_id: "product-us-001", pack_id: "pack-us-001" };
  const preview = await call<Preview>("POST", "/api/pack-size-reuse/preview", order);
  expect(preview).toMatchObject({ can_apply: true, conflicts: [], uncovered: [] });
  const apply = { ...order, donor_key: preview.donor_key, preview_hash: preview.preview_hash, request_id: "r1", confirm_same_style: true };
  const result = await call("POST", "/api/pack-size-reuse/apply", apply);
  // The pack has three colours. One is the donor and the other two are filled, with four sizes
  // each, which makes 8 SKUs.
  expect(result).toMatchObject({ updated_skcs: 2, updated_skus: 8 });
  const filled = await call<MaterialPack>("GET", "/api/packs/pack-us-001");
  // The same request_id returns the stored outcome before the hash is compared, so the pack stays
  // as the first call left it.
  expect(await call("POST", "/api/pack-size-reuse/apply", apply)).toEqual(result);
  expect(await call("GET", "/api/packs/pack-us-001")).toEqual(filled);
  // A new request_id gets no stored answer, and the fill itself has changed the preview, so the
  // old hash no longer matches.
  await call("POST", "/api/pack-size-reuse/apply", { ...apply, request_id: "r2" }, 409);
});

test("a differing measurement is a conflict and blocks the fill", async () => {
  const { call } = openTestCore();
  // Without a pack_id the product's newest pack is used.
  const preview = await call<Preview>("POST", "/api/pack-size-reuse/preview", { product_id: "product-us-017" });
  expect(preview.conflicts.length).toBeGreaterThan(0);
  expect(preview.can_apply).toBe(false);
});

test("the product's template fills every new pack, and only what it lacks", async () => {
  const { call, pass } = openTestCore();
  pass(20);
  const address = "/api/pack-size-reuse/templates/product-us-002";
  const row = { size: "M", attribute_id: "114", name: "Waist Size", value: "80", unit: "cm" };
  // The same row twice gives the same key of size, attribute and part, which is refused as a
  // duplicate.
  await call("PUT", address, { source: "实测", rows: [row, row] }, 422);
  await call("PUT", address, { source: "实测", rows: [{ ...row, value: "-1" }] }, 422);
  await call("PUT", address, { source: "实测", rows: [row] });
  const pack = await call<MaterialPack>("POST", "/api/packs", { product_id: "product-us-002" });
  // Gives the size where a waist measurement is present and false elsewhere, so the filter below
  // leaves the sizes that have one.
  const waists = pack.variants.map((variant) => JSON.stringify(variant.attributes.measurements).includes("Waist") && variant.size);
  expect(waists.filter(Boolean)).toEqual(["M", "M", "M", "M"]);
  // pack_id selects the pack whose automatic run is reported; without it the product's newest pack
  // would be taken.
  expect(await call("GET", `${address}?pack_id=${pack.id}`)).toMatchObject({ auto_status: { status: "partial" } });
});

test("what the template gave can be corrected by it, what was measured can't", async () => {
  const { call } = openTestCore();
  const product_id = "product-us-002";
  // Each save gives the template a new template_id, which is part of the hashed preview. The hash
  // therefore differs after each save, even for equal rows.
  const saveAndPreview = async (rows: object[]) => {
    await call("PUT", `/api/pack-size-reuse/templates/${product_id}`, { source: "实测", rows });
    return call<Preview>("POST", "/api/pack-size-reuse/template-preview", { product_id });
  };
  // The hash doubles as request_id. As it is new after each save, the second apply is not answered
  // with the outcome of the first.
  const apply = ({ preview_hash }: Preview) =>
    call("POST", "/api/pack-size-reuse/template-apply", { product_id, preview_hash, request_id: preview_hash, confirm_same_style: true });
  const waist = (value: string) => ({ size: "M", attribute_id: "114", name: "Waist Size", value, unit: "cm" });
  await apply(await saveAndPreview([waist("780")]));
  // The pack now holds 780 from the template, and the template says 78. This is a change and no
  // conflict, because the old value came from the template itself.
  const correction = await saveAndPreview([waist("78")]);
  expect(correction).toMatchObject({ can_apply: true, conflicts: [] });
  await apply(correction);
  const [{ variants = [] } = {}] = await call<MaterialPack[]>("GET", `/api/packs?product_id=${product_id}`);
  const waists = variants.flatMap(({ attributes }) => (attributes.measurements as Measurement[]).filter((field) => field.attribute_id === "114"));
  expect(waists.map(({ value }) => value)).toEqual(waists.map(() => "78"));
  // The first measurement of a size M variant, one that the template has not supplied.
  const [measured] = variants.find(({ size }) => size === "M")!.attributes.measurements as Measurement[];
  // The measured field overrides the waist's attribute and name, and the value 1 then contradicts
  // it, so nothing can be applied.
  expect(await saveAndPreview([{ ...waist("1"), ...measured, value: "1" }])).toMatchObject({ can_apply: false });
});

test("a split makes one product and pack per colour, and a repeated order no more", async () => {
  const { call, pass } = openTestCore();
  pass(20);
  const body = { pack_id: "pack-us-001" };
  const count = async () => (await call<{ total: number }>("GET", "/api/products?target_market=US")).total;
  const before = await count();
  const preview = () => call<Preview>("POST", "/api/pack-size-publish/split-preview", body);
  let { preview_hash } = await preview();
  // Reads preview_hash when it is called, so assigning a new hash further down changes what later
  // splits send.
  const split = () => call<{ items: unknown[] }>("POST", "/api/pack-size-publish/split", { ...body, preview_hash });
  const { items } = await split();
  expect(items).toHaveLength(3);
  expect(await split()).toEqual({ items });
  expect(await count()).toBe(before + 3);
  const [made] = (await call<{ items: { id: string }[] }>("GET", "/api/products?target_market=US")).items;
  await call("DELETE", `/api/products/${made?.id}`, undefined, 204);
  // The answer is equal although one of its products had been deleted; the count below shows that
  // only this one was made again.
  expect(await split()).toEqual({ items });
  expect(await count(), "what was deleted is made again").toBe(before + 3);
  await call("PATCH", "/api/packs/pack-us-001/copy", { title: "Dress", description: "Dress" });
  ({ preview_hash } = await preview());
  await split();
  // The edited copy gives a new hash. The three earlier products stay and three more are made,
  // hence 6.
  expect(await count(), "an edited pack is split anew").toBe(before + 6);
  await call("DELETE", "/api/products/product-us-001", undefined, 204);
  const [newest] = (await call<{ items: { id: string }[] }>("GET", "/api/products?target_market=US")).items;
  const [pack] = await call<MaterialPack[]>("GET", `/api/packs?product_id=${newest?.id}`);
  // With the original product gone, a picture of a split pack must still be served.
  await call("GET", `/api/packs/${pack?.id}/images/${pack?.images[0]?.id}/file`);
});
