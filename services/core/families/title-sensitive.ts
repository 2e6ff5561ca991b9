/*
 * Removes brand names and listed sensitive words from the copy of material packs. A request queues
 * a job, and the scheduler then works through it in steps, each finishing the running product and
 * starting the next, until no item is open. Each finished product leaves a check with a
 * fingerprint of its copy and the word list. Status queries compare that fingerprint with the
 * present one to tell whether the result still holds.
 */
import { randomUUID } from "node:crypto";
import type {
  TitleLengthField, TitleSensitiveJob, TitleSensitiveSettings, TitleSensitiveStatus,
} from "../../../contracts/core/title-sensitive";
import { found, refuse } from "../api-error";
import type { Core, Family } from "../core";
import { fingerprintOf } from "../fingerprint";
import type { Copy } from "../packs/pack-copy";
import { newestFirst } from "../paging";
import { recordsOf, type StoredPack } from "../records";
import { isEmptied, sensitiveSettingsOf, withoutWords, wordsIn } from "../packs/sensitive-words";

interface StoredJob {
  id: string;
  request_id: string;
  created_at: string;
  /**
   * Ties the job to one pack. Without it, each step looks up the product's newest pack at that
   * moment.
   */
  pack_id?: string;
  stop_requested: boolean;
  model_calls: number;
  items: (TitleSensitiveStatus & { product_title: string })[];
}

interface Check {
  /** The product's id. */
  id: string;
  status: TitleSensitiveStatus;
  /** The copy and the words that were checked. */
  checked: string;
}

const BRANDS = ["Nordavo", "Trevanto", "Osolia", "Lumikka", "Mirva"];
const TITLE_LIMIT = 150;
/**
 * The wait before each step. A product is started in one step and cleaned in the next, so a job of
 * three products takes four steps, or 6000 ms.
 */
const STEP_MS = 1500;

