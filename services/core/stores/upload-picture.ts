/*
 * Sends one picture to SHEIN through the gateway, converting it first where needed.
 */
import type { StoreCredential } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { readImageFormat } from "../formats/image-format";
import { isSendable, sendablePicture } from "../formats/sendable-picture";

/** Gives SHEIN the picture itself, and tells where it stands there. */
export async function uploadPicture(core: Core, store: StoreCredential, imageType: number, picture: Uint8Array): Promise<{ image_type: number; image_url: string }> {
  const bytes = isSendable(picture) ? picture : await sendablePicture(picture);
  // The type is read from the bytes that go out, since conversion may have changed the format; it
  // is undefined when no format is recognized.
  return core.gateway.call("/v1/uploads/shein-image", {
    storeId: store.supplier_id, imageType, contentType: readImageFormat(bytes)?.type, dataBase64: Buffer.from(bytes).toString("base64"),
  });
}
