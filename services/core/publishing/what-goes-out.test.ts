/*
 * Drives publications from the seller's order to the gateway and checks the payload that arrives
 * at `publish_or_edit`, along with what the seller is shown. A test takes an unpublished pack from
 * a fresh test core, may wrap the gateway to record payloads or fail an operation, and starts one
 * of four routes. Ordering mostly just queues, so `work` has to run before a result can be
 * expected. The gateway must be wrapped before that work, because earlier payloads aren't
 * recorded.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import type { FullManagedPublishView } from "../../../contracts/core/full-managed-publish";
import type { ManualProductPage } from "../../../contracts/core/manual-products";
import type { PackVariant } from "../../../contracts/core/packs";
import type { PublicationBatchAccepted, PublicationRecord, PublishDraft } from "../../../contracts/core/publication";
import type { Core } from "../core";
import { GatewayError } from "../gateway";
import { supplierCodesOf } from "../packs/supplier-codes";
import { recordsOf, type StoredPack } from "../records";
import { openTestCore, type TestCore, work } from "../test-core";
import { type FormImage, skcImages } from "./build-form";
import type { SizeRow } from "./size-table";
import { draftsOf, opportunityTasksOf } from "./publication-store";

const STORE = "store-us-1";
const DRAFTS = "/api/shein/publish/drafts";
const BATCHES = "/api/shein/publish/batches";
const TASKS = "/api/shein/opportunity-publish/tasks";
const CONFIRMED = { confirm_live_submit: true };

/** A product in two colours that has not been published. */
function freePack({ core }: TestCore): StoredPack {
  const { packs, products } = recordsOf(core.store);
  const isFree = ({ product_id }: StoredPack) => {
    const product = products.get(product_id);
    return product?.workflow_status === "采集成功" && product.target_market === "US";
  };
  // Several tests take a second colour out of the form or compare the two, so a pack with exactly
  // two colours is required. The `!` hides an absent match: if the fixture had no such pack, the
  // test would fail later, at the first use of it.
  return packs.all().find((pack) => isFree(pack) && pack.title && new Set(pack.variants.map((variant) => variant.color)).size === 2)!;
}

interface SentSku {
  supplier_sku: string;
  price_info_list?: { base_price: string; currency: string }[];
  cost_info?: { cost_price: string; currency: string };
  stock_info_list: { inventory_num: number }[];
}
/**
 * The part of a `publish_or_edit` payload that the tests look at. `watch` casts to it without
 * checking, so a payload of another shape shows up as undefined values in an expectation and not
 * as a type error.
 */
interface Sent {
  supplier_code: string;
  multi_language_name_list: { name: string }[];
  multi_language_desc_list: { name: string }[];
  skc_list: { supplier_code: string; sku_list: SentSku[] }[];
}

/** What the member service receives from now on. `answer` may fail a SHEIN operation on its way. */
function watch({ core: { gateway } }: TestCore, answer: (operation: string) => void = () => undefined): Sent[] {
  const sent: Sent[] = [];
  // The function is taken off the gateway and later called without it, so this works as long as
  // `command` doesn't depend on `this`. A second wrapper would call the first.
  const { command } = gateway;
  gateway.command = (...call) => {
    // Runs before the payload is recorded. When `answer` throws, the operation fails and nothing
    // is added to `sent`, so the tests can count refused attempts as not sent.
    answer(call[1]);
    if (call[1] === "publish_or_edit") sent.push(call[2] as Sent);
    return command(...call);
  };
  return sent;
}

/**
 * Gives [code, price, currency, stock] for each SKU across all colours, from the first price and
 * the first stock entry. Without a price list the price is NaN, since Number(undefined) is NaN,
 * and the comparison fails visibly.
 */
const skusOf = ({ skc_list }: Sent) => skc_list.flatMap((skc) => skc.sku_list.map(({ supplier_sku, price_info_list: [price] = [], stock_info_list: [stock] }) =>
  [supplier_sku, Number(price?.base_price), price?.currency, stock?.inventory_num]));

/**
 * Looks a record up by its product, whether a draft or an opportunity task stands behind it. The
 * first match on one page of 100 is taken, so a test with several records for one product can't
 * tell them apart this way.
 */
const recordOf = async ({ call }: TestCore, { product_id }: Pick<StoredPack, "product_id">) =>
  (await call<{ items: PublicationRecord[] }>("GET", "/api/shein/publish/records?page_size=100")).items
    .find(({ draft, opportunity_task }) => (draft ?? opportunity_task)?.product_id === product_id)!;

/**
 * What `start` answers is handed back to `retry`, because a batch is resumed by its own id. The
 * two single routes ignore it and go by the record's `source_id`, which is why some tests pass
 * undefined there.
 */
interface Route {
  start(open: TestCore, pack: StoredPack, store?: string): Promise<unknown>;
  retry(open: TestCore, started: unknown, record: PublicationRecord): Promise<unknown>;
}

/**
 * The expected figures follow from these: a source price of 71.2 becomes 142.4, and each SKU goes
 * out with a stock of 40 whatever the pack itself has.
 */
const WISHES = { publish_inventory: 40, publish_price_multiplier: 2 };
/**
 * The order names the product and not the pack. A test that has to publish one particular pack of
 * a product uses the draft route, which takes a `pack_id`.
 */
const orderOf = ({ product_id }: StoredPack, store: string) =>
  ({ ...CONFIRMED, ...WISHES, product_ids: [product_id], store_credential_ids: [store], publish_inventory_rule: "custom", minimum_source_stock: 1 });
