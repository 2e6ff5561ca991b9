/*
 * Makes a JPG of one fixed size out of a picture in three stages: bring it into a sendable,
 * upright form, choose a fit from its edges and proportions, then encode. Measuring and drawing
 * the ground work on clones, so the shared pipeline reaches the chosen fit without a resize of its
 * own.
 */
import type { Sharp } from "sharp";
import { readImageFormat } from "./image-format";
import { openPicture, sendablePicture } from "./sendable-picture";

const STANDARD = { width: 1340, height: 1785 };
/** Up to here, cutting the edges off loses less than a frame around the picture would disturb. */
const CROPPED_DEVIATION = 0.1;
const WHITE = 245;

/** The picture as a JPG in the standard size of heat images. */
export async function heatPicture(bytes: Uint8Array): Promise<Uint8Array> {
  const upright = await sendablePicture(bytes);
  const { type, width = 1, height = 1 } = readImageFormat(upright) ?? {};
  if (type === "image/jpeg" && width === STANDARD.width && height === STANDARD.height) return upright;
  const picture = (await openPicture(upright)).flatten({ background: "white" });
  // How far the proportions differ: 1000 by 1000 gives 1785 / 1340 - 1, about 0.33, and goes on a
  // blurred ground; 1000 by 1333 gives under 0.001 and is cropped.
  const deviation = Math.abs((width * STANDARD.height) / (height * STANDARD.width) - 1);
  const fitted = (await hasWhiteEdges(picture)) ? picture.resize({ ...STANDARD, fit: "contain", background: "white" })
    : deviation <= CROPPED_DEVIATION ? picture.resize({ ...STANDARD, fit: "cover", position: "attention" })
    : await onBlurredGround(picture);
  return fitted.jpeg({ quality: 92 }).toBuffer();
}

async function hasWhiteEdges(picture: Sharp): Promise<boolean> {
  const side = 32;
  const pixels = await picture.clone().resize({ width: side, height: side, fit: "fill" }).greyscale().raw().toBuffer();
  return pixels.every((brightness, index) => {
    // Relies on one grey byte per pixel: index 33 is row 1, column 1, so no edge.
    const [row, column] = [Math.floor(index / side), index % side];
    const isEdge = [row, column].some((place) => place === 0 || place === side - 1);
    return !isEdge || brightness >= WHITE;
  });
}

async function onBlurredGround(picture: Sharp): Promise<Sharp> {
  const whole = await picture.clone().resize({ ...STANDARD, fit: "inside" }).png().toBuffer();
  const ground = await picture.clone().resize({ ...STANDARD, fit: "cover" }).blur(40).png().toBuffer();
  return (await openPicture(ground)).composite([{ input: whole }]);
}
