/*
 * Queues AI copy tasks for many products in one request and reports where each product stands. The
 * latest copy job of a product is turned into a state by statusOf, and skipReason uses that state
 * to decide whether the product is left out. Preview and the real run share sort, so they follow
 * the same rules, but each reads the jobs afresh and the numbers can differ if tasks moved on in
 * between.
 */
import { searchText } from "../../../../contracts/checks/search-text";
import type { CopyBatchStatus, Product } from "../../../../contracts/core/products";
import type { Core, Family } from "../../core";
import { newestFirst } from "../../paging";
import { recordsOf, type StoredPack } from "../../records";
import { latestCopyJobs, queueCopyTask } from "../../tasks/copy-task";

interface Scope {
  target_market: string;
  product_ids: string[];
  search: string;
  workflow_status: string;
  source_platform: string;
  mode: "missing" | "all";
}

type Skipped = "success" | "active" | "publishing" | "manual";

const NOT_WRITTEN: CopyBatchStatus = { state: "none", label: "未生成AI文案", reason: "" };

/** Rewriting titles and descriptions of many packs at once. */
export function copyBatchFamily(core: Core): Family {
  const { products, packs } = recordsOf(core.store);

  // Task states are matched by their stored Chinese names; a product without a job, or with a
  // status not listed, falls to NOT_WRITTEN.
  function statusOf(productId: string, jobs: ReturnType<typeof latestCopyJobs>): CopyBatchStatus {
    const job = jobs.get(productId);
    switch (job?.task.status) {
      case "待处理":
        return { state: "queued", label: "排队中", reason: "" };
      case "运行中":
        return { state: "running", label: "生成中", reason: "" };
      case "失败":
        return { state: "failed", label: "生成失败", reason: job.task.error_message };
      case "完成":
        // A finished job counts as success only while it is not marked as edited, which lets
        // skipReason spare manual changes.
        return job.edited
          ? { state: "modified", label: "已手动修改", reason: "AI 文案生成后又被修改" }
          : { state: "success", label: "AI文案已生成", reason: "", title_brand_label: "品牌词检查完成", sensitive_hits: [] };
      default:
        return NOT_WRITTEN;
    }
  }

  function inScope({ target_market, product_ids = [], search = "", workflow_status, source_platform }: Partial<Scope>): Product[] {
    const chosen = new Set(product_ids);
    const wanted = searchText(search);
    const any = (value: string | undefined, actual: string) => !value || value === "all" || value === actual;
    // Chosen ids replace the search, workflow and platform filters, but the market and placeholder
    // checks still hold, so a chosen product from another market is left out.
    return products.all().filter((product) =>
      !product.is_import_placeholder && any(target_market, product.target_market) &&
      (chosen.size
        ? chosen.has(product.id)
        : searchText(product.title, product.sku).includes(wanted) &&
          any(workflow_status, product.workflow_status) && any(source_platform, product.import_source_platform)));
  }

  function skipReason(product: Product, mode: Scope["mode"], jobs: ReturnType<typeof latestCopyJobs>): Skipped | undefined {
    const { state } = statusOf(product.id, jobs);
    // Publishing and active products are skipped in both modes. Mode all rewrites finished and
    // edited copy too; otherwise just failed or missing copy is left to write.
    if (product.workflow_status === "发布中") return "publishing";
    if (state === "queued" || state === "running") return "active";
    if (mode === "all") return undefined;
    if (state === "success") return "success";
    return state === "modified" ? "manual" : undefined;
  }

  function sort(scope: Partial<Scope>) {
    const jobs = latestCopyJobs(core);
    const skipped: Record<Skipped, number> = { success: 0, active: 0, publishing: 0, manual: 0 };
    const all = inScope(scope);
    const eligible = all.filter((product) => {
      const reason = skipReason(product, scope.mode ?? "missing", jobs);
      if (reason) skipped[reason] += 1;
      return !reason;
    });
    // total equals eligible plus the skip counts. Of 10 products with 2 queued, 3 successful, 1
    // edited and none publishing, 4 are eligible in mode missing and 8 in mode all.
    return { total: all.length, eligible, skipped };
  }

  const currentPacks = () => {
    const byProduct = new Map<string, StoredPack>();
    // Reversed to oldest first, because a later set overwrites an earlier one and so leaves the
    // newest pack of each product.
    for (const pack of newestFirst(packs.all(), (entry) => entry.created_at).reverse()) byProduct.set(pack.product_id, pack);
    return byProduct;
  };

  return {
    routes: {
      // The page reads a missing product as "still loading".
      "GET /api/packs/copy-batch/status": ({ query }) => {
        const jobs = latestCopyJobs(core);
        return { items: Object.fromEntries(query.getAll("product_id").map((id) => [id, statusOf(id, jobs)])) };
      },
      "POST /api/packs/copy-batch/preview": (request) => {
        const { total, eligible, skipped } = sort(request.json<Scope>());
        return { total, eligible: eligible.length, skipped };
      },
      "POST /api/packs/copy-batch": (request) => {
        const { total, eligible } = sort(request.json<Scope>());
        const packOf = currentPacks();
        return core.store.transaction(() => {
          const task_ids: string[] = [];
          const queue_errors: { product_id: string; message: string }[] = [];
          for (const product of eligible) {
            const pack = packOf.get(product.id);
            if (pack) task_ids.push(queueCopyTask(core, pack, product).id);
            else queue_errors.push({ product_id: product.id, message: "商品还没有素材包，请先生成素材包" });
          }
          // eligible still includes products without a pack, so it equals the task ids plus the
          // queue errors.
          return { task_ids, queue_errors, total, eligible: eligible.length };
        });
      },
    },
  };
}
