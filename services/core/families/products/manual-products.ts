/*
 * Serves products that the seller writes by hand: drafts are created, copied, edited, checked and
 * published. Each draft carries a revision, and a save, a check or a deletion must name the
 * current one. Publishing needs a check first: prepare fixes the supplier code and stores a draft
 * id with a fingerprint, and publish accepts only that pair. Publishing then stores and queues a
 * publication and notes its id on the product. How it went is not kept here but read from the
 * publication records whenever the product is shown.
 */
import { randomUUID } from "node:crypto";
import { searchText } from "../../../../contracts/checks/search-text";
import type {
  ManualPreview, ManualProductData, ManualProductDraft, ManualProductPage, ManualStoreCatalog,
} from "../../../../contracts/core/manual-products";
import { draftDisplayStatus } from "../../../../contracts/core/draft-status";
import type { RecordDisplayStatus } from "../../../../contracts/core/publication";
import { PUBLICATION_LIMITS } from "../../../../desktop/gateway/operations/publication-payloads";
import { found, refuse } from "../../api-error";
import { readUpload, storeAsset } from "../../assets";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { type OwnProduct, ownProductsOf } from "../../publishing/own-products";
import { newestFirst, pageOf } from "../../paging";
import { buildOwnForm } from "../../publishing/build-own-form";
import { buildPayload, validateForm } from "../../publishing/build-payload";
import { storeDraft } from "../../publishing/drafts";
import { queueDraft } from "../../publishing/pipeline";
import { draftsOf, draftStanding } from "../../publishing/publication-store";
import { checkFreeCode } from "../../publishing/published-codes";
import { titleLimit } from "../../publishing/steps";
import { recordsOf } from "../../records";
import type { CoreRequest } from "../../router";
import { BRANDS, CATEGORIES, categoryRules, WAREHOUSES } from "../../samples/category-rules";
import { seedOwnProducts } from "../../samples/seed-own-products";
import { usableStore } from "../../stores/credentials";

const BASE = "/api/manual-products";
const PAGE_SIZE = 20;
const { codeLength } = PUBLICATION_LIMITS;

const BLANK: ManualProductData = {
  title: "", language: "", merchant_code: "", description: "", store_id: "", warehouse_id: "", category_id: "", product_type_id: "",
  brand_code: "", attributes: [], size_attributes: [], skcs: [],
};
/**
 * Statuses without an entry here are shown under their own name.
 */
const STATUS_TEXTS: Partial<Record<RecordDisplayStatus, string>> = { 处理中: "发布中", 成功: "发布成功", 失败: "发布失败" };

