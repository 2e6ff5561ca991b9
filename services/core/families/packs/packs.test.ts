/*
 * Tests packs from creation to supplier code through the routes of a test core: SKU and copy
 * edits, heat images, picture versions and layout changes. Each test opens its own core, so what
 * it does to the shared fixture pack reaches no other test. Most of them read the pack again after
 * a write and compare what is stored. Where a state is needed that the routes would refuse, it is
 * written straight into the store.
 */
import { expect, test } from "vitest";
import type { ManualProductDraft, ManualProductPage } from "../../../../contracts/core/manual-products";
import type { ImageLayoutPlan, ImageLayoutResult, MaterialPack, PackImageVersion } from "../../../../contracts/core/packs";
import type { RedesignScopeReply } from "../../../../contracts/core/redesign";
import { recordsOf } from "../../records";
import { openTestCore } from "../../test-core";

const PACK = "/api/packs/pack-us-001";

/**
 * Slot keys such as "main" occur once more for each colour, so tests that look one up narrow the
 * images to the first colour.
 */
function firstScope(pack: MaterialPack) {
  const [first] = pack.images;
  return pack.images.filter((image) => image.scope_key === first?.scope_key);
}

test("two overlapping creations give one pack, a later one a second", async () => {
  const { call, pass } = openTestCore();
  const create = () => call<MaterialPack>("POST", "/api/packs", { product_id: "product-us-003", auto_generate_copy: false });
  // Both requests start before either is awaited; awaiting them in turn would not test the
  // overlap.
  const [first, second] = await Promise.all([create(), create()]);
  expect(second.id).toBe(first.id);
  // The clock has to move on, or this creation could still count as a repeat of the first.
  pass(20);
  const third = await create();
  expect(third.id).not.toBe(first.id);
  const packs = await call<MaterialPack[]>("GET", "/api/packs?product_id=product-us-003");
  // The list has the newest pack first.
  expect(packs.map((pack) => pack.id)).toEqual([third.id, first.id]);
});

test("a colour goes with its last SKU, and a renamed one is renamed everywhere", async () => {
  const { call } = openTestCore();
  const pack = await call<MaterialPack>("GET", PACK);
  const [green] = pack.variants;
  const kept = pack.variants.filter((variant) => variant.color === green?.color);
  // The list sent is the complete one: variants left out are removed, here those of all other
  // colours.
  const saved = await call<MaterialPack>("PATCH", `${PACK}/variants`, {
    variants: kept.map((variant) => ({ ...variant, main_option_value: "薄荷绿" })),
  });
  expect(saved.variants.map((variant) => variant.main_option?.value)).toEqual(kept.map(() => "薄荷绿"));
  // A single label shows two things at once: the slots of the other colours are gone, and the
  // remaining ones carry the new name.
  expect(new Set(saved.images.map((image) => image.scope_label))).toEqual(new Set(["薄荷绿"]));
  // A pack can't be emptied of its SKUs this way.
  await call("PATCH", `${PACK}/variants`, { variants: [] }, 422);
});

// The third column is what must be stored; undefined means that the change is refused with 422.
// The second colour's name has a leading space, so it is a duplicate only once trimmed.
test.each<[string, object, object | undefined]>([
  ["a price with a Chinese point", { price: "12。9" }, { price: "12.9" }],
  ["a price in full-width digits", { price: "１２．５" }, { price: "12.5" }],
  ["no number", { price: "=1+1" }, undefined],
  ["no price", { price: "" }, undefined],
  ["a price below zero", { price: "-5" }, undefined],
  ["part of a piece", { stock_quantity: 3.7 }, undefined],
  ["a stock below zero", { stock_quantity: -1 }, undefined],
  ["an unknown stock", { stock_quantity: null }, { stock_quantity: null }],
  ["a second colour of the same name", { main_option_value: " 豆沙粉" }, undefined],
  ["a colour without a name", { main_option_value: " " }, undefined],
])("%s: read as the seller means it, or refused with a sentence", async (_, change, stored) => {
  const { call } = openTestCore();
  const pack = await call<MaterialPack>("GET", PACK);
  // The change goes to the first row alone, since spreading false adds nothing. It comes last so
  // that it can override main_option_value.
  const variants = pack.variants.map((variant, index) => ({ ...variant, main_option_value: variant.color, ...(index === 0 && change) }));
  const answer = await call<MaterialPack & { detail: string }>("PATCH", `${PACK}/variants`, { variants }, stored ? 200 : 422);
  // A refusal must carry a detail with at least one Chinese character, not just a status.
  if (stored) expect(answer.variants[0]).toMatchObject(stored);
  else expect(answer.detail).toMatch(/[\u4e00-\u9fff]/);

  // The product's own variants are held to the same rules, except for the colour names, which only
  // the pack's rows send in this form.
  if ("main_option_value" in change) return;
  const products = "/api/products/product-us-001/variants";
  const [own] = await call<object[]>("GET", products);
  await call("PATCH", products, { variants: [{ ...own, ...change }] }, stored ? 200 : 422);
  if (stored) expect((await call<object[]>("GET", products))[0]).toMatchObject(stored);
});