/** Cleans the copy of material packs, one product after the other. */
export function titleSensitiveFamily(core: Core): Family {
  const { packs, products, stores } = recordsOf(core.store);
  const settings = sensitiveSettingsOf(core);
  const jobs = core.store.collection<StoredJob>("title-sensitive-jobs");
  const checks = core.store.collection<Check>("title-sensitive-checks");
  const isOpen = ({ state }: TitleSensitiveStatus) => state === "queued" || state === "running";
  const isActive = (job: StoredJob) => job.items.some(isOpen);

  const packOf = (productId: string, packId?: string) =>
    packId ? packs.get(packId) : newestFirst(packs.all(), (pack) => pack.created_at).find((pack) => pack.product_id === productId);
  // Only these fields and the words count: editing anything else in a pack does not make a result
  // stale. It also works without a pack, so a product that failed for lack of one turns stale once
  // it gets one.
  const contentOf = (pack?: StoredPack) => fingerprintOf([pack?.title, pack?.description, pack?.localizations, settings.get().words]);

  core.scheduler.on("title-cleaning", (id) => {
    const job = jobs.get(id);
    if (!job) return;
    const running = job.items.find((item) => item.state === "running");
    // Tested before any cleaning, so a stop that arrives while a product is running leaves its
    // pack untouched. No check is written either, and an earlier one stays in place.
    if (running && job.stop_requested) running.state = "cancelled";
    else if (running) {
      const pack = packOf(running.product_id, job.pack_id);
      Object.assign(running, pack ? clean(pack) : { state: "failed", error: "商品还没有素材包，请先生成素材包" });
      const { product_title: _title, ...status } = running;
      // The pack is looked up again because cleaning may just have saved a new version. A
      // fingerprint of the old copy would make the result stale at once.
      checks.put({ id: running.product_id, status, checked: contentOf(packOf(running.product_id, job.pack_id)) });
    }
    // After a stop the queued items are already cancelled, so nothing more is started here.
    const next = job.items.find((item) => item.state === "queued");
    if (next) {
      next.state = "running";
      job.model_calls += 1;
    }
    jobs.put(job);
    // Each step plans the next one only while an item is open; this is what ends the chain.
    if (isActive(job)) core.scheduler.plan("title-cleaning", id, STEP_MS);
  });

  /** Cleans every copy that a publication may carry, all or none: a site's own goes before the pack's. */
  function clean(pack: StoredPack): Pick<TitleSensitiveStatus, "state" | "result" | "error"> {
    const { words } = settings.get();
    const all = [...BRANDS, ...words];
    const cleaned = <T extends Copy>(copy: T): T =>
      ({ ...copy, title: withoutWords(copy.title, all), description: withoutWords(copy.description, all) });
    // The pack's own copy is treated as one more entry beside the site copies, so the check for
    // emptied text and the report below cover all of them alike.
    const copies = [
      ...pack.localizations.map((copy) => ({ id: `title-${copy.market_code}`, label: `${copy.market_code} 站点标题`, copy })),
      { id: "title", label: "素材包标题", copy: pack },
    ].map((entry) => ({ ...entry, after: cleaned<Copy>(entry.copy) }));

    // Must come before the write: one emptied title or description in any copy rejects the whole
    // pack, and nothing is saved.
    if (copies.some(({ copy, after }) => isEmptied(copy.title, after.title) || isEmptied(copy.description, after.description))) {
      return { state: "failed", error: "删除后标题或描述为空，已保留原文，请手动修改" };
    }
    const titles = copies.map(({ copy }) => copy.title).join("\n");
    const descriptions = copies.map(({ copy }) => copy.description).join("\n");
    const removed = wordsIn(`${titles}\n${descriptions}`, all);
    // Without a match the pack is not written, so updated_at keeps its value.
    if (removed.length) packs.put({ ...cleaned(pack), localizations: pack.localizations.map(cleaned), updated_at: core.now() });
    const fields = copies.map(({ id, label, copy, after }): TitleLengthField => ({
      id, label, before_length: copy.title.length, after_length: after.title.length, limit: TITLE_LIMIT,
      source: "preparation", state: "checked", before: copy.title, after: after.title,
    }));
    // A title that is still too long does not undo the cleaning. One of 160 characters that loses
    // 8 is saved with 152, above the limit of 150, and the state becomes "partial".
    const complete = fields.every((field) => field.after_length <= TITLE_LIMIT);
    return {
      state: complete ? "done" : "partial",
      result: {
        removed,
        brands: removed.filter((word) => BRANDS.includes(word)),
        sensitive_words: removed.filter((word) => words.includes(word)),
        title_removed: wordsIn(titles, all),
        description_removed: wordsIn(descriptions, all),
        original_titles: copies.map(({ id, copy }) => ({ id, title: copy.title })),
        title_length: { complete, changed_fields: 0, fields },
      },
    };
  }

  // An open job item goes before any earlier check, so a product being cleaned again shows as
  // queued or running. A product that was never checked yields an empty list, which flatMap drops
  // from the answer.
  function statusOf(productId: string): TitleSensitiveStatus[] {
    const open = jobs.all().flatMap((job) => job.items).find((item) => item.product_id === productId && isOpen(item));
    if (open) return [{ product_id: productId, state: open.state }];
    const check = checks.get(productId);
    if (!check) return [];
    const isStale = check.checked !== contentOf(packOf(productId));
    return [isStale ? { ...check.status, state: "stale" } : check.status];
  }

  function publicJob(job: StoredJob): TitleSensitiveJob {
    return {
      id: job.id,
      active: isActive(job),
      total: job.items.length,
      items: job.items.map(({ product_id, ...item }) => ({ ...item, id: product_id })),
      stop_requested: job.stop_requested,
      in_flight: job.items.filter((item) => item.state === "running").length,
      model_calls: job.model_calls,
      ...(job.stop_requested && { stop_message: isActive(job) ? "正在等待已发出的请求结束" : "已停止，未处理的商品保持原样" }),
    };
  }

  return {
    busy: () => jobs.all().some(isActive),
    routes: {
      "GET /api/title-sensitive/settings": settings.get,
      "PUT /api/title-sensitive/settings": (request) => {
        const { words = [], store_credential_id = null } = request.json<TitleSensitiveSettings>();
        // Blank entries are dropped after trimming, so a line of spaces never becomes a word to
        // remove.
        return settings.set({ words: words.map((word) => word.trim()).filter(Boolean), store_credential_id });
      },
      "GET /api/title-sensitive/stores": () => ({
        items: stores.all().map(({ id, store_name, market_code }) => ({ id, store_name, market_code })),
      }),
      "POST /api/title-sensitive/status": (request) => ({
        items: (request.json<{ product_ids: string[] }>().product_ids ?? []).flatMap(statusOf),
      }),
      "POST /api/title-sensitive/jobs": (request) => {
        const { request_id = "", product_ids = [], pack_id } = request.json<{ request_id: string; product_ids: string[]; pack_id: string }>();
        if (!request_id) refuse(422, "缺少请求编号");
        const earlier = jobs.all().find((job) => job.request_id === request_id);
        // Comes before the test for busy products; otherwise a repeated request would find its own
        // products taken and get a total of 0 instead of its job.
        if (earlier) return publicJob(earlier);
        // A product may be open in only one job at a time, or two jobs would both rewrite its
        // pack.
        const busy = new Set(jobs.all().flatMap((job) => job.items.filter(isOpen).map((item) => item.product_id)));
        const chosen = product_ids.filter((id) => !busy.has(id));
        if (!chosen.length) return { total: 0 };
        const job = jobs.put({
          id: `title-job-${randomUUID()}`, request_id, created_at: core.now(), pack_id, stop_requested: false, model_calls: 0,
          items: chosen.map((product_id) => ({ product_id, product_title: products.get(product_id)?.title ?? "", state: "queued" })),
        });
        core.scheduler.plan("title-cleaning", job.id, STEP_MS);
        return publicJob(job);
      },
      "GET /api/title-sensitive/jobs": () => ({ items: newestFirst(jobs.all(), (job) => job.created_at).map(publicJob) }),
      "POST /api/title-sensitive/jobs/:id/stop": (request) => {
        const job = found(jobs.get(request.param("id")), "任务不存在或已删除");
        // A running item is left as it is for the next step to cancel. Until then the job stays
        // active and its message says that it is waiting.
        const items = job.items.map((item) => (item.state === "queued" ? { ...item, state: "cancelled" as const } : item));
        return publicJob(jobs.put({ ...job, items, stop_requested: true }));
      },
    },
  };
}
