import type { Product } from "../../../contracts/core/products";
import { COPY_TASK_TYPE, type CoreTask } from "../../../contracts/core/tasks";
import type { Core } from "../core";
import { type Copy, publishedCopy } from "../packs/pack-copy";
import { recordsOf, type StoredPack } from "../records";
import { queueTask, type TaskWorker } from "./task-queue";
import { writeCopy } from "./copywriter";

/** The copy that a pack had when its rewrite was ordered, and what the rewrite made of it. */
interface CopyJob {
  /** The task's id. */
  id: string;
  product_id: string;
  /** The pack's own copy and that of its site. */
  before: Copy[];
  after?: Copy;
}

const copiesOf = (pack: StoredPack, { target_market }: Product): Copy[] =>
  [pack, publishedCopy(pack, target_market)].map(({ title, description }) => ({ title, description }));
const sameCopy = (a: Copy, b: Copy) => a.title === b.title && a.description === b.description;
const jobsOf = (core: Core) => core.store.collection<CopyJob>("copy-jobs");

export function queueCopyTask(core: Core, pack: StoredPack, product: Product): CoreTask {
  const task = queueTask(core, {
    task_type: COPY_TASK_TYPE,
    task_name: `生成标题与描述：${product.title}`,
    pack_id: pack.id,
    model_name: "agnes-3.0-flash",
  });
  jobsOf(core).put({ id: task.id, product_id: product.id, before: copiesOf(pack, product) });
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
      const rewrite = <T extends Copy>(copy: T): T => (!job || [...job.before, product].some((entry) => sameCopy(copy, entry)) ? { ...copy, ...after } : copy);
      const localizations = pack.localizations.map((entry) => (entry.market_code === product.target_market ? rewrite(entry) : entry));
      packs.put({ ...rewrite(pack), localizations, updated_at: core.now() });
      jobsOf(core).patch(task.id, { after });
      return after;
    },
  };
}

/** The latest rewrite of every product, with its task. */
export function latestCopyJobs(core: Core): Map<string, { task: CoreTask; edited: boolean }> {
  const { tasks, packs, products } = recordsOf(core.store);
  const latest = new Map<string, { task: CoreTask; edited: boolean }>();
  for (const job of jobsOf(core).all()) {
    const task = tasks.get(job.id);
    const pack = task && packs.get(task.pack_id);
    if (!task || !pack) continue;
    const current = publishedCopy(pack, products.get(job.product_id)?.target_market ?? "");
    latest.set(job.product_id, { task, edited: !sameCopy(current, job.after ?? current) });
  }
  return latest;
}