const batchOf = (mode: string): Route => ({
  // Each start carries a new request_id, so starting twice makes two separate requests. Going on
  // with an existing batch needs `retry` and the batch's id.
  start: ({ call }, pack, store = STORE) => call("POST", BATCHES, { ...orderOf(pack, store), mode, request_id: randomUUID() }),
  retry: ({ call }, batch) => call("POST", `${BATCHES}/${(batch as PublicationBatchAccepted).id}/resume`, CONFIRMED),
});

const ROUTES: Record<string, Route> = {
  素材包普通发布: {
    async start({ call }, { id }, store = STORE) {
      const draft = await call<PublishDraft>("POST", DRAFTS, { ...WISHES, pack_id: id, store_credential_id: store });
      // Creating the draft doesn't start it; this second call puts it in the queue. The retry
      // below is the same call for the existing draft.
      return call("POST", `${DRAFTS}/${draft.id}/pipeline/queue`, CONFIRMED);
    },
    retry: ({ call }, _started, { source_id }) => call("POST", `${DRAFTS}/${source_id}/pipeline/queue`, CONFIRMED),
  },
  素材包机会发布: {
    start: ({ call }, pack, store = STORE) => call("POST", TASKS, orderOf(pack, store)),
    retry: ({ call }, _started, { source_id }) => call("POST", `${TASKS}/${source_id}/retry`),
  },
  商品库普通批次: batchOf("normal"),
  商品库机会批次: batchOf("opportunity"),
};
const NAMES = Object.keys(ROUTES);

/** What a seller may change before a first attempt or between two: the second to fourth SKU are no longer to be sold. */
async function edit({ call }: TestCore, pack: StoredPack, exchange_rate_enabled: boolean): Promise<void> {
  await call("PATCH", "/api/settings/model", { exchange_rate_enabled });
  // Index 1 is disabled, index 2 is sold out, and index 3 stays active but has no stock, which
  // covers three ways of being off sale. Index 0 gets a price in CNY so that currency conversion
  // shows in the result. From index 4 on, the variants stay active with their own prices.
  const variants = pack.variants.map(({ id, sku_code, price, price_currency, main_option }, index) => ({
    id, sku_code, price, price_currency, main_option_value: main_option?.value ?? "", stock_text: "", stock_quantity: 9,
    status: ["active", "disabled", "sold_out"][index] ?? "active",
    ...(index === 0 && { price: "71.2", price_currency: "CNY" }),
    ...(index === 3 && { stock_quantity: 0 }),
  }));
  await call("PATCH", `/api/packs/${pack.id}/variants`, { variants });
  await call("PUT", `/api/packs/${pack.id}/localizations/US`, { market_code: "US", language: "en", title: "Linen dress", description: "Cool", source: "manual" });
}

// The first SKU costs 71.2 CNY and the multiplier is 2. Without conversion the number goes out as
// it is, 71.2 × 2 = 142.4; with conversion it is 20 USD, which corresponds to a rate of 7.12. The
// attempt also decides whether the edit comes before the start or between failure and retry.
test.each(NAMES.flatMap((name) => [
  { name, attempt: "first attempt", isConverted: true, firstPrice: 20 },
  { name, attempt: "retry", isConverted: false, firstPrice: 142.4 },
]))("$name, $attempt: SHEIN gets what the seller has set and sees", async ({ name, attempt, isConverted, firstPrice }) => {
  const open = openTestCore();
  const route = ROUTES[name]!;
  const pack = freePack(open);
  const code = { code: "MYCODE9", allow_confirmed_republication: false };
  const path = `/api/packs/${pack.id}/supplier-code`;
  const { rows, fingerprint, revision } = await open.call<{ rows: { variant_id: string; sku: string }[]; fingerprint: string; revision: number }>("POST", `${path}/preview`, code);
  // Confirming repeats the fingerprint and revision that the preview returned, which ties the
  // confirmation to the codes that were shown. The preview's rows are kept, since they say which
  // code each SKU must go out with.
  await open.call("POST", `${path}/confirm`, { ...code, fingerprint, expected_revision: revision, confirmed: true });

  let isDown = attempt === "retry";
  const sent = watch(open, (operation) => {
    // Failing the category suggestion ends the first attempt before anything is published. `sent`
    // is then still empty at the retry, and the single payload expected below is that of the
    // retry.
    if (isDown && operation === "suggest_category") throw new GatewayError(409, "SHEIN_UPSTREAM_REJECTED", "类目服务不可用");
  });
  if (attempt === "first attempt") await edit(open, pack, isConverted);
  const started = await route.start(open, pack);
  await work(open, 60);
  if (attempt === "retry") {
    const failed = await recordOf(open, pack);
    expect(failed.display_status).toBe("失败");
    isDown = false;
    await edit(open, pack, isConverted);
    await route.retry(open, started, failed);
    await work(open, 60);
  }

  // Mirrors `edit`: the variants at index 1 to 3 were taken off sale, so the first and those from
  // the fifth on remain.
  const on = pack.variants.filter((_variant, index) => index === 0 || index > 3);
  // The index counts within `on` and not within the pack; the two agree just for the first entry.
  // The other prices are doubled and rounded to cents, as in 12.345 × 2 = 24.69.
  const priceOf = (index: number) => (index === 0 ? firstPrice : Number((Number(on[index]!.price) * 2).toFixed(2)));
  const wanted = on.map(({ id }, index) => [rows.find((row) => row.variant_id === id)?.sku, priceOf(index), "USD", 40]);
  // The outer list has one element, so this also fails if the publication goes out twice or not at
  // all. The order of the SKUs counts as well.
  expect(sent.map(skusOf)).toEqual([wanted]);
  expect(sent[0]).toMatchObject({ multi_language_name_list: [{ name: "Linen dress" }], multi_language_desc_list: [{ name: "Cool" }] });

  const { display_status, product_title, draft, opportunity_task: task } = await recordOf(open, pack);
  expect([display_status, product_title]).toEqual(["成功", "Linen dress"]);
  const prices = wanted.map(([, price]) => Number(price));
  const shown = draft ?? task;
  // The range that the seller sees has to match what was sent, so it is compared with the same
  // expected prices and not with the pack's.
  expect([shown?.publish_price_min, shown?.publish_price_max, shown?.publish_inventory_min]).toEqual([Math.min(...prices), Math.max(...prices), 40]);
  if (draft) expect(draft.sku_summaries?.map((sku) => [sku.publish_supplier_code, sku.publish_price, sku.publish_price_currency, sku.publish_inventory])).toEqual(wanted);
});

