/*
 * Searches, reads and edits a store's listed products on SHEIN. Plain queries go through read,
 * while edits go through change, which demands the seller's confirmation and turns the outcome of
 * the write into a reply or an error. Opening a product's detail first ends earlier writes to it,
 * so that the next edit starts from a settled state. Search and review sync both walk SHEIN's
 * pages through one helper, and the two review predicates at the end are exported so that others
 * judge a status alike.
 */
import type {
  ImageGroupEdit, PriceChangeReason, PriceUpdateItem, ProductReview, SourceReference, StoreProductDetail, StoreProductPage, StoreProductQuery, StoreProductSummary,
} from "../../../../contracts/core/store-products";
import type { SheinOperation } from "../../../../desktop/gateway/shein-operations";
import { ApiError, refuse } from "../../api-error";
import { readUpload } from "../../assets";
import type { Core, Family } from "../../core";
import { findPublishedCode } from "../../publishing/published-codes";
import { recordsOf } from "../../records";
import type { CoreRequest } from "../../router";
import { storeCommand, usableStore } from "../../stores/credentials";
import { endOpenWrites, sendEdit } from "../../stores/store-writes";
import { uploadPicture } from "../../stores/upload-picture";

const BASE = "/api/shein/stores/:id/products";
/**
 * Sent as the page size and used to compute page numbers and the end of the list, so all of these
 * must follow the same number.
 */
const SHEIN_PAGE = 10;
const REVIEWS_AT_ONCE = 20;

/** The names under which SHEIN searches. */
const SEARCH_KEYS: Partial<Record<keyof StoreProductQuery, string>> = {
  language_list: "languageList", shelf_status: "skcShelfStatus", spu_name_list: "spuNameList", skc_name_list: "skcNameList", sku_code_list: "skuCodeList",
  skc_supplier_code_list: "skcSupplierCodeList", supplier_sku_list: "supplierSkuList", create_time_start: "createTimeStart",
  create_time_end: "createTimeEnd", update_time_start: "updateTimeStart", update_time_end: "updateTimeEnd",
};

interface Listing {
  items: StoreProductSummary[];
  total: number;
}

