/*
 * Checks through the test core's routes what a split-off part keeps from the whole and that a
 * store does not get the same goods twice. The helpers pick a product in two colours, split it,
 * and turn a publication or its refusal into one string, so that the tests can compare both alike.
 * Where a route does not give the ids or the state needed, the tests read or change the stored
 * records directly.
 */
import { expect, test } from "vitest";
import type { MaterialPack } from "../../../contracts/core/packs";
import type { PublicationRecord, PublishDraft } from "../../../contracts/core/publication";
import { recordsOf, type StoredPack } from "../records";
import { openTestCore, type TestCore, work } from "../test-core";
import { originOf } from "../publishing/source-publication";
import { picturePath } from "./slots";
import { supplierCodesOf } from "./supplier-codes";

const DRAFTS = "/api/shein/publish/drafts";

/** A product of the account's guard in two colours that has not been published. */
function freePack({ core }: TestCore): StoredPack {
  const { importSources, packs, products } = recordsOf(core.store);
  // The test data must hold such a product: without one, find gives undefined and the tests fail
  // as soon as they use it.
  return packs.all().find(({ product_id, title, variants }) =>
    title && products.get(product_id)?.workflow_status === "采集成功" && products.get(product_id)?.target_market === "US" &&
    importSources.get(`${product_id}-source`)?.source_platform === "SHEIN" && new Set(variants.map(({ color }) => color)).size === 2)!;
}

async function splitByColour({ call, core }: TestCore, pack_id: string): Promise<StoredPack[]> {
  const { preview_hash } = await call<{ preview_hash: string }>("POST", "/api/pack-size-publish/split-preview", { pack_id });
  // The ids are noted before the split, so that what is new afterwards can be told from the packs
  // that were there.
  const known = new Set(recordsOf(core.store).packs.all().map(({ id }) => id));
  await call("POST", "/api/pack-size-publish/split", { pack_id, preview_hash });
  return recordsOf(core.store).packs.all().filter(({ id }) => !known.has(id));
}

const order = ({ call }: TestCore, pack: StoredPack, store_credential_id: string) =>
  call<PublishDraft>("POST", DRAFTS, { pack_id: pack.id, store_credential_id, publish_inventory: 40, publish_price_multiplier: 2 });

/** What came of it, or why it was refused at once. */
async function publish(open: TestCore, pack: StoredPack, store = "store-us-1"): Promise<string> {
  // A refusal while ordering or queueing arrives as an exception; its message is returned in place
  // of a status, so callers need no error handling.
  try {
    const { id } = await order(open, pack, store);
    await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, { confirm_live_submit: true });
    // The background work has to run before the records are read, since queueing alone does not
    // bring the publication to its outcome.
    await work(open, 60);
    const { items } = await open.call<{ items: PublicationRecord[] }>("GET", "/api/shein/publish/records?page_size=100");
    const record = items.find(({ source_id }) => source_id === id);
    // An empty error message leaves "成功 " with a space at its end; trim makes it equal to "成功".
    return `${record?.display_status} ${record?.error_message}`.trim();
  } catch (error) {
    return (error as Error).message;
  }
}

test("a part keeps the site's copy, the seller's pictures and where it was collected, also when the whole is deleted", async () => {
  const open = openTestCore();
  const { call, core } = open;
  const { id, product_id, images } = freePack(open);
  const [main, showcase, scene] = images;
  await call("PUT", `/api/packs/${id}/localizations/US`, { language: "en", title: "Linen dress", description: "Cool" });
  await call("POST", `/api/packs/${id}/images/${main!.id}/replace`, { asset_id: scene!.asset_id });
  await call("POST", `/api/packs/${id}/images/${showcase!.id}/clear`);
  // The path begins with "packs/", the prefix that makes splitOff copy a slot's file, so this slot
  // tests that branch while the first one tests copied assets.
  const drawn = { file_path: `packs/${id}/drawn.svg`, asset_id: null };
  core.files.write(drawn.file_path, "<svg>drawn</svg>");
  const pack = await call<StoredPack>("GET", `/api/packs/${id}`);
  recordsOf(core.store).packs.patch(id, { images: pack.images.map((slot) => (slot.id === scene!.id ? { ...slot, ...drawn } : slot)) });
  const pictureOf = (slot: MaterialPack["images"][number]) => Buffer.from(core.files.read(picturePath(core, slot))).toString("base64");
  // This reads the scene as it was picked, before the drawing was put in. It is the asset that the
  // main slot was given above, so the part's first picture must equal it.
  const wanted = pictureOf(scene!);

  const [part] = await splitByColour(open, id);
  // The whole goes before the part's pictures are read: a part that still pointed to the old files
  // would fail here.
  await call("DELETE", `/api/products/${product_id}`, undefined, 204);
  // Half of the slots is expected because a part takes the slots that name its own variants, and
  // there are two colours.
  expect(part).toMatchObject({ localizations: [{ market_code: "US", title: "Linen dress" }], images: { length: images.length / 2 } });
  const [first, second, third] = part!.images;
  // In order: the replaced picture, the cleared slot that stays empty, and the drawn file.
  expect([pictureOf(first!), second!.status, pictureOf(third!)]).toEqual([wanted, "待生成", Buffer.from("<svg>drawn</svg>").toString("base64")]);
  expect(await call("GET", `/api/imports/sources?product_id=${part!.product_id}`)).toMatchObject([{ source_platform: "SHEIN" }]);
});

