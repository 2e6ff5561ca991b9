import { randomUUID } from "node:crypto";
import type { DraftForm, PublishStepKey, ValidationIssue } from "../../../contracts/core/publication";
import type { Product } from "../../../contracts/core/products";
import type { StoreCredential } from "../../../contracts/core/stores";
import { attributeTemplate } from "../../shared/attribute-table";
import { categoryTree, LEAF_CATEGORIES } from "../../shared/category-table";
import { LOST_PUBLICATION } from "../../shared/lost-publication";
import type { Core } from "../core";
import { buildForm, describeForm, skcImages } from "../publishing/build-form";
import { buildPayload } from "../publishing/build-payload";
import { storeCategorySnapshots } from "../publishing/category-snapshots";
import { draftsOf, normalRecordId, type StoredDraft } from "../publishing/publication-store";
import { applyCode, codesOf } from "../publishing/steps";
import { rememberPublishedCodes } from "../publishing/published-codes";
import { recordsOf, type StoredPack } from "../records";
import { sampleCode, SAMPLE_PRODUCTS } from "../../shared/product-table";
import { MATERIAL_FALLBACK, MATERIAL_MAPPING } from "./substitutions";
import { seedOpportunityTasks } from "./seed-opportunity-tasks";

const OPTIONS = { publish_price_multiplier: 1.6, publish_inventory: 100 };
const RECORDS_IN_US = 120;
const HOUR = 3_600_000;

export type Outcome = (draft: StoredDraft, store: StoreCredential) => Partial<StoredDraft>;

const failedAt = (current_step: PublishStepKey, error_message: string): Outcome => ({ form }) => ({
  status: "失败", error_message, form: { ...form, pipeline_task: { status: "失败", current_step, error_message, submit: true } },
});

export const succeeded: Outcome = ({ form, updated_at }) => {
  const spu = `g25${String(form.supplier_code).replaceAll(/\D/g, "")}`;
  const skc_list = (form.skc_list ?? []).map((skc, colour) => ({
    skc_name: `${spu}${colour + 1}`,
    sku_list: (skc.sku_list ?? []).map((sku, size) => ({ sku_code: `I${spu.slice(1)}${colour + 1}${size + 1}`, supplier_sku: sku.supplier_sku })),
  }));
  return {
    status: "成功", error_message: "", remote_spu_name: spu, submitted_at: updated_at, remote_result: { info: { skc_list } },
    form: { ...form, pipeline_task: { status: "完成", current_step: "submit", error_message: "", submit: true } },
  };
};

const UNKNOWN = "提交后没有收到 SHEIN 的明确结果，商品可能已创建。请先到 SHEIN 后台核对，确认前不会再次提交。";

const frozen: Outcome = (draft, store) => ({
  ...failedAt("submit", UNKNOWN)(draft, store),
  form: { ...failedAt("submit", "")(draft, store).form, _publication_outcome: { state: "unknown", can_retry: false, message: UNKNOWN, child_draft_ids: [] } },
  payload: buildPayload(draft.form, store),
});

/** The only one of which the original request is still there. */
const lost: Outcome = (draft, store) => {
  const { requestId, storeId, payload } = LOST_PUBLICATION;
  return { ...frozen(draft, store), submission: { request_id: requestId, store_id: storeId, payload } };
};

const manuallyConfirmed: Outcome = (draft, store) => {
  const { form, ...rest } = frozen(draft, store);
  return {
    ...rest,
    form: { ...form, _publication_outcome: { state: "manual_confirmed", can_retry: false, message: UNKNOWN, confirmed_at: draft.updated_at, child_draft_ids: [] } },
  };
};

export const oneImageFailed: Outcome = (draft, store) => {
  const message = "方形图尺寸不符合要求，请使用 1:1 图片";
  const skc_list = (draft.form.skc_list ?? []).map((skc) => ({
    ...skc, image_info: skcImages(skc).map((image, index) => (index === 1 ? { ...image, shein_image_url: "", upload_status: "failed", upload_error: message } : image)),
  }));
  return failedAt("upload_images", message)({ ...draft, form: { ...draft.form, skc_list } }, store);
};