/**
 * Each key is also the expected text: the reason that the seller is told must contain it. Renaming
 * a key therefore changes what the test demands.
 */
const OBSTACLES: Record<string, (open: TestCore, pack: StoredPack) => void> = {
  已限制发布的类目: ({ core }, { product_id }) => recordsOf(core.store).products.patch(product_id, { title: "大码婚纱" }),
  没有币种: ({ core }, pack) => changeVariants(core, pack, () => ({ price_currency: "" })),
  "没有 JPY": ({ core }, pack) => changeVariants(core, pack, () => ({ price_currency: "JPY" })),
  // A single space, so that a description of nothing but blanks is covered and not just an empty
  // one.
  商品描述为空: ({ core }, { id }) => recordsOf(core.store).packs.patch(id, { description: " " }),
  没有可发布的规格: ({ core }, pack) => changeVariants(core, pack, () => ({ status: "disabled" })),
};

/**
 * Writes straight to the store, past the API and its checks. The variants come from the pack that
 * is passed in, not from the stored one, so an older copy undoes earlier changes, and a shortened
 * list removes variants.
 */
function changeVariants(core: Core, { id, variants }: StoredPack, change: (variant: PackVariant) => Partial<PackVariant>): void {
  recordsOf(core.store).packs.patch(id, { variants: variants.map((variant) => ({ ...variant, ...change(variant) })) });
}

test.each(NAMES)("%s: what may not go out stays here, and the seller is told why", async (name) => {
  for (const [reason, prepare] of Object.entries(OBSTACLES)) {
    // Every obstacle gets a core of its own, so that a pack spoiled for one reason can't fail the
    // next case for the wrong one.
    const open = openTestCore();
    const pack = freePack(open);
    prepare(open, pack);
    const sent = watch(open);
    // A route may refuse at once or accept and fail later. A refusal becomes its message here, so
    // that both can be searched for the reason in the same way.
    const answer = await ROUTES[name]!.start(open, pack).catch((error: Error) => error.message);
    await work(open, 30);
    // A refusal is a string and has no `id`, so it is searched directly. An answer with an `id` is
    // taken for a batch, whose reasons are read after the work has run.
    const { id } = answer as Partial<PublicationBatchAccepted>;
    const told = id ? await open.call("GET", `${BATCHES}/${id}`) : answer;
    expect(JSON.stringify(told)).toContain(reason);
    expect(sent).toEqual([]);
  }
});

/**
 * A rate limit makes a publication wait and doesn't fail it: after 30 steps under this error, the
 * test below can still cancel it.
 */
const RATE_LIMITED = new GatewayError(429, "SHEIN_RATE_LIMITED", "SHEIN 请求过于频繁，请稍后重试", 5000);

test("a publication that still waits can be cancelled or edited, and goes out as edited", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  let isLimited = true;
  const sent = watch(open, (operation) => {
    if (isLimited && operation === "publish_or_edit") throw RATE_LIMITED;
  });
  const { source_id } = await ROUTES.素材包普通发布!.start(open, pack).then(() => recordOf(open, pack));
  await work(open, 30);
  await open.call("POST", `${DRAFTS}/${source_id}/pipeline/cancel`);
  expect((await recordOf(open, pack)).display_status).toBe("已取消");

  await open.call("POST", `${DRAFTS}/${source_id}/pipeline/queue`, CONFIRMED);
  await work(open, 30);
  const { stores } = recordsOf(open.core.store);
  // Taking the store away turns the waiting publication into a failed one. That gives the test a
  // record to edit which has passed through the queue but hasn't been sent.
  stores.patch(STORE, { available: false });
  await work(open, 10);
  const { draft, display_status } = await recordOf(open, pack);
  expect(display_status).toBe("失败");
  const [skc, ...others] = draft!.form.skc_list!;
  const [sku] = skc!.sku_list!;
  // The first colour is cut down to one SKU with a typed price and code, while the second colour
  // stays in the form. The price of 66 must go out as typed, without the multiplier of 2.
  const form = { ...draft!.form, skc_list: [{ ...skc, sku_list: [{ ...sku, price: "66", supplier_sku: "TYPED-1" }] }, ...others] };
  await open.call("PATCH", `${DRAFTS}/${source_id}`, { form });
  // Taken from sale since then: it does not go out with the edited fields.
  changeVariants(open.core, { ...pack, variants: pack.variants.filter((variant) => variant.color === pack.variants[0]?.color) }, () => ({}));
  stores.patch(STORE, { available: true });
  isLimited = false;
  await open.call("POST", `${DRAFTS}/${source_id}/pipeline/queue`, CONFIRMED);
  await work(open, 30);
  // One SKU is left: the form dropped the rest of the first colour, and the second colour is no
  // longer in the pack. The rate-limited attempts don't count, since `watch` records nothing for
  // them.
  expect(sent.map(skusOf)).toEqual([[["TYPED-1", 66, "USD", 40]]]);
});

/**
 * Creates the draft without queueing it, so a test can edit the form before the first attempt.
 */