test("a part is published under the whole's title until it is renamed in the library, unless the seller has named its pack", async () => {
  const open = openTestCore();
  const { id, description } = freePack(open);
  const { packs, products } = recordsOf(open.core.store);
  // The first PATCH sends the product's title unchanged with a new description, so the pack must
  // keep the whole's title and take the description. The second one really renames the product and
  // shows whether the pack follows.
  const renamedPart = async () => {
    const [part] = await splitByColour(open, id);
    const { title } = products.get(part!.product_id)!;
    await open.call("PATCH", `/api/products/${part!.product_id}`, { title, description: "Airy" });
    expect(packs.get(part!.id)).toMatchObject({ title: packs.get(id)!.title, description: "Airy" });
    await open.call("PATCH", `/api/products/${part!.product_id}`, { title: "Renamed", description });
    return open.call("GET", `/api/packs/${part!.id}`);
  };
  expect(await renamedPart()).toMatchObject({ title: "Renamed" });
  // With a title of its own the pack no longer matches its product's title, so splitOff leaves
  // shared_title unset and the later rename must not reach the part.
  await open.call("PATCH", `/api/packs/${id}/copy`, { title: "Linen dress", description });
  expect(await renamedPart()).toMatchObject({ title: "Linen dress" });
});

test("each part goes to a store once, however it is split, and the rest after it", async () => {
  const open = openTestCore();
  const whole = freePack(open);
  const [red, blue] = await splitByColour(open, whole.id);
  expect(await publish(open, red!)).toBe("成功");
  // The whole contains the red goods that are now on sale, so it is refused until it has a new
  // main code.
  expect(await publish(open, whole)).toContain("设置新货号");

  supplierCodesOf(open.core).put({ id: whole.id, revision: 2, code: "ANEW", allow_confirmed_republication: true });
  // Builds just enough of a publication to ask whether its supplier code has the seller's leave; a
  // code other than the stored one must give undefined.
  const leaveOf = (supplier_code: string) => originOf(open.core, { ...whole, pack_id: whole.id, form: { supplier_code } }).confirmedRepublication?.supplierCode;
  expect([leaveOf("ANEW"), leaveOf("OLD")], "an older publication isn't the one that the seller allowed").toEqual(["ANEW", undefined]);
  // The leave is taken back, so that the checks below run without it.
  supplierCodesOf(open.core).remove(whole.id);

  // The second colour fails for its specifications and becomes a product for each SKU.
  const skusOf = async (pack: StoredPack, store: string) => {
    const { packs } = recordsOf(open.core.store);
    const known = new Set(packs.all().map(({ id }) => id));
    packs.patch(pack.id, { variants: pack.variants.map((variant) => ({ ...variant, stock_quantity: 9, status: "快照" })) });
    const { id } = await order(open, pack, store);
    await open.call("POST", `${DRAFTS}/${id}/split-packs`, {});
    // The packs that were not known before are the ones made for the single SKUs.
    return packs.all().filter((entry) => !known.has(entry.id));
  };
  const [small, medium] = await skusOf(blue!, "store-us-1");
  expect([await publish(open, small!), await publish(open, medium!)]).toEqual(["成功", "成功"]);
  // The overlap counts in this direction too: the colour is refused once its SKUs have gone out by
  // themselves.
  expect(await publish(open, blue!), "its SKUs are on sale").toContain("已发布到此店铺");
  // The draft to split names store-us-7, while the publication below goes to the default
  // store-us-1, where red is already on sale.
  const [again] = await skusOf(red!, "store-us-7");
  expect(await publish(open, again!), "its colour is on sale").toContain("已发布到此店铺");

  await open.call("PATCH", `/api/packs/${whole.id}/copy`, { title: "Dress", description: "Dress" });
  // The new product has another id but the same part id as red, since partOf hashes the whole's
  // group with the colour's options and leaves the product's id out.
  const [anew] = await splitByColour(open, whole.id);
  expect(await publish(open, anew!), "split off a second time").toContain("已发布到此店铺");
});
