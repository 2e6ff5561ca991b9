import { randomUUID } from "node:crypto";
import { draftDisplayStatus, isDraftRunning } from "../../../contracts/core/draft-status";
import type { DraftForm } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { recordsOf, type StoredPack } from "../records";
import { findStore, usableStore } from "../stores/credentials";
import { buildForm, describeForm, type FormImage, type PublishOptions, skcImages } from "./build-form";
import { checkDraft } from "./build-payload";
import { categoryNames } from "./category-snapshots";
import { draftsOf, standingPublication, type StoredDraft } from "./publication-store";

const REFUSALS: Partial<Record<string, string>> = {
  处理中: "该商品正在发布到此店铺，请勿重复提交",
  待核对: "该商品上次提交的结果还没有核对，不能重复发布",
  成功: "该商品已发布到此店铺，不能重复发布",
};

export function createDraft(core: Core, pack: StoredPack, storeId: string, options: PublishOptions): StoredDraft {
  const store = usableStore(core, storeId);
  const standing = standingPublication(core, pack, storeId);
  if (standing) refuse(409, REFUSALS[standing] ?? "不能重复发布");
  const product = recordsOf(core.store).products.get(pack.product_id);
  const target_market = store.supplier_business_mode === "FULL_MANAGED" ? product?.target_market ?? "US" : store.market_code;
  return storeDraft(core, { id: randomUUID(), pack_id: pack.id, product_id: pack.product_id, target_market }, buildForm(core, pack, store, options), store);
}

type Subject = Pick<StoredDraft, "id" | "pack_id" | "product_id" | "target_market">;

export function storeDraft(core: Core, subject: Subject, form: DraftForm, store: StoreCredential): StoredDraft {
  const at = core.now();
  return draftsOf(core).put({
    ...subject,
    store_credential_id: store.id,
    business_mode: store.supplier_business_mode ?? "",
    publish_site: store.market_code,
    status: "处理中",
    error_message: "",
    created_at: at,
    updated_at: at,
    source_platform: String(form.source_platform ?? ""),
    source_url: String(form.source_url ?? ""),
    form,
    ...describeForm(form, store),
  });
}

/**
 * Takes over the seller's edits. What the Core knows about the run, its outcome and the pictures on SHEIN is not
 * the page's to change: its form may be older than all of that.
 */
export function editDraft(core: Core, draft: StoredDraft, edit: { category_id?: string; product_type_id?: string; form?: DraftForm }): StoredDraft {
  const status = draftDisplayStatus(draft);
  if (isDraftRunning(draft) || status === "成功" || status === "待核对") refuse(409, "商品正在发布、已发布或结果待核对，不能修改");
  const edited = edit.form ?? draft.form;
  if (!Array.isArray(edited.skc_list)) refuse(422, "颜色分组格式无效，请重新打开后再保存");
  const store = findStore(core, draft.store_credential_id);
  const own = Object.entries(draft.form).filter(([name]) => name.startsWith("_") || name === "pipeline_task");
  const editable = Object.entries(edited).filter(([name]) => !name.startsWith("_") && name !== "pipeline_task");
  const category = { category_id: edit.category_id ?? draft.category_id ?? "", product_type_id: edit.product_type_id ?? draft.product_type_id ?? "" };
  // The names belong to the id that they were given for.
  const category_name_path = String(category.category_id) === String(draft.form.category_id) ? draft.form.category_name_path : categoryNames(core, String(category.category_id));
  const form = keepUploads(draft.form, { ...Object.fromEntries(editable), ...category, category_name_path, ...Object.fromEntries(own) } as DraftForm);
  return draftsOf(core).put({ ...draft, ...category, form, ...checkDraft(core, draft, form, store), ...describeForm(form, store), updated_at: core.now() });
}

function keepUploads(known: DraftForm, form: DraftForm): DraftForm {
  const uploads = (known.skc_list ?? []).flatMap(skcImages);
  const keep = (image: FormImage): FormImage => {
    const { shein_image_url = "", upload_status = "", upload_error = "" } =
      uploads.find((upload) => upload.local_path === image.local_path && upload.title === image.title && upload.scope_label === image.scope_label) ?? {};
    return { ...image, shein_image_url, upload_status, upload_error };
  };
  return { ...form, skc_list: (form.skc_list ?? []).map((skc) => ({ ...skc, image_info: skcImages(skc).map(keep) })) };
}
