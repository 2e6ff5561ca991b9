import type { PublishFailure } from "../../../contracts/core/products";
import { publishStepLabels } from "../../../contracts/core/publication";
import type { Core } from "../core";
import { findRecord } from "./publication-store";

/** Where and why a listed publication failed, as its own record tells it. */
export function failureOfRecord(core: Core, recordId: string): PublishFailure | undefined {
  const record = findRecord(core, recordId);
  if (record?.display_status !== "失败") return undefined;
  const { id: record_id, store_name, publish_mode, updated_at, draft, opportunity_task } = record;
  const step = draft?.form.pipeline_task?.current_step as keyof typeof publishStepLabels | undefined;
  const issues = (draft ?? opportunity_task)?.validation?.issues ?? [];
  const missing = issues
    .filter(({ level }) => level === "error")
    .map(({ location, message }) => [location, message].filter(Boolean).join("："));
  const messages = record.error_message ? [record.error_message] : missing;
  return {
    record_id, store_name, publish_mode, updated_at,
    step: step ? publishStepLabels[step] : opportunity_task ? "机会商品发布" : "",
    messages: messages.length ? messages : ["发布没有完成，请查看发布详情"],
  };
}
