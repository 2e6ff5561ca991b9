/*
 * Puts the failure of a publication into words for the seller. Both exported functions prefer the
 * stored error message and fall back on the error-level issues of the validation. One joins them
 * into a single shortened text, the other reads the record and returns them as a full list with
 * the step that failed.
 */
import type { PublishFailure } from "../../../contracts/core/products";
import { publishStepLabels, type DraftValidation } from "../../../contracts/core/publication";
import type { Core } from "../core";
import { findRecord } from "./publication-store";

/**
 * With 8 missing fields, the text names the first 6 and ends with 另有 2 项.
 */
const LISTED = 6;

const missingFields = (validation: DraftValidation | undefined): string[] =>
  (validation?.issues ?? [])
    .filter(({ level }) => level === "error")
    .map(({ location, message }) => [location, message].filter(Boolean).join("："));

/** Why a publication failed, in one text: its error, else what has to be filled in first. */
export function failureReason({ error_message, validation }: { error_message: string; validation?: DraftValidation }): string {
  if (error_message) return error_message;
  const missing = missingFields(validation);
  const more = missing.length > LISTED ? [`另有 ${missing.length - LISTED} 项`] : [];
  // Without missing fields the second part is an empty string, which the filter drops, so no loose
  // 。 follows.
  return ["发布前字段需要补齐", [...missing.slice(0, LISTED), ...more].join("；")].filter(Boolean).join("。");
}

/** Where and why a listed publication failed, as its own record tells it. */
export function failureOfRecord(core: Core, recordId: string): PublishFailure | undefined {
  const record = findRecord(core, recordId);
  if (record?.display_status !== "失败") return undefined;
  const { id: record_id, store_name, publish_mode, updated_at, draft, opportunity_task } = record;
  // Only a draft has a pipeline step; an opportunity task gets a fixed label instead.
  const step = draft?.form.pipeline_task?.current_step as keyof typeof publishStepLabels | undefined;
  const messages = record.error_message ? [record.error_message] : missingFields((draft ?? opportunity_task)?.validation);
  return {
    record_id, store_name, publish_mode, updated_at,
    step: step ? publishStepLabels[step] : opportunity_task ? "机会商品发布" : "",
    messages: messages.length ? messages : ["发布没有完成，请查看发布详情"],
  };
}