const MISSING: [field: string, location: string, message: string][] = [
  ["product_attribute_list", "商品属性", "缺少必填属性：成分"], ["product_attribute_list", "商品属性", "缺少必填属性：图案"],
  ["size_attribute_list", "尺码 S", "缺少胸围测量值"], ["size_attribute_list", "尺码 M", "缺少胸围测量值"], ["size_attribute_list", "尺码 L", "缺少衣长测量值"],
  ["skc_list[0].image_info", "图片", "缺少方形图"], ["brand_code", "品牌", "店铺要求填写品牌"],
  ["skc_list[0].sku_list[0].sale_attribute_list", "规格", "来源规格没有对应的平台销售属性"],
];

const incomplete: Outcome = ({ form }) => {
  const issues: ValidationIssue[] = MISSING.map(([field, location, message]) => ({ level: "error", field, location, message }));
  return {
    status: "待补齐",
    validation: { ready: false, error_count: issues.length, sku_count: 2, issues },
    form: { ...form, pipeline_task: { status: "失败", current_step: "validate", error_message: "", submit: true } },
  };
};

const withForm = (outcome: Outcome, extra: Partial<DraftForm>): Outcome => (draft, store) => outcome({ ...draft, form: { ...draft.form, ...extra } }, store);

const costsInTwoCurrencies: Outcome = (draft, store) => {
  const skc_list = (draft.form.skc_list ?? []).map((skc) => ({
    ...skc, sku_list: (skc.sku_list ?? []).map((sku, index) => ({ ...sku, _manual_cost: index ? { price: 3.2, currency: "USD" } : { price: 21.5, currency: "CNY" } })),
  }));
  return succeeded({ ...draft, form: { ...draft.form, skc_list, source_platform: "MANUAL", _manual_product: true } }, store);
};

/** Attempts that a seller has to understand or act on, with the store at which each is met. */
const NOTABLE: [store: string, outcome: Outcome][] = [
  ["store-us-7", oneImageFailed],
  ["store-us-7", incomplete],
  ["store-us-7", failedAt("submit", "货号规划冲突：货号已提交到平台，请核对原商品")],
  ["store-us-7", failedAt("sync_catalog", "[STORE_LEAF_UNAVAILABLE] 当前店铺没有与来源类目对应的末级类目")],
  ["store-us-7", failedAt("submit", "卖家SKU重复，请核对已有商品")],
  ["store-us-7", frozen],
  ["store-us-7", manuallyConfirmed],
  ["store-full-1", incomplete],
  ["store-us-7", withForm(succeeded, { _publish_material_fallback: MATERIAL_FALLBACK })],
  ["store-us-7", withForm(succeeded, { _publish_material_mapping: MATERIAL_MAPPING })],
  ["store-us-7", costsInTwoCurrencies],
];

/** What the platform said about the categories of the last products. */
function seedCategorySnapshots(core: Core, store: StoreCredential): void {
  for (const shape of ["mug", "tee", "dress"] as const) {
    const { id: category_id, productType: product_type_id } = LEAF_CATEGORIES[shape];
    storeCategorySnapshots(core, store, { category_id, product_type_id }, {
      attributes: attributeTemplate(product_type_id)?.attribute_infos ?? [], categories: categoryTree(), allowsOwnValues: true,
    });
  }
}

