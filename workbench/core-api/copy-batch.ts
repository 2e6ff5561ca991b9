import type { CopyBatchStatus, Product } from "../../contracts/core/products";
import { get } from "./client";
import { queryString } from "./query";

/** How far the AI texts of the listed products are. */
export const copyStatus = (products: readonly Product[], targetMarket: string) =>
  get<{ items?: Record<string, CopyBatchStatus> }>(
    `/api/packs/copy-batch/status${queryString({
      target_market: targetMarket,
      product_id: products.filter((product) => !product.is_import_placeholder).map(({ id }) => id),
    })}`,
  );
