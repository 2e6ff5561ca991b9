/*
 * Runs jobs that remove listed words from the copy of packs and, if a store is chosen, fit titles
 * to its limit. The routes only create, stop and report jobs; packs are changed by scheduled
 * steps, each of which finishes the running product and starts the next. Jobs are kept in one
 * collection and the last result of each product in another, with a fingerprint of the copy and
 * words it was based on. Comparing that fingerprint on reading is how a result turns stale.
 */
import { randomUUID } from "node:crypto";
import type { TitleSensitiveJob, TitleSensitiveSettings, TitleSensitiveStatus } from "../../../../contracts/core/title-sensitive";
import { ApiError, found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { cleanPack, type LengthRule } from "../../packs/clean-copy";
import { sensitiveSettingsOf } from "../../packs/sensitive-words";
import { newestFirst } from "../../paging";
import { recordsOf, type StoredPack } from "../../records";
import { suggestCategory, titleLimit } from "../../publishing/steps";
import { usableStore } from "../../stores/credentials";
import { isBeingRewritten } from "../../tasks/copy-task";

interface StoredJob {
  id: string;
  request_id: string;
  created_at: string;
  /**
   * Ties the job to one pack; without it each product's newest pack is looked up at every step.
   */
  pack_id?: string;
  /** Whose rules the titles' length goes by; absent when only words are removed. */
  store_credential_id?: string;
  stop_requested: boolean;
  model_calls: number;
  /**
   * One item runs at a time: it goes from queued to running and then to its outcome, or is
   * cancelled from either.
   */
  items: (TitleSensitiveStatus & { product_title: string })[];
}

interface Check {
  /** The product's id. */
  id: string;
  status: TitleSensitiveStatus;
  /** The copy and the words that were checked. */
  checked: string;
}

/**
 * Has the shape of a cleaning result but no change, so advance can treat a product without a pack
 * like any other outcome.
 */
const NO_PACK: ReturnType<typeof cleanPack> = { status: { state: "failed", error: "商品还没有素材包，请先生成素材包" } };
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
  // Covers what cleaning depends on in pack and settings, so an edit to the copy, a localization
  // or the word list gives another fingerprint. The store's limit isn't part of it.
  const contentOf = (pack?: StoredPack) => fingerprintOf([pack?.title, pack?.description, pack?.localizations, settings.get().words]);

  // Waiting for the store happens out here, before the transaction. Since the job may change
  // meanwhile, advance reads it again and doesn't get the object loaded here.
  async function step(id: string): Promise<void> {
    const job = jobs.get(id);
    const item = job?.items.find(({ state }) => state === "running");
    const pack = item && packOf(item.product_id, job?.pack_id);
    // The new copy is what the seller wants cleaned; it may be ordered while the store answers.
    const isTooEarly = () => pack && !jobs.get(id)?.stop_requested && isBeingRewritten(core, pack.id);
    const rule = pack && job?.store_credential_id && !isTooEarly() ? await lengthRule(job.store_credential_id, pack) : undefined;
    // Asked a second time because a rewrite may have been ordered during the await. In that case
    // nothing is advanced, the rule is dropped, and the same step is planned again.
    if (isTooEarly()) core.scheduler.plan("title-cleaning", id, STEP_MS);
    else core.store.transaction(() => advance(id, rule));
  }

  core.scheduler.work("title-cleaning", step);
  // Jobs with open items get a new step when the scheduler resumes. An item left as running is
  // then finished by that step.
  core.scheduler.resume(() => {
    for (const job of jobs.all().filter(isActive)) core.scheduler.plan("title-cleaning", job.id, STEP_MS);
  });

  // Finishes the running product, then starts the next one. The first step of a job finds nothing
  // running and only starts a product, so three products take four steps when no rewrite delays
  // them.
  function advance(id: string, rule: LengthRule | undefined): void {
    const job = jobs.get(id);
    if (!job) return;
    const running = job.items.find((item) => item.state === "running");
    // A stopped product is cancelled before its pack is read, so the pack keeps its copy and no
    // check is recorded.
    if (running && job.stop_requested) running.state = "cancelled";
    else if (running) {
      const pack = packOf(running.product_id, job.pack_id);
      const { change, status: outcome } = pack ? cleanPack(pack, settings.get().words, rule) : NO_PACK;
      if (pack && change) packs.put({ ...pack, ...change, updated_at: core.now() });
      Object.assign(running, outcome);
      const { product_title: _title, ...status } = running;
      // The pack is read again after the write, so the fingerprint belongs to the cleaned copy.
      // One taken from the pack as loaded above would make each changed product stale at once.
      checks.put({ id: running.product_id, status, checked: contentOf(packOf(running.product_id, job.pack_id)) });
    }
    // After a stop no item is queued any more, so nothing is started and the job ends with this
    // step.
    const next = job.items.find((item) => item.state === "queued");
    if (next) {
      next.state = "running";
      job.model_calls += 1;
    }
    jobs.put(job);
    if (isActive(job)) core.scheduler.plan("title-cleaning", id, STEP_MS);
  }

  /** What the store allows in the product's category; without an answer the titles stay as long as they are. */
  async function lengthRule(storeId: string, pack: StoredPack): Promise<LengthRule> {
    // Looked up before the try, so that the answer for a failed request can name the store too.
    const store_name = stores.get(storeId)?.store_name ?? "";
    try {
      const store = usableStore(core, storeId);
      const { category_id } = await suggestCategory(core, store, pack);
      return { limit: (await titleLimit(core, store, category_id)) ?? null, store_name };
    } catch (error) {
      // Only API errors become a rule without a limit; anything else is passed on.
      if (!(error instanceof ApiError)) throw error;
      // A code in brackets at the start of the message, such as "[SERVICE_UNAVAILABLE] ", is cut
      // off before it is shown.
      return { limit: null, store_name, error: `未取得店铺的标题规则：${error.detail.replace(/^\[\w+\] /, "")}` };
    }
  }

  // An open item goes before the stored check, which is from an earlier run. A product never
  // checked gives an empty list, which flatMap in the status route leaves out.
  function statusOf(productId: string): TitleSensitiveStatus[] {
    const open = jobs.all().flatMap((job) => job.items).find((item) => item.product_id === productId && isOpen(item));
    if (open) return [{ product_id: productId, state: open.state }];
    const check = checks.get(productId);
    if (!check) return [];
    const isStale = check.checked !== contentOf(packOf(productId));
    // Staleness is worked out on each read and not stored, so undoing the edit brings the old
    // state back.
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
        return settings.set({ words: words.map((word) => word.trim()).filter(Boolean), store_credential_id });
      },
      "GET /api/title-sensitive/stores": () => ({
        items: stores.all().map(({ id, store_name, market_code }) => ({ id, store_name, market_code })),
      }),
      "POST /api/title-sensitive/status": (request) => ({
        items: (request.json<{ product_ids: string[] }>().product_ids ?? []).flatMap(statusOf),
      }),
      "POST /api/title-sensitive/jobs": (request) => {
        const { request_id = "", product_ids = [], pack_id, store_credential_id } =
          request.json<{ request_id: string; product_ids: string[]; pack_id: string; store_credential_id: string }>();
        if (!request_id) refuse(422, "缺少请求编号");
        // Repeating a request returns its job, also when that job has long ended, and does not
        // clean again.
        const earlier = jobs.all().find((job) => job.request_id === request_id);
        if (earlier) return publicJob(earlier);
        // A product is open in one job at a time. If a job still holds A and B, an order for B and
        // C takes only C. With nothing left, no job is stored.
        const busy = new Set(jobs.all().flatMap((job) => job.items.filter(isOpen).map((item) => item.product_id)));
        const chosen = product_ids.filter((id) => !busy.has(id));
        if (!chosen.length) return { total: 0 };
        const job = jobs.put({
          id: `title-job-${randomUUID()}`, request_id, created_at: core.now(), pack_id, store_credential_id, stop_requested: false, model_calls: 0,
          items: chosen.map((product_id) => ({ product_id, product_title: products.get(product_id)?.title ?? "", state: "queued" })),
        });
        core.scheduler.plan("title-cleaning", job.id, STEP_MS);
        return publicJob(job);
      },
      "GET /api/title-sensitive/jobs": () => ({ items: newestFirst(jobs.all(), (job) => job.created_at).map(publicJob) }),
      "POST /api/title-sensitive/jobs/:id/stop": (request) => {
        const job = found(jobs.get(request.param("id")), "任务不存在或已删除");
        // Only queued items are cancelled here. A running one is left to the next step, so the job
        // stays active until then.
        const items = job.items.map((item) => (item.state === "queued" ? { ...item, state: "cancelled" as const } : item));
        return publicJob(jobs.put({ ...job, items, stop_requested: true }));
      },
    },
  };
}
