import type { SheinPictureType } from "./shein-picture-types";

const PNG_SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
const JPEG_SIGNATURE = Buffer.from([0xff, 0xd8, 0xff]);

function detectContentType(bytes: Buffer): SheinPictureType | undefined {
  if (bytes.subarray(0, 3).equals(JPEG_SIGNATURE)) return "image/jpeg";
  if (bytes.subarray(0, 8).equals(PNG_SIGNATURE)) return "image/png";
  if (bytes.toString("latin1", 0, 4) === "RIFF" && bytes.toString("latin1", 8, 12) === "WEBP") return "image/webp";
  return undefined;
}

/** The media type that the picture's own bytes show, or nothing unless the text is canonical base64 within the limit. */
export function base64ImageType(value: unknown, maximumBytes: number): SheinPictureType | undefined {
  // The length is tested first, so that no over-long text is ever decoded.
  if (typeof value !== "string" || value.length > Math.ceil(maximumBytes / 3) * 4) return undefined;
  const bytes = Buffer.from(value, "base64");
  if (bytes.length > maximumBytes || bytes.toString("base64") !== value) return undefined;
  return detectContentType(bytes);
}