const newDraft = ({ call }: TestCore, { id }: StoredPack) => call<PublishDraft>("POST", DRAFTS, { ...WISHES, pack_id: id, store_credential_id: STORE });

test("an edited record goes out without what is off sale, and with it again once it is sold again", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  const { id, form } = await newDraft(open, pack);
  const [first, second] = form.skc_list!;
  const [sku, ...others] = first!.sku_list!;
  // The price of 66 marks the one SKU that the seller has edited, so that it can be followed
  // through the later attempts.
  await open.call("PATCH", `${DRAFTS}/${id}`, { form: { ...form, skc_list: [{ ...first, sku_list: [{ ...sku, price: "66" }, ...others] }, second] } });
  const colour = pack.variants[0]!.color;
  const sell = (isOnSale: (variant: PackVariant) => boolean) =>
    changeVariants(open.core, pack, (variant) => ({ status: isOnSale(variant) ? "active" : "disabled" }));
  // Names the operation that fails at the moment. It is reassigned between attempts to stop them
  // at different points, and the empty string matches no operation, which lets the last attempt
  // through.
  let obstacle = "publish_or_edit";
  const sent = watch(open, (operation) => {
    if (operation === obstacle) throw new GatewayError(409, "SHEIN_UPSTREAM_REJECTED", "店铺服务不可用");
  });
  const start = async () => {
    await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, CONFIRMED);
    await work(open, 60);
    return draftsOf(open.core).get(id)!;
  };
  // The first colour's first SKU and the whole second colour.
  sell(({ id: variant, color }) => color === colour && variant !== sku!.source_variant_id);
  const refused = await start();
  // The count covers what would go out: the first colour without its first SKU. The second colour
  // is off sale as a whole and adds nothing.
  expect([refused.status, refused.validation?.sku_count]).toEqual(["失败", others.length]);
  // The seller sees them all, and what he changes holds for those that are off sale as well.
  const dearer = refused.form.skc_list!.map((skc) => ({ ...skc, sku_list: skc.sku_list!.map((entry) => (entry.price === "66" ? { ...entry, price: "77" } : entry)) }));
  await open.call("PATCH", `${DRAFTS}/${id}`, { form: { ...refused.form, skc_list: dearer } });
  obstacle = "query_store_info";
  // This attempt stops at another operation, and the stored form must still hold both colours,
  // including the one that is off sale.
  expect((await start()).form.skc_list).toHaveLength(2);
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, CONFIRMED);
  // Cancelled before any work has run, so this covers a stop between queueing and the first step.
  // The off-sale SKUs have to survive that too.
  await open.call("POST", `${DRAFTS}/${id}/pipeline/cancel`, {});
  sell(() => true);
  obstacle = "";
  expect((await start()).status).toBe("成功");
  const skus = sent.flatMap(skusOf);
  // One payload with both colours and all of the pack's SKUs. The two failed attempts and the
  // cancelled one have left nothing in `sent`.
  expect([sent.length, sent[0]?.skc_list.length, skus.length]).toEqual([1, 2, pack.variants.length]);
  expect(skus.filter(([, price]) => price === 77)).toHaveLength(1);
});

test.each([
  ["price", "the pack's pictures go out as they stand by then"],
  ["pictures", "its own pictures stay"],
  ["main picture", "its own pictures stay"],
  ["pictures between its colours", "its own pictures stay"],
])("a record whose %s the seller has edited: %s", async (edited) => {
  const open = openTestCore();
  const pack = freePack(open);
  const { id, form } = await newDraft(open, pack);
  const [skc, ...others] = form.skc_list!;
  const images = skcImages(skc!);
  const otherImages = skcImages(others[0]!);
  // The edit under test: the same pictures with just a new price, the first two pictures alone,
  // the other colour's pictures, or the same pictures with the second one carrying image_type 1.
  const own = {
    price: images, pictures: images.slice(0, 2), "pictures between its colours": otherImages,
    "main picture": images.map((image, index) => ({ ...image, image_type: index === 1 ? 1 : 2 })),
  }[edited]!;
  const sku_list = skc!.sku_list!.map((sku) => ({ ...sku, price: "66" }));
  // Compared by reference, so this is true for the exchange between colours alone. The second
  // colour then gets the first one's pictures, and both colours together still hold the same set.
  const second = { ...others[0], image_info: own === otherImages ? images : otherImages };
  await open.call("PATCH", `${DRAFTS}/${id}`, { form: { ...form, skc_list: [{ ...skc, sku_list, image_info: own }, second] } });
  const main = pack.images[0]!;
  const asset_id = pack.images[2]!.asset_id;
  // The pack's main picture changes after the record was edited and before it is queued. This
  // order is what makes the test tell a record that follows the pack from one that keeps its own
  // pictures.
  await open.call("POST", `/api/packs/${pack.id}/images/${main.id}/replace`, { asset_id });
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, CONFIRMED);
  const shown = (pictures: FormImage[]) => pictures.map((image) => [image.local_path, image.image_type]);
  const replaced = [recordsOf(open.core.store).assets.get(asset_id!)!.file_path, images[0]!.image_type];
  // With just the price edited, the first picture becomes the new file, keeps its image_type, and
  // the rest stay as they were. In the other cases the seller's own list must come back unchanged.
  const wanted = edited === "price" ? [replaced, ...shown(images).slice(1)] : shown(own);
  // No `work` runs between queueing and this check, so the form must already hold the right
  // pictures when the queue call returns.
  expect(shown(skcImages(draftsOf(open.core).get(id)!.form.skc_list![0]!))).toEqual(wanted);
});