export function manualProductsFamily(core: Core): Family {
  const drafts = ownProductsOf(core);
  const { assets, stores } = recordsOf(core.store);
  const draft = (request: CoreRequest) => found(drafts.get(request.param("id")), "自主商品不存在或已删除");
  const store = (request: CoreRequest) => found(stores.get(request.param("store")), "店铺不存在或已解绑");
  // Compared as text, because the revision is a number in a JSON body but a string in the query: 3
  // and "3" must match.
  const checkRevision = (current: OwnProduct, revision: unknown) => {
    if (String(current.revision) !== String(revision)) refuse(409, "商品已在其他窗口修改，请重新打开后再保存");
  };

  /** The publication records tell how each publication stands. */
  function present({ archived: _archived, assigned_code, prepared: _prepared, draft_ids, ...product }: OwnProduct): ManualProductDraft {
    // Ids whose publication record has been deleted are left out of the list.
    const publications = draft_ids.flatMap((id) => {
      const publication = draftsOf(core).get(id);
      if (!publication) return [];
      const status = draftDisplayStatus(publication);
      // A queued publication is told apart by its pipeline task, and this takes precedence over
      // the display status.
      const isWaiting = publication.form.pipeline_task?.status === "待处理";
      // A failure without a message of its own still gets an explanation that points to the
      // publication records.
      const error_message = publication.error_message || (status === "失败" ? "发布前字段需要补齐，请在发布记录中查看" : "");
      return [{ status: isWaiting ? "排队中" : STATUS_TEXTS[status] ?? status, error_message }];
    });
    // Once a code is assigned it hides whatever merchant code is in the data, so the page shows
    // the one used for publishing.
    return { ...product, data: { ...product.data, merchant_code: assigned_code || product.data.merchant_code }, publications };
  }

  function create(data: ManualProductData): OwnProduct {
    const id = randomUUID();
    return drafts.put({
      id, product_id: `product-${id}`, revision: 1, data, assets: [], draft_ids: [], updated_at: core.now(), archived: false, assigned_code: "",
    });
  }

  function copy(request: CoreRequest): OwnProduct {
    const source = draft(request);
    // The merchant code is cleared because the copy is a product of its own and needs its own
    // code, which its first prepare assigns.
    const created = create({ ...source.data, merchant_code: "" });
    const copies = new Map<string, string>();
    for (const { id } of source.assets) {
      const asset = assets.get(id);
      // A picture whose asset is gone is passed over. It has no entry in the map, so the lines
      // below keep its old id.
      if (!asset) continue;
      const { original_name, file_path, usage, source_url = "" } = asset;
      // The bytes are stored again under the new product id, so the copy refers to assets of its
      // own and not to those of the source.
      const copied = storeAsset(core, created.product_id, original_name, core.files.read(file_path), usage);
      copies.set(id, assets.put({ ...copied, source_url }).id);
    }
    const skcs = source.data.skcs.map((skc) => ({
      ...skc, pictures: skc.pictures.map((picture) => ({ ...picture, asset_id: copies.get(picture.asset_id) ?? picture.asset_id })),
    }));
    // Replaces the record that create stored under the same id, now that the new asset ids are
    // known. The copy still starts at revision 1, without publications.
    return drafts.put({
      ...created,
      data: { ...created.data, skcs },
      assets: source.assets.map((asset) => ({ ...asset, id: copies.get(asset.id) ?? asset.id })),
    });
  }

  async function addImage(request: CoreRequest) {
    // The upload is awaited before the draft is read. In the other order, a change made during the
    // wait would be overwritten by the put below.
    const { name, bytes } = await readUpload((await request.form()).get("file"));
    const current = draft(request);
    // Pictures are compared by their bytes and not by name. Uploading the same file under another
    // name returns the known asset with reused: true.
    const same = current.assets.find(({ id }) => {
      const asset = assets.get(id);
      return asset && Buffer.compare(core.files.read(asset.file_path), bytes) === 0;
    });
    if (same) return { asset_id: same.id, reused: true };
    const { id } = storeAsset(core, current.product_id, name, bytes, "reference");
    // The revision stays the same, so a page that is open for editing can still save after adding
    // a picture.
    drafts.put({ ...current, assets: [...current.assets, { id, original_name: name }] });
    return { asset_id: id, reused: false };
  }

  async function prepare(request: CoreRequest): Promise<ManualPreview> {
    const { store_id, category_id } = draft(request).data;
    const publishingStore = found(stores.get(store_id), "发布店铺不存在，请重新选择");
    const _title_limit = await titleLimit(core, publishingStore, category_id);
    // Read a second time, because the draft may have been saved while the title limit was awaited.
    // The revision check then refuses the outdated request, and the put further down starts from
    // the current record.
    const current = draft(request);
    checkRevision(current, request.query.get("revision"));
    const { data } = current;
    // The assigned code comes first, then the one typed by the seller, then one made from the id:
    // an id that begins with 3f2a9c1e gives OWN3F2A9C1EM.
    const assigned_code = current.assigned_code || data.merchant_code.trim() || `OWN${current.id.slice(0, 8).toUpperCase()}M`;
    // Once assigned it can't be changed any more.
    if (!current.assigned_code) checkFreeCode(core, assigned_code, current.product_id);
    // Must stay ahead of the put below, which makes the code permanent; a refused code is thus
    // never assigned.
    if (assigned_code.length > codeLength) refuse(422, `自定义货号最多 ${codeLength} 个字符`);
    const form = { ...buildOwnForm(core, { ...current, assigned_code }, publishingStore), _title_limit };
    // The supplier SKU is looked up by position, so the form has to list colours and sizes in the
    // same order as the data. A missing one becomes an empty text.
    const skc_list = data.skcs.map((skc, colour) => ({
      sku_list: skc.skus.map((sku, index) => ({
        supplier_sku: form.skc_list?.[colour]?.sku_list?.[index]?.supplier_sku ?? "", color: skc.name, size: sku.name || "标准款",
        currency: publishingStore.site_currency, price: sku.price, stock: sku.stock ?? 0,
      })),
    }));
    // Issues are returned with the preview and do not stop it: the draft is stored as prepared
    // either way.
    const { issues } = validateForm(form, buildPayload(form, publishingStore));
    // Covers the content and the code but not the revision, so a save that changes nothing leads
    // to the same fingerprint.
    const fingerprint = fingerprintOf([data, assigned_code]);
    // Unchanged content keeps its draft id, so repeated checks do not create new orders. Changed
    // content gets a new id, and the earlier preview can no longer be published.
    const draft_id = current.prepared?.fingerprint === fingerprint ? current.prepared.draft_id : randomUUID();
    // The code and the prepared pair are stored without touching revision or updated_at, so the
    // page can go on saving with the revision it holds.
    drafts.put({ ...current, assigned_code, prepared: { draft_id, fingerprint } });
    return {
      draft: { id: draft_id, form: { supplier_code: assigned_code, skc_list }, validation: { issues } },
      fingerprint,
      skcs: skc_list.length,
      skus: skc_list.reduce((sum, skc) => sum + skc.sku_list.length, 0),
      image_count: data.skcs.reduce((sum, skc) => sum + skc.pictures.length, 0),
    };
  }

  function publish(request: CoreRequest): void {
    const current = draft(request);
    const { draft_id, fingerprint, confirmed } = request.json<{ draft_id: string; fingerprint: string; confirmed: boolean }>();
    if (confirmed !== true) refuse(422, "请先核对并确认发布");
    if (!current.prepared || draft_id !== current.prepared.draft_id || fingerprint !== current.prepared.fingerprint) {
      refuse(409, "商品资料已变化，请重新检查并预览");
    }
    // The page cannot tell a lost answer from a failure, so a second press must not publish twice.
    const earlier = current.draft_ids.flatMap((id) => draftsOf(core).get(id) ?? []);
    // A new attempt is allowed only if every earlier one has failed or been cancelled. The first
    // publication passes because the list is empty, and deleted records no longer count.
    if (!earlier.every((publication) => ["失败", "已取消"].includes(draftStanding(core, publication)))) refuse(409, "商品正在发布或已发布，请在发布记录中查看");
    const publishingStore = usableStore(core, current.data.store_id);
    // Storing, queueing and noting the id belong together: a queued publication that the product
    // doesn't list would escape the check above.
    core.store.transaction(() => {
      const order = { id: draft_id, pack_id: "", product_id: current.product_id };
      queueDraft(core, storeDraft(core, order, publishingStore));
      // The newest id leads. A repeated attempt with the same draft id moves to the front and is
      // not listed twice.
      drafts.put({ ...current, draft_ids: [...new Set([draft_id, ...current.draft_ids])] });
    });
  }

  return {
    seed: () => seedOwnProducts(core, create),
    routes: {
      [`GET ${BASE}`]: ({ query }): ManualProductPage => {
        const search = searchText(query.get("search"));
        const own = drafts.all().filter((entry) => !entry.archived && searchText(entry.data.title).includes(search));
        const { items, total, page } = pageOf(newestFirst(own, (entry) => entry.updated_at), query, PAGE_SIZE);
        return { items: items.map(present), total, page };
      },
      [`GET ${BASE}/stores`]: () => ({ items: stores.all() }),
      [`POST ${BASE}`]: () => present(create(BLANK)),
      [`GET ${BASE}/:id`]: (request) => present(draft(request)),
      [`PUT ${BASE}/:id`]: (request) => {
        const current = draft(request);
        const { revision, data } = request.json<ManualProductDraft>();
        checkRevision(current, revision);
        // Fields that the request leaves out keep their values. The merge is only one level deep,
        // so a list such as skcs is replaced as a whole.
        const merged = { ...current.data, ...data };
        return present(drafts.put({
          ...current,
          data: { ...merged, merchant_code: current.assigned_code || merged.merchant_code },
          revision: current.revision + 1,
          updated_at: core.now(),
        }));
      },
      [`DELETE ${BASE}/:id`]: (request) => {
        const current = draft(request);
        checkRevision(current, request.query.get("revision"));
        // The record is only marked, which takes it out of the list; its assets and publications
        // are not touched.
        drafts.put({ ...current, archived: true });
      },
      [`POST ${BASE}/:id/copy`]: (request) => present(copy(request)),
      [`GET ${BASE}/stores/:store/catalog`]: (request): ManualStoreCatalog => {
        const { market_code, site_currency } = store(request);
        return { categories: CATEGORIES, warehouses: WAREHOUSES, brands: BRANDS, market: market_code, currency: site_currency };
      },
      [`GET ${BASE}/stores/:store/categories/:category`]: (request) =>
        found(store(request) && categoryRules(request.param("category")), "类目不存在，请重新同步店铺资料"),
      [`POST ${BASE}/:id/images`]: addImage,
      [`POST ${BASE}/:id/prepare`]: prepare,
      [`POST ${BASE}/:id/publish`]: publish,
    },
  };
}
