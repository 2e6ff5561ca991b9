/*
 * Holds the single steps that prepare a draft form for SHEIN: finding a category, reading the
 * title limit, sending pictures and giving out supplier codes. The steps that change a form return
 * a new one and leave the given one as it was, so the caller has to keep the result. Pictures go
 * one per call, and the form itself tells which is next: the first without a SHEIN address. Codes
 * come from one main code, which is either on the form already or allocated by the store.
 */
import { randomUUID } from "node:crypto";
import { recordsIn, sendableText } from "../../../contracts/checks/contract-values";
import type { DraftForm } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { readImageFormat } from "../formats/image-format";
import { createModelSettings } from "../settings/model-settings";
import { type CodedVariant, deriveCodes, mainCodeOf } from "../packs/supplier-codes";
import { findPublishedCode } from "./published-codes";
import { recordsOf } from "../records";
import { storeCommand } from "../stores/credentials";
import { uploadPicture } from "../stores/upload-picture";
import { type CategoryMatch, keepCategorySnapshots } from "./category-snapshots";
import { type FormImage, optionText, skcImages } from "./build-form";

/**
 * The lowest score that is accepted; 0.4 itself passes, 0.39 is refused.
 */
const SURE_ENOUGH = 0.4;

/** The store's own leaf category for the product. An uncertain one is worse than none. */
export async function suggestCategory(core: Core, store: StoreCredential, form: Pick<DraftForm, "title" | "product_id">): Promise<CategoryMatch> {
  // The draft's title and the collected one are searched together; either may be missing.
  const description = sendableText(`${form.title ?? ""} ${recordsOf(core.store).products.get(form.product_id ?? "")?.title ?? ""}`);
  const { items } = await storeCommand<{ items: CategoryMatch[] }>(core, store, "suggest_category", { url: "", productInfo: description, product_info: description });
  // Only the first suggestion is considered, even if a later one would score higher.
  const [match] = items;
  if (!match || match.score < SURE_ENOUGH) return refuse(422, "[STORE_LEAF_UNAVAILABLE] 当前店铺没有与来源类目对应的末级类目，请人工选择类目后再发布");
  return match;
}

export async function matchCategory(core: Core, store: StoreCredential, form: DraftForm): Promise<CategoryMatch> {
  const match = await suggestCategory(core, store, form);
  // The snapshots are kept only for a match that passed, since an uncertain one throws before
  // this.
  await keepCategorySnapshots(core, store, match);
  return match;
}

/** The longest title that the store takes in the category, where it names one. */
export async function titleLimit(core: Core, store: StoreCredential, category: unknown): Promise<number | undefined> {
  // Zero, an empty value and text that isn't a number are all refused before the store is asked.
  const category_id = Number(category) || refuse(422, "发布类目无效，请重新选择类目");
  const { rules } = await storeCommand<{ rules?: unknown }>(core, store, "query_publish_fill_in_standard", { category_id });
  const limit = Number(recordsIn(rules).find((rule) => rule.field_key === "product_title")?.maximum_length);
  // A missing rule gives NaN, which becomes undefined like 0, so the caller sees no limit rather
  // than a useless one.
  return limit || undefined;
}

/**
 * A failed picture has no address either, so it stays next in line and is tried again.
 */
const pendingImage = (form: DraftForm): FormImage | undefined =>
  (form.skc_list ?? []).flatMap(skcImages).find((image) => !image.shein_image_url);

/** Gives SHEIN the next picture; tells whether one was left. */
export async function uploadNextImage(core: Core, store: StoreCredential, form: DraftForm): Promise<{ form: DraftForm; isDone: boolean }> {
  const image = pendingImage(form);
  if (!image) return { form, isDone: true };
  // If this throws, the form is unchanged, so markImageFailed still finds the same picture as the
  // next one.
  const { image_url } = await sendImage(core, store, image);
  const changed = replaceImage(form, image, { shein_image_url: image_url, upload_status: "uploaded", upload_error: "" });
  return { form: changed, isDone: !pendingImage(changed) };
}

/** The picture that was to go next bears the reason; the publication's own message names the picture. */
export function markImageFailed(form: DraftForm, reason: string): { form: DraftForm; message: string } {
  const image = pendingImage(form);
  if (!image) return { form, message: reason };
  const name = [image.scope_label, image.title].filter(Boolean).join(" · ");
  return { form: replaceImage(form, image, { upload_status: "failed", upload_error: reason }), message: `${name}：${reason}` };
}

function replaceImage(form: DraftForm, target: FormImage, change: Partial<FormImage>): DraftForm {
  // The picture is recognised by object identity. The target therefore has to come from this very
  // form; an equal copy would change nothing.
  const skc_list = (form.skc_list ?? []).map((skc) => ({
    ...skc, image_info: skcImages(skc).map((image) => (image === target ? { ...image, ...change } : image)),
  }));
  return { ...form, skc_list };
}

/** A picture that SHEIN has already needn't go there again. */
export function keepUploads(known: DraftForm, form: DraftForm): DraftForm {
  const uploads = (known.skc_list ?? []).flatMap(skcImages);
  // A replaced picture has another local_path, so it matches no earlier upload and is sent again.
  const isSame = (a: FormImage, b: FormImage) => (["local_path", "title", "scope_label", "image_type"] as const).every((field) => a[field] === b[field]);
  const keep = (image: FormImage): FormImage => {
    // Without a match the three fields are emptied, which also clears any address in the new form
    // and makes the picture pending.
    const { shein_image_url = "", upload_status = "", upload_error = "" } = uploads.find((upload) => isSame(upload, image)) ?? {};
    return { ...image, shein_image_url, upload_status, upload_error };
  };
  return { ...form, skc_list: (form.skc_list ?? []).map((skc) => ({ ...skc, image_info: skcImages(skc).map(keep) })) };
}