test("what was collected and left alone never refuses a save", async () => {
  const { call, core } = openTestCore();
  const { packs, products, variants } = recordsOf(core.store);
  // Goes into the store directly, past the checks of the copy route.
  const odd = { title: "", description: "长".repeat(8001) };
  const pack = packs.get("pack-us-001")!;
  // The source page named two colours alike and one SKU without a price.
  packs.put({ ...pack, ...odd, variants: pack.variants.map((variant) => ({ ...variant, price: "", main_option: { group: "颜色", value: "同名" } })) });
  // A price with two points is no number, yet it must not block a later save of other fields.
  products.patch("product-us-001", { title: "", price: "12.345.6" });
  for (const variant of variants.all()) if (variant.product_id === "product-us-001") variants.patch(variant.id, { price: "" });

  // Sends the rows back as stored, apart from the stock of the first. The empty prices and equal
  // colour names count as unchanged, whereas the same values are refused when a seller enters
  // them.
  const rows = (list: object[]) => list.map((row, index) => ({ ...row, main_option_value: "同名", ...(index === 0 && { stock_quantity: 7 }) }));
  expect(await call("PATCH", `${PACK}/variants`, { variants: rows(packs.get(pack.id)!.variants) })).toMatchObject({ variants: [{ stock_quantity: 7 }, ...pack.variants.slice(1).map(() => ({}))] });
  // Only the title is new here; the long description goes along unchanged and is accepted.
  await call("PATCH", `${PACK}/copy`, { ...odd, title: "新标题" });
  // The title was empty at the start too, but it has a value by now, so emptying it is a change
  // and is refused.
  await call("PATCH", `${PACK}/copy`, { ...odd, title: "" }, 422);

  const product = "/api/products/product-us-001";
  await call("PATCH", `${product}/variants`, { variants: rows(await call<object[]>("GET", `${product}/variants`)) });
  // The whole product is sent back, odd title and price included, with only the description
  // changed.
  await call("PATCH", product, { ...(await call<object>("GET", product)), description: "新描述" });
});

test("a product's change reaches its pack, except where the seller has set the pack's own value", async () => {
  const { call } = openTestCore();
  const [product, variants] = ["/api/products/product-us-001", "/api/products/product-us-001/variants"];
  // Changes the product's first rows by position, one for each entry, and returns the variants of
  // the pack as they are afterwards.
  const change = async (changes: object[]) => {
    const own = await call<object[]>("GET", variants);
    await call("PATCH", variants, { variants: changes.map((values, index) => ({ ...own[index], ...values })) });
    return (await call<MaterialPack>("GET", PACK)).variants;
  };
  const before = await call<MaterialPack>("GET", PACK);
  // The seller sets price and status in the first row. The other rows go back as they were, which
  // must not turn their values into the seller's own.
  await call("PATCH", `${PACK}/variants`, {
    variants: before.variants.map((variant, index) => ({
      ...variant, main_option_value: variant.color, ...(index === 0 && { price: "30", status: "资料包手动" }),
    })),
  });

  // The second row's currency goes with its price; the first keeps both, however often the product's price moves.
  for (const price of ["30", "77.35"]) {
    // In the first round the product's price equals the seller's 30. The second round shows that
    // this match has not made the pack follow the product again.
    const [first, second] = await change([{ price, price_currency: "EUR", stock_quantity: 5, status: "disabled" }, { price, price_currency: "EUR" }]);
    // Only the price is held back: stock was never set in the pack, and the newer "disabled" of
    // the product replaces the status that the seller gave.
    expect(first).toMatchObject({ price: "30", price_currency: "USD", stock_quantity: 5, status: "disabled" });
    // The product's second row was sent without a stock, so the pack keeps the one it had.
    expect(second).toMatchObject({ price, price_currency: "EUR", stock_quantity: before.variants[1]?.stock_quantity });
  }

  // The description is sent unchanged and so doesn't count as the pack's own; the product's new
  // one still gets through below.
  await call("PATCH", `${PACK}/copy`, { title: "Own title", description: before.description });
  await call("PATCH", product, { title: "新标题", description: "新描述" });
  expect(await call("GET", PACK)).toMatchObject({ title: "Own title", description: "新描述" });
});

