import type { Product } from "../../../contracts/core/products";
import { COPY_TASK_TYPE, type CoreTask, isActiveTask } from "../../../contracts/core/tasks";
import type { Core } from "../core";
import { type Copy, publishedCopy } from "../packs/pack-copy";
import { recordsOf, type StoredPack } from "../records";
import { createModelSettings } from "../settings/model-settings";
import { queueTask, type TaskWorker } from "./task-queue";
import { writeCopy } from "./copywriter";

/** The copy that a pack had when its rewrite was ordered, and what the rewrite made of it. */
interface CopyJob {
  /** The task's id. */
  id: string;
  product_id: string;
  pack_id: string;
  /** The pack's own copy and that of its site. */
  before: Copy[];
  after?: Copy;
}

const copiesOf = (pack: StoredPack, { target_market }: Product): Copy[] =>
  [pack, publishedCopy(pack, target_market)].map(({ title, description }) => ({ title, description }));
const sameCopy = (a: Copy, b: Copy) => a.title === b.title && a.description === b.description;
/** Title and description may each have come from another of them. */
const isMadeOf = ({ title, description }: Copy, known: Copy[]) =>
  known.some((copy) => copy.title === title) && known.some((copy) => copy.description === description);
const jobsOf = (core: Core) => core.store.collection<CopyJob>("copy-jobs");

export function queueCopyTask(core: Core, pack: StoredPack, product: Product): CoreTask {
  const task = queueTask(core, {
    task_type: COPY_TASK_TYPE,
    task_name: `生成标题与描述：${product.title}`,
    pack_id: pack.id,
    model_name: createModelSettings(core).read().text_model_name,
  });
  jobsOf(core).put({ id: task.id, product_id: product.id, pack_id: pack.id, before: copiesOf(pack, product) });
  return task;
}

export function copyWorker(core: Core): TaskWorker {
  const { packs, products } = recordsOf(core.store);
  return {
    finish(task) {
      const pack = packs.get(task.pack_id);
      const product = pack && products.get(pack.product_id);
      if (!pack || !product) throw new Error("素材包已删除，无法保存文案");
      if (!product.description.trim()) throw new Error("商品缺少基础描述，请补充后重试");
      const after = writeCopy(product);
      const job = jobsOf(core).get(task.id);
      // What the seller typed in the pack while the task ran is kept; the product's own copy may have come over meanwhile.
      const rewrite = <T extends Copy>(copy: T): T => (!job || isMadeOf(copy, [...job.before, product]) ? { ...copy, ...after } : copy);
      const localizations = pack.localizations.map((entry) => (entry.market_code === product.target_market ? rewrite(entry) : entry));
      packs.put({ ...rewrite(pack), localizations, updated_at: core.now() });
      jobsOf(core).patch(task.id, { after });
      return after;
    },
    requeued(task) {
      const pack = packs.get(task.pack_id);
      const product = pack && products.get(pack.product_id);
      // What was changed since the failure is what the seller wants rewritten.
      if (product) jobsOf(core).patch(task.id, { before: copiesOf(pack, product) });
    },
  };
}

/** Whether a rewrite of the pack's copy is still to come. */
export const isBeingRewritten = (core: Core, packId: string): boolean =>
  recordsOf(core.store).tasks.all().some((task) => task.pack_id === packId && task.task_type === COPY_TASK_TYPE && isActiveTask(task));

type Outcome = Pick<CoreTask, "status" | "error_message">;

/** How the latest rewrite of every product went. What was written counts on when its task has been cleared from the list. */
export function latestCopyJobs(core: Core): Map<string, { task: Outcome; edited: boolean }> {
  const { tasks, packs, products } = recordsOf(core.store);
  const latest = new Map<string, { task: Outcome; edited: boolean }>();
  for (const job of jobsOf(core).all()) {
    const task: Outcome | undefined = tasks.get(job.id) ?? (job.after && { status: "完成", error_message: "" });
    const pack = packs.get(job.pack_id);
    if (!task || !pack) continue;
    const current = publishedCopy(pack, products.get(job.product_id)?.target_market ?? "");
    latest.set(job.product_id, { task, edited: !sameCopy(current, job.after ?? current) });
  }
  return latest;
}