/** What was published from this computer: the library's own state, notable cases, and the months before. */
export function seedPublications(core: Core): void {
  const { packs, products, stores } = recordsOf(core.store);
  const all = packs.all().flatMap((pack) => {
    const product = products.get(pack.product_id);
    return product && pack.title ? [{ pack, product }] : [];
  });
  const store = (id: string) => stores.get(id);
  let count = draftsOf(core).all().filter((draft) => draft.target_market === "US").length;
  const add = (entry: { pack: StoredPack; product: Product }, storeId: string, hours: number, outcome: Outcome) => {
    const target = store(storeId);
    if (!target) return;
    storeSampleDraft(core, entry, target, hours, outcome);
    if (entry.product.target_market === "US") count += 1;
  };

  for (const [index, entry] of all.entries()) {
    const { workflow_status, target_market } = entry.product;
    const storeId = { US: "store-us-1", MX: "store-mx-1" }[target_market];
    if (!storeId) continue;
    if (workflow_status === "发布成功") add(entry, storeId, index * 5 + 2, succeeded);
    if (workflow_status === "发布失败") add(entry, storeId, index * 5 + 2, oneImageFailed);
    if (workflow_status === "发布中") add(entry, storeId, index * 5 + 2, frozen);
  }
  const main = store("store-us-1");
  if (main) seedCategorySnapshots(core, main);
  const inUs = all.filter(({ product }) => product.target_market === "US");
  for (const [index, [storeId, outcome]] of NOTABLE.entries()) {
    const entry = inUs[index % inUs.length];
    if (entry) add(entry, storeId, index * 7 + 1, outcome);
  }
  const lostEntry = inUs.find(({ product }) => product.title === LOST_PUBLICATION.title);
  if (lostEntry) add(lostEntry, "store-us-7", 3, lost);
  count += seedOpportunityTasks(core, inUs.slice(-4).map(({ pack }) => pack));
  // In a store that was given up: a first attempt now and then went wrong.
  const missing = RECORDS_IN_US - count;
  for (let index = 0; index < missing; index += 1) {
    const entry = inUs[index % inUs.length];
    const outcome = index % 5 === 3 ? failedAt("sync_store", "SHEIN 平台暂时无法访问，请稍后重试") : succeeded;
    if (entry) add(entry, "store-us-8", 24 * 90 + index * 9, outcome);
  }
}

function storeSampleDraft(core: Core, { pack, product }: { pack: StoredPack; product: Product }, store: StoreCredential, hours: number, outcome: Outcome): void {
  const at = new Date(Date.parse(core.now()) - hours * HOUR).toISOString();
  const sampleIndex = Math.max(0, SAMPLE_PRODUCTS.findIndex((sample) => sample.title === product.title));
  const shape = SAMPLE_PRODUCTS[sampleIndex]?.shape ?? "tee";
  const leaf = LEAF_CATEGORIES[shape];
  const category = { category_id: leaf.id, product_type_id: leaf.productType };
  const code = outcome === lost ? LOST_PUBLICATION.code : sampleCode(sampleIndex);
  const form = sampleForm(core, pack, store, code, { ...category, category_name_path: leaf.path });
  const draft: StoredDraft = {
    id: randomUUID(),
    pack_id: pack.id,
    product_id: product.id,
    store_credential_id: store.id,
    business_mode: store.supplier_business_mode ?? "",
    target_market: product.target_market,
    publish_site: store.market_code,
    options: OPTIONS,
    ...category,
    status: "处理中",
    error_message: "",
    created_at: at,
    updated_at: at,
    source_platform: String(form.source_platform),
    source_url: String(form.source_url),
    category_match: { ...category, category_name_path: leaf.path },
    form,
  };
  const finished = { ...draft, ...outcome(draft, store) };
  draftsOf(core).put({ ...finished, ...describeForm(finished.form, store) });
  if (finished.remote_spu_name) rememberPublishedCodes(core, codesOf(form), product.id, normalRecordId(draft.id));
  if (finished.status === "失败" && product.workflow_status === "发布失败") linkFailure(core, finished, store);
}

/** Two SKUs of one colour tell the story; the list carries every draft whole. */
function sampleForm(core: Core, pack: StoredPack, store: StoreCredential, code: string, category: Partial<DraftForm>): DraftForm {
  const form = buildForm(core, pack, store, OPTIONS);
  const skc_list = (form.skc_list ?? []).slice(0, 1).map((skc) => ({
    ...skc,
    sku_list: (skc.sku_list ?? []).slice(0, 2),
    image_info: skcImages(skc).map((image) => ({ ...image, shein_image_url: image.original_url, upload_status: "uploaded" })),
  }));
  return applyCode({ ...form, ...category, skc_list }, code, pack.variants);
}

/** The library's failed product names this very record. */
function linkFailure(core: Core, draft: StoredDraft, store: StoreCredential): void {
  const { publishFailures } = recordsOf(core.store);
  for (const failure of publishFailures.all()) if (failure.product_id === draft.product_id) publishFailures.remove(failure.id);
  const id = normalRecordId(draft.id);
  publishFailures.put({
    id, record_id: id, product_id: draft.product_id, store_name: store.store_name, step: "上传图片", messages: [draft.error_message],
    publish_mode: "normal", updated_at: draft.updated_at,
  });
}
