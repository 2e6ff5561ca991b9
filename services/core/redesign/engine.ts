import { randomUUID } from "node:crypto";
import type { RedesignItemState } from "../../../contracts/core/redesign";
import { storeImage } from "../assets";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { imageConnectionOf } from "./connection";
import { relight } from "./relight";
import { candidateFilesOf, isWorking, runItemsOf, runsOf, type StoredItem } from "./runs";

const STEP_MS = 2000;
const NEXT: Partial<Record<RedesignItemState, RedesignItemState>> = { analyzing: "generating", generating: "downloading" };

export const queueLimitOf = (core: Core) => core.store.value("redesign-queue-limit", 3);

/** Carries the images of all runs from the queue to the review, a few at a time. */
export function createRedesignEngine(core: Core) {
  const items = runItemsOf(core);

  core.scheduler.on("redesign-step", () => {
    for (const item of items.all().filter(isWorking)) advance(item);
    const free = queueLimitOf(core).get() - items.all().filter(isWorking).length;
    const first: RedesignItemState = imageConnectionOf(core).get().reference_understanding_enabled ? "analyzing" : "generating";
    for (const item of items.all().filter(({ state }) => state === "queued").slice(0, Math.max(0, free))) {
      items.put({ ...item, state: first, error: "" });
    }
    wake();
  });

  function advance(item: StoredItem): void {
    const next = NEXT[item.state];
    if (next) {
      items.put({ ...item, state: next });
      return;
    }
    const asset = recordsOf(core.store).assets.get(item.source_asset_id);
    if (!asset) {
      items.put({ ...item, state: "failed", error: "采集原图已删除，无法生成" });
      return;
    }
    const picture = relight(core.files.read(asset.file_path), item.candidates.length);
    const id = `candidate-${randomUUID()}`;
    candidateFilesOf(core).put({ id, file_path: storeImage(core, `packs/${item.pack_id}`, picture) });
    const provider = runsOf(core).get(item.run_id)?.models.ai_redesign_provider ?? "agnes";
    items.put({
      ...item,
      state: "review",
      revision: item.revision + 1,
      candidates: [...item.candidates, {
        id, url: `/api/ai-redesign/candidates/${id}/file`, verdict: "review", can_adopt: true, issues: [],
        metadata: { provider, review_method: "manual", ai_review_performed: false },
      }],
    });
  }

  /** Goes on only while something is left to do. */
  function wake(): void {
    if (items.all().some((item) => item.state === "queued" || isWorking(item))) core.scheduler.plan("redesign-step", "", STEP_MS);
  }

  return { wake };
}
