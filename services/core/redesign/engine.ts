/*
 * Moves redesign images through their states in repeated scheduler steps. Ordering puts images in
 * the queue and wakes the scheduler; a step then advances the working images by one state, begins
 * waiting ones as far as the limits allow, and plans the next step while work remains. Progress
 * lives in the stored items, not in memory. An image that reaches review carries its candidates,
 * from which the seller chooses elsewhere.
 */
import { randomUUID } from "node:crypto";
import type { RedesignItemState } from "../../../contracts/core/redesign";
import { beijingDay } from "../../shared/beijing-time";
import { storeImage } from "../assets";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { agnesSetupOf } from "../settings/agnes-setup";
import { imageConnectionOf } from "./connection";
import { relight } from "./relight";
import { canGoOn, candidateFilesOf, isWorking, runItemsOf, runsOf, showsAnyWork, type StoredItem } from "./runs";

const STEP_MS = 2000;
const NEXT: Partial<Record<RedesignItemState, RedesignItemState>> = { analyzing: "generating", generating: "downloading" };

/**
 * Holds for images of other providers only; agnes images follow the limits of their own set-up.
 */
export const queueLimitOf = (core: Core) => core.store.value("redesign-queue-limit", 3);

/** Carries the images of all runs from the queue to the review, a few at a time. */
export function createRedesignEngine(core: Core) {
  const items = runItemsOf(core);
  const runs = runsOf(core);
  const agnesDay = core.store.value("agnes-images", { day: "", images: 0 });
  const isAgnes = (item: StoredItem) => runs.get(item.run_id)?.models.ai_redesign_provider === "agnes";

  core.scheduler.work("redesign-step", async () => {
    // Pictures are made before the transaction, whose callback cannot wait for them. An image that
    // becomes "downloading" in this step gets its picture in the next one.
    const pictures = new Map(await Promise.all(items.all().filter((item) => item.state === "downloading").map(pictureFor)));
    core.store.transaction(() => {
      // Advancing comes before beginning: places that come free are filled in the same step, and
      // an image just begun is not advanced at once.
      for (const item of items.all().filter(isWorking)) advance(item, pictures.get(item.id));
      const open = items.all().filter((item) => item.state === "queued" || isWorking(item));
      beginAgnes(open.filter(isAgnes));
      nextOf(open.filter((item) => !isAgnes(item)), queueLimitOf(core).get()).forEach(begin);
      wake();
    });
  });
  core.scheduler.resume(wake);

  // With a limit of 3 and 2 working, one more begins. Without the floor of 0, a limit lowered
  // below the number at work would give slice a negative end, and waiting images would still
  // begin.
  const nextOf = (open: StoredItem[], limit: number) =>
    open.filter((item) => !isWorking(item)).slice(0, Math.max(0, limit - open.filter(isWorking).length));

  /** The quick set-up's own limits: how many at once, and how many a day. */
  function beginAgnes(open: StoredItem[]): void {
    const { max_concurrency, daily_budget } = agnesSetupOf(core).get().selected;
    const day = beijingDay(Date.parse(core.now()));
    const images = agnesDay.get().day === day ? agnesDay.get().images : 0;
    // No budget means no end to what is left, so the pausing below is never reached then.
    const left = daily_budget === null ? Infinity : Math.max(0, daily_budget - images);
    const next = nextOf(open, max_concurrency).slice(0, left);
    next.forEach(begin);
    // An image counts when it begins, so one that fails later has still used up its share.
    agnesDay.set({ day, images: images + next.length });
    // Fewer begun than left means that concurrency or the queue was the bound, and the rest stay
    // queued. With a budget of 10, 8 used and 2 begun, nothing is left and the others waiting are
    // paused.
    if (next.length < left) return;
    const error = `今天已达到本机每日图片保护上限（${daily_budget} 张），可明天继续，或在 Agnes 快捷配置中调整`;
    for (const item of open) if (!isWorking(item) && !next.includes(item)) items.put({ ...item, state: "paused", error });
  }

  function begin(item: StoredItem): void {
    items.put({ ...item, state: imageConnectionOf(core).get().reference_understanding_enabled ? "analyzing" : "generating", error: "" });
  }

  /** What was made for the same place before. */
  const formerOf = (item: StoredItem) => items.all().find(({ image_id, state, stale }) => image_id === item.image_id && state === "review" && !stale);

  /** Nothing where the collected picture is gone or broken: the other images go on. */
  async function pictureFor(item: StoredItem): Promise<[id: string, picture: Uint8Array | undefined]> {
    try {
      const { file_path = "" } = recordsOf(core.store).assets.get(item.source_asset_id) ?? {};
      return [item.id, await relight(core.files.read(file_path), formerOf(item)?.candidates.length ?? 0)];
    } catch {
      return [item.id, undefined];
    }
  }

  function advance(item: StoredItem, picture: Uint8Array | undefined): void {
    const next = NEXT[item.state];
    if (next) {
      items.put({ ...item, state: next });
      return;
    }
    if (!picture) {
      items.put({ ...item, state: "failed", error: "采集原图已删除或损坏，无法生成" });
      return;
    }
    // Earlier pictures stay within reach, in the newest run.
    const former = formerOf(item);
    const earlier = former?.candidates ?? [];
    // Marking the former one stale leaves the new item as the place's current review: if the
    // former had 2 candidates, this one has 3, the newest last.
    if (former) items.put({ ...former, stale: true });
    const id = `candidate-${randomUUID()}`;
    candidateFilesOf(core).put({ id, file_path: storeImage(core, `packs/${item.pack_id}`, picture) });
    const provider = runs.get(item.run_id)?.models.ai_redesign_provider ?? "agnes";
    items.put({
      ...item,
      state: "review",
      revision: item.revision + 1,
      replaced: former && showsAnyWork(core, item.replaced) ? former.replaced : item.replaced,
      candidates: [...earlier, {
        id, url: `/api/ai-redesign/candidates/${id}/file`, verdict: "review", can_adopt: true, issues: [],
        metadata: { provider, review_method: "manual", ai_review_performed: false },
      }],
    });
  }

  /** Orders these images. What still waits for the same places from other runs would be paid for in vain. */
  function queue(ordered: StoredItem[]): void {
    // Places are compared by image, orders by item, so the ordered items do not cancel themselves.
    // Images already at work are left to finish.
    const places = new Set(ordered.map((item) => item.image_id));
    const ids = new Set(ordered.map((item) => item.id));
    for (const item of items.all()) {
      const isWaiting = item.state === "queued" || canGoOn(item);
      if (isWaiting && places.has(item.image_id) && !ids.has(item.id)) items.put({ ...item, state: "cancelled", stale: true, error: "" });
    }
    for (const item of ordered) items.put({ ...item, state: "queued", error: "" });
    wake();
  }

  /** Goes on only while something is left to do. */
  function wake(): void {
    if (items.all().some((item) => item.state === "queued" || isWorking(item))) core.scheduler.plan("redesign-step", "", STEP_MS);
  }

  return { queue };
}
