/*
 * Serves the routes that list, create and edit material packs. A handler loads the pack, builds a
 * changed copy of it, and hands that to one save helper, which stamps the update time and stores
 * the pack whole. Texts and colour names are held to their rules only where they differ from what
 * was there before, so an older value that breaks a rule can be sent back unchanged. Saving
 * variants also reaches into the images, whose links and labels must keep matching the variants
 * that remain.
 */
import { MARKET_CODES } from "../../../../contracts/core/markets";
import type { PackCreation, PackLocalization, PackVariant, PackVariantUpdate } from "../../../../contracts/core/packs";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { groupBy } from "../../group-by";
import { isChanged } from "../../is-changed";
import { readOffer } from "../../number-rules";
import { colourKey } from "../../packs/colour-slots";
import { createPack } from "../../packs/create-pack";
import { type Copy, publishedCopy } from "../../packs/pack-copy";
import { fillNewPack } from "../../packs/size-template";
import { findPack } from "../../packs/slots";
import { newestFirst } from "../../paging";
import { recordsOf, type StoredPack, variantName } from "../../records";
import type { CoreRequest } from "../../router";
import { seedPacks } from "../../samples/seed-packs";
import { queueCopyTask } from "../../tasks/copy-task";

/** Two loads of the page that overlap ask for the first pack twice. */
const SAME_CREATION_MS = 10_000;

export function packsFamily(core: Core): Family {
  const records = recordsOf(core.store);
  // The order matters to create, which takes the first element as the product's latest pack.
  const packsOf = (productId: string) =>
    newestFirst(records.packs.all().filter((pack) => pack.product_id === productId), (pack) => pack.created_at);
  const pack = (request: CoreRequest) => findPack(core, request.param("pack"));
  const save = (changed: StoredPack) => records.packs.put({ ...changed, updated_at: core.now() });

  function create(request: CoreRequest): StoredPack {
    const { product_id = "", auto_generate_copy } = request.json<PackCreation>();
    const product = found(records.products.get(product_id), "商品不存在或已删除");
    const existing = packsOf(product_id);
    const [latest] = existing;
    // A repeat within ten seconds gets the existing pack back, but only while it is the product's
    // sole pack. With a pack created at 12:00:00, a request at 12:00:09 returns it and one at
    // 12:00:10 makes a second. Once there are two packs, a further one is made at once. Returning
    // here also skips the copy task.
    if (existing.length === 1 && latest && Date.parse(core.now()) - Date.parse(latest.created_at) < SAME_CREATION_MS) return latest;
    // Creating and filling form one transaction, so the pack and its contents are written as a
    // unit.
    const { id } = core.store.transaction(() => {
      const fresh = createPack(core, product);
      fillNewPack(core, fresh);
      return fresh;
    });
    // Loaded again by id, because the object from createPack dates from before the filling. The
    // copy task is queued after the transaction and gets this filled pack.
    const created = findPack(core, id);
    if (auto_generate_copy) queueCopyTask(core, created, product);
    return created;
  }

  // The request carries the complete new list: a variant left out is removed, and the order sent
  // becomes the stored order. One unknown id refuses the whole save, because nothing is written
  // before the last line.
  function saveVariants(request: CoreRequest): StoredPack {
    const current = pack(request);
    const { variants: updates = [] } = request.json<{ variants: PackVariantUpdate[] }>();
    if (!updates.length) refuse(422, "素材包至少需要保留一个 SKU");
    const variants = updates.map((update) =>
      updatedVariant(found(current.variants.find((variant) => variant.id === update.id), "规格已变化，请重新打开后再保存"), update));
    checkColourNames(variants, current.variants);
    const remaining = new Map(variants.map((variant) => [variant.id, variant]));
    // An image linked to a and b keeps only a when b is removed, while an image linked to b alone
    // is dropped. An image that had no links from the start stays.
    const images = current.images.flatMap((image) => {
      const linked = image.source_variant_snapshot_ids.filter((id) => remaining.has(id));
      // The page shows a scope without SKUs with all of them, so a colour that lost its last one goes.
      if (!linked.length && image.source_variant_snapshot_ids.length) return [];
      // The label follows the first variant still linked, so renaming a colour renames its images
      // too. An image without links finds no variant under the empty id and keeps its label.
      const label = remaining.get(linked[0] ?? "")?.main_option?.value ?? image.scope_label;
      return [{ ...image, source_variant_snapshot_ids: linked, scope_label: label }];
    });
    return save({ ...current, variants, images, variant_summary: { snapshot_status: "snapshot" } });
  }

  return {
    seed: () => seedPacks(core),
    routes: {
      "GET /api/packs": ({ query }) => packsOf(query.get("product_id") ?? ""),
      "POST /api/packs": create,
      "GET /api/packs/:pack": pack,
      "PATCH /api/packs/:pack/copy": (request) => {
        // A field left out counts as empty text, so omitting one that has text now is refused
        // instead of leaving it as it is.
        const { title = "", description = "" } = request.json<{ title: string; description: string }>();
        const current = pack(request);
        checkCopy({ title, description }, current);
        return save({ ...current, title: title.trim(), description: description.trim() });
      },
      "PUT /api/packs/:pack/localizations/:market": (request) => {
        const { title = "", description = "", language = "en", source = "manual" } = request.json<PackLocalization>();
        const market_code = request.param("market");
        if (!MARKET_CODES.some((code) => code === market_code)) refuse(422, "不支持这个目标市场");
        const current = pack(request);
        // The comparison is with the copy this market publishes now, not directly with the pack's
        // own title and description.
        checkCopy({ title, description }, publishedCopy(current, market_code));
        // Taking out the market's old entry before adding the new one keeps a single entry per
        // market; the edited one moves to the end.
        const others = current.localizations.filter((entry) => entry.market_code !== market_code);
        return save({ ...current, localizations: [...others, { market_code, language, title, description, source }] });
      },
      "PATCH /api/packs/:pack/variants": saveVariants,
    },
  };
}