/** A sample picture is a drawing that SHEIN fetches where it was collected. Every other one goes there itself. */
async function sendImage(core: Core, store: StoreCredential, { title, scope_label, image_type, local_path, original_url }: FormImage): Promise<{ image_url: string }> {
  const picture = local_path ? core.files.read(local_path) : undefined;
  // The address is used when there is no local file or when that file is an SVG. A local picture
  // in another format is uploaded from here, even if an address is known.
  if (original_url && (!picture || readImageFormat(picture)?.type === "image/svg+xml")) {
    return storeCommand(core, store, "transform_pic", { image_type, original_url });
  }
  // Without a file or an address there is nothing to send, so this refuses before the upload
  // starts.
  return uploadPicture(core, store, image_type, picture ?? refuse(422, `图片「${scope_label} ${title}」的文件不存在，请更换后重试`));
}

/** One main code per product and market, from which the codes of its colours and sizes follow. */
export async function allocateCodes(core: Core, store: StoreCredential, packId: string, form: DraftForm): Promise<DraftForm> {
  const { importSources, packs, products } = recordsOf(core.store);
  const variants = packs.get(packId)?.variants;
  // A form that already has a main code keeps it, and the store isn't asked for another. Only the
  // gaps among the colour and SKU codes are filled.
  if (form.supplier_code) return applyCode(form, String(form.supplier_code), variants);
  const product = products.get(form.product_id ?? "");
  const source = importSources.get(`${form.product_id}-source`);
  const settings = createModelSettings(core).read();
  const chosen = mainCodeOf(core, packId);
  // The seller's own code comes first, then the collected SKU if the settings say so; otherwise
  // the preference is empty.
  const preferred = chosen || (settings.supplier_code_rule === "source" && product?.sku) || "";
  const reply = await storeCommand<{ supplier_code: string; requires_manual_resolution: boolean }>(core, store, "allocate_supplier_code", {
    request_id: randomUUID(),
    identity: {
      source_platform: (source?.source_platform || "MANUAL").toUpperCase(),
      source_market: source?.source_market || "CN",
      target_market: store.market_code,
      // Each part of a product has a code of its own.
      source_product_id: (!source?.part && source?.source_product_id) || form.product_id,
    },
    preferred_supplier_code: preferred,
    supplier_code_prefix: settings.supplier_code_prefix,
    has_successful_publish: Boolean(preferred && findPublishedCode(core, preferred)),
  });
  if (reply.requires_manual_resolution) refuse(409, `货号规划冲突：货号 ${reply.supplier_code} 已属于另一件商品`);
  // The store may answer with a code other than the preferred one. That is accepted for a
  // collected SKU, but not for a code the seller chose.
  if (chosen && reply.supplier_code !== chosen) {
    refuse(409, `货号 ${chosen} 已被占用，不能用于此店铺，本次未发送。请在素材包的“自定义货号”中换一个，再重试`);
  }
  return applyCode(form, reply.supplier_code, variants);
}

/**
 * Gives every colour and SKU its code, except where the seller has typed one. The pack's order counts, so that a colour keeps
 * its number when another one stays out.
 */
export function applyCode(form: DraftForm, code: string, variants: readonly CodedVariant[] = []): DraftForm {
  // A SKU without a source variant is known by its position: the second SKU of the first colour
  // becomes 0-1.
  const skcs = (form.skc_list ?? []).map((skc, colour) => ({
    skc,
    skus: (skc.sku_list ?? []).map((sku, index) => ({
      sku, id: String(sku.source_variant_id ?? `${colour}-${index}`), color: skc.source_main_option?.value ?? "", size: optionText(sku),
    })),
  }));
  const known = new Set(variants.map((variant) => variant.id));
  // The pack's variants go first, including those that aren't in the form, and SKUs unknown to the
  // pack follow. Passing only the form's SKUs would shift the numbers whenever a colour is left
  // out.
  const codes = deriveCodes(code, [...variants, ...skcs.flatMap(({ skus }) => skus.filter((sku) => !known.has(sku.id)))]);
  // Codes that are already there win over derived ones. A colour takes its code from its first
  // SKU, and one without SKUs or a code of its own gets an empty string.
  const skc_list = skcs.map(({ skc, skus }) => ({
    ...skc,
    supplier_code: skc.supplier_code || codes.get(skus[0]?.id ?? "")?.skc || "",
    sku_list: skus.map(({ sku, id }) => ({ ...sku, supplier_sku: sku.supplier_sku || codes.get(id)?.sku || "" })),
  }));
  return { ...form, supplier_code: code, skc_list };
}

/**
 * The main code, then each colour's code followed by those of its SKUs. Missing codes appear as
 * empty strings and duplicates stay, so a caller has to expect both.
 */
export const codesOf = (form: DraftForm): string[] => [
  String(form.supplier_code ?? ""),
  ...(form.skc_list ?? []).flatMap((skc) => [skc.supplier_code ?? "", ...(skc.sku_list ?? []).map((sku) => sku.supplier_sku ?? "")]),
];
