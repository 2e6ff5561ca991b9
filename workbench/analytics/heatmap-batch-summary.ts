import type { HeatMapBatchResult } from "../../contracts/core/heat-maps";
import { isOutcomeUnknown } from "../core-api/client";
import { errorMessageOr } from "../shared/requests/error-message";

/** One batch of the add dialog, as it was started. */
export interface HeatMapBatchRequest {
  itemCount: number;
  sourceLabel: string;
  /** Of its images: a batch that fails whole leaves the seller to find them. */
  names?: readonly string[];
}

interface Failure {
  text: string;
  /** What the whole list adds. */
  details?: string[];
  /** How many images it stands for. */
  weight: number;
}

const SHOWN = 3;

/** Names and reasons come from outside: one line each, and not too long for a message. */
function cleanText(value: unknown, maxLength: number, fallback: string): string {
  if (typeof value !== "string") return fallback;
  // oxlint-disable-next-line no-control-regex -- Those are what has to go.
  return value.replace(/[\u0000-\u001f\u007f]+/g, " ").replace(/\s+/g, " ").trim().slice(0, maxLength) || fallback;
}

const count = (value: unknown) => (Number.isSafeInteger(value) ? Math.max(0, value as number) : 0);

function rejected({ itemCount, sourceLabel, names = [] }: HeatMapBatchRequest, reason: unknown): Failure {
  const weight = Math.max(1, count(itemCount));
  const isUnknown = isOutcomeUnknown(reason);
  return {
    weight,
    text: `${cleanText(sourceLabel, 40, "批次请求")}：${isUnknown ? "没有收到处理结果" : "请求失败"}${weight > 1 ? `（共${weight}张）` : ""}`,
    details: [isUnknown ? "" : errorMessageOr(reason, ""), names.map((name) => cleanText(name, 160, "未知来源")).join("、")].filter(Boolean),
  };
}

/** Sums the batches of one save, in the order in which they were started. `failureText` names the first failures, for a message. */
export function summarizeHeatMapBatchResults(
  results: readonly PromiseSettledResult<HeatMapBatchResult>[],
  requests: readonly HeatMapBatchRequest[],
): { successCount: number; failureCount: number; failureText: string; failures: string[] } {
  let successCount = 0;
  let failureCount = 0;
  const described: Failure[] = [];

  for (const [index, result] of results.entries()) {
    if (result.status === "rejected") {
      const failure = rejected(requests[index] ?? { itemCount: 1, sourceLabel: "" }, result.reason);
      failureCount += failure.weight;
      described.push(failure);
      continue;
    }
    const reply: Partial<HeatMapBatchResult> = Object(result.value);
    const failed = count(reply.failure_count);
    successCount += count(reply.success_count);
    failureCount += failed;
    for (const entry of (Array.isArray(reply.failures) ? reply.failures : []).slice(0, failed)) {
      described.push({
        weight: 1,
        text: `${cleanText(entry?.source, 160, "未知来源")}：${cleanText(entry?.error_message, 240, "导入失败")}`,
      });
    }
  }

  const named = (shown: readonly Failure[]) => {
    const hidden = failureCount - shown.reduce((sum, { weight }) => sum + weight, 0);
    return [...shown.map(({ text }) => text), ...(hidden ? [`另有${hidden}条`] : [])];
  };
  const failureText = named(described.slice(0, SHOWN)).map((part) => `；${part}`).join("");
  return { successCount, failureCount, failureText, failures: named(described.map(({ text, details = [], weight }) => ({ text: [text, ...details].join("；"), weight }))) };
}
