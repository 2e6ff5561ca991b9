/*
 * Serves the product routes: listing, editing, deleting, pictures and variants. Handlers first
 * resolve the product named in the path, then change records inside a store transaction and leave
 * files on disk for afterwards. Edits to a product or its variants end in `update`, which renews
 * `updated_at` and lets the packs follow, so a new way of editing has to end there too. The list
 * is sorted by that same time, which brings an edited product to the front.
 */
import { randomUUID } from "node:crypto";
import { searchText } from "../../../../contracts/checks/search-text";
import type {
  ManualVariant, Product, ProductListReply, ProductThumbnailMap, ProductUpdate, ProductVariant, VariantUpdate,
} from "../../../../contracts/core/products";
import { found, refuse } from "../../api-error";
import { imageAnswer, publicAsset, readUpload, storeAsset } from "../../assets";
import type { Core, Family } from "../../core";
import { isChanged } from "../../is-changed";
import { readOffer, readPrice } from "../../number-rules";
import { addFirstSkus } from "../../packs/create-pack";
import { followProduct } from "../../packs/follow-product";
import { newestFirst, pageOf } from "../../paging";
import { recordsOf, variantName } from "../../records";
import type { CoreRequest } from "../../router";
import { seedProducts } from "../../samples/seed-products";

const GONE = "商品不存在或已删除";

