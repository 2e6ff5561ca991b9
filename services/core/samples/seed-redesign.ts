/*
 * Fills the sample Core with redesign runs in several states. The caller's `start` creates a run
 * and returns its id; the run's items are then read back and overwritten with the state they are
 * to show. So `start` must have stored the items by the time it returns.
 */
import type { RedesignStart } from "../../../contracts/core/redesign";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { runItemsOf } from "../redesign/runs";
import { findTargets, type PlacedTarget } from "../redesign/scope";

type Start = (order: Partial<RedesignStart>, targets: PlacedTarget[]) => string;

/** Runs that wait for the seller, need attention, or work their way through the queue. */
export function seedRedesignRuns(core: Core, start: Start): void {
  const items = runItemsOf(core);
  const packs = recordsOf(core.store).packs.all();
  const begin = (packIndex: number, images: number, try_one = false) => {
    const pack = packs[packIndex];
    // Without a pack at this place there is no run, and the loops below have nothing to change.
    if (!pack) return [];
    const { targets } = findTargets(core, { pack_ids: [pack.id], include_heat: false });
    const id = start({
      request_id: `sample-${packIndex}`, entry: "pack", mode: "background", try_one,
      instruction: "保持商品不变，更换为自然光的居家场景", negative_instruction: "文字，水印",
    }, targets.slice(0, images));
    return items.all().filter((item) => item.run_id === id);
  };

  begin(1, 4);
  begin(3, 3, true);
  // One item fails and the rest pause, so a single run shows both.
  const [failed, ...waiting] = begin(6, 3);
  if (failed) items.put({ ...failed, state: "failed", error: "图片模型响应超时，请稍后继续" });
  for (const item of waiting) items.put({ ...item, state: "paused" });
  for (const item of begin(8, 2)) items.put({ ...item, state: "cancelled" });
}
