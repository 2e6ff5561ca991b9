/*
 * Lays a diagonal colour gradient over a picture. An SVG of the picture's own size is composited
 * onto it, and the PNG goes through `sendablePicture` before it is returned.
 */
import { openPicture, sendablePicture } from "../formats/sendable-picture";

const LIGHTS = [["#ffd9a0", "#8fb4d9"], ["#ffe9c9", "#c9a3b8"], ["#d9ecff", "#e8b68a"]];

/** Stands in for the image model: the same picture in another light. */
export async function relight(bytes: Uint8Array, variation: number): Promise<Uint8Array> {
  const picture = await openPicture(bytes);
  // Width and height after EXIF rotation; a photo stored sideways has them swapped in the raw
  // metadata.
  const { width, height } = (await picture.metadata()).autoOrient;
  // Variations wrap around: 4 % 3 = 1 takes the second pair.
  const [warm, cool] = LIGHTS[variation % LIGHTS.length] ?? [];
  const light = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
<defs><linearGradient id="light" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${warm}" stop-opacity=".4"/><stop offset=".55" stop-color="#ffffff" stop-opacity="0"/><stop offset="1" stop-color="${cool}" stop-opacity=".4"/></linearGradient></defs>
<rect width="100%" height="100%" fill="url(#light)"/></svg>`;
  return sendablePicture(await picture.composite([{ input: Buffer.from(light) }]).png().toBuffer());
}