test("what was emptied in a record's fields is asked for by name, before anything is sent", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  const { id, form } = await newDraft(open, pack);
  const [skc, ...rest] = form.skc_list!;
  const [sku, ...others] = skc!.sku_list!;
  // Covers three ways of being unfilled: an empty string, a zero and a blank. All of them have to
  // be reported, not just the empty string.
  const emptied = { ...sku, price: "", stock: "", weight: "", length: "0", width: "", height: " " };
  await open.call("PATCH", `${DRAFTS}/${id}`, { form: { ...form, skc_list: [{ ...skc, sku_list: [emptied, ...others] }, ...rest] } });
  const sent = watch(open);
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, CONFIRMED);
  await work(open, 30);
  const { validation, status } = draftsOf(open.core).get(id)!;
  expect([status, sent]).toEqual(["待补齐", []]);
  const place = `颜色 ${pack.variants[0]?.color} / ${pack.variants[0]?.size}`;
  // The comparison is exact. Each of the six emptied fields is reported once, in this order and
  // under the first SKU's colour and size, and the untouched SKUs add nothing.
  expect(validation?.issues?.map(({ location, message }) => [location, message])).toEqual(
    ["发布价格须大于 0", "请填写库存", "包装长度须大于 0", "包装宽度须大于 0", "包装高度须大于 0", "包装重量须大于 0"].map((message) => [place, message]),
  );
});

test.each([["素材包普通发布", "素材包机会发布"], ["素材包机会发布", "素材包普通发布"]])(
  "%s: what was cut off on its way to SHEIN goes there only as the same request, and by no other way", async (name, other) => {
    for (const obstacle of ["the store has lost its authorization", "the guard lets nothing out"]) {
      const open = openTestCore();
      const pack = freePack(open);
      // Nothing but this computer knows that it is the same product.
      recordsOf(open.core.store).importSources.remove(`${pack.product_id}-source`);
      // Shared by the wrappers before and after the restart. It must end with one id, which shows
      // that the retry used the first request's id and didn't open a new one.
      const requests = new Set<string | undefined>();
      const follow = ({ core: { gateway } }: TestCore, isCutOff: boolean) => {
        const { command } = gateway;
        gateway.command = async <T>(...call: Parameters<typeof command>): Promise<T> => {
          const reply = await command<T>(...call);
          if (call[1] !== "publish_or_edit") return reply;
          requests.add(call[3]?.requestId);
          // The command has already run and answered by now, so the other side has the
          // publication. The promise never settles, and the core is left waiting as if it had been
          // cut off before the reply.
          return isCutOff ? new Promise<T>(() => undefined) : reply;
        };
      };
      follow(open, true);
      await ROUTES[name]!.start(open, pack);
      await work(open, 60);
      const isExpired = obstacle.includes("authorization");
      recordsOf(open.core.store).stores.patch(STORE, { available: !isExpired });

      const again = open.restart();
      // The restarted core is wrapped anew, this time passing replies on, while the request ids
      // still go into the same set.
      follow(again, false);
      const { call } = again.core.gateway;
      // Rejecting `gateway.call` stands for the guard in the second case; in the first, the store
      // stays unavailable instead. Either way the restarted core can't settle what became of the
      // request, and the record shows as failed.
      if (!isExpired) again.core.gateway.call = () => Promise.reject(new GatewayError(409, "STORE_REAUTHORIZATION_REQUIRED", "请重新授权"));
      await work(again, 10);
      const failed = await recordOf(again, pack);
      expect(failed.display_status).toBe("失败");
      again.core.gateway.call = call;
      recordsOf(again.core.store).stores.patch(STORE, { available: true });
      // The obstacle is gone by now, but the outcome of the first request is still open. Starting
      // the same product by the other route could create it twice, so it has to be refused until
      // that is settled.
      const answer = await ROUTES[other]!.start(again, pack).catch((error: Error) => error.message);
      expect(JSON.stringify(answer)).toContain("还没有核对");
      await ROUTES[name]!.retry(again, undefined, failed);
      await work(again, 20);
      expect([(await recordOf(again, pack)).display_status, requests.size]).toEqual(["成功", 1]);

      // A store that was bound anew is the same store.
      const { stores } = recordsOf(again.core.store);
      // Puts a copy of the store under a new id with all its other fields unchanged. The earlier
      // publication has to be recognised by something other than the record id.
      stores.put({ ...stores.get(STORE)!, id: "store-bound-anew" });
      const second = await ROUTES[other]!.start(again, pack, "store-bound-anew").catch((error: Error) => error.message);
      expect(JSON.stringify(second)).toContain("已发布到此店铺");
    }
  },
);

test("a batch goes by the record where the seller has retried that himself", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  let isDown = true;
  const sent = watch(open, (operation) => {
    if (isDown && operation === "suggest_category") throw new GatewayError(409, "SHEIN_UPSTREAM_REJECTED", "类目服务不可用");
  });
  const { start, retry } = ROUTES.商品库普通批次!;
  const batch = (await start(open, pack)) as PublicationBatchAccepted;
  await work(open, 20);
  isDown = false;
  const record = await recordOf(open, pack);
  await retry(open, batch, record);
  // The batch is resumed and the record is retried by hand before any work runs, so both want the
  // same publication. It must go out once, and the batch must take over the record's success.
  await ROUTES.素材包普通发布!.retry(open, undefined, record);
  await work(open, 30);
  expect(await open.call("GET", `${BATCHES}/${batch.id}`)).toMatchObject({ items: [{ display_status: "success" }] });

  // Whoever tidies up his records doesn't publish anew by going on with the batch.
  await open.call("DELETE", `${DRAFTS}/${record.source_id}`, undefined, 204);
  await retry(open, batch, record);
  await work(open, 20);
  expect(await open.call("GET", `${BATCHES}/${batch.id}`)).toMatchObject({ items: [{ display_status: "skipped", status_reason: "发布记录已删除" }] });
  // Counted over the whole test, so it also shows that resuming the batch after the record was
  // deleted sent nothing more.
  expect(sent).toHaveLength(1);
});

