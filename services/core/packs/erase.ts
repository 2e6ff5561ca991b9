import { refuse } from "../api-error";
import { readImageFormat } from "../formats/image-format";

const BLUR = 45;
const OPENING = '<svg xmlns="http://www.w3.org/2000/svg" data-part="erased"';

/** Covers the masked area with the blurred surroundings, in a drawing around the untouched picture. */
export function eraseMasked(picture: Uint8Array, maskDataUrl: string): Uint8Array {
  const encoded = /^data:image\/png;base64,([A-Za-z0-9+/=]+)$/.exec(maskDataUrl)?.[1] ?? refuse(422, "遮罩图片格式无效");
  const mask = readImageFormat(Buffer.from(encoded, "base64"));
  const format = readImageFormat(picture) ?? refuse(415, "图片格式无法识别");
  if (mask?.type !== "image/png" || mask.width !== format.width || mask.height !== format.height) {
    refuse(422, "遮罩与图片的尺寸不一致，请重新打开编辑器");
  }
  const size = `width="${format.width}" height="${format.height}"`;
  const drawing = Buffer.from(picture).toString();
  // A further erasure joins the drawing of the first; around it, each would double the work of showing the picture.
  const base = drawing.startsWith(OPENING) ? drawing : emptyDrawing(picture, format.type, size, `${format.width} ${format.height}`);
  const id = `erase-${base.split("<mask ").length}`;
  return Buffer.from(
    base
      .replace("</defs>", `<mask id="${id}"><image href="${maskDataUrl}" ${size}/></mask></defs>`)
      .replace("</svg>", `<g mask="url(#${id})"><use href="#picture" filter="url(#blur)"/></g></svg>`),
  );
}

function emptyDrawing(picture: Uint8Array, type: string, size: string, extent: string): string {
  const source = `data:${type};base64,${Buffer.from(picture).toString("base64")}`;
  return `${OPENING} ${size} viewBox="0 0 ${extent}">
<defs><filter id="blur" x="0" y="0" width="100%" height="100%"><feGaussianBlur stdDeviation="${BLUR}" edgeMode="duplicate"/></filter>
<image id="picture" href="${source}" ${size}/></defs><use href="#picture"/></svg>`;
}
