import type { Sharp } from "sharp";
import { isOneOf } from "../../../contracts/checks/contract-values";
import { SHEIN_PICTURE_TYPES } from "../../../contracts/checks/shein-picture-types";
import { MAX_IMAGE_BYTES } from "../../../desktop/gateway/operations/shein-image-upload";
import { refuse } from "../api-error";
import { readImageFormat } from "./image-format";

const LONGEST_SIDES = [3000, 2000, 1400];

/** Opens a picture as it is seen: turned where a note in the file says so. */
export async function openPicture(bytes: Uint8Array): Promise<Sharp> {
  const { default: sharp } = await import("sharp"); // slow to load, so not before the first picture
  return sharp(bytes, { failOn: "error", unlimited: true }).autoOrient();
}

/** Whether SHEIN takes the file as it is. */
export const isSendable = (bytes: Uint8Array) => bytes.length <= MAX_IMAGE_BYTES && isOneOf(readImageFormat(bytes)?.type, SHEIN_PICTURE_TYPES);

/** The whole picture in a form and size that SHEIN takes, and upright without a note in the file. One that is so already stays untouched. */
export async function sendablePicture(bytes: Uint8Array): Promise<Uint8Array> {
  const picture = await openPicture(bytes);
  try {
    const { orientation = 1 } = await picture.metadata();
    const { isOpaque } = await picture.stats(); // reads it to its end
    if (orientation === 1 && isSendable(bytes)) return bytes;
    for (const side of LONGEST_SIDES) {
      const smaller = picture.clone().resize({ width: side, height: side, fit: "inside", withoutEnlargement: true });
      const sendable = await (isOpaque ? smaller.jpeg({ quality: 92 }) : smaller.webp({ quality: 92 })).toBuffer();
      if (sendable.length <= MAX_IMAGE_BYTES) return sendable;
    }
  } catch {
    return refuse(415, "图片已损坏，无法读取");
  }
  return refuse(413, "图片过大，请压缩后重试");
}
