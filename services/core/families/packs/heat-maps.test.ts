/*
 * Uploads six pictures through the batch route and checks both the reported failures and the
 * pixels of what was stored. Three usable files in different formats must come out as JPGs of 1340
 * by 1785, and three unusable ones must be named without stopping the rest.
 */
import sharp from "sharp";
import { expect, test } from "vitest";
import type { HeatMapBatchResult, HeatMapItem } from "../../../../contracts/core/heat-maps";
import { heatImagesOf } from "../../packs/heat-images";
import { openTestCore } from "../../test-core";

/** A red picture with a ground of another colour around it. */
const picture = (width: number, height: number, ground: string) =>
  sharp({ create: { width, height, channels: 3, background: ground } })
    .composite([{ input: { create: { width: width / 2, height: height / 2, channels: 3, background: "red" } } }]);

test("heat images become the standard JPG, and what can't is named", async () => {
  const { core, call } = openTestCore();
  // Each file stands for one case; huge.jpg is a single byte over the 20 MB limit.
  const files = {
    "white.png": await picture(800, 800, "white").png().toBuffer(),
    "nearly.gif": await picture(760, 1000, "blue").gif().toBuffer(),
    "wide.webp": await picture(1200, 600, "blue").webp().toBuffer(),
    "cut-off.jpg": (await picture(800, 800, "blue").jpeg().toBuffer()).subarray(0, 2000),
    "huge.jpg": Buffer.alloc(20 * 1024 * 1024 + 1),
    // Its head alone: nothing more of it is read.
    "bomb.png": Buffer.concat([Buffer.from("89504e470d0a1a0a0000000d494844520000753000007530", "hex"), Buffer.alloc(20)]),
  };
  const form = new FormData();
  for (const [name, bytes] of Object.entries(files)) form.append("files", new File([bytes], name));
  form.append("tag", "新标签");
  expect(await call<HeatMapBatchResult>("POST", "/api/heat-maps/batch/uploads", form)).toEqual({
    success_count: 3,
    failure_count: 3,
    failures: [
      { source: "cut-off.jpg", error_message: "图片已损坏，无法读取" }, { source: "huge.jpg", error_message: "图片超过 20 MB，请压缩后重试" },
      { source: "bomb.png", error_message: "图片尺寸过大（30000×30000 像素），请缩小后重试" },
    ],
  });
  // Filtering by the tag also shows that the form's tag reached the entries.
  const items = await call<HeatMapItem[]>("GET", "/api/heat-maps?tag=新标签");
  const made = await Promise.all(items.map(async ({ images: [image] }) => {
    const file = sharp(core.files.read(heatImagesOf(core).get(image!.id)!.file_path));
    const { format, width, height } = await file.metadata();
    const pixels = await file.raw().toBuffer();
    // Raw pixels take three bytes each, row after row: (670, 5) starts at (5 × 1340 + 670) × 3 =
    // 22110. The thresholds leave room for colours that JPEG shifts a little.
    const colourAt = (x: number, y: number) => {
      const [red = 0, , blue = 0] = pixels.subarray((y * width + x) * 3);
      return red > 200 ? (blue > 200 ? "white" : "red") : "blue";
    };
    // Both points lie about the middle of the top and left edges, where an added ground would
    // show.
    return [format, width, height, "top", colourAt(670, 5), "left", colourAt(5, 892)].join(" ");
  }));
  // On white it gets more white, almost fitting it is cut, and otherwise it stays whole on a ground made of itself.
  expect(made.sort()).toEqual(["blue", "blue", "white"].map((colour) => `jpeg 1340 1785 top ${colour} left ${colour}`));
});
