/*
 * Serves the redesign feature's routes: finding the places that can be redone, starting runs,
 * steering them and recording the seller's choices. A start stores one run and an item per usable
 * place, then hands items to the engine, which makes the pictures outside the request. Choices are
 * left to the choices module. Run status, totals and permissions are worked out from the items on
 * each read and never stored, so a change to an item shows at once; only the reviewed and archived
 * flags are kept on the run.
 */
import { randomUUID } from "node:crypto";
import { searchText } from "../../../../contracts/checks/search-text";
import type {
  ImageRunSummary, ImageTaskCenterPage, RedesignChoiceOrder, RedesignItem, RedesignRun, RedesignScope, RedesignStart,
} from "../../../../contracts/core/redesign";
import { found, refuse } from "../../api-error";
import { imageAnswer } from "../../assets";
import type { Core, Family } from "../../core";
import { newestFirst } from "../../paging";
import { recordsOf } from "../../records";
import { createChoices } from "../../redesign/choices";
import { imageConnectionOf } from "../../redesign/connection";
import { createRedesignEngine, queueLimitOf } from "../../redesign/engine";
import { instructionOf } from "../../redesign/instructions";
import {
  canGoOn, candidateFilesOf, isChosen, isSettled, isWorking, needsAttention, runItemsOf, runsOf, runStatus, type StoredItem, type StoredRun,
  summaryStatus,
} from "../../redesign/runs";
import { findTargets, type PlacedTarget } from "../../redesign/scope";
import type { CoreRequest } from "../../router";
import { seedRedesignRuns } from "../../samples/seed-redesign";
import { agnesSetupOf } from "../../settings/agnes-setup";

const BASE = "/api/ai-redesign";
/**
 * The values accepted by the queue route; 4 is refused although it lies between two allowed ones.
 */
const QUEUE_LIMITS = [1, 2, 3, 5];

