import type { CopyBatchQueued, CopyBatchStatus, Product } from "../../contracts/core/products";
import { get, request } from "./client";
import { queryString } from "./query";

/** How far the AI texts of the listed products are. */
export const copyStatus = (products: readonly Product[], targetMarket: string) =>
  get<{ items: Record<string, CopyBatchStatus> }>(
    `/api/packs/copy-batch/status${queryString({
      target_market: targetMarket,
      product_id: products.filter((product) => !product.is_import_placeholder).map(({ id }) => id),
    })}`,
    { items: {} },
  );

/** Rewrites the texts of all given products, also those written before. */
export const queueCopy = (productIds: readonly string[], targetMarket: string) =>
  request<CopyBatchQueued>(
    "/api/packs/copy-batch",
    "POST",
    { product_ids: productIds, target_market: targetMarket, mode: "all" },
    { shape: { task_ids: [], queue_errors: [] }, timeoutMs: 120_000 },
  );