test("a pack that was split off goes out under the code that is shown for it", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  // Unknown to the account, which would let either the whole or its parts go to the store.
  recordsOf(open.core.store).importSources.remove(`${pack.product_id}-source`);
  supplierCodesOf(open.core).put({ id: pack.id, code: "MYCODE9", revision: 1, allow_confirmed_republication: false });
  const { preview_hash } = await open.call<{ preview_hash: string }>("POST", "/api/pack-size-publish/split-preview", { pack_id: pack.id });
  // The hash from the preview goes back with the split, so the request refers to the division that
  // was shown.
  await open.call("POST", "/api/pack-size-publish/split", { pack_id: pack.id, preview_hash });
  const parts = recordsOf(open.core.store).packs.all().filter((part) => part.parent_pack_id === pack.id);
  const sent = watch(open);
  // The draft route is needed here because it names the pack. The whole and its parts belong to
  // one product, and the other routes order by product.
  for (const part of [pack, ...parts]) await ROUTES.素材包普通发布!.start(open, part);
  await work(open, 60);
  const shown = await Promise.all([pack, ...parts].map(({ id }) => open.call<{ code: string }>("GET", `/api/packs/${id}/supplier-code`)));
  // Both lists are sorted, since the order in which the publications go out isn't what is being
  // tested.
  expect(sent.map((payload) => payload.supplier_code).toSorted()).toEqual(shown.map(({ code }) => code).toSorted());
  expect(new Set(shown.map(({ code }) => code)).size).toBe(3);
});

test.each(["素材包普通发布", "素材包机会发布"])("%s: a code that the seller has chosen is never exchanged for another", async (name) => {
  const open = openTestCore();
  const pack = freePack(open);
  const { command } = open.core.gateway;
  const identity = { source_platform: "TEMU", source_market: "US", target_market: "US", source_product_id: "1" };
  // Another product takes the code first, directly through the gateway and before `watch` is in
  // place. The pack's chosen code is then already in use when it is published.
  await command("7100001", "allocate_supplier_code", { request_id: randomUUID(), identity, preferred_supplier_code: "TAKEN-1", has_successful_publish: false });
  const choose = (code: string) => supplierCodesOf(open.core).put({ id: pack.id, code, revision: 1, allow_confirmed_republication: false });
  choose("TAKEN-1");
  const sent = watch(open);
  await ROUTES[name]!.start(open, pack);
  await work(open, 60);
  const refused = await recordOf(open, pack);
  // The error has to name the code, so that the seller knows which one to change. Going on with a
  // different code would show up here as a success.
  expect([refused.display_status, refused.error_message]).toEqual(["失败", expect.stringContaining("TAKEN-1")]);
  choose("FREE-1");
  await ROUTES[name]!.retry(open, undefined, refused);
  await work(open, 60);
  expect(sent.map((payload) => payload.supplier_code)).toEqual(["FREE-1"]);
});

test("a draft whose order to start was lost can be edited and started, and a new attempt takes its place", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  const order = { ...WISHES, pack_id: pack.id, store_credential_id: STORE };
  const { id } = await open.call<PublishDraft>("POST", DRAFTS, order);
  // A draft that was created but not queued is shown as failed, which lets the seller edit and
  // start it.
  expect((await recordOf(open, pack)).display_status).toBe("失败");
  // The same order again returns the existing draft and doesn't add a second one. Once the draft
  // is queued, the same order is refused with 409, as checked further down.
  expect((await open.call<PublishDraft>("POST", DRAFTS, order)).id).toBe(id);
  const { form } = (await recordOf(open, pack)).draft!;
  const [skc] = form.skc_list!;
  const [sku, next] = skc!.sku_list!;
  await open.call("PATCH", `${DRAFTS}/${id}`, { form: { ...form, skc_list: [{ ...skc, sku_list: [{ ...sku, supplier_sku: "TYPED" }, next] }] } });
  const sent = watch(open);
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, CONFIRMED);
  await open.call("POST", DRAFTS, order, 409);
  await work(open, 30);
  const { supplier_code, skc_list: [first] } = sent[0]!;
  // The colour's code is the product's code with -C1 added, and a SKU without a typed code gets
  // one built on that. The typed code goes out unchanged next to it.
  expect(first).toMatchObject({ supplier_code: `${supplier_code}-C1`, sku_list: [{ supplier_sku: "TYPED" }, { supplier_sku: expect.stringContaining(`${supplier_code}-C1-`) }] });
});