export function productsFamily(core: Core): Family {
  const records = recordsOf(core.store);
  const product = (request: CoreRequest) => found(records.products.get(request.param("id")), GONE);
  const variantsOf = (id: string) => records.variants.all().filter((variant) => variant.product_id === id);
  const assetsOf = (id: string) => records.assets.all().filter((asset) => asset.product_id === id);
  // The picture has to belong to the product in the path. One that belongs to another product gets
  // the same 404 as one that does not exist.
  const assetOf = (request: CoreRequest) => {
    const asset = found(records.assets.get(request.param("asset")), "图片不存在或已删除");
    return asset.product_id === request.param("id") ? asset : refuse(404, "图片不存在或已删除");
  };
  /** Stores what the seller changed; its packs go with it. */
  function update(changed: Product): Product {
    const updated = records.products.put({ ...changed, updated_at: core.now() });
    // The packs follow the stored record and not the caller's object, so they see the new time as
    // well. Callers wrap this in a transaction to keep the product and its packs in step.
    followProduct(core, updated);
    return updated;
  }

  function list({ query }: CoreRequest): ProductListReply {
    const search = searchText(query.get("search"));
    const tag = query.get("tag")?.toLowerCase() ?? "";
    // A filter that is absent, empty or "all" lets every product through. The field
    // `import_source_platform` is called `source_platform` in the query, so the name is translated
    // before it is looked up.
    const wanted = (field: keyof Product, item: Product) => {
      const value = query.get(field === "import_source_platform" ? "source_platform" : field);
      return !value || value === "all" || item[field] === value;
    };
    // All conditions must hold together. The search finds a part of the title or SKU, while a tag
    // has to match as a whole apart from its case: `tag=sum` does not find a product tagged
    // "Summer".
    const matches = records.products.all().filter(
      (item) =>
        (!search || searchText(item.title, item.sku).includes(search)) &&
        (!tag || item.tags.some((own) => own.toLowerCase() === tag)) &&
        wanted("workflow_status", item) &&
        wanted("import_source_platform", item) &&
        wanted("target_market", item),
    );
    return pageOf(newestFirst(matches, (item) => item.updated_at), query);
  }

  function thumbnails({ query }: CoreRequest): ProductThumbnailMap {
    const asked = new Set(query.getAll("product_id"));
    const map: ProductThumbnailMap = {};
    for (const asset of records.assets.all()) {
      // `??=` keeps the first picture met for a product and skips the later ones. A product
      // without pictures gets no key at all.
      if (asked.has(asset.product_id)) map[asset.product_id] ??= publicAsset(asset);
    }
    return map;
  }

  function remove(request: CoreRequest): void {
    const { id, title, workflow_status } = product(request);
    // This check comes before anything is touched, so a refused deletion leaves the product whole.
    if (workflow_status === "发布中") refuse(409, `「${title}」正在发布，请等待发布结束后再删除`);
    const packs = records.packs.all().filter((pack) => pack.product_id === id);
    // Versions and tasks know only their pack, not the product, so the ids are gathered while the
    // packs still exist. The folders are removed by the same set after the records are gone.
    const packIds = new Set(packs.map((pack) => pack.id));
    core.store.transaction(() => {
      for (const variant of variantsOf(id)) records.variants.remove(variant.id);
      for (const asset of assetsOf(id)) records.assets.remove(asset.id);
      // Where it was collected stays known: what is sold of it is bought there.
      for (const version of records.packVersions.all()) if (packIds.has(version.pack_id)) records.packVersions.remove(version.id);
      for (const task of records.tasks.all()) if (packIds.has(task.pack_id)) records.tasks.remove(task.id);
      for (const failure of records.publishFailures.all()) if (failure.product_id === id) records.publishFailures.remove(failure.id);
      for (const packId of packIds) records.packs.remove(packId);
      records.publicationStates.remove(id);
      records.products.remove(id);
    });
    // Files are not part of the transaction. If that throws, this is never reached, and the
    // records that remain still have their pictures.
    core.files.remove(`products/${id}`);
    for (const packId of packIds) core.files.remove(`packs/${packId}`);
  }

  function updateVariants(request: CoreRequest): ProductVariant[] {
    const owner = product(request);
    const { id } = owner;
    const { variants = [] } = request.json<{ variants: VariantUpdate[] }>();
    const own = new Map(variantsOf(id).map((variant) => [variant.id, variant]));
    core.store.transaction(() => {
      for (const { sku_code, price_currency, stock_text, status, ...change } of variants) {
        // Only the product's own variants can be changed. An id from another product, or one that
        // a manual replacement has since removed, is refused, and the throw leaves the transaction
        // before the remaining changes are stored.
        const current = own.get(change.id) ?? refuse(409, "规格已变化，请重新打开商品后再保存");
        const offer = readOffer(change, variantName(current), current);
        // The stored variant is spread first, so options, pictures and whatever else the request
        // does not carry survive. A blank status becomes "手动". Variants that the request does not
        // name stay as they are.
        records.variants.put({ ...current, ...offer, sku_code, price_currency, stock_text, status: status || "手动" });
      }
      // The product's own fields do not change here; the call renews its time and lets the packs
      // follow the new variants.
      update(owner);
    });
    return variantsOf(id);
  }

  function replaceVariants(request: CoreRequest): ProductVariant[] {
    const owner = product(request);
    const { id } = owner;
    const { variants = [] } = request.json<{ variants: ManualVariant[] }>();
    // Refused before the old variants are removed, since an empty list would otherwise leave the
    // product with none.
    if (!variants.length) refuse(422, "请至少填写一个规格");
    core.store.transaction(() => {
      // The typed list replaces the old one entirely and each entry gets a new id, so ids that a
      // client read earlier are no longer valid afterwards.
      for (const variant of variantsOf(id)) records.variants.remove(variant.id);
      // Typed SKUs have no pictures of their own: the product's stand in for each.
      const images = assetsOf(id).map((asset) => ({ id: `fallback-${asset.id}`, asset_id: asset.id }));
      const typed = variants.map((variant) => records.variants.put(manualVariant(id, variant, images)));
      // Only packs that have no variants yet receive the typed ones here; a pack with a selection
      // of its own is passed over.
      for (const pack of records.packs.all()) if (pack.product_id === id && !pack.variants.length) addFirstSkus(core, pack, owner, typed);
      update(owner);
    });
    return variantsOf(id);
  }

  return {
    seed: () => seedProducts(core),
    routes: {
      "GET /api/products": list,
      // The page asks here when a tag is chosen; the rules are the same.
      "GET /api/catalog-management/products": list,
      "GET /api/products/thumbnails": thumbnails,
      "GET /api/products/:id": product,
      "PATCH /api/products/:id": (request) => {
        const { title, sku, price, price_currency, description } = request.json<ProductUpdate>();
        const current = product(request);
        // A blank title is refused only when it counts as a change, so a product stored without
        // one can still have its other fields saved.
        if (!title?.trim() && isChanged(title, current.title)) refuse(422, "请填写商品标题");
        // For the SKU, price, currency and description, a field left out keeps its current value,
        // while an empty string is a value and replaces it. A price of "" is therefore stored
        // blank without passing `readPrice`, and a missing price stays `current.price`.
        const changed: ProductUpdate = {
          title: title?.trim() ?? "",
          sku: sku ?? current.sku,
          // Blank: the source page names none.
          price: price ? readPrice(price, "商品", current.price) : price ?? current.price,
          price_currency: price_currency ?? current.price_currency,
          description: description ?? current.description,
        };
        return core.store.transaction(() => update({ ...current, ...changed }));
      },
      "DELETE /api/products/:id": remove,
      "GET /api/products/:id/assets": (request) => assetsOf(product(request).id).map(publicAsset),
      "POST /api/products/:id/assets": async (request) => {
        const form = await request.form();
        const { name, bytes } = await readUpload(form.get("file"));
        // Looked up after both awaits on purpose: no other request can run between reading
        // `image_count` and patching it, so two uploads at the same time raise it by two.
        const { id, image_count } = product(request);
        const asset = storeAsset(core, id, name, bytes, String(form.get("usage") || "reference"));
        // A plain patch and not `update`, so a new picture does not set off `followProduct`.
        records.products.patch(id, { image_count: image_count + 1, updated_at: core.now() });
        return publicAsset(asset);
      },
      "GET /api/products/:id/assets/:asset/file": (request) => imageAnswer(core, assetOf(request).file_path),
      "GET /api/products/:id/assets/:asset/thumbnail": (request) => {
        const { thumbnail_path, file_path } = assetOf(request);
        // An empty thumbnail path falls back to the full picture, so the route also answers for
        // pictures stored without a thumbnail.
        return imageAnswer(core, thumbnail_path || file_path);
      },
      "GET /api/products/:id/variants": (request) => variantsOf(product(request).id),
      "PATCH /api/products/:id/variants": updateVariants,
      "PUT /api/products/:id/variants/manual": replaceVariants,
    },
  };
}

