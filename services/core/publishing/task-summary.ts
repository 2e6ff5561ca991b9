/*
 * Answers a request for one opportunity task with a summary that is worked out from its stored
 * form at that moment. Nothing is written; parts that the form lacks come back as null, false or
 * zero.
 */
import type { DraftForm } from "../../../contracts/core/publication";
import { found } from "../api-error";
import type { Core } from "../core";
import type { Routes } from "../router";
import { opportunityTasksOf } from "./publication-store";

/** What a publication's form held, for a seller who compares it with the pack. */
export const taskSummaryRoutes = (core: Core): Routes => ({
  "GET /api/pack-size-reuse/tasks/:task": (request) => {
    const { form, status, product_id, pack_id } = found(opportunityTasksOf(core).get(request.param("task")), "发布任务不存在或已删除");
    return {
      has_form: Boolean(form.skc_list?.length),
      status,
      skc_count: form.skc_list?.length ?? 0,
      sku_count: skuCount(form),
      skipped_skus: 0,
      material_fallback: form._publish_material_fallback ?? null,
      material_mapping: form._publish_material_mapping ?? null,
      size_substitutions: form._publish_size_substitutions ?? null,
      product_id,
      pack_id,
    };
  },
});

/**
 * A form without colours counts 0, and so does a colour without a SKU list: colours with 3 SKUs
 * and none give 3.
 */
const skuCount = (form: DraftForm) => (form.skc_list ?? []).reduce((sum, skc) => sum + (skc.sku_list?.length ?? 0), 0);