// Each row lists the states that the product goes through after the pack has resold the SKU. In
// the second, the product sells again and then sells out anew, which must reach the pack although
// it was sold out at the start.
test.each([
  [["disabled"], "disabled"],
  [["手动", "sold_out"], "sold_out"],
  [["手动", "disabled"], "disabled"],
])("a SKU that the pack alone has sold again, and that is %o at the product then, is %s in the pack", async (states, after) => {
  const { call } = openTestCore();
  const variants = "/api/products/product-us-001/variants";
  const setState = async (status: string) => {
    const [first, ...others] = await call<object[]>("GET", variants);
    await call("PATCH", variants, { variants: [{ ...first, status }, ...others] });
    return (await call<MaterialPack>("GET", PACK)).variants;
  };
  // The product is sold out first, so that the pack's own status below departs from the product's.
  const [first, ...others] = (await setState("sold_out")).map((variant) => ({ ...variant, main_option_value: variant.color }));
  await call("PATCH", `${PACK}/variants`, { variants: [{ ...first, status: "资料包手动", stock_quantity: 25 }, ...others] });
  for (const state of states) await setState(state);
  // The later state replaces the status, but the stock that the seller typed remains 25.
  expect((await call<MaterialPack>("GET", PACK)).variants[0]).toMatchObject({ status: after, stock_quantity: 25 });
});

// Runs one scenario in both orders on separate cores and compares the results.
test("SKUs typed before the pack or after it lead to the same pack, with pictures for each colour", async () => {
  const packsOf = async (isPackFirst: boolean) => {
    const { call, core } = openTestCore();
    const { id } = recordsOf(core.store).products.all().find(({ title }) => title.includes("单款现货"))!;
    const create = () => call<MaterialPack>("POST", "/api/packs", { product_id: id });
    const early = isPackFirst ? await create() : undefined;
    // Two colours with two sizes each give four SKUs: 红S, 红M, 蓝S and 蓝M.
    const variants = ["红", "蓝"].flatMap((value) => ["S", "M"].map((size) => ({
      sku_code: value + size, price: "9.9", price_currency: "USD", stock_quantity: 3, stock_text: "3", status: "手动",
      options: [{ group: "颜色", value, source_value_id: `c-${value}`, sale_role: "main" }, { group: "尺码", value: size, sort_order: 1, sale_role: "secondary" }],
    })));
    await call("PUT", `/api/products/${id}/variants/manual`, { variants });
    // A pack made early is read again under its id, as typing the SKUs has to bring it up to date.
    const pack = early ? await call<MaterialPack>("GET", `/api/packs/${early.id}`) : await create();
    // The pack's rows are saved once more with another price, so the comparison also covers the
    // pictures after an ordinary save.
    const rows = pack.variants.map((variant) => ({ ...variant, main_option_value: variant.color, price: "12" }));
    await call("PATCH", `/api/packs/${pack.id}/variants`, { variants: rows });
    const plan = await call<ImageLayoutPlan>("GET", `/api/packs/${pack.id}/image-layout?scope_key=c-红`);
    const heat = pack.images.filter((image) => image.slot_key === "heat_1").map((image) => image.file_path);
    // Leaves out ids that belong to one core: SKUs are named by their code, so two runs can be
    // compared directly.
    return {
      colours: new Set(heat).size,
      sources: plan.sources.map((source) => source.key),
      slots: pack.images.map(({ scope_key, scope_label, slot_key, asset_id, status, sort_order, source_variant_snapshot_ids: ids }) =>
        [scope_key, scope_label, slot_key, asset_id, status, sort_order, ids.map((own) => pack.variants.find((variant) => variant.id === own)?.sku_code)]),
    };
  };
  const skusFirst = await packsOf(false);
  expect(await packsOf(true)).toEqual(skusFirst);
  // Two colours share no first heat picture, and the 22 slots are 11 for each of them.
  expect(skusFirst).toMatchObject({ colours: 2, sources: { length: 4 }, slots: { length: 22 } });
  // Index 11 is the first slot of the second colour, as the first colour takes 0 to 10. It shows
  // the first source and refers only to the blue SKUs.
  expect(skusFirst.slots[11]).toEqual(["c-蓝", "蓝", "main", skusFirst.sources[0], "已生成", 11, ["蓝S", "蓝M"]]);
});

