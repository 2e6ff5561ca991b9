/*
 * Feeds small hand-made forms to the image summary and checks its counts, its labels and the
 * choice between the two image lists. The forms mix in null entries and colours without images,
 * which must be passed over without an error.
 */
import { expect, it } from "vitest";
import { summarizePublishImages } from "./publish-image-progress-data";

const image = (more: object = {}) => ({ scope_label: "黑色", title: "主图", ...more });

it("counts images by SHEIN's answer, in the order of the colours", () => {
  // The first image has an address as well as a failed status and counts as ready. The flat list
  // is ignored because the colours hold images. One ready out of three gives 33 percent, rounded
  // down.
  const form = {
    skc_list: [{ image_info: [image({ shein_image_url: "https://x", upload_status: "failed" }), null] }, {}, { image_info: [image({ upload_error: "过大" }), image({ title: "图".repeat(200) })] }],
    images: [image()],
  };
  const summary = summarizePublishImages(form);
  expect(summary).toMatchObject({ total: 3, ready: 1, failed: 1, pending: 1, remaining: 2, percent: 33 });
  expect(summary?.items.map(({ label, state }) => [label.length, state])).toEqual([[7, "ready"], [7, "failed"], [120, "pending"]]);
});

it("falls back to the flat list, and tells an empty list from a missing form", () => {
  // An address of blanks is no address, so the image stays pending.
  expect(summarizePublishImages({ skc_list: [{}], images: [image({ shein_image_url: " " })] })).toMatchObject({ total: 1, pending: 1, percent: 0 });
  expect(summarizePublishImages({})).toEqual({ total: 0, ready: 0, failed: 0, pending: 0, remaining: 0, items: [] });
  expect([summarizePublishImages(undefined), summarizePublishImages([])]).toEqual([undefined, undefined]);
});