export function aiRedesignFamily(core: Core): Family {
  const runs = runsOf(core);
  const items = runItemsOf(core);
  const engine = createRedesignEngine(core);
  const choices = createChoices(core);
  const run = (request: CoreRequest) => found(runs.get(request.param("run")), "改图任务不存在或已删除");
  const item = (id: string) => found(items.get(id), "图片任务不存在或已删除");
  const itemsOf = (id: string) => items.all().filter((entry) => entry.run_id === id);
  // Adds what the seller may do next to the stored run. Going on is offered only when nothing is
  // queued or at work and at least one image can continue; the review only when all images are
  // settled.
  const publicRun = (entry: StoredRun): RedesignRun => {
    const own = itemsOf(entry.id);
    const active = own.some((image) => image.state === "queued" || isWorking(image));
    return {
      ...entry, status: runStatus(entry, own), items: own,
      can_review: own.every(isSettled), can_continue: !active && own.some(canGoOn),
    };
  };

  // Creates a run with its items, or returns the earlier run with the same request id. The repeat
  // is recognised before the targets are looked at, so a retry gets its id even if no place is
  // available any more. The request handlers call this within a transaction, so that a failure
  // can't leave a run without its items.
  function start(order: Partial<RedesignStart>, targets: PlacedTarget[]): { id: string } {
    const { request_id = "", entry = "pack", try_one = false, mode = "background" } = order;
    if (!request_id) refuse(422, "缺少请求编号");
    const earlier = runs.all().find((stored) => stored.request_id === request_id);
    if (earlier) return { id: earlier.id };
    const available = targets.filter((target) => target.source_available);
    // Only a start with no usable place at all is refused, with the first target's own reason
    // where it has one. In a mixed order the unusable places are dropped silently.
    if (!available.length) refuse(422, targets[0]?.error || "请至少选择一张有参考原图的图片");
    // Provider, model and size are copied into the run, so its record keeps what it was ordered
    // with after the settings change.
    const connection = imageConnectionOf(core).get();
    const created = runs.put({
      id: `run-${randomUUID()}`, created_at: core.now(), request_id, entry, mode, try_one,
      instruction: order.instruction ?? "", negative_instruction: order.negative_instruction ?? "",
      models: { ai_redesign_provider: connection.provider, reference_understanding_enabled: connection.reference_understanding_enabled },
      model: connection.provider === "grsai" ? connection.grsai_image_model : connection.agnes_image_model,
      image_size: connection.provider === "grsai" ? connection.grsai_image_size : agnesSetupOf(core).get().selected.size,
      reviewed: false, archived: false,
    });
    // Each item is stored as "held" first. With try_one only the first of them is passed to the
    // engine and the others keep that state until the run is continued.
    const ordered = available.map((target) => items.put(newItem(created.id, target)));
    engine.queue(try_one ? ordered.slice(0, 1) : ordered);
    return { id: created.id };
  }

  function startFromRequest(request: CoreRequest): { id: string } {
    const order = request.json<RedesignStart>();
    const { entry = "pack", image_ids = [], pack_ids = [] } = order;
    // The key under which the wording is saved: "global", the pack, or pack and image. A single
    // order for pack p1 and image i7 reads "p1:i7". Only the first pack and image of the order
    // count here.
    const scope = entry === "global" ? "global" : entry === "single" ? `${pack_ids[0]}:${image_ids[0]}` : `${pack_ids[0]}`;
    const saved = instructionOf(core, scope).read();
    // A repeat skips the revision check. The instruction may have been edited since the first
    // request, and the retry should still receive its run instead of a 409.
    const isRepeated = runs.all().some((stored) => stored.request_id === order.request_id);
    if (!isRepeated && order.instruction_revision !== saved.revision) refuse(409, "改图要求已变化，请核对后重新开始");
    // A global start uses the saved wording and ignores any text in the order. Other starts use
    // the order's text, and only the mode falls back to the saved one.
    const wording = entry === "global" ? saved : order;
    const { mode = saved.mode, instruction = "", negative_instruction = "" } = wording;
    return core.store.transaction(() => start({ ...order, mode, instruction, negative_instruction }, findTargets(core, order).targets));
  }

  function summary(entry: StoredRun): ImageRunSummary {
    const own = itemsOf(entry.id);
    const count = (test: (image: RedesignItem) => boolean) => own.filter(test).length;
    const distinct = (text: (image: RedesignItem) => string) => [...new Set(own.map(text))];
    return {
      id: entry.id, created_at: entry.created_at, titles: distinct((image) => image.pack_title || image.product_title),
      pack_count: distinct((image) => image.pack_id).length, provider: entry.models.ai_redesign_provider, model: entry.model,
      access_mode: "", image_size: entry.image_size, scope_count: distinct((image) => `${image.pack_id}|${image.scope_key}`).length,
      status: summaryStatus(entry, own), generated: count((image) => image.candidates.length > 0), chosen: count(isChosen),
      total: own.length, queued: count((image) => image.state === "queued"), active: count(isWorking), attention: count(needsAttention),
    };
  }

  // Returns one page of run summaries together with counts for the whole queue. The archived
  // filter runs before the summaries are built; status and search come after, as they need derived
  // values.
  function taskCenter({ query }: CoreRequest): ImageTaskCenterPage {
    const status = query.get("status") || "all";
    const search = searchText(query.get("search"));
    const matches = newestFirst(runs.all(), (entry) => entry.created_at)
      .filter((entry) => String(entry.archived) === (query.get("archived") ?? "false"))
      .map(summary)
      .filter((entry) => (status === "all" || entry.status === status) &&
        searchText(...entry.titles, entry.model, entry.provider).includes(search));
    // Missing or zero values fall back to offset 0 and a page of 20. With 45 matches and offset 40
    // the slice is 40 to 60 and gives the last 5, while total stays 45.
    const offset = Number(query.get("offset")) || 0;
    // The counts ignore the page's filters and search and cover the images of all runs that aren't
    // archived, even when the archived list is being shown.
    const images = items.all().filter((image) => !runs.get(image.run_id)?.archived);
    return {
      items: matches.slice(offset, offset + (Number(query.get("limit")) || 20)),
      total: matches.length,
      counts: {
        queued: images.filter((image) => image.state === "queued").length,
        active: images.filter(isWorking).length,
        review: images.filter((image) => image.state === "review" && !isChosen(image) && !image.stale).length,
        attention: images.filter(needsAttention).length,
      },
      queue: { limit: queueLimitOf(core).get() },
    };
  }

  /** Moves what hasn't begun of the run from some states to another one. */
  const stop = (from: RedesignItem["state"][], to: RedesignItem["state"]) => (request: CoreRequest) => {
    // Images in any state not listed stay as they are, so one that is being made isn't interrupted
    // by a cancel or a pause. The old error is cleared with the move.
    for (const image of itemsOf(run(request).id)) if (from.includes(image.state)) items.put({ ...image, state: to, error: "" });
  };

  return {
    // Samples go straight to start, without the check of the instruction's revision.
    seed: () => seedRedesignRuns(core, (order, targets) => start(order, targets).id),
    // Queued images alone don't make the family busy; one has to be at work.
    busy: () => items.all().some(isWorking),
    routes: {
      [`POST ${BASE}/scope`]: (request) => findTargets(core, request.json<RedesignScope>()),
      [`POST ${BASE}/runs`]: startFromRequest,
      [`GET ${BASE}/runs`]: ({ query }) => {
        // A run can span several packs, so runs are found through their images, and the set keeps
        // one with several images of this pack from appearing twice.
        const ids = new Set(items.all().filter((image) => image.pack_id === query.get("pack_id")).map((image) => image.run_id));
        const own = newestFirst(runs.all().filter((entry) => ids.has(entry.id)), (entry) => entry.created_at);
        return { items: own.map((entry) => ({ id: entry.id, created_at: entry.created_at, status: runStatus(entry, itemsOf(entry.id)) })) };
      },
      [`GET ${BASE}/runs/product-status`]: ({ query }) => {
        const asked = new Set(query.get("product_ids")?.split(","));
        const { packs } = recordsOf(core.store);
        const productOf = new Map(packs.all().map((pack) => [pack.id, pack.product_id]));
        const latest: Record<string, { id: string; status: string }> = {};
        // Runs are visited from newest to oldest and the first one seen for a product is kept.
        // With runs at 10:00 and 12:00 the product gets the status of the one from 12:00; turning
        // the order round would report the oldest.
        for (const entry of newestFirst(runs.all(), (stored) => stored.created_at)) {
          const own = itemsOf(entry.id);
          for (const id of new Set(own.map((image) => productOf.get(image.pack_id) ?? ""))) {
            if (asked.has(id)) latest[id] ??= { id: entry.id, status: runStatus(entry, own) };
          }
        }
        return { items: latest };
      },
      [`GET ${BASE}/runs/:run`]: (request) => publicRun(run(request)),
      [`POST ${BASE}/runs/:run/cancel`]: stop(["queued", "held", "paused"], "cancelled"),
      [`POST ${BASE}/runs/:run/pause`]: stop(["queued", "held"], "paused"),
      // Queues all images that can go on together, which after a try_one start means the held
      // rest.
      [`POST ${BASE}/runs/:run/continue`]: (request) => engine.queue(itemsOf(run(request).id).filter(canGoOn)),
      [`POST ${BASE}/runs/:run/review`]: (request) => {
        const entry = run(request);
        // Checked here again and not only offered through can_review, because an image may have
        // changed since the run was read.
        if (!itemsOf(entry.id).every(isSettled)) refuse(409, "还有图片没有选择结果");
        runs.put({ ...entry, reviewed: true });
      },
      [`POST ${BASE}/runs/:run/archive`]: (request) => {
        const entry = run(request);
        // Held and paused images don't prevent archiving; only queued ones and those at work do.
        if (itemsOf(entry.id).some((image) => isWorking(image) || image.state === "queued")) refuse(409, "任务仍在处理，请结束后再归档");
        runs.put({ ...entry, archived: true });
      },
      // Answers with counts of what was adopted, skipped and failed, so a single order that can't
      // be carried out doesn't turn the whole request into an error.
      [`POST ${BASE}/runs/:run/choices`]: (request) => choices.chooseMany(request.json<{ items: RedesignChoiceOrder[] }>().items ?? []),
      [`POST ${BASE}/items/:item/choice`]: (request) => {
        // Items start at revision 1, so a request that leaves the revision out sends 0 and is
        // refused as outdated.
        const { choice = "original", expected_revision = 0, candidate_id } = request.json<RedesignChoiceOrder>();
        core.store.transaction(() => choices.choose({ item_id: request.param("item"), choice, expected_revision, candidate_id }));
      },
      [`POST ${BASE}/items/:item/regenerate`]: (request) => {
        const { pack_id, image_id } = item(request.param("item"));
        // Makes a new run for the item's place rather than changing the item. The source picked by
        // the seller is taken out of the order and passed on as an override for this one image.
        const { source_asset_id, ...order } = request.json<RedesignStart & { source_asset_id: string }>();
        // Heat images are included because the item itself may be one; without that its place
        // might not be found.
        const { targets } = findTargets(core, {
          pack_ids: [pack_id], image_ids: [image_id], include_heat: true,
          source_overrides: source_asset_id ? { [image_id]: source_asset_id } : {},
        });
        return core.store.transaction(() => start({ ...order, entry: "single", try_one: false }, targets));
      },
      [`GET ${BASE}/items/:item/source`]: (request) => {
        const asset = recordsOf(core.store).assets.get(item(request.param("item")).source_asset_id);
        return imageAnswer(core, found(asset, "采集原图已删除").file_path);
      },
      [`GET ${BASE}/candidates/:candidate/file`]: (request) =>
        imageAnswer(core, found(candidateFilesOf(core).get(request.param("candidate")), "候选图不存在").file_path),
      [`GET ${BASE}/task-center`]: taskCenter,
      [`PUT ${BASE}/queue`]: (request) => {
        const { limit = 0 } = request.json<{ limit: number }>();
        // A missing limit becomes 0, which isn't in the list, so it is refused as well.
        if (!QUEUE_LIMITS.includes(limit)) refuse(422, "并发数只能是 1、2、3 或 5");
        return { limit: queueLimitOf(core).set(limit) };
      },
    },
  };
}

/**
 * Builds an item in the state it has before the engine sees it. The id is made first because the
 * source address contains it. Titles and labels are copied from the target, so the item can be
 * shown without looking up the pack, and "replaced" keeps the picture found in the place at
 * ordering time.
 */
function newItem(runId: string, target: PlacedTarget): StoredItem {
  const id = `item-${randomUUID()}`;
  const { pack_id, image_id, scope_key, scope_label, title, product_title, pack_title, selected_source_asset_id } = target;
  return {
    id, run_id: runId, pack_id, image_id, scope_key, scope_label, title, product_title, pack_title, revision: 1, state: "held",
    choice: null, choice_current: false, stale: false, uncertain: false, source_available: true,
    source_url: `${BASE}/items/${id}/source`, selected_source_asset_id, source_asset_id: selected_source_asset_id,
    error: "", candidates: [], replaced: target.picture,
  };
}