test("pictures that the seller has chosen before he types SKUs stay, for each colour", async () => {
  const { call, core } = openTestCore();
  const { id } = recordsOf(core.store).products.all().find(({ title }) => title.includes("单款现货"))!;
  const pack = await call<MaterialPack>("POST", "/api/packs", { product_id: id });
  const slotOf = ({ images }: MaterialPack, key: string) => images.filter((image) => image.slot_key === key);
  const [main, heat] = ["main", "heat_1"].map((key) => slotOf(pack, key)[0]!);
  expect((await call<ImageLayoutPlan>("GET", `/api/packs/${pack.id}/image-layout`)).sources).toHaveLength(4);
  const { targets } = await call<RedesignScopeReply>("POST", "/api/ai-redesign/scope", { pack_ids: [pack.id] });
  // Before any SKU exists, the redesign targets already start from the pictures in the first four
  // slots.
  expect(targets.map((target) => target.selected_source_asset_id)).toEqual(pack.images.slice(0, 4).map((image) => image.asset_id));
  // The main picture becomes the one shown in the first detail slot, a choice that can be
  // recognised later by its asset id.
  await call("POST", `/api/packs/${pack.id}/images/${main!.id}/replace`, { asset_id: slotOf(pack, "detail")[0]!.asset_id });
  await call("POST", `/api/packs/${pack.id}/images/${heat!.id}/clear`);
  // No source_value_id here, unlike in the test above: the colours are known only by name.
  const variants = ["红", "蓝"].map((value) => ({ sku_code: value, price: "9.9", price_currency: "USD", stock_quantity: 3, stock_text: "3", status: "手动", options: [{ group: "颜色", value, sale_role: "main" }] }));
  await call("PUT", `/api/products/${id}/variants/manual`, { variants });
  const filled = await call<MaterialPack>("GET", `/api/packs/${pack.id}`);
  const detail = slotOf(filled, "detail")[0]!.asset_id;
  // The first colour takes over the existing slot with its id and both versions. The second gets a
  // new slot, which starts at one version with the chosen picture.
  expect(slotOf(filled, "main")).toMatchObject([{ id: main!.id, asset_id: detail, version_count: 2 }, { asset_id: detail, version_count: 1 }]);
  // The seller's clearing counts as a choice too, so neither colour gets a heat picture there.
  expect(slotOf(filled, "heat_1")).toMatchObject([{ file_path: "" }, { file_path: "" }]);
});

test("a new pack gets heat images and its copy as the settings say", async () => {
  const { call, core, pass } = openTestCore();
  // The settings stay in force from one call to the next, and the clock moves on so that each call
  // yields a new pack.
  const create = async (settings: object) => {
    await call("PATCH", "/api/settings/model", settings);
    pass(20);
    const { images, title } = await call<MaterialPack>("POST", "/api/packs", { product_id: "product-us-001" });
    const heat = images.filter((image) => image.slot_key.startsWith("heat_"));
    // all holds the pictures of all heat slots, heat only the first one of each colour.
    return { title, all: heat.map((image) => image.file_path), heat: heat.filter((image) => image.slot_key === "heat_1").map((image) => image.file_path) };
  };
  const own = await create({ heat_map_assignment_rule: "different" });
  expect(own.title).toMatch(/[\u4e00-\u9fff]/);
  // Under "different" there are as many pictures as colours.
  expect(new Set(own.heat).size).toBe(own.heat.length);
  const shared = await create({ heat_map_assignment_rule: "same", auto_rewrite_pack_copy_enabled: true });
  // The rewritten title has only printable ASCII characters, so the collected Chinese one is gone.
  expect(shared.title).toMatch(/^[ -~]+$/);
  expect(new Set(shared.heat).size).toBe(1);
  // What the seller adds has one picture each, and is taken first.
  const { heatMaps } = recordsOf(core.store);
  // With one picture left to each entry, filling four heat slots takes four entries.
  for (const item of heatMaps.all()) heatMaps.patch(item.id, { images: item.images.slice(0, 1) });
  // The "same" rule from the previous call still holds, so all colours share the same four
  // pictures.
  expect(new Set((await create({ auto_rewrite_pack_copy_enabled: false })).all).size).toBe(4);
  // With heat maps switched off the slots are still there, but their paths are empty.
  expect(new Set((await create({ heat_map_enabled: false })).heat)).toEqual(new Set([""]));
});

