import { randomUUID } from "node:crypto";
import type {
  TitleCleaningResult, TitleSensitiveJob, TitleSensitiveSettings, TitleSensitiveStatus,
} from "../../../contracts/core/title-sensitive";
import { found, refuse } from "../api-error";
import type { Core, Family } from "../core";
import { fingerprintOf } from "../fingerprint";
import { newestFirst } from "../paging";
import { recordsOf, type StoredPack } from "../records";
import { sensitiveSettingsOf } from "../sensitive-words";

interface StoredJob {
  id: string;
  request_id: string;
  created_at: string;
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

const BRANDS = ["Nike", "Adidas", "Disney", "Gucci", "Zara"];
const TITLE_LIMIT = 150;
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
  const contentOf = (pack?: StoredPack) => fingerprintOf([pack?.title, pack?.description, settings.get().words]);

  core.scheduler.on("title-cleaning", (id) => {
    const job = jobs.get(id);
    if (!job) return;
    const running = job.items.find((item) => item.state === "running");
    if (running) {
      const { result, error } = clean(packOf(running.product_id, job.pack_id));
      Object.assign(running, error ? { state: "failed", error } : { state: "done", result });
      const { product_title: _title, ...status } = running;
      checks.put({ id: running.product_id, status, checked: contentOf(packOf(running.product_id, job.pack_id)) });
    }
    const next = job.items.find((item) => item.state === "queued");
    if (next) {
      next.state = "running";
      job.model_calls += 1;
    }
    jobs.put(job);
    if (isActive(job)) core.scheduler.plan("title-cleaning", id, STEP_MS);
  });

  function clean(pack?: StoredPack): { result?: TitleCleaningResult; error?: string } {
    if (!pack) return { error: "商品还没有素材包，请先生成素材包" };
    const { words } = settings.get();
    const hits = (text: string, list: string[]) => list.filter((word) => word && text.toLowerCase().includes(word.toLowerCase()));
    const all = [...BRANDS, ...words];
    const title = without(pack.title, all);
    const description = without(pack.description, all);
    if (title !== pack.title || description !== pack.description) packs.put({ ...pack, title, description, updated_at: core.now() });
    const both = `${pack.title} ${pack.description}`;
    return {
      result: {
        removed: hits(both, all), brands: hits(both, BRANDS), sensitive_words: hits(both, words),
        title_removed: hits(pack.title, all), description_removed: hits(pack.description, all),
        original_titles: [{ id: "title", title: pack.title }],
        title_length: {
          complete: true, changed_fields: 0,
          fields: [{
            id: "title", label: "素材包标题", before_length: pack.title.length, after_length: title.length, limit: TITLE_LIMIT,
            source: "preparation", state: "checked", before: pack.title, after: title,
          }],
        },
      },
    };
  }

  function statusOf(productId: string): TitleSensitiveStatus[] {
    const open = jobs.all().flatMap((job) => job.items).find((item) => item.product_id === productId && isOpen(item));
    if (open) return [{ product_id: productId, state: open.state }];
    const check = checks.get(productId);
    if (!check) return [];
    const isStale = check.status.state === "done" && check.checked !== contentOf(packOf(productId));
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
        const { request_id = "", product_ids = [], pack_id } = request.json<{ request_id: string; product_ids: string[]; pack_id: string }>();
        if (!request_id) refuse(422, "缺少请求编号");
        const earlier = jobs.all().find((job) => job.request_id === request_id);
        if (earlier) return publicJob(earlier);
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
        const items = job.items.map((item) => (item.state === "queued" ? { ...item, state: "cancelled" as const } : item));
        return publicJob(jobs.put({ ...job, items, stop_requested: true }));
      },
    },
  };
}

function without(text: string, words: string[]): string {
  let cleaned = text;
  for (const word of words) {
    if (word) cleaned = cleaned.replaceAll(new RegExp(word.replaceAll(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`), "gi"), " ");
  }
  return cleaned === text ? text : cleaned.replaceAll(/\s+/g, " ").trim();
}
