/*
 * Fills gaps in a pack's measurements from a size template kept under the product's id. The rows
 * become a plan first, the plan is applied if there is anything to apply, and the outcome is
 * stored under the pack's id together with what stayed open.
 */
import type { Core } from "../core";
import type { StoredPack } from "../records";
import { applyFill, type FillPlan, isApplicable, type Measurement, planFill } from "./measurements";

export interface SizeTemplateRow extends Measurement {
  size: string;
}

export interface SizeTemplate {
  /** The product's id. */
  id: string;
  template_id: string;
  rows: SizeTemplateRow[];
  source: string;
  updated_at: string;
}

/** How the filling of a new pack by itself went. */
export interface TemplateRun {
  /** The pack's id. */
  id: string;
  status: "filled" | "already_complete" | "partial" | "not_filled";
  summary: { updated_skus: number; fields_copied: number } & Pick<FillPlan, "conflicts" | "uncovered">;
}

export const templatesOf = (core: Core) => core.store.collection<SizeTemplate>("size-templates");
export const templateRunsOf = (core: Core) => core.store.collection<TemplateRun>("size-template-runs");

export function planFromTemplate(pack: StoredPack, template: SizeTemplate): FillPlan {
  // Sizes are compared exactly, so a row for "M" does not serve "m", and a size without rows gets
  // an empty list. The size is dropped from the field because the lookup has already used it.
  return planFill(pack.variants, (size) =>
    template.rows.filter((row) => row.size === size).map(({ size: _size, ...field }) => ({ ...field, from_template: true })));
}

/** A new pack of a product with a template gets what it lacks at once. */
export function fillNewPack(core: Core, pack: StoredPack): void {
  const template = templatesOf(core).get(pack.product_id);
  if (!template) return;
  const plan = planFromTemplate(pack, template);
  const { conflicts, uncovered } = plan;
  const isWhole = !conflicts.length && !uncovered.length;
  const result = isApplicable(plan)
    ? applyFill(core, pack, plan.changes, { policy: "size_template", donor_color: "尺码模板" })
    : { updated_skus: 0, fields_copied: 0 };
  // Two SKUs updated with one entry uncovered give "partial"; none updated gives
  // "already_complete" if nothing is open, but "not_filled" if a conflict remains.
  const status = result.updated_skus ? (isWhole ? "filled" : "partial") : isWhole ? "already_complete" : "not_filled";
  templateRunsOf(core).put({
    id: pack.id, status,
    summary: { updated_skus: result.updated_skus, fields_copied: result.fields_copied, conflicts, uncovered },
  });
}
