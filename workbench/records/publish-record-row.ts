// One publication record as one row of the exported workbook.
import type { PublishRecordExportRow } from "../../contracts/bridge";
import type { PublishFailure } from "../../contracts/core/products";
import type { OpportunityPublishTask, PublicationRecord, PublishDraft, ValidationIssue } from "../../contracts/core/publication";
import { publishStepLabel } from "../publishing/outcome/publish-step-labels";
import { businessModeText } from "../shared/business-mode";
import { dateFormatter } from "../shared/date-formatter";
import { cleanError } from "./clean-error";

/** A draft or an opportunity task; what only the other one has counts as absent. */
type Detail = Partial<Omit<PublishDraft, "status"> & Omit<OpportunityPublishTask, "status">> & { status?: string };

export type FailureDetail = Pick<PublishFailure, "step" | "messages">;

/**
 * Decides both which ids the collector asks failure details for and which rows get their failure
 * columns filled.
 */
const FAILURE_STATES = new Set<string>(["失败", "发布失败", "待补齐"]);
/**
 * Consulted when publishStepLabel has no label for a step.
 */
const STEPS_OF_OPPORTUNITIES: Readonly<Partial<Record<string, string>>> = { prepare: "准备发布资源", match_category: "匹配店铺类目" };

export const hasFailed = ({ display_status: status }: PublicationRecord): boolean => FAILURE_STATES.has(status);

/**
 * Where both sources have a field, the record's value wins and the detail fills in for an empty
 * one. Prices and stock have a single source each, so a 0 there is not replaced.
 */
export function toExportRow(record: PublicationRecord, failure?: FailureDetail): PublishRecordExportRow {
  const isOpportunity = record.publish_mode === "opportunity";
  // Only the detail that fits the publish mode is read. A missing one becomes an empty object, so
  // its columns come out blank instead of throwing.
  const detail: Detail = (isOpportunity ? record.opportunity_task : record.draft) ?? {};
  // Gates both failure columns, since a draft may keep old error messages after it has succeeded.
  const failed = hasFailed(record);
  const mode = record.business_mode || detail.business_mode;
  return {
    recordId: text(record.id),
    title: text(record.product_title || detail.product_title || detail.form?.title),
    status: text(record.display_status || detail.status || "未记录"),
    failureStep: failed ? cleanError(text(failure?.step || stepLabel(detail.form?.pipeline_task?.current_step))) : "",
    failureReason: failed ? failureReason(record, detail, failure) : "",
    verificationNote: detail.result_requires_manual_confirmation === true ? "发布结果待人工确认，请核对店铺后台" : "",
    publishMode: isOpportunity ? "机会商品发布" : "普通发布",
    store: text(record.store_name || detail.store_name),
    businessMode: businessModeText(mode, text(mode)),
    market: text(record.target_market || detail.target_market),
    site: text(record.target_site_abbr || detail.publish_site),
    originalCode: text(isOpportunity ? record.product_sku : detail.original_supplier_code || record.product_sku),
    publishCode: text(detail.publish_supplier_code),
    source: text(record.source_platform || detail.source_platform),
    sourceUrl: text(record.source_url || detail.source_url),
    sourceMin: amount(isOpportunity ? record.source_price : detail.source_price_min),
    sourceMax: amount(isOpportunity ? record.source_price : detail.source_price_max),
    sourceCurrency: text(record.source_price_currency || detail.source_price_currency),
    priceMin: amount(detail.publish_price_min),
    priceMax: amount(detail.publish_price_max),
    priceCurrency: text(detail.publish_price_currency),
    inventoryMin: amount(detail.publish_inventory_min),
    inventoryMax: amount(detail.publish_inventory_max),
    skuCount: amount(skuCount(detail)),
    spu: text(record.remote_spu_name || detail.remote_spu_name),
    submittedAt: localTime(record.submitted_at || detail.submitted_at),
    createdAt: localTime(record.created_at || detail.created_at),
    updatedAt: localTime(record.updated_at),
  };
}

/**
 * Only null and undefined become empty; 0 and false keep their written form.
 */
const text = (value: unknown): string => (value === undefined || value === null ? "" : String(value));

/** A number that the sheet can hold exactly; anything else stays the text that it is. */
function amount(value: unknown): number | string {
  // Otherwise true would end up as the word "true" in a number column.
  if (typeof value === "boolean") return "";
  const written = text(value).trim();
  const number = Number(written);
  // The test of the text comes first because Number("") is 0 and a blank would become a zero.
  // "12.50" gives 12.5, while "约12" and a 20-digit number stay text, the latter because rounding
  // would change its digits.
  return written && Number.isFinite(number) && Math.abs(number) <= Number.MAX_SAFE_INTEGER ? number : written;
}

const writtenTime = dateFormatter({
  year: "numeric", month: "numeric", day: "numeric", hour: "numeric", minute: "numeric", second: "numeric",
});

function localTime(value: string | undefined): string {
  if (!value) return "";
  const instant = new Date(value);
  // A time that cannot be parsed is shown as it was received, where formatting an invalid date
  // would throw or print nonsense.
  return Number.isNaN(instant.getTime()) ? value : writtenTime(instant);
}

/**
 * A key that neither source labels is shown as it is, so an unfamiliar step is still visible in
 * the sheet.
 */
const stepLabel = (key: string | undefined) => publishStepLabel(key) ?? STEPS_OF_OPPORTUNITIES[key ?? ""] ?? key;

/**
 * Gathers the reasons from the record, the detail, its pipeline task, the blocking issues and the
 * fetched messages, in that order, and puts each on its own line.
 */
function failureReason(record: PublicationRecord, detail: Detail, failure: FailureDetail | undefined): string {
  const issues = detail.validation?.issues;
  const reasons = [
    record.error_message,
    detail.error_message,
    detail.form?.pipeline_task?.error_message,
    ...(Array.isArray(issues) ? issues.filter(isBlocking).map(issueText) : []),
    ...(failure?.messages ?? []),
  ];
  // Cleaning comes before the set, so messages that differ only in a removed part, such as a
  // link's query string, merge into one. The set keeps the order of first appearance.
  return [...new Set(reasons.map((reason) => cleanError(text(reason))).filter(Boolean))].join("\n");
}

/**
 * Severity takes precedence over level. An issue with neither counts as blocking, and so does a
 * bare string, which has neither property.
 */
const isBlocking = ({ severity, level }: ValidationIssue) => !["warn", "warning", "info"].includes(severity || level || "");

function issueText(issue: ValidationIssue | string): string {
  if (typeof issue === "string") return issue;
  const { field, path, message, reason, error_message: error } = issue;
  // The field "brand" with the message "缺少" gives "brand：缺少"; if one part is missing, the other
  // stands alone without the colon.
  return [field || path, message || reason || error].filter(Boolean).join("：");
}

/** What SHEIN acknowledged counts before what was sent. */
function skuCount({ remote_result: result, validation, sku_summaries: summaries }: Detail): number | undefined {
  const acknowledged = (result?.["info"] as { skc_list?: { sku_list?: unknown[] }[] } | undefined)?.skc_list;
  // Two entries with 3 and 2 SKUs give 5, and an entry without a list adds 0. An empty
  // acknowledged list yields 0 and does not fall through to the local counts.
  if (Array.isArray(acknowledged)) return acknowledged.reduce((sum, skc) => sum + (skc?.sku_list?.length ?? 0), 0);
  // A validated count of 0 is kept, while an empty list of summaries counts as unknown and leaves
  // the cell blank.
  return validation?.sku_count ?? (summaries?.length || undefined);
}
