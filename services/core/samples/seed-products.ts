import type { ProductWorkflowStatus } from "../../../contracts/core/products";
import type { Core } from "../core";
import { recordsOf } from "../records";
import { storeSampleProduct } from "./product-builder";
import { SAMPLE_PRODUCTS, type SampleProduct } from "../../shared/product-table";

export const SAMPLE_MARKETS = [
  { market: "US", currency: "USD", rate: 1, count: 32 },
  { market: "GB", currency: "GBP", rate: 0.79, count: 18 },
  { market: "MX", currency: "MXN", rate: 18.6, count: 16 },
];
const PLATFORMS = ["SHEIN", "1688", "TEMU", "SHEIN", "AMAZON", "TIKTOK_SHOP"];
const STATUSES: ProductWorkflowStatus[] = [
  "采集成功", "发布成功", "采集成功", "采集成功", "发布失败", "采集成功", "发布成功", "采集成功", "采集失败", "采集成功", "发布中",
];
const TAGS = [["新品"], [], ["夏季", "待审核"], ["爆款"], [], ["新品", "家居"], ["清仓"]];
const FAILURES = [
  { step: "平台字段检查", messages: ["缺少必填属性：成分", "尺码 XL 缺少胸围测量值"] },
  { step: "上传图片", messages: ["方形图尺寸不符合要求，请使用 1:1 图片"] },
];
const SINGLE_PRODUCT: SampleProduct = { shape: "lamp", pattern: "dots", title: "手工波点布艺台灯 单款现货", price: 26.4, colours: ["orange"] };
const HOUR = 3_600_000;

export function seedProducts(core: Core): void {
  const records = recordsOf(core.store);
  let number = 0;
  // The oldest first, so that the library opens with the first rows of the table.
  for (const { market, currency, rate, count } of SAMPLE_MARKETS) {
    for (const [index, sample] of SAMPLE_PRODUCTS.slice(0, count).entries()) {
      number += 1;
      const status = STATUSES[index % STATUSES.length] ?? "采集成功";
      const at = new Date(Date.parse(core.now()) - (index * 5 + 1) * HOUR).toISOString();
      const published = status === "发布成功";
      const store_name = market === "MX" ? "晨光家居墨西哥店" : "晨光家居美国店";
      const product = storeSampleProduct(records, {
        number, sample, market, currency, rate, status, at,
        platform: PLATFORMS[index % PLATFORMS.length] ?? "SHEIN",
        tags: TAGS[index % TAGS.length] ?? [],
      });
      if (published) {
        records.products.put({ ...product, latest_publish_store: store_name, latest_publish_at: at });
        records.publicationStates.put({
          id: product.id,
          publication_pending: false,
          publication_manual_confirmed: index === 6,
          successful_publish_modes: index % 2 ? ["normal"] : ["normal", "opportunity"],
        });
      }
      if (status === "发布失败") {
        const record_id = `publication-${product.id}`;
        records.publishFailures.put({
          id: record_id, record_id, product_id: product.id, store_name, publish_mode: "normal", updated_at: at,
          ...FAILURES[index % FAILURES.length] ?? { step: "", messages: [] },
        });
      }
    }
  }
  const [us] = SAMPLE_MARKETS;
  if (us) {
    storeSampleProduct(records, {
      ...us, number: number + 1, sample: SINGLE_PRODUCT, platform: "1688", status: "采集成功", tags: [], withoutSkus: true,
      at: new Date(Date.parse(core.now()) - 23 * HOUR).toISOString(),
    });
  }
}