test("filling up missing heat images replaces none, filling all of them does", async () => {
  const { call } = openTestCore();
  const { product_id, images } = await call<MaterialPack>("GET", PACK);
  // One slot gets a picture of the product and the other is emptied, so that the two modes can be
  // told apart.
  const [own, cleared] = images.filter((image) => image.slot_key.startsWith("heat_"));
  await call("POST", `${PACK}/images/${own!.id}/replace`, { asset_id: "product-us-001-a3" });
  await call("POST", `${PACK}/images/${cleared!.id}/clear`);
  const fill = async (mode: string) => {
    await call("POST", "/api/packs/heat-maps/generate", { target_market: "US", product_ids: [product_id], mode });
    const after = (await call<MaterialPack>("GET", PACK)).images;
    return [own, cleared].map((slot) => after.find((image) => image.id === slot!.id));
  };
  // The seller's picture stays, and the cleared slot gets a file from the library.
  expect(await fill("missing")).toMatchObject([{ asset_id: "product-us-001-a3" }, { file_path: expect.stringContaining("heat-maps/") }]);
  // Heat pictures are files without an asset, so null shows that the seller's picture has been
  // replaced.
  expect(await fill("all")).toMatchObject([{ asset_id: null }, {}]);
});

test("filling up shows no heat image twice in a colour while the library has others", async () => {
  const { call, core } = openTestCore();
  const { heatMaps } = recordsOf(core.store);
  const entries = heatMaps.all().filter((item) => item.target_market === "US" && item.status === "启用");
  // Five entries of one picture each: which of them is the least used changes with every use.
  for (const [index, item] of entries.entries()) heatMaps.patch(item.id, { images: item.images.slice(0, 1), usage_count: 0, status: index < 5 ? "启用" : "禁用" });
  const fill = (mode: string) => call("POST", "/api/packs/heat-maps/generate", { target_market: "US", product_ids: ["product-us-001"], mode });
  const heatOf = async () => firstScope(await call<MaterialPack>("GET", PACK)).filter((image) => image.slot_key.startsWith("heat_"));
  await fill("all");
  // Clears and refills each slot in turn. Three of the five pictures are still shown then, so the
  // fill must take one of the other two; a repeat would bring the set down to 3.
  for (const slot of await heatOf()) {
    await call("POST", `${PACK}/images/${slot.id}/clear`);
    await fill("missing");
    expect(new Set((await heatOf()).map((image) => image.file_path)).size).toBe(4);
  }
});

test("a cleared picture is no current version, so it can be taken back", async () => {
  const { call } = openTestCore();
  const [main] = firstScope(await call<MaterialPack>("GET", PACK));
  const slot = `${PACK}/images/${main?.id}`;
  await call("POST", `${slot}/clear`);
  const [version] = await call<PackImageVersion[]>("GET", `${slot}/versions`);
  // The version outlives the clearing, but it is no longer marked as what the slot shows.
  expect(version?.is_current).toBe(false);
  const restored = await call<MaterialPack>("POST", `${slot}/versions/${version?.id}/rollback`);
  expect(restored.images.find((image) => image.id === main?.id)?.asset_id).toBe(main?.asset_id);
});