function checkCopy({ title, description }: Copy, before: Copy): void {
  if (isChanged(title, before.title) && (!title.trim() || title.length > 150)) refuse(422, "标题需为 1 至 150 个字符");
  if (isChanged(description, before.description) && (!description.trim() || description.length > 8000)) refuse(422, "描述需为 1 至 8000 个字符");
}

/** Two colours of one name would be published as one colour with every size twice. */
function checkColourNames(variants: PackVariant[], before: PackVariant[]): void {
  // Names are compared without outer spaces and without case, so "Red " and "red" are the same. A
  // variant without a main option yields undefined and is passed over below.
  const nameOf = (variant?: PackVariant) => variant?.main_option?.value.trim().toLowerCase();
  const sameName = groupBy(variants, nameOf);
  for (const variant of variants) {
    const name = nameOf(variant);
    if (name === undefined || !isChanged(name, nameOf(before.find(({ id }) => id === variant.id)))) continue;
    if (!name) refuse(422, "请填写主规格名称");
    // Sizes of one colour share its name by right, so only variants with a different colour key
    // clash.
    if (sameName.get(name)?.some((other) => colourKey(other) !== colourKey(variant))) refuse(422, `两个主规格不能使用同一个名称「${variant.color}」`);
  }
}

function updatedVariant(variant: PackVariant, update: PackVariantUpdate): PackVariant {
  const { main_option_value: typed, ...fields } = update;
  const main_option_value = typed.trim();
  const place = variantName(variant);
  // A variant without a main option gets none here, and its colour then stays untouched by the
  // typed name.
  const main_option = variant.main_option && {
    ...variant.main_option, value: main_option_value, display_value: main_option_value,
  };
  const defaults = variant.attributes.pack_snapshot_auto_defaults;
  // A changed SKU code clears the status kept among the automatic defaults. The truthiness test
  // comes along because typeof null is "object" as well.
  const assigned = fields.sku_code !== variant.sku_code && defaults && typeof defaults === "object";
  // Later spreads win: the values from readOffer replace the raw fields, and the colour is set
  // last so that it equals the main option's name.
  return {
    ...variant,
    ...fields,
    ...readOffer(fields, place, variant),
    ...(main_option && { main_option, color: main_option_value }),
    attributes: assigned
      ? { ...variant.attributes, pack_snapshot_auto_defaults: { ...defaults, supplier_code_status: "" } }
      : variant.attributes,
  };
}
