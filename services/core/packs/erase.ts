/*
 * Lays a blurred copy of the whole picture over the original, with the mask's first channel as its
 * opacity: white areas show the blur, black ones the original.
 */
import { refuse } from "../api-error";
import { openPicture, sendablePicture } from "../formats/sendable-picture";

/** In parts of the width. */
const BLUR = 1 / 20;

/** Covers the masked area with the blurred surroundings. */
export async function eraseMasked(bytes: Uint8Array, maskDataUrl: string): Promise<Uint8Array> {
  const encoded = /^data:image\/png;base64,([A-Za-z0-9+/=]+)$/.exec(maskDataUrl)?.[1] ?? refuse(422, "遮罩图片格式无效");
  const picture = await openPicture(bytes);
  const mask = await openPicture(Buffer.from(encoded, "base64"));
  // The size after EXIF rotation, so that a turned photo is compared as it is displayed.
  const size = (await picture.metadata()).autoOrient;
  const masked = await mask.metadata();
  if (masked.width !== size.width || masked.height !== size.height) refuse(422, "遮罩与图片的尺寸不一致，请重新打开编辑器");
  // Flattening drops transparency, so the joined mask becomes the only alpha channel.
  const blurred = await picture.clone().flatten({ background: "white" }).blur(size.width * BLUR).png().toBuffer();
  const cover = await (await openPicture(blurred)).joinChannel(await mask.extractChannel(0).toBuffer()).png().toBuffer();
  return sendablePicture(await picture.composite([{ input: cover }]).png().toBuffer());
}