/** Products as a store lists them on SHEIN, and the live edits of them. */
export function storeProductsFamily(core: Core): Family {
  const store = (request: CoreRequest) => usableStore(core, request.param("id"));
  const read = <T>(request: CoreRequest, operation: SheinOperation, payload: object) => storeCommand<T>(core, store(request), operation, payload);

  // Every live edit here takes this way. An accepted write returns SHEIN's reply and a definite
  // failure throws its own error. An unknown outcome becomes a 409 that asks the seller to look
  // first, since the change may already be live.
  async function change<T extends object>(request: CoreRequest, operation: SheinOperation, payload: object): Promise<T> {
    // Only the boolean true counts as consent; an absent value or the text "true" is refused
    // before anything is sent.
    if (request.json<{ confirm_live_edit: boolean }>().confirm_live_edit !== true) refuse(400, "请先确认修改线上商品");
    const outcome = await sendEdit<T>(core, store(request), request.param("spu"), operation, payload);
    if (outcome.state === "accepted") return outcome.reply;
    if (outcome.state === "unknown") refuse(409, "没有收到 SHEIN 的明确结果，本次修改可能已生效。请关闭后重新打开该商品，核对线上内容后再修改");
    throw outcome.error;
  }

  /** Whoever edits a listed product starts from this, so nothing sent earlier may change it afterwards. */
  async function detail(request: CoreRequest): Promise<StoreProductDetail> {
    // Must be finished before the reading, otherwise an earlier write could still land and make
    // the returned detail outdated.
    await endOpenWrites(core, store(request).supplier_id, request.param("spu"));
    return read(request, "query_product_detail", { spuName: request.param("spu"), languageList: [request.json<{ language: string }>().language ?? "en"] });
  }

  async function searchPage(request: CoreRequest, filter: object, pageNum: number): Promise<Listing> {
    return read<Listing>(request, "search_products", { ...filter, pageNum, pageSize: SHEIN_PAGE });
  }

  /** The page shows more at once than SHEIN gives. */
  async function search(request: CoreRequest): Promise<StoreProductPage> {
    const { page_num = 1, page_size = 20, category_ids, ...query } = request.json<StoreProductQuery>();
    // Categories are kept out of the loop below because their ids must be turned into text. An
    // empty list sets no filter.
    const filter: Record<string, unknown> = category_ids?.length ? { categoryIds: category_ids.map(String) } : {};
    for (const [name, value] of Object.entries(query)) {
      const key = SEARCH_KEYS[name as keyof StoreProductQuery];
      // Names missing from SEARCH_KEYS are dropped, and so are empty values. A 0, false or empty
      // list would still be passed on.
      if (key && value !== undefined && value !== null && value !== "") filter[key] = value;
    }
    // For page 2 of 15, first is 15 and skipped is 5: reading starts at SHEIN's page 2, goes on
    // until 20 entries are there, and the slice returns entries 5 to 19 of them.
    const first = (page_num - 1) * page_size;
    const skipped = first % SHEIN_PAGE;
    const items: StoreProductSummary[] = [];
    let total = 0;
    for (let page = Math.floor(first / SHEIN_PAGE) + 1; items.length < skipped + page_size; page += 1) {
      const part = await searchPage(request, filter, page);
      items.push(...part.items);
      total = part.total;
      // Ends the loop on the last page. Without it a short final page would never fill the request
      // and the loop would go on asking.
      if (page * SHEIN_PAGE >= total) break;
    }
    return { items: items.slice(skipped, skipped + page_size), total, page_num, page_size };
  }

  async function syncReviews(request: CoreRequest) {
    const open: string[] = [];
    // left starts at 1 only to enter the loop. With a total of 23 it becomes 13, then 3, then -7,
    // so three pages are read; an empty store ends after one.
    for (let page = 1, left = 1; left > 0; page += 1) {
      const { items, total } = await searchPage(request, {}, page);
      // Products without a review or with a finished one are passed over, which keeps the state
      // queries below few.
      open.push(...items.filter((item) => item.latest_review && !isReviewed(item.latest_review)).map((item) => item.spu_name));
      left = total - page * SHEIN_PAGE;
    }
    let pending_count = 0;
    // 45 open reviews go out as 20, 20 and 5. With none open no query is sent and both counts are
    // 0.
    for (let start = 0; start < open.length; start += REVIEWS_AT_ONCE) {
      const { items } = await read<{ items: ProductReview[] }>(request, "query_document_state", { spuList: open.slice(start, start + REVIEWS_AT_ONCE) });
      pending_count += items.filter((review) => !isReviewed(review)).length;
    }
    return { synced_count: open.length, pending_count };
  }

  async function edit(request: CoreRequest): Promise<void> {
    const { image_group_code, images, skc_updates = [] } = request.json<ImageGroupEdit>();
    // Spreading undefined, an empty string or 0 adds no field, so image_info goes out only with
    // both its parts and skc_list only when it has entries.
    await change(request, "partial_edit_product", {
      spu_name: request.param("spu"),
      ...(image_group_code && images && { image_info: { image_group_code, images } }),
      ...(skc_updates.length && { skc_list: skc_updates }),
    });
  }

  /** Buyers' prices change at once; supply prices wait for SHEIN's review. */
  async function updatePrices(request: CoreRequest) {
    const { items = [] } = request.json<{ items: PriceUpdateItem[] }>();
    if (!items.length || items.length > 100) refuse(422, "一次可修改 1 至 100 个价格");
    // Written as a negation so that NaN and a missing price are refused too; a test for 0 or less
    // would let them through.
    if (items.some((item) => !(item.price > 0))) refuse(422, "价格须大于 0");
    const ofKind = (kind: PriceUpdateItem["price_kind"]) =>
      items.filter((item) => item.price_kind === kind).map(({ price_kind: _kind, ...item }) => ({ ...item, price: String(item.price) }));
    const [selling, cost] = [ofKind("selling"), ofKind("cost")];
    // Sent and awaited first. If it fails the supply prices are not sent at all, so a failure here
    // never leaves a half-done save unmentioned.
    if (selling.length) await change(request, "update_product_price", { productPriceList: selling });
    if (!cost.length) return { pending_count: 0 };
    try {
      return await change<{ pending_count: number }>(request, "update_product_cost", { spu_name: request.param("spu"), skc_info_list: cost });
    } catch (error) {
      // With no selling price in the save, the error already tells everything. Otherwise half of
      // the save is live, so the message is extended to say so and the status is kept.
      if (!selling.length || !(error instanceof ApiError)) throw error;
      return refuse(error.status, `买家售价已修改。供货价：${error.detail}`);
    }
  }

  async function uploadImage(request: CoreRequest) {
    const form = await request.form();
    const { bytes } = await readUpload(form.get("file"));
    // Form fields arrive as text, hence the conversion; a missing image_type becomes 0.
    const { image_type, image_url } = await uploadPicture(core, store(request), Number(form.get("image_type")), bytes);
    return { image_type, image_url };
  }

  /** Products of the library from which the listed one was made. */
  async function sourceReference(request: CoreRequest) {
    const { title, supplier_skus = [] } = await read<StoreProductDetail>(request, "query_product_detail", { spuName: request.param("spu"), languageList: ["en"] });
    const { products, importSources } = recordsOf(core.store);
    // Keyed by product, so several SKUs made from one library product give a single match. The
    // code found last supplies its price and currency.
    const published = new Map(supplier_skus.flatMap((sku) => findPublishedCode(core, sku) ?? []).map((code) => [code.product_id, code]));
    const matches = [...published.values()].flatMap(({ product_id, price, price_currency: currency }): SourceReference["matches"] => {
      // A product without an import source is left out. If only the product record is gone, the
      // match remains, with the listed title and an empty SKU.
      const source = importSources.get(`${product_id}-source`);
      const product = products.get(product_id);
      return source
        ? [{
          product_id, title: product?.title ?? title, source_sku: product?.sku ?? "", price: price ? Number(price) : null, currency,
          collected_at: source.imported_at, source_url: source.source_url,
        }]
        : [];
    });
    return { matches };
  }

  return {
    routes: {
      [`POST ${BASE}/search`]: search,
      [`POST ${BASE}/reviews/sync`]: syncReviews,
      [`POST ${BASE}/images/upload`]: uploadImage,
      [`POST ${BASE}/images/transform`]: (request) => {
        const { source_url = "", image_type } = request.json<{ source_url: string; image_type: number }>();
        return read(request, "transform_pic", { image_type, original_url: source_url });
      },
      [`POST ${BASE}/:spu/detail`]: detail,
      [`POST ${BASE}/:spu/edit`]: edit,
      // Goes through change like the other edits, so it needs the seller's confirmation in the
      // body as well.
      [`POST ${BASE}/:spu/skcs/:skc/disable`]: async (request) => {
        await change(request, "modify_skc_shelf", { skc_name: request.param("skc"), shelf_status: 0 });
      },
      [`POST ${BASE}/:spu/prices`]: updatePrices,
      // Only asks for the reasons, so it needs no confirmation. Without names an empty list is
      // sent.
      [`POST ${BASE}/:spu/prices/reasons`]: (request) =>
        read<{ items: PriceChangeReason[] }>(request, "query_cost_change_reasons", { list: request.json<{ skc_names: string[] }>().skc_names ?? [] }),
      [`GET ${BASE}/:spu/source-reference`]: sourceReference,
    },
  };
}

/**
 * A withdrawn review counts as rejected, since its change will not go live either.
 */
export const isRejected = ({ status }: ProductReview) => ["审核失败", "已撤回"].includes(status);
/**
 * Any status other than the three named here counts as open, so an unfamiliar one stays pending
 * and is asked about again at the next sync.
 */
export const isReviewed = (review: ProductReview) => review.status === "审核通过" || isRejected(review);
