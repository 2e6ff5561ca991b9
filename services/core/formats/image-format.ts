/**
 * What the head of an image file tells about it. The first bytes choose the kind, and WebP and
 * JPEG go on to readers of their own because their size has no single fixed place. An unknown
 * kind, or a head without a readable size, gives undefined, not an error.
 */
export interface ImageFormat {
  type: "image/png" | "image/jpeg" | "image/webp" | "image/gif" | "image/svg+xml";
  width: number;
  height: number;
}

/** Reads kind and size from the file's own head; names and declared types prove nothing. */
export function readImageFormat(bytes: Uint8Array): ImageFormat | undefined {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  // The furthest fixed read, the height of a VP8X file, ends with byte 29.
  if (file.length < 30) return undefined;
  if (file.readUInt32BE(0) === 0x89504e47) {
    return { type: "image/png", width: file.readUInt32BE(16), height: file.readUInt32BE(20) };
  }
  if (file.toString("latin1", 0, 4) === "GIF8") {
    return { type: "image/gif", width: file.readUInt16LE(6), height: file.readUInt16LE(8) };
  }
  if (file.toString("latin1", 0, 4) === "RIFF" && file.toString("latin1", 8, 12) === "WEBP") return readWebp(file);
  if (file.readUInt16BE(0) === 0xffd8) return readJpeg(file);
  const svg = /^<svg [^>]*width="(\d+)" height="(\d+)"/.exec(file.toString("latin1", 0, 200));
  return svg ? { type: "image/svg+xml", width: Number(svg[1]), height: Number(svg[2]) } : undefined;
}

function readWebp(file: Buffer): ImageFormat | undefined {
  const type = "image/webp";
  switch (file.toString("latin1", 12, 16)) {
    case "VP8X":
      return { type, width: 1 + file.readUIntLE(24, 3), height: 1 + file.readUIntLE(27, 3) };
    case "VP8 ":
      // The upper two bits hold a scaling hint, not size.
      return { type, width: file.readUInt16LE(26) & 0x3fff, height: file.readUInt16LE(28) & 0x3fff };
    case "VP8L": {
      const bits = file.readUInt32LE(21);
      return { type, width: 1 + (bits & 0x3fff), height: 1 + ((bits >> 14) & 0x3fff) };
    }
    default:
      return undefined;
  }
}

function readJpeg(file: Buffer): ImageFormat | undefined {
  let offset = 2;
  while (offset + 9 < file.length && file[offset] === 0xff) {
    const marker = file[offset + 1] ?? 0;
    // These three markers lie in the range of frame headers but carry tables or are reserved.
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) {
      return { type: "image/jpeg", width: file.readUInt16BE(offset + 7), height: file.readUInt16BE(offset + 5) };
    }
    // The length counts its own two bytes but not the marker's: at offset 2, a length of 16 leads
    // to offset 20.
    offset += 2 + file.readUInt16BE(offset + 2);
  }
  return undefined;
}