/**
 * Builds a stored variant from what was typed. The first option with the role "main" gives the
 * colour and the first "secondary" one the size; either is "" when there is none. Options with
 * another role still count in `option_values` and the signature. The result of `readOffer` is
 * spread after the typed fields and so wins over them.
 */
function manualVariant(productId: string, { options, ...variant }: ManualVariant, images: ProductVariant["images"]): ProductVariant {
  // Sorts a copy, with a missing `sort_order` counting as 0 and ties keeping their typed order: 2,
  // none, 1 becomes none, 1, 2. The signature depends on this order, for example
  // "Color=Red|Size=M".
  const ordered = options.toSorted((a, b) => (a.sort_order ?? 0) - (b.sort_order ?? 0));
  const main = ordered.find((option) => option.sale_role === "main");
  const secondary = ordered.filter((option) => option.sale_role === "secondary");
  return {
    id: randomUUID(),
    product_id: productId,
    ...variant,
    ...readOffer(variant, variant.sku_code, { price: "", stock_quantity: null }),
    option_values: ordered,
    option_signature: ordered.map((option) => `${option.group}=${option.value}`).join("|"),
    ...(main && { main_option: main }),
    secondary_options: secondary,
    attributes: {},
    color: main?.value ?? "",
    size: secondary[0]?.value ?? "",
    image_asset_id: "",
    images,
  };
}