test("every change of a picture is a version, and going back makes one more", async () => {
  const { call } = openTestCore();
  const [main] = firstScope(await call<MaterialPack>("GET", PACK));
  const slot = `${PACK}/images/${main?.id}`;
  const current = async () => (await call<MaterialPack>("GET", PACK)).images.find((image) => image.id === main?.id);
  // Makes version 2; version 1 is the picture that the slot started with.
  await call("POST", `${slot}/replace`, { asset_id: "product-us-001-a3" });
  const versions = await call<PackImageVersion[]>("GET", `${slot}/versions`);
  // The list runs from newest to oldest, so index 1 is the first version.
  await call("POST", `${slot}/versions/${versions[1]?.id}/rollback`);
  // Going back makes version 3 with the first picture, while initial_version_id still names the
  // original version.
  expect(await current()).toMatchObject({
    asset_id: main?.asset_id, version_count: 3, initial_version_id: main?.initial_version_id, status: "已生成",
  });
  expect((await call<PackImageVersion[]>("GET", `${slot}/versions`)).map((version) => version.is_current)).toEqual([true, false, false]);
  // A picture of another product is refused.
  await call("POST", `${slot}/replace`, { asset_id: "product-us-002-a1" }, 409);
});

test("a repeated layout operation is answered, not repeated; a stale one is refused", async () => {
  const { call } = openTestCore();
  const scope = firstScope(await call<MaterialPack>("GET", PACK));
  const main = scope.find((image) => image.slot_key === "main");
  const detail = scope.find((image) => image.slot_key === "detail");
  const address = `${PACK}/image-layout`;
  // Taken before the swap, so it describes the layout that the order refers to and is out of date
  // once the order is carried out.
  const { fingerprint } = await call<ImageLayoutPlan>("GET", `${address}?scope_key=${main?.scope_key}`);
  const order = {
    request_id: "r1", scope_key: main?.scope_key, fingerprint, action: "swap", target_image_id: main?.id, source_image_id: detail?.id,
  };
  // The same order is sent twice. A swap carried out twice would undo itself, so finding the
  // pictures still exchanged proves that the second call was only answered.
  for (const attempt of ["first", "after a lost answer"]) {
    const { pack, operation } = await call<ImageLayoutResult>("POST", address, order);
    expect(operation, attempt).toEqual({ request_id: "r1", action: "swap" });
    const shown = (id?: string) => pack.images.find((image) => image.id === id)?.asset_id;
    expect([shown(main?.id), shown(detail?.id)], attempt).toEqual([detail?.asset_id, main?.asset_id]);
  }
  // A new request_id makes it a new order, and its fingerprint is from before the swap.
  await call("POST", address, { ...order, request_id: "r2" }, 409);
});

test("a supplier code is confirmed only as previewed and never given twice", async () => {
  const { call } = openTestCore();
  const address = `${PACK}/supplier-code`;
  const plan = await call<{ fingerprint: string; revision: number }>("POST", `${address}/preview`, { code: "SUMMER-1" });
  // The confirmation repeats the code and carries both the revision and the fingerprint from the
  // preview.
  const confirmation = { code: "SUMMER-1", confirmed: true, expected_revision: plan.revision, fingerprint: plan.fingerprint };
  await call("POST", `${address}/confirm`, { ...confirmation, fingerprint: "other" }, 409);
  expect(await call("POST", `${address}/confirm`, confirmation)).toMatchObject({ code: "SUMMER-1", revision: 1, inherited: false });
  // The first confirmation has raised the revision, so the same one no longer fits.
  await call("POST", `${address}/confirm`, confirmation, 409);
  // Codes are compared without regard to case, and across packs.
  await call("POST", "/api/packs/pack-us-002/supplier-code/preview", { code: "summer-1" }, 409);
  await call("POST", `${address}/preview`, { code: "有空格 1" }, 422);

  // An own product's orders are led back by its code too. A refused one can still be changed.
  const { items } = await call<ManualProductPage>("GET", "/api/manual-products");
  const own = await call<ManualProductDraft>("POST", `/api/manual-products/${items.find(({ data }) => data.title.includes("托特包"))?.id}/copy`);
  // Each PUT raises the revision by one, and prepare is called with the raised number. The second
  // round counts on from there, which works only because the refused prepare has left the revision
  // alone.
  for (const [index, [merchant_code, status]] of ([["summer-1", 409], ["OWN-1", 200]] as const).entries()) {
    await call("PUT", `/api/manual-products/${own.id}`, { revision: own.revision + index, data: { merchant_code } });
    await call("POST", `/api/manual-products/${own.id}/prepare?revision=${own.revision + index + 1}`, undefined, status);
  }
  // The check runs the other way too: a code held by an own product is not available to a pack.
  await call("POST", `${address}/preview`, { code: "own-1" }, 409);
});
