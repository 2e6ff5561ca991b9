import { randomUUID } from "node:crypto";
import { isDraftRunning } from "../../../contracts/core/draft-status";
import type { DraftForm, DraftFormSkc } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { refuse } from "../api-error";
import type { Core } from "../core";
import { recordsOf, type StoredPack } from "../records";
import { findStore, usableStore } from "../stores/credentials";
import { describeForm, marketOf, type PublishOptions, skcImages } from "./build-form";
import { checkDraft } from "./build-payload";
import { categoryNames } from "./category-snapshots";
import { draftsOf, draftStanding, type StoredDraft } from "./publication-store";
import { keepUploads } from "./steps";
import { whatGoesOut } from "./what-goes-out";

export function createDraft(core: Core, { id: pack_id, product_id }: StoredPack, storeId: string, options: PublishOptions): StoredDraft {
  // The order to start it never arrived: this one takes its place.
  const unstarted = draftsOf(core).all().find((draft) => draft.pack_id === pack_id && draft.store_credential_id === storeId && !draft.form.pipeline_task && !draft.is_edited);
  return storeDraft(core, { id: unstarted?.id ?? randomUUID(), pack_id, product_id, options }, usableStore(core, storeId));
}

/** Keeps a publication that `queueDraft` starts. Until then it counts as failed, so that the seller can start or delete it. */
export function storeDraft(core: Core, order: Pick<StoredDraft, "id" | "pack_id" | "product_id" | "options">, store: StoreCredential): StoredDraft {
  const at = core.now();
  const { form } = whatGoesOut(core, order, store);
  return draftsOf(core).put({
    ...order,
    store_credential_id: store.id,
    business_mode: store.supplier_business_mode ?? "",
    target_market: marketOf(recordsOf(core.store).products.get(order.product_id), store),
    publish_site: store.market_code,
    status: "失败",
    error_message: "发布还没有开始，请重试",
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
  const status = draftStanding(core, draft);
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
  const has_own_pictures = draft.has_own_pictures || hasOtherPictures(draft.form, form);
  return draftsOf(core).put({ ...draft, ...category, is_edited: true, has_own_pictures, form, ...checkDraft(core, draft, form, store), ...describeForm(form, store), updated_at: core.now() });
}

/** Whether a colour has other pictures than before, or the same in another order or use. A colour is known by its SKUs. */
function hasOtherPictures({ skc_list: before = [] }: DraftForm, { skc_list: after = [] }: DraftForm): boolean {
  const picturesOf = (skc: DraftFormSkc) => skcImages(skc).map(({ image_type, local_path }) => [image_type, local_path].join(" ")).join("|");
  const idsOf = ({ sku_list = [] }: DraftFormSkc) => sku_list.map((sku) => sku.source_variant_id);
  return after.some((skc) => before.some((old) => idsOf(old).some((id) => id && idsOf(skc).includes(id)) && picturesOf(old) !== picturesOf(skc)));
}