test("measurements go out as the size rules say, and a category's Fabric stands in for an unknown material", async () => {
  // `measured` returns the length for a colour index and a size index, with S as 0 and M as 1. An
  // empty string means that the size is sold but not measured. Each call opens its own core, so
  // the policies don't carry over.
  const sizesOf = async (policy: object, measured: (colour: number, size: number) => string) => {
    const open = openTestCore();
    const pack = freePack(open);
    const colours = [...new Set(pack.variants.map((variant) => variant.color))];
    const variants = pack.variants.filter((variant) => ["S", "M"].includes(variant.size)).map((variant) => {
      const value = measured(colours.indexOf(variant.color), ["S", "M"].indexOf(variant.size));
      // "-": the colour doesn't sell this size.
      return { ...variant, status: value === "-" ? "disabled" : variant.status, attributes: { measurements: value ? [{ attribute_id: "55", name: "Length", value, unit: "cm" }] : [] } };
    });
    recordsOf(open.core.store).packs.patch(pack.id, { variants });
    await open.call("PUT", "/api/publish-size-policy", { value: 50, fill_missing: false, first_skc: false, ...policy, confirmed: true });
    await open.call("PUT", "/api/publish-material-policy", { fabric_fallback: true, confirmed: true });
    const sent = watch(open);
    await ROUTES.素材包普通发布!.start(open, pack);
    await work(open, 30);
    const { draft } = await recordOf(open, pack);
    const [payload] = sent as unknown as { size_attribute_list: SizeRow[]; product_attribute_list: object[] }[];
    expect(payload?.product_attribute_list).toEqual([{ attribute_id: 160, attribute_value_id: 160006 }]);
    expect(draft?.form._publish_material_fallback?.requires_manual_review).toBe(true);
    // Written as "attribute size colour value", with the colour as its index, or "all" for a row
    // that names no colour. "55 M 1 63" is attribute 55, size M, second colour, 63.
    const rows = payload!.size_attribute_list.map((row) => [row.attribute_id, row.size, row.color ? colours.indexOf(row.color) : "all", row.attribute_extra_value].join(" "));
    return { rows, substitutions: draft?.form._publish_size_substitutions?.fields?.length ?? 0 };
  };
  // Differs for every colour and size: the first colour gives 60 and 61, the second 62 and 63, so
  // a value in the wrong row is noticed.
  const differing = (colour: number, size: number) => String(60 + colour * 2 + size);
  expect(await sizesOf({}, differing)).toEqual({ rows: ["55 S 0 60", "55 S 1 62", "55 M 0 61", "55 M 1 63"], substitutions: 0 });
  // The first colour lacks a size.
  expect(await sizesOf({ first_skc: true }, (colour, size) => (colour + size === 1 && !colour ? "" : differing(colour, size)))).toEqual({ rows: ["55 S all 62", "55 M all 63"], substitutions: 2 });
  // Each colour sells one size that the other doesn't: the first S with 60, the second M with 61.
  // Both keep their own rows even with `first_skc` on, and nothing counts as substituted.
  expect(await sizesOf({ first_skc: true }, (colour, size) => (colour === size ? String(60 + size) : "-"))).toEqual({ rows: ["55 S 0 60", "55 M 1 61"], substitutions: 0 });
  // What one colour measures is not said of the other.
  const first = (colour: number, size: number) => (colour ? "" : String(60 + size));
  expect(await sizesOf({}, first)).toEqual({ rows: ["55 S 0 60", "55 M 0 61"], substitutions: 0 });
  // The first colour keeps its measured rows. The second gets the policy's 50 for attribute 55,
  // and attribute 20, measured nowhere, gets 50 for all colours. These four filled rows are the
  // four substitutions.
  expect(await sizesOf({ fill_missing: true }, first)).toEqual({
    rows: ["55 S 0 60", "55 M 0 61", "20 S all 50", "20 M all 50", "55 S 1 50", "55 M 1 50"], substitutions: 4,
  });
  // A range goes out as its upper end, so 60-61 becomes 61. Both colours agree, which gives one
  // row for all. The three rows filled with 50 count as substitutions; the range doesn't.
  expect(await sizesOf({ fill_missing: true }, (_colour, size) => (size ? "" : "60-61"))).toEqual({
    rows: ["55 S all 61", "20 S all 50", "20 M all 50", "55 M all 50"], substitutions: 3,
  });
});

test("every picture of the pack goes out, those from the heat library only while they are wanted", async () => {
  const open = openTestCore();
  const { packs } = recordsOf(open.core.store);
  const pack = freePack(open);
  const [main] = pack.images;
  const filled = ["main", "extra", "heat_1"];
  // All filled slots share one asset, so the titles in the result depend on the slots alone. The
  // remaining slots are emptied and have to be left out.
  packs.patch(pack.id, { images: pack.images.map((slot) => ({ ...slot, asset_id: filled.includes(slot.slot_key) ? main!.asset_id : null, file_path: "" })) });
  const picturesOf = async (heat_map_enabled: boolean) => {
    await open.call("PATCH", "/api/settings/model", { heat_map_enabled });
    // The draft is asked for again after each change of the setting, and its form must follow the
    // setting that holds by then.
    const { form } = await newDraft(open, pack);
    return skcImages(form.skc_list![0]!).map(({ title }) => title);
  };
  expect([await picturesOf(false), await picturesOf(true)]).toEqual([["主图", "备用补充"], ["主图", "备用补充", "热图 1"]]);
});

test("what the seller types in a record's fields goes out, and so does the language of its words", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  // A vertical tab stands between the two words. The expected name has a plain space there, so the
  // control character must not reach the payload.
  await open.call("PUT", `/api/packs/${pack.id}/localizations/US`, { language: "es", title: "Vestido\u000blargo", description: "Lino" });
  const { id, form } = await newDraft(open, pack);
  // The retail price is typed as the number 99.9 and is expected to go out as the string "99.9",
  // while the size row passes through as it is.
  const typed = { size_attribute_list: [{ attribute_id: 55, attribute_extra_value: "88" }], suggested_retail_price: { currency: "USD", price: 99.9 } };
  await open.call("PATCH", `${DRAFTS}/${id}`, { form: { ...form, ...typed } });
  const sent = watch(open);
  await open.call("POST", `${DRAFTS}/${id}/pipeline/queue`, CONFIRMED);
  await work(open, 30);
  expect(sent).toMatchObject([{ ...typed, suggested_retail_price: { currency: "USD", price: "99.9" }, multi_language_name_list: [{ language: "es", name: "Vestido largo" }] }]);
});

