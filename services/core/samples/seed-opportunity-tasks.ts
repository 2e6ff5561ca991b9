import type { OpportunityPublishTask } from "../../../contracts/core/publication";
import { LEAF_CATEGORIES } from "../../shared/category-table";
import type { Core } from "../core";
import { buildForm, describeForm } from "../publishing/build-form";
import { opportunityTasksOf, type StoredOpportunityTask } from "../publishing/publication-store";
import { recordsOf, type StoredPack } from "../records";
import { MATERIAL_FALLBACK, MATERIAL_MAPPING, sizeSubstitutions } from "./substitutions";

const OPTIONS = { publish_price_multiplier: 1.5, publish_inventory: 60 };

const CASES: Partial<OpportunityPublishTask>[] = [
  { status: "成功", remote_spu_name: "g2600417", submitted_at: "2026-04-02T03:20:00.000Z" },
  { status: "失败", error_message: "SHEIN 平台繁忙，请稍后重试" },
  {
    status: "失败", error_message: "提交后没有收到 SHEIN 的明确结果，请先到 SHEIN 后台核对", result_requires_manual_confirmation: true,
  },
  { status: "待确认" },
];

/** One task in each state that a seller can do something about; tells how many. */
export function seedOpportunityTasks(core: Core, packs: StoredPack[]): number {
  const store = recordsOf(core.store).stores.get("store-us-7");
  if (!store) return 0;
  for (const [index, pack] of packs.entries()) {
    const at = new Date(Date.parse(core.now()) - (index + 3) * 3_600_000).toISOString();
    const leaf = Object.values(LEAF_CATEGORIES).find(({ words }) => words.some((word) => pack.title.includes(word)));
    const form = {
      ...buildForm(core, pack, store, OPTIONS),
      ...(leaf && { category_id: leaf.id, product_type_id: leaf.productType }),
      _publish_size_substitutions: sizeSubstitutions(pack),
      ...(index % 2 ? { _publish_material_fallback: MATERIAL_FALLBACK } : { _publish_material_mapping: MATERIAL_MAPPING }),
    };
    const about = describeForm(form, store);
    const task: StoredOpportunityTask = {
      id: `opportunity-sample-${index + 1}`,
      status: "失败",
      product_id: pack.product_id,
      product_title: pack.title,
      pack_id: pack.id,
      options: OPTIONS,
      store_credential_id: store.id,
      store_name: store.store_name,
      publish_price_min: about.publish_price_min ?? null,
      publish_price_max: about.publish_price_max ?? null,
      publish_price_currency: store.site_currency,
      publish_inventory_min: 60,
      publish_inventory_max: 60,
      created_at: at,
      updated_at: at,
      error_message: "",
      business_mode: store.supplier_business_mode ?? "",
      target_market: "US",
      publish_site: "US",
      form,
      ...(leaf && { category_match: { category_id: leaf.id, product_type_id: leaf.productType, category_name_path: leaf.path } }),
      opportunity: { image_count: pack.images.length },
      validation: { ready: true },
      ...CASES[index % CASES.length],
    };
    opportunityTasksOf(core).put(task);
    if (task.status === "待确认") core.scheduler.plan("publish-opportunity", task.id, 2 * 60_000);
  }
  return packs.length;
}
