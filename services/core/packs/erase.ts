import { refuse } from "../api-error";
import { readImageFormat } from "../image-format";

const BLUR = 45;

/** Covers the masked area with the blurred surroundings, in a drawing around the untouched picture. */
export function eraseMasked(picture: Uint8Array, maskDataUrl: string): Uint8Array {
  const encoded = /^data:image\/png;base64,([A-Za-z0-9+/=]+)$/.exec(maskDataUrl)?.[1] ?? refuse(422, "遮罩图片格式无效");
  const mask = readImageFormat(Buffer.from(encoded, "base64"));
  const format = readImageFormat(picture) ?? refuse(415, "图片格式无法识别");
  if (mask?.type !== "image/png" || mask.width !== format.width || mask.height !== format.height) {
    refuse(422, "遮罩与图片的尺寸不一致，请重新打开编辑器");
  }
  const size = `width="${format.width}" height="${format.height}"`;
  const source = `data:${format.type};base64,${Buffer.from(picture).toString("base64")}`;
  return Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${format.width} ${format.height}">
<defs><filter id="blur" x="0" y="0" width="100%" height="100%"><feGaussianBlur stdDeviation="${BLUR}" edgeMode="duplicate"/></filter>
<mask id="erase"><image href="${maskDataUrl}" ${size}/></mask><image id="picture" href="${source}" ${size}/></defs>
<use href="#picture"/><g mask="url(#erase)"><use href="#picture" filter="url(#blur)"/></g></svg>`);
}