test("a publication that fails at a picture says at which", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  const refusal = new GatewayError(502, "SHEIN_UPSTREAM_REJECTED", "SHEIN 未接受本次操作");
  watch(open, (operation) => {
    if (operation === "transform_pic") throw refusal;
  });
  // Both of the gateway's methods refuse with the same error, so the picture step can't get
  // through by either.
  open.core.gateway.call = () => Promise.reject(refusal);
  await ROUTES["素材包普通发布"]!.start(open, pack);
  await work(open, 30);
  // The message puts the picture's scope and title in front of the refusal's own words, which
  // don't say which picture was meant.
  expect((await recordOf(open, pack)).error_message).toBe(`${pack.images[0]?.scope_label} · 主图：SHEIN 未接受本次操作`);
});

test("a sensitive word leaves the pack's copy before an opportunity is tried again", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  await open.call("PATCH", `/api/packs/${pack.id}/copy`, { title: "爆款 Linen dress", description: "Cool" });
  let isRefused = true;
  const sent = watch(open, (operation) => {
    // The refusal names the word, and the record keeps that message. The test checks this before
    // it asks for the cleaning.
    if (operation === "publish_or_edit" && isRefused) throw new GatewayError(409, "SHEIN_UPSTREAM_REJECTED", "标题包含敏感词：爆款");
  });
  await ROUTES.素材包机会发布!.start(open, pack);
  await work(open, 60);
  const { source_id, error_message } = await recordOf(open, pack);
  expect(error_message).toContain("爆款");
  isRefused = false;
  await open.call("POST", `${TASKS}/${source_id}/clean-sensitive-and-retry`);
  await work(open, 60);
  expect(sent.map((payload) => payload.multi_language_name_list[0]?.name)).toEqual(["Linen dress"]);
  // The word is gone from the pack itself and not just from the payload, together with the space
  // after it, so later publications start from the cleaned title.
  expect((await open.call<StoredPack>("GET", `/api/packs/${pack.id}`)).title).toBe("Linen dress");
});

test("a full-managed store gets the words of the product's market, with the settings that were made for it", async () => {
  const open = openTestCore();
  const pack = freePack(open);
  await edit(open, pack, true);
  const sent = watch(open);
  await ROUTES.素材包普通发布!.start(open, pack, "store-full-1");
  await work(open, 30);
  const { product_title, source_id } = await recordOf(open, pack);
  const address = `/api/full-managed/publish/${source_id}`;
  // The first start leaves a record without sending it. Its rules and form fingerprint are read
  // here and handed back with the settings, which ties these to the form they were made for.
  const { rules_digest, form_fingerprint, skcs, sample_options = [] } = await open.call<FullManagedPublishView>("POST", `${address}/rules`, {});
  const attributes = [{ attribute_id: 1001, attribute_extra_value: "320" }, { attribute_id: 1003, attribute_value_id: 2101 }];
  await open.call("PUT", address, {
    rules_digest, form_fingerprint, confirmed: true, spot_flag: 1, sample_sku: sample_options[0]?.code,
    skcs: skcs.map((skc) => ({ ...skc, shelf_require: "0" })), sku_attributes: Object.fromEntries(sample_options.map(({ code }) => [code, attributes])),
  });
  await open.call("POST", `${DRAFTS}/${source_id}/pipeline/queue`, CONFIRMED);
  await work(open, 30);
  // One payload in all, so the run before the settings were saved has sent nothing. The title is
  // the one that `edit` stored for the US market.
  expect(sent.map((payload) => payload.multi_language_name_list[0]?.name)).toEqual([product_title]);
  expect(product_title).toBe("Linen dress");
});

test("an own product's retry sends it as it has been saved since", async () => {
  const open = openTestCore();
  const { items } = await open.call<ManualProductPage>("GET", "/api/manual-products");
  // Takes an own product from the fixture whose first listed publication has failed, so the retry
  // has an existing record to start from.
  const own = items.find(({ publications }) => publications[0]?.status === "发布失败")!;
  await open.call("PUT", `/api/manual-products/${own.id}`, { revision: own.revision, data: { title: "Corrected" } });
  const record = await recordOf(open, own);
  const sent = watch(open);
  await open.call("POST", `${DRAFTS}/${record.source_id}/pipeline/queue`, CONFIRMED);
  await work(open, 60);
  // The failed record was made before the title changed, so the retry has to read the product
  // again and not repeat the words it stored.
  expect(sent.map((payload) => payload.multi_language_name_list)).toEqual([[expect.objectContaining({ name: "Corrected" })]]);
});

test("no more publications run at once than the seller allows, whichever screen ordered them", async () => {
  const open = openTestCore();
  await work(open, 10);
  await open.call("PATCH", "/api/settings/model", { publish_concurrency: 1 });
  const { products, packs } = recordsOf(open.core.store);
  // Four packs, one for each route, so that all the ways of ordering compete for the single place.
  const free = packs.all().filter(({ product_id, title }) => title && products.get(product_id)?.workflow_status === "采集成功" && products.get(product_id)?.target_market === "US").slice(0, 4);
  for (const [index, pack] of free.entries()) await ROUTES[NAMES[index]!]!.start(open, pack);
  // Placed after the orders, which is early enough as long as ordering itself sends nothing. The
  // four codes expected below depend on that.
  const sent = watch(open);
  let most = 0;
  for (let second = 0; second < 150; second += 1) {
    await work(open, 1);
    const drafts = draftsOf(open.core).all().filter((draft) => draft.form.pipeline_task?.status === "运行中");
    const tasks = opportunityTasksOf(open.core).all().filter((task) => ["准备中", "待确认", "发布中"].includes(task.status));
    // Drafts and opportunity tasks are stored apart, so the limit shows in their sum. It is
    // sampled after every single step, because a larger step could hide a moment when two were
    // running.
    most = Math.max(most, drafts.length + tasks.length);
  }
  // One of them is held back by SHEIN and sent again.
  expect([most, new Set(sent.map((payload) => payload.supplier_code)).size]).toEqual([1, 4]);
});
