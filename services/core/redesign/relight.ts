import { refuse } from "../api-error";
import { readImageFormat } from "../formats/image-format";

const LIGHTS = [["#ffd9a0", "#8fb4d9"], ["#ffe9c9", "#c9a3b8"], ["#d9ecff", "#e8b68a"]];

/** Stands in for the image model: the same picture in another light. */
export function relight(picture: Uint8Array, variation: number): Uint8Array {
  const { type, width, height } = readImageFormat(picture) ?? refuse(415, "图片格式无法识别");
  const [warm, cool] = LIGHTS[variation % LIGHTS.length] ?? [];
  const size = `width="${width}" height="${height}"`;
  return Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width} ${height}">
<defs><linearGradient id="light" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${warm}" stop-opacity=".5"/><stop offset=".55" stop-color="#ffffff" stop-opacity="0"/><stop offset="1" stop-color="${cool}" stop-opacity=".5"/></linearGradient></defs>
<image href="data:${type};base64,${Buffer.from(picture).toString("base64")}" ${size}/>
<rect ${size} fill="url(#light)" style="mix-blend-mode:soft-light"/><rect ${size} fill="url(#light)" opacity=".35"/></svg>`);
}
