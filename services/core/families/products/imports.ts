/*
 * Runs the collection of products as timed steps and reports how complete a collected product is.
 * A running task is nothing but a placeholder among the products: the scheduler's step moves it
 * from waiting to running and then swaps it for the collected sample. Cancelling removes the
 * placeholder, and the step that is still planned then finds nothing to do. The inspection groups
 * the variants by colour, judges each colour and combines the results.
 */
import type { CaptureInspectionReport, CaptureInspectionRow, Product, ProductVariant } from "../../../../contracts/core/products";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { groupBy } from "../../group-by";
import { newProduct, recordsOf } from "../../records";
import { COLLECTED_VIEWS, nextSample, storeCollectedSample } from "../../samples/collection";
import type { CoreRequest } from "../../router";

const QUEUE_MS = 20_000;
const COLLECT_MS = 90_000;

/** Collection of products: its running tasks, its sources, and the check of what arrived. */
export function importsFamily(core: Core): Family {
  const records = recordsOf(core.store);

  // Each placeholder waits, runs and is then replaced by what was collected.
  core.scheduler.on("import-step", (id) => {
    // Read afresh at every step, because the task may have been cancelled since the step was
    // planned. In that case the step ends on the next line.
    const placeholder = records.products.get(id);
    if (!placeholder?.is_import_placeholder) return;
    if (placeholder.import_task_status === "待处理") {
      records.products.put({ ...placeholder, import_task_status: "运行中" });
      // The same step is planned again. On its next run the status is no longer "待处理", so it goes
      // on to the replacement below.
      core.scheduler.plan("import-step", id, COLLECT_MS);
      return;
    }
    records.products.remove(id);
    storeCollectedSample(core, placeholder);
  });

  function inspect(product: Product): CaptureInspectionReport {
    const variants = records.variants.all().filter((variant) => variant.product_id === product.id);
    const images = records.assets.all().filter((asset) => asset.product_id === product.id && asset.usage === "collected");
    // Variants without a colour share one group, so they are checked as well.
    const colours = groupBy(variants, (variant) => variant.color || "默认");
    const rows = Array.from(colours, ([label, members]) => inspectColour(label, members));
    const failed = product.workflow_status === "采集失败";
    // A single colour with an issue blocks saving. Warnings, such as stock of 0 or too few
    // pictures, do not.
    const can_save = !failed && rows.every((row) => row.ready);
    return {
      title: product.title,
      sku: product.sku,
      label: can_save ? "采集资料完整，可以生成素材包" : "采集资料不完整，请核对后重新采集",
      can_save,
      actual_colors: rows.length,
      actual_skus: variants.length,
      source_image_count: images.length,
      expected_colors: failed ? null : rows.length,
      expected_skus: failed ? null : variants.length,
      issues: failed ? ["来源页面中断，未能确认全部规格"] : [],
      warnings: variants.some((variant) => variant.stock_quantity === 0) ? ["部分 SKU 采集时缺货"] : [],
      rows,
    };
  }

  return {
    seed() {
      for (const [index, market] of ["US", "US", "GB"].entries()) {
        const { url, platform } = nextSample(index);
        const id = `product-import-${index + 1}`;
        records.products.put(newProduct({
          id, workflow_status: "采集中", updated_at: core.now(), target_market: market,
          is_import_placeholder: true, import_source_url: url, import_source_platform: platform,
          import_task_status: index ? "待处理" : "运行中", import_task_id: `import-${index + 1}`,
        }));
        // Timed so that the tasks run one after another: the first ends after 90 s, the second
        // runs from 110 s to 200 s and the third from 200 s to 290 s.
        core.scheduler.plan("import-step", id, index ? QUEUE_MS + index * COLLECT_MS : COLLECT_MS);
      }
    },
    routes: {
      "GET /api/imports/sources": ({ query }) =>
        records.importSources.all().flatMap(({ product_id, part: _part, ...source }) => (product_id === query.get("product_id") ? [source] : [])),
      "GET /api/imports/inspection": ({ query }) =>
        inspect(found(records.products.get(query.get("product_id") ?? ""), "商品不存在或已删除")),
      "POST /api/imports/tasks/:task/cancel": (request: CoreRequest) => {
        const task = request.param("task");
        const placeholder = records.products.all().find((product) => product.is_import_placeholder && product.import_task_id === task);
        // A finished task has already lost its placeholder, so cancelling it gives 404.
        records.products.remove(placeholder?.id ?? refuse(404, "采集任务已结束"));
      },
    },
  };
}

function inspectColour(label: string, variants: ProductVariant[]): CaptureInspectionRow {
  // Counts distinct pictures: if sizes S and M both show the same two assets, the result is 2 and
  // not 4.
  const image_count = new Set(variants.flatMap((variant) => variant.images.map((image) => image.asset_id))).size;
  // One faulty variant is enough to mark the colour. A price that is empty, zero or not a number
  // counts as missing.
  const issues = [
    ...(variants.some((variant) => !Number(variant.price)) ? ["价格缺失"] : []),
    ...(variants.some((variant) => !variant.price_currency) ? ["币种缺失"] : []),
    ...(image_count ? [] : ["缺少图片"]),
  ];
  // No picture at all is an issue and makes the colour unready. Between one and COLLECTED_VIEWS -
  // 1 pictures give only a warning, and the colour stays ready.
  return {
    label,
    currency: variants[0]?.price_currency ?? "",
    expected_skus: variants.length,
    expected_images: COLLECTED_VIEWS,
    actual_skus: variants.length,
    image_count,
    issues,
    warnings: image_count && image_count < COLLECTED_VIEWS ? ["图片少于来源页面"] : [],
    ready: issues.length === 0,
  };
}
