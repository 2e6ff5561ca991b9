import type { PackImage } from "../../../contracts/core/packs";
import { COPY_TASK_TYPE, type CoreTask } from "../../../contracts/core/tasks";
import type { Core } from "../core";
import { groupBy } from "../group-by";
import { createPack } from "../packs/create-pack";
import { changeSlots } from "../packs/slots";
import { recordsOf, type StoredPack } from "../records";
import { queueCopyTask } from "../tasks/copy-task";
import { queueImageTask } from "../tasks/image-task";

/** Packs for two products in three; a few show what packs look like under way. */
export function seedPacks(core: Core): void {
  const records = recordsOf(core.store);
  const made = new Map<string, StoredPack>();
  const variants = groupBy(records.variants.all(), (variant) => variant.product_id);
  for (const [index, product] of records.products.all().entries()) {
    const published = product.workflow_status.startsWith("发布");
    // One without SKUs is met without a pack: its SKUs come first.
    if (!variants.has(product.id)) continue;
    if (product.workflow_status === "采集失败" || (index % 3 === 2 && !published)) continue;
    const pack = createPack(core, product, { id: `pack-${product.id.replace("product-", "")}`, variants: variants.get(product.id) ?? [] });
    made.set(product.id, pack);
  }

  const [first, second, third, fourth] = made.values();
  if (!first || !second || !third || !fourth) return;
  showSlotStates(core, first);

  // Copy still missing, with its task in the queue.
  const secondProduct = records.products.get(second.product_id);
  const unwritten = records.packs.put({ ...second, title: "", description: "" });
  if (secondProduct) queueCopyTask(core, unwritten, secondProduct);

  // A pack that follows its product instead of keeping SKUs of its own.
  records.packs.put({ ...third, variant_summary: { snapshot_status: "live" } });

  // SKU codes that are assigned only when the pack is published.
  records.packs.put({
    ...fourth,
    variants: fourth.variants.map((variant) => ({
      ...variant, sku_code: "", attributes: { ...variant.attributes, pack_snapshot_auto_defaults: { supplier_code_status: "pending" } },
    })),
  });
  seedFinishedTasks(core, [...made.values()].slice(4, 12));
}

function showSlotStates(core: Core, pack: StoredPack): void {
  const states: Partial<Record<string, PackImage["status"]>> = { showcase: "已锁定", marketing: "跳过", ad: "失败" };
  const [scope] = pack.images;
  const changes = new Map<string, Partial<PackImage>>();
  for (const image of pack.images) {
    const status = states[image.slot_key];
    if (image.scope_key === scope?.scope_key && status) changes.set(image.id, { status });
  }
  const changed = changeSlots(core, pack, changes);
  const extra = changed.images.find((image) => image.slot_key === "extra");
  const reference = changed.variants[0]?.image_asset_id;
  if (extra && reference) queueImageTask(core, changed, extra, reference);
}

function seedFinishedTasks(core: Core, packs: StoredPack[]): void {
  const outcomes: Pick<CoreTask, "status" | "progress" | "error_message">[] = [
    { status: "完成", progress: 100, error_message: "" },
    { status: "失败", progress: 65, error_message: "文字模型响应超时，请稍后重试" },
    { status: "取消", progress: 35, error_message: "" },
    { status: "完成", progress: 100, error_message: "" },
  ];
  for (const [index, pack] of packs.entries()) {
    const at = new Date(Date.parse(core.now()) - (index + 1) * 3_600_000).toISOString();
    const outcome = outcomes[index % outcomes.length];
    recordsOf(core.store).tasks.put({
      id: `task-sample-${index + 1}`,
      task_type: COPY_TASK_TYPE,
      task_name: `生成标题与描述：${pack.title}`,
      status: "完成",
      progress: 100,
      error_message: "",
      ...outcome,
      model_name: "agnes-3.0-flash",
      provider_name: "Agnes",
      output_payload: outcome?.status === "完成" ? { title: pack.title, description: pack.description } : {},
      pack_id: pack.id,
      created_at: at,
      updated_at: at,
    });
  }
}
