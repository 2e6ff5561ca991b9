/*
 * Fills an image slot of a pack by way of a queued task. Ordering it stores a job under the task's
 * id and marks the slot as being generated; the worker later uses that job to find the slot again.
 * Success adds the job's asset as a new version, while failure or cancelling gives the slot back
 * its earlier status.
 */
import type { PackImage, PackImageStatus } from "../../../contracts/core/packs";
import type { CoreTask } from "../../../contracts/core/tasks";
import type { Core } from "../core";
import { addVersion, changeSlot, NO_PICTURE } from "../packs/slots";
import { recordsOf, type StoredPack } from "../records";
import { queueTask, type TaskWorker } from "./task-queue";

export const IMAGE_TASK_TYPE = "图片生成";

interface ImageJob {
  /** The task's id. */
  id: string;
  image_id: string;
  earlier_status: PackImageStatus;
  asset_id: string;
}

/** Fills a slot from a reference picture of the product. */
export function queueImageTask(core: Core, pack: StoredPack, slot: PackImage, assetId: string): CoreTask {
  const task = queueTask(core, {
    task_type: IMAGE_TASK_TYPE,
    task_name: `生成${slot.title}：${slot.scope_label || "默认款色"}`,
    pack_id: pack.id,
    model_name: "agnes-image-2.5-flash",
  });
  // Records the status from before the next line changes it; otherwise abandoning the task would
  // have nothing to return to.
  jobsOf(core).put({ id: task.id, image_id: slot.id, earlier_status: slot.status, asset_id: assetId });
  changeSlot(core, pack, slot.id, { status: "生成中" });
  return task;
}

const jobsOf = (core: Core) => core.store.collection<ImageJob>("image-jobs");

export function imageWorker(core: Core): TaskWorker {
  const { packs } = recordsOf(core.store);
  // Looks everything up anew, because the pack or slot may have gone while the task waited. finish
  // then throws, and the other two do nothing.
  const targetOf = (task: CoreTask) => {
    const job = jobsOf(core).get(task.id);
    const pack = packs.get(task.pack_id);
    const slot = pack?.images.find((image) => image.id === job?.image_id);
    return job && pack && slot ? { job, pack, slot } : undefined;
  };
  return {
    finish(task) {
      const target = targetOf(task);
      if (!target) throw new Error("图片位置已删除，无法保存结果");
      const { job, pack, slot } = target;
      changeSlot(core, pack, slot.id, addVersion(core, slot, { ...NO_PICTURE, asset_id: job.asset_id }, "AI 生成"));
      return {};
    },
    // The job's earlier_status stays as first recorded, so another failure doesn't leave the slot
    // at 生成中.
    requeued(task) {
      const target = targetOf(task);
      if (target) changeSlot(core, target.pack, target.slot.id, { status: "生成中" });
    },
    abandoned(task) {
      const target = targetOf(task);
      if (target) changeSlot(core, target.pack, target.slot.id, { status: target.job.earlier_status });
    },
  };
}
