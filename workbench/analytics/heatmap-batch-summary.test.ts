/*
 * Feeds settled results, answered or rejected, to the summary and checks the counts, the short
 * text for a message and the whole list. The helpers can build answers whose failure count and
 * descriptions disagree.
 */
import { expect, test } from "vitest";
import type { HeatMapBatchResult } from "../../contracts/core/heat-maps";
import { ApiRequestError } from "../core-api/client";
import { summarizeHeatMapBatchResults } from "./heatmap-batch-summary";

/**
 * `described` sets the number of failure entries apart from `failure_count`. The line break after
 * each source must be gone from the expected texts.
 */
const answered = (success_count: number, failure_count: number, described: number): PromiseSettledResult<HeatMapBatchResult> => ({
  status: "fulfilled",
  value: { success_count, failure_count, failures: Array.from({ length: described }, (_, index) => ({ source: `${index}.jpg\n`, error_message: "过大" })) },
});
const rejected: PromiseSettledResult<HeatMapBatchResult> = { status: "rejected", reason: new Error("x") };
/**
 * The last argument marks the outcome as unknown, which turns the wording from a failed request
 * into a missing answer.
 */
const unanswered: PromiseSettledResult<HeatMapBatchResult> = { status: "rejected", reason: new ApiRequestError("x", "timeout", 0, {}, true) };

// In the first row five failures come with two reasons, so 5 - 2 = 3 are told only as a number. A
// rejected batch counts with the `itemCount` of its request, here 3.
test.each([
  ["more failures than reasons", [answered(1, 5, 2)], 1, 5, "；0.jpg：过大；1.jpg：过大；另有3条"],
  ["more reasons than failures", [answered(0, 1, 3)], 0, 1, "；0.jpg：过大"],
  ["more than three reasons", [answered(0, 5, 5)], 0, 5, "；0.jpg：过大；1.jpg：过大；2.jpg：过大；另有2条"],
  ["a batch that failed whole", [rejected, answered(2, 0, 0)], 2, 3, "；本地上传批次：请求失败（共3张）"],
  ["a batch of unknown outcome", [unanswered], 0, 3, "；本地上传批次：没有收到处理结果（共3张）"],
  ["no failure", [answered(2, 0, 0)], 2, 0, ""],
])("%s", (_name, results, successCount, failureCount, failureText) => {
  const requests = [{ itemCount: 3, sourceLabel: "本地上传批次" }, { itemCount: 2, sourceLabel: "链接导入批次" }];
  expect(summarizeHeatMapBatchResults(results, requests)).toMatchObject({ successCount, failureCount, failureText });
});

test("the whole list leaves out no described failure", () => {
  expect(summarizeHeatMapBatchResults([answered(1, 6, 5)], [{ itemCount: 6, sourceLabel: "" }]).failures).toEqual([
    ...[0, 1, 2, 3, 4].map((index) => `${index}.jpg：过大`), "另有1条",
  ]);
});

// The message stays short; the reason and the names appear only in the whole list.
test("the whole list names the images of a batch that was refused, and why", () => {
  const refused: PromiseSettledResult<HeatMapBatchResult> = { status: "rejected", reason: new ApiRequestError("上传内容过大", "http", 413) };
  expect(summarizeHeatMapBatchResults([refused], [{ itemCount: 2, sourceLabel: "本地上传批次", names: ["a.jpg", "b.jpg"] }]))
    .toMatchObject({ failureText: "；本地上传批次：请求失败（共2张）", failures: ["本地上传批次：请求失败（共2张）；上传内容过大；a.jpg、b.jpg"] });
});
