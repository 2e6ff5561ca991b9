import type { DraftForm, DraftFormSkc } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { PUBLISH_AGAIN } from "../gateway";
import { publishedCopy } from "../packs/pack-copy";
import { findPack } from "../packs/slots";
import { recordsOf } from "../records";
import { abandonWrite, isSent } from "../stores/store-writes";
import { buildForm, imagesOf, marketOf, publishableVariants } from "./build-form";
import { buildOwnForm, ownImagesOf } from "./build-own-form";
import { skusOf } from "./full-managed-settings";
import { findOwnProduct } from "./own-products";
import { standingPublication, type StoredDraft } from "./publication-store";
import { isBlockedCategory, publishPolicies } from "./publish-policies";
import { keepUploads } from "./steps";

/** What decides about a draft or an opportunity task. One that is only being ordered has no form yet. */
type Publication = Pick<StoredDraft, "id" | "pack_id" | "product_id" | "options" | "is_edited" | "has_own_pictures" | "submission"> & { form?: DraftForm };

const REFUSALS = {
  处理中: "该商品正在发布到此店铺，请勿重复提交",
  待核对: "该商品上次提交的结果还没有核对，不能再次提交。请先在“发布商品记录”中核对",
  成功: `该商品已发布到此店铺，不能重复发布。${PUBLISH_AGAIN}`,
};

/**
 * The one step that decides whether a publication may go out, and as what. Every start passes it, a first one as well as a
 * retry, from whatever screen it was ordered: what counts is what the seller has set by now.
 */
export function whatGoesOut(core: Core, publication: Publication, store: StoreCredential): Pick<StoredDraft, "form" | "submission"> {
  const { form: earlier, submission } = publication;
  // SHEIN may have carried it out: only the very same may go there again.
  if (earlier && submission && isSent(core, submission)) return { form: earlier, submission };
  const obstacle = obstacleTo(core, publication, store.id);
  if (obstacle) refuse(409, obstacle);
  if (submission) abandonWrite(core, submission);
  if (!earlier) return { form: formOf(core, publication, store) };
  const form = publication.is_edited
    ? withoutStopped(core, publication, withShownPictures(core, publication, earlier))
    : keepUploads(earlier, formOf(core, publication, store));
  return { form: { ...form, supplier_code: earlier.supplier_code }, submission: undefined };
}

/** Why a product may not go to a store now, in a sentence for the seller. */
export function obstacleTo(core: Core, publication: Publication, storeId: string): string | undefined {
  const { pack_id, product_id, options = {}, is_edited } = publication;
  const { products, stores } = recordsOf(core.store);
  const pack = pack_id ? findPack(core, pack_id) : undefined;
  const product = products.get(product_id);
  const names = [product, pack, findOwnProduct(core, product_id)?.data].map((named) => named?.title);
  if (isBlockedCategory(publishPolicies(core).blocked.get(), names.join(" "))) return "商品属于已限制发布的类目";
  const standing = standingPublication(core, publication, storeId);
  if (standing) return REFUSALS[standing];
  if (pack && !pack.variants.length) return "没有可发布的规格：请先在采集商品库打开该商品，添加多 SKU 规格";
  if (pack && !publishableVariants(pack, options).length) {
    return `没有可发布的规格：已停用、缺货、来源库存未知或不足 ${options.minimum_source_stock ?? 1} 件`;
  }
  const store = stores.get(storeId);
  if (pack && store && !is_edited && !publishedCopy(pack, marketOf(product, store)).description.trim()) {
    return "商品描述为空，请先在素材包中点击“修改文案”填写";
  }
  return undefined;
}

function formOf(core: Core, { pack_id, product_id, options = {} }: Publication, store: StoreCredential): DraftForm {
  const own = findOwnProduct(core, product_id);
  if (!own) return buildForm(core, findPack(core, pack_id), store, options);
  // Its prices are in the currency of the store that it names.
  if (own.data.store_id !== store.id) refuse(409, "商品已改为发布到其他店铺，请在自主商品中重新发布");
  return buildOwnForm(core, own, store);
}

/** Edited words and prices leave the pictures alone: those are the ones that the pack or the own product shows by now. */
function withShownPictures(core: Core, { pack_id, product_id, has_own_pictures }: Publication, form: DraftForm): DraftForm {
  if (has_own_pictures) return form;
  const own = findOwnProduct(core, product_id);
  const pack = pack_id ? findPack(core, pack_id) : undefined;
  const picturesOf = ({ sku_list = [] }: DraftFormSkc) => {
    const isIn = ({ id }: { id: string }) => sku_list.some((sku) => sku.source_variant_id === id);
    const colour = own?.data.skcs.find(({ skus }) => skus.some(isIn));
    const variants = pack?.variants.filter(isIn);
    return colour ? ownImagesOf(core, colour) : pack && variants?.length ? imagesOf(core, pack, variants) : undefined;
  };
  const skc_list = (form.skc_list ?? []).map((skc) => ({ ...skc, image_info: picturesOf(skc) ?? skc.image_info }));
  return keepUploads(form, { ...form, skc_list });
}

/** The seller's own words and prices stay; what has been taken from sale since then does not go out with them. */
function withoutStopped(core: Core, { pack_id, options = {} }: Publication, form: DraftForm): DraftForm {
  if (!pack_id) return form;
  const publishable = new Set(publishableVariants(findPack(core, pack_id), options).map((variant) => variant.id));
  const skc_list = (form.skc_list ?? []).map((skc) => ({
    ...skc, sku_list: (skc.sku_list ?? []).filter((sku) => !sku.source_variant_id || publishable.has(sku.source_variant_id)),
  }));
  const isWhole = skusOf({ skc_list }).length === skusOf(form).length;
  return { ...form, skc_list: skc_list.filter((skc) => skc.sku_list.length), _edited_skcs: isWhole ? undefined : form.skc_list };
}

/** The form as the seller has edited it, when nothing of it has gone out: what was off sale may be sold again by the next time. */
export function asEdited({ _edited_skcs: skc_list, ...form }: DraftForm): DraftForm {
  return skc_list ? keepUploads({ skc_list: [...(form.skc_list ?? []), ...skc_list] }, { ...form, skc_list }) : form;
}
