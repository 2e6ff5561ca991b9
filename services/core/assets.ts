import { randomUUID } from "node:crypto";
import { refuse } from "./api-error";
import type { Core } from "./core";
import { readImageFormat } from "./formats/image-format";
import { sendablePicture } from "./formats/sendable-picture";
import { FileAnswer } from "./router";
import { recordsOf, type StoredAsset } from "./records";

const EXTENSIONS = { "image/png": "png", "image/jpeg": "jpg", "image/webp": "webp", "image/gif": "gif", "image/svg+xml": "svg" };

/** More than any usual camera gives. A small file can claim dimensions that take all memory. */
const MAX_PIXELS = 110_000_000;

/** Reads an uploaded picture, in the form in which it can go to SHEIN; a drawing with code in it is no picture from outside. */
export async function readUpload(file: FormDataEntryValue | null): Promise<{ name: string; bytes: Uint8Array }> {
  if (!(file instanceof File)) return refuse(422, "请选择要上传的图片");
  const bytes = new Uint8Array(await file.arrayBuffer());
  const format = readImageFormat(bytes);
  if (!format || format.type === "image/svg+xml") return refuse(415, "仅支持 JPG、PNG、WebP 或 GIF 图片");
  if (format.width * format.height > MAX_PIXELS) refuse(413, `图片尺寸过大（${format.width}×${format.height} 像素），请缩小后重试`);
  return { name: file.name, bytes: await sendablePicture(bytes) };
}

export const extensionOf = (bytes: Uint8Array) => EXTENSIONS[(readImageFormat(bytes) ?? refuse(415, "图片格式无法识别")).type];

/** Keeps a picture under a name of the Core's own and tells where. */
export function storeImage(core: Core, folder: string, bytes: Uint8Array): string {
  const path = `${folder}/${randomUUID()}.${extensionOf(bytes)}`;
  core.files.write(path, bytes);
  return path;
}

export function storeAsset(core: Core, productId: string, name: string, bytes: Uint8Array, usage: string): StoredAsset {
  const file_path = storeImage(core, `products/${productId}`, bytes);
  return recordsOf(core.store).assets.put({
    id: randomUUID(),
    product_id: productId,
    original_name: name,
    content_type: readImageFormat(bytes)?.type ?? "",
    usage,
    thumbnail_path: "",
    file_path,
  });
}

export function imageAnswer(core: Core, path: string): FileAnswer {
  const bytes = core.files.read(path);
  return new FileAnswer(bytes, readImageFormat(bytes)?.type ?? "application/octet-stream");
}

/** What the page may know of an asset. */
export function publicAsset({ file_path: _place, source_url: _origin, ...asset }: StoredAsset) {
  return asset;
}
