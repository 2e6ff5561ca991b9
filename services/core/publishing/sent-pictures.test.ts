/*
 * Publishes one product whose pictures come from very different files, then checks what the sample
 * shop received. Six slots are filled through the routes, two of them are altered afterwards, and
 * the draft is queued and worked off. Each received picture is reduced to a short text of its
 * direction and four colours, which is compared with what the seller would see. Size, unchanged
 * bytes and the heat pictures are checked as well.
 */
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import sharp from "sharp";
import { expect, test } from "vitest";
import type { PublishDraft } from "../../../contracts/core/publication";
import { createPictures } from "../../member/pictures";
import { storeImage } from "../assets";
import { changeSlot, findPack, NO_PICTURE } from "../packs/slots";
import { recordsOf } from "../records";
import { relight } from "../redesign/relight";
import { openTestCore, work } from "../test-core";
import { skcImages } from "./build-form";
import { draftsOf } from "./publication-store";

const MAX_BYTES = 3 * 1024 * 1024;
/**
 * This has to match the drawing's width and height, because the mask and the sampled points are
 * measured in it.
 */
const SIZE = { width: 300, height: 400 };

/** Red above blue, with a black mark in each. */
const picture = sharp(Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="300" height="400">
  <rect width="300" height="200" fill="#f00"/><rect y="200" width="300" height="200" fill="#00f"/><path d="M140 90h20v20h-20zM140 270h20v20h-20z"/></svg>`)).removeAlpha();
/**
 * Noise hardly compresses, so a PNG with 1800 × 2400 × 3 samples stays well above MAX_BYTES and
 * can't be sent as it is.
 */
const noise = { create: { width: 1800, height: 2400, channels: 3, background: "black", noise: { type: "gaussian", mean: 40, sigma: 40 } } } as const;

/** What stands in the middle of a picture, from top to bottom. */
async function seen(bytes: Uint8Array): Promise<string> {
  // Scaling to a width of 300 brings the large picture back to 300 × 400, so that one set of
  // points fits all. Without alpha, the raw data has three bytes a pixel.
  const { data, info } = await sharp(bytes).resize({ width: SIZE.width }).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  // The heights fall in the red field, the upper mark (90 to 110), the lower mark (270 to 290) and
  // the blue field. For y = 20 the offset is (20 × 300 + 150) × 3 = 18450.
  const colours = [20, 100, 280, 380].map((y) => {
    const [red = 0, , blue = 0] = data.subarray((y * SIZE.width + SIZE.width / 2) * 3);
    return red > 150 ? "red" : blue > 150 ? "blue" : "black";
  });
  // A picture left on its side is 400 × 300, which scales to a height of 225 and reads as lying.
  return [info.height === SIZE.height ? "upright" : "lying", ...colours].join(" ");
}

test("every picture reaches SHEIN as the seller sees it, whatever file it came from", async () => {
  const open = openTestCore();
  const { core, call } = open;
  const { packs, products } = recordsOf(core.store);
  const pack = packs.all().find(({ product_id }) => products.get(product_id)?.workflow_status === "采集成功")!;
  // Only one colour's slots are used, so that a title is enough to find a sent picture again; heat
  // pictures are made separately and are checked at the end.
  const slots = pack.images.filter(({ scope_key, slot_key }) => scope_key === pack.images[0]!.scope_key && !slot_key.startsWith("heat_"));
  const small = await picture.clone().jpeg().toBuffer();
  // The white square spans 135 to 165 across and 85 to 115 down, so it covers the upper black mark
  // entirely. That is why the erased picture should read red at the second point.
  const mask = await sharp({ create: { ...SIZE, channels: 3, background: "black" } }).composite([{ input: { create: { width: 30, height: 30, channels: 3, background: "white" } }, left: 135, top: 85 }]).png().toBuffer();

  // The turned file holds sideways pixels plus an orientation tag, so it reads upright only if the
  // tag is applied. Just the small JPEG is expected to arrive byte for byte.
  const cases = [
    { name: "small", file: small, arrives: "upright red black black blue", isUntouched: true },
    { name: "large", file: await sharp(noise).composite([{ input: await picture.clone().resize(1800).toBuffer(), blend: "add" }]).png().toBuffer(), arrives: "upright red black black blue" },
    { name: "turned", file: await sharp(await picture.clone().rotate(-90).png().toBuffer()).withMetadata({ orientation: 6 }).jpeg().toBuffer(), arrives: "upright red black black blue" },
    { name: "gif", file: await picture.clone().gif().toBuffer(), arrives: "upright red black black blue" },
    { name: "erased", file: small, arrives: "upright red red black blue" },
    { name: "made by AI", file: small, arrives: "upright red black black blue" },
  ].map((entry, index) => ({ isUntouched: false, ...entry, slot: slots[index]! }));
  const slotOf = (name: string) => cases.find((entry) => entry.name === name)!.slot.id;

  const upload = (bytes: Uint8Array<ArrayBuffer>, status?: number) => {
    const form = new FormData();
    form.set("file", new File([bytes], "照片"));
    return call<{ id: string }>("POST", `/api/products/${pack.product_id}/assets`, form, status);
  };
  for (const { file, slot } of cases) {
    await call("POST", `/api/packs/${pack.id}/images/${slot.id}/replace`, { asset_id: (await upload(file)).id });
  }
  // Half a JPEG has to be refused at upload.
  await upload(small.subarray(0, small.length / 2), 415);
  // These two changes follow the loop above, which would otherwise replace their results with the
  // plain file.
  await call("POST", `/api/packs/${pack.id}/images/${slotOf("erased")}/mask-edit`, { mask_data_url: `data:image/png;base64,${mask.toString("base64")}` });
  changeSlot(core, findPack(core, pack.id), slotOf("made by AI"), { ...NO_PICTURE, file_path: storeImage(core, "packs", await relight(small, 0)) });

  const { id } = await call<PublishDraft>("POST", "/api/shein/publish/drafts", { pack_id: pack.id, store_credential_id: "store-us-1" });
  await call("POST", `/api/shein/publish/drafts/${id}/pipeline/queue`, { confirm_live_submit: true });
  // Work is done in steps until the draft leaves this status, whether it succeeded or failed; a
  // failure shows up in the comparisons below.
  while (draftsOf(core).get(id)?.status === "处理中") {
    await work(open, 5);
    await setTimeout(10);
  }

  const shop = createPictures({ folder: join(core.environment.dataDir, "sample-shein") });
  const sent = skcImages(draftsOf(core).get(id)!.form.skc_list![0]!);
  const received = await Promise.all(cases.map(async ({ name, file, slot }) => {
    const { content } = shop.read(new URL(sent.find(({ title }) => title === slot.title)!.shein_image_url).pathname)!;
    const bytes = Buffer.from(content);
    return { name, arrives: await seen(bytes), isUntouched: bytes.equals(file), isSmallEnough: bytes.length <= MAX_BYTES };
  }));
  expect(received).toEqual(cases.map(({ name, arrives, isUntouched }) => ({ name, arrives, isUntouched, isSmallEnough: true })));
  const heat = sent.filter(({ title }) => title.startsWith("热图"));
  expect(heat).toHaveLength(4);
  // The file name at the end of SHEIN's address has to equal the local one.
  expect(heat.map(({ shein_image_url }) => shein_image_url.split("/").pop())).toEqual(heat.map(({ local_path }) => local_path.split("/").pop()));
});
