/*
 * Makes up source addresses to collect from, and stores the product that a finished collection
 * leaves. The digits in the placeholder's task id give a number, and that number picks both the
 * sample and the outcome, so the same task ends the same way each time.
 */
import type { Product } from "../../../contracts/core/products";
import type { Core } from "../core";
import { VIEWS } from "../../shared/pictures/picture";
import { recordsOf } from "../records";
import { storeSampleProduct } from "./product-builder";
import { SAMPLE_PRODUCTS } from "../../shared/product-table";
import { SAMPLE_MARKETS } from "./seed-products";

export const COLLECTED_VIEWS = VIEWS.length;

const PLATFORMS = ["SHEIN", "1688", "TEMU"];

/**
 * Index 4 gives platform 1688 and page number 5200000 + 4 × 137 = 5200548.
 */
export function nextSample(index: number): { url: string; platform: string } {
  const platform = PLATFORMS[index % PLATFORMS.length] ?? "SHEIN";
  return { platform, url: `https://source.example/${platform.toLowerCase()}/${5_200_000 + index * 137}.html` };
}

/** What a finished collection leaves: every third one fails half-way. */
export function storeCollectedSample(core: Core, placeholder: Product): Product {
  // A task id whose digits read 12 gives 312, which is divisible by three and so ends as 采集失败.
  const number = 300 + Number(placeholder.import_task_id.replace(/\D/g, ""));
  const market = SAMPLE_MARKETS.find((entry) => entry.market === placeholder.target_market) ?? SAMPLE_MARKETS[0];
  const sample = SAMPLE_PRODUCTS[number % SAMPLE_PRODUCTS.length] ?? SAMPLE_PRODUCTS[0];
  if (!market || !sample) throw new Error("No sample products");
  return storeSampleProduct(recordsOf(core.store), {
    ...market, number, sample, platform: placeholder.import_source_platform,
    status: number % 3 ? "采集成功" : "采集失败", tags: [], at: core.now(),
  });
}
